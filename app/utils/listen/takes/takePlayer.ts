import { reactive } from 'vue';
import { platform } from '../../../../platform/current';
import type { AudioContext } from '../../../../platform/platform';
import { quietly } from '../../audio/quietly';
import type { LocalRecordingResult } from './takeRecorder';

export type TakePlayback = 'idle' | 'loading' | 'playing' | 'paused';

interface TakePlayerOptions {
  /** For a take that turns out to be unplayable. */
  unplayableText?: string;
  /** A take that is not heard by then is given up. */
  loadLimitMs?: number;
}

/** Lets learners hear their own takes, one at a time. */
export class TakePlayer {
  readonly #state = reactive({ key: '', playback: 'idle' as TakePlayback, errorKey: '', errorText: '' });
  #audio: AudioContext | undefined;
  #path = '';
  #rate = 1;
  #loadTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly options: TakePlayerOptions = {}) {}

  playbackOf(key: string): TakePlayback {
    return this.#state.key === key ? this.#state.playback : 'idle';
  }

  /** Why this take could not be heard the last time; else empty. */
  errorOf(key: string): string {
    return this.#state.errorKey === key ? this.#state.errorText : '';
  }

  /** Plays, pauses or resumes; a take that was heard to its end begins again. */
  toggle({ path, key }: LocalRecordingResult): void {
    const state = this.#state;
    if (this.#path !== path || state.key !== key) this.stop();
    try {
      const known = this.#audio;
      if (known && state.playback === 'playing') return known.pause();
      if (known && state.playback !== 'paused') quietly(() => known.seek(0));
      const audio = known ?? this.#create(path, key);
      Object.assign(state, { key, playback: 'loading', errorKey: '', errorText: '' });
      audio.playbackRate = this.#rate;
      this.#limitLoad(key);
      audio.play();
    } catch {
      this.stop();
      this.#fail(key, '录音回放失败，请重试');
    }
  }

  /** Also while the take is still loading. */
  pause(): void {
    if (!this.#audio) return;
    this.#state.playback = 'paused';
    quietly(() => this.#audio?.pause());
  }

  setRate(rate: number): void {
    this.#rate = rate;
    quietly(() => this.#audio && (this.#audio.playbackRate = rate));
  }

  /** Stops, and forgets what went wrong. */
  close(): void {
    this.stop();
    Object.assign(this.#state, { errorKey: '', errorText: '' });
  }

  stop(): void {
    clearTimeout(this.#loadTimer);
    const audio = this.#audio;
    this.#audio = undefined;
    this.#path = '';
    Object.assign(this.#state, { key: '', playback: 'idle' });
    quietly(() => audio?.stop());
    quietly(() => audio?.destroy());
  }

  #limitLoad(key: string): void {
    clearTimeout(this.#loadTimer);
    if (!this.options.loadLimitMs) return;
    this.#loadTimer = setTimeout(() => {
      if (this.#state.playback !== 'loading') return;
      this.stop();
      this.#fail(key, '录音加载超时，请重试');
    }, this.options.loadLimitMs);
  }

  #create(path: string, key: string): AudioContext {
    const audio = platform.media.createAudio();
    this.#audio = audio;
    this.#path = path;
    const leadsTo = { play: 'playing', pause: 'paused', stop: 'idle', ended: 'idle', error: 'idle' } as const;
    for (const event of Object.keys(leadsTo) as (keyof typeof leadsTo)[]) {
      audio.on(event, () => {
        if (this.#audio !== audio) return;
        this.#state.playback = leadsTo[event];
        if (event === 'error') this.#fail(key, this.options.unplayableText ?? '录音回放失败，请重新录制');
      });
    }
    audio.obeyMuteSwitch = false;
    audio.src = path;
    return audio;
  }

  #fail(errorKey: string, errorText: string): void {
    Object.assign(this.#state, { errorKey, errorText });
    platform.ui.toast({ title: errorText });
  }
}
