import type { AudioContext, AudioEvents } from '../../../../platform/platform';
import { quietly } from '../../audio/quietly';
import { StallWatch } from '../../audio/stallWatch';
import { markAudioCompleted, readAudioCheckpoint, saveAudioCheckpoint } from './audioCheckpoints';

export interface PlayOnceTrack {
  sessionId: string;
  /** See `audioIdentityOf`. */
  identity: string;
  url: string;
  durationSec: number;
}

/** "ready" is also a recording that was interrupted; "none" that there is nothing to play. */
export type PlayOnceStatus = 'none' | 'ready' | 'playing' | 'completed' | 'failed';

export interface PlayOnceState {
  status: PlayOnceStatus;
  /** Whole seconds that were heard. */
  seconds: number;
}

interface PlayOnceOptions {
  createAudio(): AudioContext;
  onState(state: PlayOnceState): void;
  onError(error: unknown): void;
}

const SAVE_INTERVAL_MS = 1800;
/** Some players forget a seek that comes together with their "canplay". */
const RESUME_DELAY_MS = 200;
/** A recording that stands still for so long has failed: a tap fetches it anew, and until then the learner could not leave it. */
const STANDSTILL_MS = 20_000;
/** A seek to the very end may never be followed by an "ended". */
const END_MARGIN_SEC = 0.25;

/**
 * Plays the recordings of an exam as the exam room does: each once, without winding. One that is interrupted goes on from its checkpoint,
 * also after a restart. Each has a sound context of its own, so that no late event of one can be taken for the next one's.
 */
export class PlayOnceAudio {
  #state: PlayOnceState = { status: 'none', seconds: 0 };
  #track: PlayOnceTrack | undefined;
  #audio: AudioContext | undefined;
  /** It was told to play, and has not been silenced since. */
  #started = false;
  #savedAt = 0;
  #resumeTimer: ReturnType<typeof setTimeout> | undefined;
  readonly #stalls = new StallWatch(
    () => this.#audio?.currentTime ?? 0,
    () => this.#fail(new Error('The recording has stalled')),
    STANDSTILL_MS,
  );

  constructor(private readonly options: PlayOnceOptions) {}

  /** Makes it the current recording, without a sound. The one that is current already is left as it is. */
  load(track: PlayOnceTrack): void {
    if (track.identity === this.#track?.identity && track.sessionId === this.#track.sessionId) return;
    this.release();
    this.#track = track;
    const { completed, position, duration } = readAudioCheckpoint(track.sessionId, track.identity);
    if (!track.url) return this.#report('none', 0);
    if (completed) return this.#report('completed', Math.round(duration || track.durationSec));
    this.#report('ready', Math.floor(position));
    this.#attempt(() => this.#open(track));
  }

  /** Starts, goes on or tries again. A recording that was heard stays silent. */
  play(): void {
    const track = this.#track;
    if (!track || this.#started || !['ready', 'failed'].includes(this.#state.status)) return;
    this.#started = true;
    this.#stalls.start();
    this.#report('ready');
    this.#attempt(() => (this.#audio ?? this.#open(track)).play());
  }

  pause(): void {
    this.#save();
    this.#started = false;
    this.#stalls.stop();
    quietly(() => this.#audio?.pause());
    if (this.#state.status === 'playing') this.#report('ready');
  }

  /** Before another recording, and when the page ends. */
  release(): void {
    this.pause();
    this.#close();
    this.#track = undefined;
  }

  #open(track: PlayOnceTrack): AudioContext {
    const audio = (this.#audio = this.options.createAudio());
    const on = <Event extends keyof AudioEvents>(event: Event, react: (payload: AudioEvents[Event]) => void) =>
      audio.on(event, (payload) => void (this.#audio === audio && react(payload)));
    const silenced = () => {
      this.#started = false;
      this.#stalls.stop();
      if (this.#state.status === 'playing') this.#report('ready');
    };
    on('play', () => {
      this.#started = true;
      this.#report('playing');
    });
    on('pause', () => this.#finishAtEnd(audio, track) || silenced());
    on('stop', silenced);
    on('ended', () => this.#finish(audio, track));
    on('error', (error) => this.#fail(error));
    on('timeupdate', () => {
      this.#report(this.#state.status, Math.max(this.#state.seconds, Math.floor(audio.currentTime)));
      if (Date.now() - this.#savedAt >= SAVE_INTERVAL_MS) this.#save();
      this.#finishAtEnd(audio, track);
    });

    const { position } = readAudioCheckpoint(track.sessionId, track.identity);
    const resumeAt = () => Math.max(0, Math.min(position, (audio.duration || track.durationSec) - END_MARGIN_SEC));
    const catchUp = () => quietly(() => audio.currentTime < resumeAt() && audio.seek(resumeAt()));
    on('canplay', () => {
      clearTimeout(this.#resumeTimer);
      this.#resumeTimer = setTimeout(catchUp, RESUME_DELAY_MS);
    });
    audio.obeyMuteSwitch = false;
    // Where a player honours this, not even a moment of the beginning is heard again.
    audio.startTime = resumeAt();
    audio.src = track.url;
    return audio;
  }

  #close(): void {
    const audio = this.#audio;
    clearTimeout(this.#resumeTimer);
    this.#audio = undefined;
    this.#started = false;
    this.#stalls.stop();
    quietly(() => audio?.destroy());
  }

  /** Some players reach their end without saying so. */
  #finishAtEnd(audio: AudioContext, track: PlayOnceTrack): boolean {
    const isOver = this.#started && audio.duration > 0 && audio.currentTime >= audio.duration;
    if (isOver) this.#finish(audio, track);
    return isOver;
  }

  #finish(audio: AudioContext, { sessionId, identity, durationSec }: PlayOnceTrack): void {
    const duration = audio.duration || durationSec || this.#state.seconds;
    markAudioCompleted(sessionId, identity, duration);
    this.#close();
    this.#report('completed', Math.round(duration));
  }

  #attempt(step: () => void): void {
    try {
      step();
    } catch (error) {
      this.#fail(error);
    }
  }

  #fail(error: unknown): void {
    this.#save();
    this.#close();
    this.#report('failed');
    this.options.onError(error);
  }

  #save(): void {
    if (!this.#track || !this.#audio) return;
    const { sessionId, identity, durationSec } = this.#track;
    const { currentTime, duration } = this.#audio;
    this.#savedAt = Date.now();
    saveAudioCheckpoint(sessionId, identity, {
      position: currentTime || this.#state.seconds,
      duration: duration || durationSec,
    });
  }

  #report(status: PlayOnceStatus, seconds = this.#state.seconds): void {
    this.#state = { status, seconds };
    this.options.onState(this.#state);
  }
}
