import { wantsTapFirst } from '../../../platform/failure';
import type { AudioContext } from '../../../platform/platform';
import { quietly } from './quietly';
import { createWordAudioContext, releaseWordAudioContext } from './wordAudioContext';

export interface ResilientAudioPlayer {
  /** Plays one address. A player serves once: later calls do nothing. */
  play(url: string): void;
  stop(): void;
}

interface ResilientAudioPlayerOptions {
  createAudio?: () => AudioContext;
  /** Whether the caller still wants this sound. */
  isCurrent: () => boolean;
  /** Told of each sound context that the player takes, and `null` when it gives it back. */
  onContext?: (context: AudioContext | null) => void;
  /** Told once when the sound could not be played, and only while it is wanted. */
  onFailure: () => void;
  rate?: number;
}

const RETRY_DELAY_MS = 150;
const START_TIMEOUT_MS = 12_000;
/** Where the sound fetches its file by itself (`recovering`), the learner would rather wait than start over. */
const RECOVERY_TIMEOUT_MS = 60_000;

/** One try with a sound context of its own. What an older one still tells is not heard. */
interface Attempt {
  context?: AudioContext;
  played: boolean;
  startRequested: boolean;
  waitedMs: number;
}

/** Plays a short sound over a bad network: a start that fails is tried once more, and one that never comes is given up. */
export function createResilientAudioPlayer({
  createAudio = createWordAudioContext,
  isCurrent,
  onContext,
  onFailure,
  rate = 1,
}: ResilientAudioPlayerOptions): ResilientAudioPlayer {
  let source = '';
  let retried = false;
  let finished = false;
  let current: Attempt | undefined;
  /** Of the start that is awaited, or of the next attempt. */
  let timer: ReturnType<typeof setTimeout> | undefined;

  const isLive = (): boolean => !finished && isCurrent();

  function start(): void {
    if (!isLive()) return;
    const attempt: Attempt = { played: false, startRequested: false, waitedMs: 0 };
    current = attempt;
    orFail(attempt, () => {
      const context = createAudio();
      attempt.context = context;
      onContext?.(context);
      listen(attempt, context);
      if (rate > 0 && rate !== 1) quietly(() => (context.playbackRate = rate));
      awaitStart(attempt);
      context.src = source;
      if (current === attempt && !attempt.played && !attempt.startRequested) context.play();
    });
  }

  function listen(attempt: Attempt, context: AudioContext): void {
    const played = (): void => {
      attempt.played = true;
      clearTimeout(timer);
    };
    context.on('play', played);
    context.on('timeupdate', () => {
      if (context.currentTime > 0) played();
    });
    context.on('canplay', () => {
      // Some phones forget a play that came before the sound was ready.
      if (attempt.played || attempt.startRequested) return;
      attempt.startRequested = true;
      orFail(attempt, () => context.play());
    });
    context.on('ended', finish);
    context.on('error', (failure) => {
      // Nothing is wrong with the sound or the network: it stays quiet until it is tapped for.
      if (wantsTapFirst(failure)) finish();
      // A sound that recovers by itself has already done what a second attempt could do.
      else fail(attempt, { isFinal: 'recovering' in context });
    });
  }

  function awaitStart(attempt: Attempt): void {
    timer = setTimeout(() => {
      attempt.waitedMs += START_TIMEOUT_MS;
      const { context } = attempt;
      const isRecovering = context && 'recovering' in context && context.recovering === true;
      if (isRecovering && attempt.waitedMs < RECOVERY_TIMEOUT_MS) awaitStart(attempt);
      else fail(attempt);
    }, START_TIMEOUT_MS);
  }

  function orFail(attempt: Attempt, step: () => void): void {
    try {
      step();
    } catch {
      fail(attempt);
    }
  }

  function fail(attempt: Attempt, { isFinal = false } = {}): void {
    if (attempt !== current) return;
    if (attempt.played || retried || isFinal) {
      const wasLive = isLive();
      finish();
      if (wasLive) onFailure();
    } else {
      retried = true;
      release();
      timer = setTimeout(start, RETRY_DELAY_MS);
    }
  }

  function finish(): void {
    finished = true;
    release();
  }

  function release(): void {
    clearTimeout(timer);
    const context = current?.context;
    current = undefined;
    if (!context) return;
    onContext?.(null);
    releaseWordAudioContext(context);
  }

  return {
    play(url) {
      if (source || !url || !isLive()) return;
      source = url;
      start();
    },
    stop: finish,
  };
}
