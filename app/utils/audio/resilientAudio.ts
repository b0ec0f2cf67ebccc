/*
 * Plays one address through a platform sound and, when that stream fails or stays unready for too
 * long, replaces it with a second sound that plays a downloaded copy. Calls go to whichever player
 * is current, and its events return through one filter that turns a recoverable error into
 * `waiting`. The wish to play, the settings and the position to resume at are kept outside the
 * player, so they outlive the swap. A new address, a final failure or `destroy` drops the player,
 * the running download and the copy together.
 */
import { audioEvents } from '../../../platform/audioEvents';
import { Emitter } from '../../../platform/emitter';
import type { AppEvents, AudioContext, AudioEvents, Http } from '../../../platform/platform';
import { type AudioFailureRecord, audioFailure } from './audioFailure';
import { quietly } from './quietly';
import { isDownloadRecoverable, isRecoverableAudioUrl } from './recoverableUrl';
import { downloadForRecovery } from './recoveryDownload';

/** A sound that fetches the file by itself when its stream breaks. */
interface RecoveringAudio extends AudioContext {
  /** The file is on its way. */
  readonly recovering: boolean;
}

interface ResilientAudioOptions {
  /** Makes the context that plays one source: an address, or the local copy of its file. */
  createAudio: (source: string, isLocalCopy: boolean) => AudioContext;
  http: Pick<Http, 'download'>;
  events: Pick<AppEvents, 'onHide'>;
  removeFile: (path: string) => void;
  recordFailure: (failure: AudioFailureRecord) => void;
}

const READINESS_TIMEOUT_MS = 10_000;
const LOAD_TIMEOUT: AudioEvents['error'] = { errCode: 10002, errMsg: 'audio_load_timeout' };

/**
 * Each name gets an accessor in the constructor. `src` is not among them, because assigning it has
 * to replace the player.
 */
const settingNames = [
  'autoplay',
  'loop',
  'volume',
  'startTime',
  'playbackRate',
  'obeyMuteSwitch',
  'sessionCategory',
] as const satisfies (keyof AudioContext)[];
type Settings = Pick<AudioContext, (typeof settingNames)[number]>;

/** The context that plays now. Another source, or the local copy of the same, gets another one. */
interface Player {
  audio: AudioContext;
  isLocalCopy: boolean;
  /** It can play, or has played. */
  ready: boolean;
  played: boolean;
  /** It was told to play and has not answered. */
  startPending: boolean;
}

export function createResilientAudio(options: ResilientAudioOptions): RecoveringAudio {
  return new ResilientAudio(options);
}

class ResilientAudio implements RecoveringAudio {
  /**
   * Types only: `declare` creates no field, and the accessors come from the constructor.
   */
  declare autoplay: boolean;
  declare loop: boolean;
  declare volume: number;
  declare startTime: number;
  declare playbackRate: number;
  declare obeyMuteSwitch: boolean;
  declare sessionCategory?: string;

  /**
   * A setting without a value here, such as `playbackRate`, is read from the context until the
   * caller assigns it.
   */
  readonly #settings: Partial<Settings> = { autoplay: false, loop: false, volume: 1, startTime: 0 };
  readonly #events = new Emitter<AudioEvents>();
  readonly #stopWatchingApp: () => void;
  #src = '';
  #player: Player | undefined;
  #destroyed = false;
  /** The caller asked to play, and has not paused or stopped since. */
  #wantsPlay = false;
  /** Path of the fetched file, until the source changes. */
  #localCopy = '';
  /** Each source is fetched once. */
  #recoveryUsed = false;
  /**
   * Being set is what marks a download as running, and the object's identity tells one download
   * from the next.
   */
  #recovery: { cancel?: () => void } | undefined;
  #readinessTimer: ReturnType<typeof setTimeout> | undefined;
  /** Where the local copy goes on. */
  #resumeAt: number | undefined;
  /** Asked for while nothing was there to seek in. */
  #pendingSeek: number | undefined;

  constructor(private readonly options: ResilientAudioOptions) {
    for (const name of settingNames) {
      Object.defineProperty(this, name, {
        get: () => this.#settings[name] ?? this.#player?.audio[name],
        set: (value: never) => {
          this.#settings[name] = value;
          // Without a player the value lands in a throwaway object; `#open` applies the stored one
          // to the next context.
          quietly(() => Object.assign(this.#player?.audio ?? {}, { [name]: value }));
        },
      });
    }
    // Time in the background does not count against a load. A running download is cancelled, and
    // the next `play` begins again from the address.
    this.#stopWatchingApp = options.events.onHide(() => {
      this.#stopAwaitingReadiness();
      if (this.#recovery) this.pause();
    });
    this.#open();
  }

  get src(): string {
    return this.#src;
  }
  set src(src: string) {
    if (this.#destroyed || src === this.#src) return;
    this.#closeSource();
    this.#src = src;
    this.#resumeAt = undefined;
    this.#pendingSeek = undefined;
    // With autoplay the context starts without a call to `play`; lacking this wish, `#hear` would
    // pause it at once.
    this.#wantsPlay = this.autoplay;
    this.#open();
  }

  get recovering(): boolean {
    return this.#recovery !== undefined;
  }
  get currentTime(): number {
    return this.#player?.audio.currentTime ?? 0;
  }
  get duration(): number {
    return this.#player?.audio.duration ?? 0;
  }
  get buffered(): number {
    return this.#player?.audio.buffered ?? 0;
  }
  get paused(): boolean {
    return this.#player?.audio.paused ?? true;
  }

  play(): void {
    if (this.#destroyed) return;
    this.#wantsPlay = true;
    // During a download only the wish is noted, and `#playLocalCopy` acts on it. After a failure
    // no player is left, so one is opened from the address.
    if (!this.#recovery) this.#start(this.#player ?? this.#open());
  }

  pause(): void {
    this.#hold();
    this.#player?.audio.pause();
  }

  stop(): void {
    this.#hold();
    this.#resumeAt = undefined;
    this.#pendingSeek = undefined;
    // The context may still hold a `startTime` that `#open` took from an earlier position; the
    // accessor resets it there too.
    this.startTime = 0;
    this.#player?.audio.stop();
  }

  seek(seconds: number): void {
    if (!Number.isFinite(seconds) || seconds < 0) return;
    // Kept even when a player takes the seek, since that player may break before it gets there.
    this.#resumeAt = seconds;
    if (this.#player) this.#player.audio.seek(seconds);
    else this.#pendingSeek = seconds;
  }

  destroy(): void {
    if (this.#destroyed) return;
    this.#destroyed = true;
    this.#wantsPlay = false;
    this.#stopWatchingApp();
    this.#closeSource();
    this.#events.clear();
  }

  on<E extends keyof AudioEvents>(event: E, listener: (payload: AudioEvents[E]) => void): void {
    this.#events.on(event, listener);
  }

  off<E extends keyof AudioEvents>(event: E, listener?: (payload: AudioEvents[E]) => void): void {
    this.#events.off(event, listener);
  }

  /** Makes the context for the local copy, else for the address. */
  #open(): Player {
    const source = this.#localCopy || this.#src;
    const isLocalCopy = this.#localCopy !== '';
    const audio = this.options.createAudio(source, isLocalCopy);
    const player: Player = { audio, isLocalCopy, ready: false, played: false, startPending: false };
    this.#player = player;
    for (const event of audioEvents) {
      audio.on(event, (payload) => {
        // A replaced context may still report something; only the current player is heard.
        if (this.#player === player) this.#hear(player, event, payload);
      });
    }
    for (const setting of Object.entries(this.#settings)) {
      quietly(() => Object.assign(audio, Object.fromEntries([setting])));
    }
    // Follows the settings, because this position must override their `startTime`, on this context
    // only.
    if (isLocalCopy && this.#resumeAt !== undefined) {
      audio.startTime = this.#resumeAt;
    } else if (this.#pendingSeek !== undefined) {
      audio.startTime = this.#pendingSeek;
      this.#pendingSeek = undefined;
    }
    // Comes last, so that listeners, settings and start position are in place before loading
    // begins.
    if (source) audio.src = source;
    this.#awaitReadiness();
    return player;
  }

  #start(player: Player): void {
    // A stream gets every repeated `play`; a local copy that is starting or sounding is left
    // alone.
    if (player.isLocalCopy && (player.startPending || !player.audio.paused)) return;
    player.startPending = true;
    this.#awaitReadiness();
    try {
      player.audio.play();
    } catch (failure) {
      // No event will answer this start. The error goes on to the caller of `play`, or to
      // `#playLocalCopy`, which reports it as a failed recovery.
      player.startPending = false;
      throw failure;
    }
  }

  #hear<E extends keyof AudioEvents>(player: Player, event: E, payload: AudioEvents[E]): void {
    if (['play', 'pause', 'stop', 'ended', 'error'].includes(event)) player.startPending = false;
    if (event === 'error') {
      this.#stopAwaitingReadiness();
      // The error is not emitted here: listeners get `waiting` if a download follows, or `error`
      // from `#giveUp`.
      this.#recover('player', payload as AudioEvents['error']);
      return;
    }
    if (event === 'canplay' || event === 'play') {
      player.ready = true;
      this.#stopAwaitingReadiness();
    }
    if (event === 'play') {
      // The caller paused before the sound had begun.
      if (!this.#wantsPlay) {
        player.audio.pause();
        return;
      }
      // Only the first `play` of a copy seeks. After a pause at 40 s, another seek to a
      // `#resumeAt` of 12 would throw the listener back.
      const isResumed = player.isLocalCopy && !player.played;
      player.played = true;
      if (isResumed && this.#resumeAt !== undefined) player.audio.seek(this.#resumeAt);
    }
    // An error after the end may still fetch the file, but must not start it.
    if (event === 'ended') this.#wantsPlay = false;
    this.#events.emit(event, payload);
  }

  #awaitReadiness(): void {
    const player = this.#player;
    // A timer that runs is not restarted, so repeated `play` calls cannot put off the deadline.
    if (!player || player.ready || this.#readinessTimer || !isRecoverableAudioUrl(this.#src)) return;
    this.#readinessTimer = setTimeout(() => {
      this.#readinessTimer = undefined;
      this.#recover('readiness_timeout', LOAD_TIMEOUT);
    }, READINESS_TIMEOUT_MS);
  }

  #stopAwaitingReadiness(): void {
    clearTimeout(this.#readinessTimer);
    this.#readinessTimer = undefined;
  }

  /** Fetches the file behind a source that failed, once, and goes on from there. */
  #recover(stage: string, error: AudioEvents['error']): void {
    // Names the stage by what was playing, as in `remote_player` or `local_readiness_timeout`, so
    // it must run before the copy is cleared.
    this.options.recordFailure(audioFailure(`${this.#localCopy ? 'local' : 'remote'}_${stage}`, error));
    if (this.#recoveryUsed || !isDownloadRecoverable(this.#src)) {
      this.#giveUp(error);
      return;
    }
    this.#recoveryUsed = true;
    // Read before the player closes, since `currentTime` is 0 without one. A stream broken at 12.5
    // resumes there; one that never moved after `seek(30)` keeps 30.
    if (this.currentTime > 0) this.#resumeAt = this.currentTime;
    this.#closePlayer();
    const recovery: { cancel?: () => void } = {};
    // Set before `waiting` goes out, so that a listener that pauses finds a recovery to cancel,
    // although `cancel` is still undefined.
    this.#recovery = recovery;
    this.#events.emit('waiting', { recovery: true });
    // Whoever heard that may have paused or gone on to another sound.
    if (this.#recovery !== recovery) return;
    const { http, removeFile } = this.options;
    recovery.cancel = downloadForRecovery({
      url: this.#src,
      http,
      removeFile,
      onFile: (path) => this.#playLocalCopy(path),
      onFailure: (failure) => this.#failRecovery(failure),
    });
  }

  #playLocalCopy(path: string): void {
    this.#recovery = undefined;
    this.#localCopy = path;
    try {
      const player = this.#open();
      // A sound that was loaded but never asked to play stays silent until `play`.
      if (this.#wantsPlay) this.#start(player);
    } catch (failure) {
      this.#failRecovery(audioFailure('local_create', failure));
    }
  }

  #failRecovery(failure: AudioFailureRecord): void {
    this.#recovery = undefined;
    this.options.recordFailure(failure);
    this.#giveUp(failure);
  }

  #giveUp(error: AudioEvents['error']): void {
    this.#wantsPlay = false;
    // Closing comes before the event: a listener that calls `play` on `error` opens a fresh
    // context, which would otherwise be destroyed here.
    this.#closeSource();
    this.#events.emit('error', error);
  }

  /** The caller wants silence. What is cut short by that may be fetched again later. */
  #hold(): void {
    this.#wantsPlay = false;
    this.#stopAwaitingReadiness();
    this.#cancelRecovery();
  }

  #cancelRecovery(): void {
    if (!this.#recovery) return;
    this.#recovery.cancel?.();
    this.#recovery = undefined;
    this.#recoveryUsed = false;
  }

  #closePlayer(): void {
    this.#stopAwaitingReadiness();
    const audio = this.#player?.audio;
    // Cleared before `destroy`, so that events fired by the destruction are ignored.
    this.#player = undefined;
    quietly(() => audio?.destroy());
  }

  #closeSource(): void {
    this.#cancelRecovery();
    this.#closePlayer();
    this.#recoveryUsed = false;
    if (this.#localCopy) this.options.removeFile(this.#localCopy);
    this.#localCopy = '';
  }
}
