/*
 * Presents a player behind the bridge as an ordinary `AudioContext`. Setters and methods send
 * commands through `#command`, and what the player tells comes back through `#hear`, which brings
 * the fields up to date before it emits the event. Both sides count the sources, and only events
 * with the same count are heard. After `destroy` nothing is sent or heard any more.
 */
import { clamp } from '../../../contract/arithmetic';
import { Emitter } from '../../../platform/emitter';
import { isSecureUrl } from '../../../platform/origin';
import type { AudioContext, AudioEvents } from '../../../platform/platform';
import type { NativeAudioEvent, VarnAudioAction, VarnAudioBridge } from './varnAudioBridge';

/** A sound on the app's own player. `absolutePath` finds the place of a local file in the phone's file system. */
export function createNativeAudio(bridge: VarnAudioBridge, absolutePath: (path: string) => string): AudioContext {
  return new NativeAudio(bridge, absolutePath);
}

class NativeAudio implements AudioContext {
  currentTime = 0;
  duration = 0;
  buffered = 0;
  paused = true;
  obeyMuteSwitch = false;
  sessionCategory = 'playback';

  readonly #events = new Emitter<AudioEvents>();
  readonly #playerId: string;
  /** Counts the sources, as the player does: what it still tells of an older one is not heard. */
  #generation = 0;
  #destroyed = false;
  #src = '';
  #autoplay = false;
  #loop = false;
  #volume = 1;
  #playbackRate = 1;
  #startTime = 0;

  constructor(
    private readonly bridge: VarnAudioBridge,
    private readonly absolutePath: (path: string) => string,
  ) {
    this.#playerId = bridge.createVarnAudio((event) => this.#hear(event));
  }

  get src(): string {
    return this.#src;
  }
  set src(src: string) {
    // The same source again neither reloads nor rewinds; to start over, use `seek` or `stop`.
    if (src === this.#src) return;
    this.#src = src;
    // Raised before the command goes out, so that whatever the player tells in answer already
    // belongs to the new source.
    this.#generation += 1;
    Object.assign(this, { currentTime: 0, duration: 0, buffered: 0, paused: true });
    // An empty source and a secure address go out as they are; the rest are taken for local paths.
    this.#command('src', !src || isSecureUrl(src) ? src : this.absolutePath(src));
    if (src && this.#autoplay) this.play();
  }

  get autoplay(): boolean {
    return this.#autoplay;
  }
  set autoplay(autoplay: boolean) {
    this.#autoplay = autoplay;
    if (autoplay && this.#src) this.play();
  }

  get loop(): boolean {
    return this.#loop;
  }
  set loop(loop: boolean) {
    this.#loop = loop;
    this.#command('loop', loop);
  }

  get volume(): number {
    return this.#volume;
  }
  set volume(volume: number) {
    // NaN and the infinities leave the old value in place; finite ones are brought into range, so
    // 1.5 becomes 1.
    if (!Number.isFinite(volume)) return;
    this.#volume = clamp(volume, 0, 1);
    this.#command('volume', this.#volume);
  }

  get playbackRate(): number {
    return this.#playbackRate;
  }
  set playbackRate(rate: number) {
    if (!Number.isFinite(rate)) return;
    this.#playbackRate = clamp(rate, 0.5, 2);
    this.#command('rate', this.#playbackRate);
  }

  get startTime(): number {
    return this.#startTime;
  }
  set startTime(seconds: number) {
    if (!Number.isFinite(seconds)) return;
    this.#startTime = Math.max(0, seconds);
    this.#command('startTime', this.#startTime);
  }

  play(): void {
    // `paused` stays as it is until the player tells otherwise, whereas `pause` and `stop` set it
    // at once.
    this.#command('play');
  }

  pause(): void {
    this.paused = true;
    this.#command('pause');
  }

  stop(): void {
    this.paused = true;
    this.currentTime = 0;
    this.#command('stop');
  }

  seek(seconds: number): void {
    // `currentTime` is not touched here: it moves with the next event that brings a time.
    if (Number.isFinite(seconds) && seconds >= 0) this.#command('seek', seconds);
  }

  destroy(): void {
    if (this.#destroyed) return;
    // Set before the bridge is called, so that events told during the removal are dropped.
    this.#destroyed = true;
    this.#events.clear();
    this.bridge.destroyVarnAudio(this.#playerId);
  }

  on<E extends keyof AudioEvents>(event: E, listener: (payload: AudioEvents[E]) => void): void {
    this.#events.on(event, listener);
  }

  off<E extends keyof AudioEvents>(event: E, listener?: (payload: AudioEvents[E]) => void): void {
    this.#events.off(event, listener);
  }

  #command(action: VarnAudioAction, value: string | number | boolean = ''): void {
    if (!this.#destroyed) this.bridge.commandVarnAudio(this.#playerId, action, String(value));
  }

  #hear(told: NativeAudioEvent): void {
    if (this.#destroyed || told.generation !== this.#generation) return;
    // An event need not bring all values: with `??` a missing one keeps the old, while a 0 is
    // taken over.
    this.currentTime = told.currentTime ?? this.currentTime;
    this.duration = told.duration ?? this.duration;
    this.buffered = told.buffered ?? this.buffered;
    // An error means that nothing plays, whatever the event says about `paused`.
    this.paused = told.event === 'error' || (told.paused ?? this.paused);
    if (told.event === 'error') this.#events.emit('error', { errCode: told.errCode, errMsg: told.errMsg });
    else this.#events.emit(told.event, undefined);
  }
}
