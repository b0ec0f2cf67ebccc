import { Emitter } from '../emitter';
import type { AudioContext, AudioEvents } from '../platform';
import { isKept, playableUrl } from './fileStore';
import { returnElement, takeElement, unload } from './soundElements';

/** What the phone says about a sound that failed, by the code of the browser's `MediaError`. */
const LOAD_FAILURES: Record<number, AudioEvents['error']> = {
  2: { errCode: 10002, errMsg: 'audio:fail network' },
  3: { errCode: 10004, errMsg: 'audio:fail cannot decode the file' },
  4: { errCode: 10003, errMsg: 'audio:fail cannot open the file' },
};
const UNKNOWN_FAILURE: AudioEvents['error'] = { errCode: -1, errMsg: 'audio:fail' };

/** A sound whose length is not known by then has none that could be known. */
const LENGTH_LIMIT_MS = 2000;
const LENGTH_CHECK_MS = 20;

export function createAudio(): AudioContext {
  return new BrowserAudio();
}

/** One audio element that speaks the events of a phone's sound context. */
class BrowserAudio implements AudioContext {
  autoplay = false;
  obeyMuteSwitch = true;
  sessionCategory?: string;
  startTime = 0;

  #element = takeElement();
  /** Ends the listening to the element, which goes on to other sounds. */
  readonly #release = new AbortController();
  readonly #events = new Emitter<AudioEvents>();
  #src = '';
  /** A kept file's address is still being looked up; whether to play is remembered until it is there. */
  #lookup: { play: boolean } | undefined;
  /** The element says "canplay" again after every seek; the phone only after a source or a stall. */
  #canplayDue = false;
  /** Between the first sound heard and the next pause: the element says "playing" again after every seek and stall. */
  #sounding = false;
  /** Where the last seek in this source went. It comes before `startTime`. */
  #sought: number | undefined;
  /** Counts the sources. */
  #loads = 0;
  #stopped = false;
  #destroyed = false;

  constructor() {
    const element = this.#element;
    element.preload = 'auto';
    const listen = (event: string, react: () => void): void =>
      element.addEventListener(event, react, { signal: this.#release.signal });

    listen('loadedmetadata', () =>
      this.#onceLengthIsKnown(() => {
        // It may have begun to play before it told its length.
        const place = this.#sought ?? this.startTime;
        if (element.currentTime < place) element.currentTime = place;
      }),
    );
    listen('canplay', () => {
      if (!this.#canplayDue) return;
      this.#canplayDue = false;
      this.#onceLengthIsKnown(() => {
        if (this.autoplay && element.paused) this.play();
        this.#events.emit('canplay', undefined);
      });
    });
    listen('playing', () => {
      if (this.#sounding || element.paused) return;
      this.#sounding = true;
      this.#events.emit('play', undefined);
    });
    listen('pause', () => {
      this.#sounding = false;
      // An element pauses just before it ends; a page that heard that would take the end for the learner's pause.
      if (element.paused && !element.ended && !this.#stopped) this.#events.emit('pause', undefined);
    });
    listen('ended', () => {
      this.#sounding = false;
      this.#events.emit('ended', undefined);
    });
    listen('waiting', () => {
      if (!element.seeking) this.#canplayDue = true;
      this.#events.emit('waiting', undefined);
    });
    listen('error', () => {
      this.#sounding = false;
      this.#events.emit('error', LOAD_FAILURES[element.error?.code ?? 0] ?? UNKNOWN_FAILURE);
    });
    for (const event of ['timeupdate', 'seeking', 'seeked'] as const) {
      listen(event, () => this.#events.emit(event, undefined));
    }
  }

  get src(): string {
    return this.#src;
  }
  set src(path: string) {
    if (this.#destroyed) return;
    this.#src = path;
    this.#sought = undefined;
    this.#lookup = undefined;
    if (!path) this.#unload();
    else if (isKept(path)) void this.#loadKept(path);
    else this.#load(path);
  }

  get loop(): boolean {
    return this.#element.loop;
  }
  set loop(loop: boolean) {
    this.#element.loop = loop;
  }

  get volume(): number {
    return this.#element.volume;
  }
  set volume(volume: number) {
    this.#element.volume = Math.min(1, Math.max(0, volume));
    // An iPhone leaves the volume to its buttons.
    this.#element.muted = volume <= 0;
  }

  get playbackRate(): number {
    return this.#element.playbackRate;
  }
  set playbackRate(rate: number) {
    // A new source falls back to the default rate.
    this.#element.defaultPlaybackRate = rate;
    this.#element.playbackRate = rate;
  }

  /** In whole milliseconds: after a seek to 2.03 the element says 2.029999, which is still the sentence before. */
  get currentTime(): number {
    return Math.round(this.#element.currentTime * 1000) / 1000;
  }
  get duration(): number {
    return Number.isFinite(this.#element.duration) ? this.#element.duration : 0;
  }
  get buffered(): number {
    const { buffered, currentTime } = this.#element;
    for (let i = 0; i < buffered.length; i++) {
      if (buffered.start(i) <= currentTime && currentTime <= buffered.end(i)) return buffered.end(i);
    }
    return 0;
  }
  get paused(): boolean {
    return this.#lookup ? !this.#lookup.play : this.#element.paused;
  }

  play(): void {
    if (this.#destroyed) return;
    this.#stopped = false;
    if (this.#lookup) {
      this.#lookup.play = true;
      return;
    }
    // After a failure the element would refuse for ever: load again.
    if (this.#element.error) {
      this.#sought = undefined;
      this.#load(this.#element.src);
    }
    this.#element.play().catch((refusal: unknown) => {
      // A pause or a new source breaks off a start, and a bad file has its own event. What remains is a browser that wants a tap first.
      if (this.#destroyed || !(refusal instanceof DOMException) || refusal.name !== 'NotAllowedError') return;
      this.#events.emit('error', { errCode: 10001, errMsg: 'play:fail the browser wants a tap first' });
    });
  }

  pause(): void {
    if (this.#lookup) this.#lookup.play = false;
    this.#element.pause();
  }

  stop(): void {
    if (this.#destroyed) return;
    this.#stopped = true;
    this.pause();
    this.#element.currentTime = 0;
    queueMicrotask(() => this.#events.emit('stop', undefined));
  }

  seek(seconds: number): void {
    this.#sought = seconds;
    this.#element.currentTime = seconds;
  }

  destroy(): void {
    if (this.#destroyed) return;
    this.#destroyed = true;
    this.#lookup = undefined;
    this.#loads++;
    this.#events.clear();
    this.#release.abort();
    returnElement(this.#element);
    // Whatever a page still asks of this sound must not reach the next one on that element.
    this.#element = new Audio();
  }

  on<E extends keyof AudioEvents>(event: E, listener: (payload: AudioEvents[E]) => void): void {
    if (!this.#destroyed) this.#events.on(event, listener);
  }

  off<E extends keyof AudioEvents>(event: E, listener?: (payload: AudioEvents[E]) => void): void {
    this.#events.off(event, listener);
  }

  #load(url: string): void {
    this.#loads++;
    this.#canplayDue = true;
    this.#sounding = false;
    this.#element.src = url;
    // An iPhone fetches no more than the length by itself.
    this.#element.load();
  }

  /** WebKit may be ready to play a little before it knows the length, and until then it takes every place for the beginning. No event tells. */
  #onceLengthIsKnown(react: () => void, since = performance.now()): void {
    if (this.#element.duration > 0 || performance.now() - since > LENGTH_LIMIT_MS) return react();
    const load = this.#loads;
    setTimeout(() => load === this.#loads && this.#onceLengthIsKnown(react, since), LENGTH_CHECK_MS);
  }

  #unload(): void {
    this.#loads++;
    this.#canplayDue = false;
    this.#sounding = false;
    unload(this.#element);
  }

  async #loadKept(path: string): Promise<void> {
    const lookup = { play: false };
    this.#unload();
    this.#lookup = lookup;
    const url = await playableUrl(path).catch(() => undefined);
    if (this.#lookup !== lookup) return;
    this.#lookup = undefined;
    if (!url) {
      this.#events.emit('error', { errCode: 10003, errMsg: 'audio:fail no such file' });
      return;
    }
    this.#load(url);
    if (lookup.play) this.play();
  }
}
