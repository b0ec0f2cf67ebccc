import { clamp } from '../../../../contract/arithmetic';
import { platform } from '../../../../platform/current';
import type { AudioContext } from '../../../../platform/platform';
import { quietly } from '../../audio/quietly';
import { StallWatch } from '../../audio/stallWatch';

/** A part of a sound file. An end that is not after the start means the end of the file. */
interface Stretch {
  url: string;
  startMs: number;
  endMs: number;
}

interface ReferencePlayOptions {
  speed?: number;
  /** Seconds into the stretch at which to begin. */
  offsetS?: number;
  /** Seconds heard of the stretch, and its length, which is 0 while unknown. */
  onProgress?(elapsed: number, length: number): void;
  onError?(): void;
  onEnd?(): void;
}

interface ReferenceHooks {
  failureText: string;
  /** Before every play and resume. */
  onWanted?(): void;
  /** There is a new sound context. */
  onCreated?(): void;
  /** Sound has begun. */
  onSound?(): void;
}

/** A position this near to its target has reached it. */
const REACHED_S = 0.05;
/** A position this far outside of the stretch is not one that was asked for. */
const ASTRAY_S = 0.5;
const LAST_MOMENT_S = 0.01;
const SEEK_LIMIT_MS = 15_000;

/**
 * Plays one stretch of a file at a time. Phones begin at 0 or where they last were whatever they are told, so every start is checked
 * against the position that is reported, and stays silent until that is right.
 */
export class ReferencePlayer {
  #audio: AudioContext | undefined;
  #url = '';
  #isReady = false;
  /** A play waits for the context to be ready. */
  #isWaiting = false;
  #isPaused = true;
  #startAt = 0;
  /** 0: the end of the file. */
  #stopAt = 0;
  #position = 0;
  #seek: { target: number; startedAt: number } | undefined;
  /** The volume that is set aside while a seek is silenced. */
  #prerollVolume: number | undefined;
  #play: ReferencePlayOptions = {};
  readonly #stalls = new StallWatch(() => this.#audio?.currentTime ?? 0);

  constructor(private readonly hooks: ReferenceHooks) {}

  get isActive(): boolean {
    return this.#isWaiting || !this.#isPaused;
  }

  /** `false` where there is nothing to play. */
  play({ url: address, startMs, endMs }: Stretch, options: ReferencePlayOptions = {}): boolean {
    const url = address.trim();
    if (!url) {
      platform.ui.toast({ title: '暂无参考音频' });
      return false;
    }
    this.hooks.onWanted?.();
    const audio = this.#audio && this.#url === url ? this.#audio : this.#create(url);
    if (options.speed) this.setSpeed(options.speed);
    this.#play = { ...options };
    this.#isPaused = false;
    this.#startAt = startMs / 1000;
    this.#stopAt = endMs > startMs ? endMs / 1000 : 0;
    const position = this.#startAt + Math.max(0, options.offsetS ?? 0);
    this.#position = this.#stopAt ? Math.min(position, this.#stopAt - LAST_MOMENT_S) : position;
    this.#isWaiting = true;
    this.#stalls.start();
    this.#attempt(() => {
      this.#aim();
      if (audio.src !== url) audio.src = url;
      this.#startWaiting();
    });
    return true;
  }

  pause(): void {
    const audio = this.#audio;
    if (!audio) return;
    if (!this.#seek && !this.#isWaiting && !this.#isPaused) this.#advance(audio.currentTime);
    this.#isPaused = true;
    this.#stalls.stop();
    quietly(() => audio.pause());
  }

  /** `false` where no play is unfinished: the caller begins a new one. */
  resume(): boolean {
    const audio = this.#audio;
    if (!audio || !this.#play.onEnd) return false;
    this.hooks.onWanted?.();
    this.#isPaused = false;
    this.#stalls.start();
    return this.#attempt(() => {
      this.#aim();
      if (this.#isWaiting) this.#startWaiting();
      else audio.play();
    });
  }

  /** `seconds` count from the start of the stretch. */
  seek(seconds: number): void {
    const audio = this.#audio;
    if (!audio) return;
    const latest = this.#length > 0 ? Math.max(0, this.#length - LAST_MOMENT_S) : Infinity;
    this.#position = this.#startAt + clamp(seconds, 0, latest);
    this.#attempt(() => {
      this.#aim();
      if (this.#isReady) audio.seek(this.#position);
      this.#report();
    });
  }

  setSpeed(speed: number): void {
    quietly(() => this.#audio && (this.#audio.playbackRate = speed));
  }

  /** Ends the play without a word to anybody. A loaded file is kept for the next; one still on its way could yet begin, and goes. */
  stop(): void {
    this.#isWaiting = false;
    this.#isPaused = true;
    this.#stalls.stop();
    this.#seek = undefined;
    this.#stopAt = 0;
    this.#play = {};
    this.#unmute();
    if (this.#isReady) quietly(() => this.#audio?.stop());
    else this.#release();
  }

  destroy(): void {
    this.#isReady = false;
    this.stop();
  }

  /** Lets somebody turn the volume down or up: what they see and leave is the true one, not the silence of a seek. */
  withTrueVolume(change: (audio: AudioContext | undefined) => void): void {
    this.#unmute();
    change(this.#audio);
    this.#attempt(() => this.#mute());
  }

  get #length(): number {
    return this.#stopAt > this.#startAt ? this.#stopAt - this.#startAt : (this.#audio?.duration ?? 0);
  }

  #create(url: string): AudioContext {
    this.#seek = undefined;
    this.#release();
    const audio = platform.media.createAudio();
    this.#audio = audio;
    this.#url = url;
    this.hooks.onCreated?.();
    const whileCurrent = (react: () => void) => () => void (this.#audio === audio && this.#attempt(react));
    const reactions = {
      canplay: () => this.#onReady(),
      play: () => this.#onPlay(audio),
      timeupdate: () => this.#onTime(audio),
      ended: () => this.#onEnded(audio),
      error: () => this.#fail(),
    };
    for (const event of Object.keys(reactions) as (keyof typeof reactions)[]) {
      audio.on(event, whileCurrent(reactions[event]));
    }
    return audio;
  }

  #release(): void {
    const audio = this.#audio;
    this.#unmute();
    this.#audio = undefined;
    this.#isReady = false;
    quietly(() => audio?.destroy());
  }

  #onReady(): void {
    this.#isReady = true;
    this.#startWaiting();
  }

  #startWaiting(): void {
    if (!this.#isWaiting || !this.#isReady || this.#isPaused) return;
    this.#isWaiting = false;
    this.#aim();
    this.#audio?.seek(this.#position);
    this.#audio?.play();
  }

  #onPlay(audio: AudioContext): void {
    if (this.#isPaused) return quietly(() => audio.pause());
    this.hooks.onSound?.();
    if (this.#seek) audio.seek(this.#seek.target);
  }

  #onTime(audio: AudioContext): void {
    if (this.#isPaused) return;
    const time = audio.currentTime || 0;
    if (this.#seek) {
      const hasMissed = time < this.#seek.target - REACHED_S || (this.#stopAt > 0 && time > this.#stopAt + ASTRAY_S);
      if (hasMissed && Date.now() - this.#seek.startedAt > SEEK_LIMIT_MS) this.#fail();
      if (hasMissed) return;
      this.#seek = undefined;
      this.#unmute();
    }
    if (time < this.#startAt - ASTRAY_S) {
      this.#aim();
      audio.seek(this.#position);
      return;
    }
    this.#advance(time);
    if (this.#stopAt > 0 && time >= this.#stopAt) {
      quietly(() => audio.pause());
      this.#end();
    }
  }

  #onEnded(audio: AudioContext): void {
    if (!this.#seek && audio.currentTime >= this.#stopAt - REACHED_S) this.#end();
  }

  #advance(time: number): void {
    this.#position = Math.max(this.#startAt, time);
    this.#report();
  }

  #report(): void {
    const elapsed = Math.max(0, this.#position - this.#startAt);
    this.#play.onProgress?.(this.#length > 0 ? Math.min(elapsed, this.#length) : elapsed, this.#length);
  }

  #end(): void {
    if (this.#isPaused) return;
    this.#isPaused = true;
    this.#stalls.stop();
    this.#unmute();
    const { onEnd, ...others } = this.#play;
    this.#play = others;
    quietly(() => onEnd?.());
  }

  /** From here on nothing is heard until the kept position is reported. */
  #aim(): void {
    this.#seek = { target: this.#position, startedAt: Date.now() };
    this.#mute();
  }

  #mute(): void {
    const audio = this.#audio;
    if (!audio || this.#prerollVolume !== undefined || !this.#seek || this.#seek.target <= REACHED_S) return;
    this.#prerollVolume = Number.isFinite(audio.volume) ? audio.volume : 1;
    audio.volume = 0;
  }

  #unmute(): void {
    const [audio, volume] = [this.#audio, this.#prerollVolume];
    this.#prerollVolume = undefined;
    if (audio && volume !== undefined) quietly(() => (audio.volume = volume));
  }

  #attempt(step: () => void): boolean {
    try {
      step();
      return true;
    } catch {
      this.#fail();
      return false;
    }
  }

  #fail(): void {
    const { onError } = this.#play;
    this.destroy();
    onError?.();
    platform.ui.toast({ title: this.hooks.failureText });
  }
}
