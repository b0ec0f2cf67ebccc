import { reactive } from 'vue';
import { platform } from '../../../../platform/current';
import { Emitter } from '../../../../platform/emitter';
import type { AudioContext, VideoEvents, VideoPlayer } from '../../../../platform/platform';
import { quietly } from '../../audio/quietly';
import { StallWatch } from '../../audio/stallWatch';
import { toMediaSeekSeconds } from './seeking';

/** Told alike for video and audio. */
interface MediaEvents extends Pick<VideoEvents, 'play' | 'pause' | 'ended' | 'timeupdate' | 'fullscreenchange'> {
  /** Its length is known: a video has its metadata, a sound can play. */
  loaded: void;
  error: unknown;
  audioCreated: void;
}

/** Plays a material's video or, where it has none, its sound. It knows no lines and no loops. */
export class MediaPlayer {
  readonly state = reactive({
    videoUrl: '',
    audioUrl: '',
    /** Seconds, as the player tells them; 0 until it has. */
    duration: 0,
    rate: 1,
    errorText: '',
    videoTrackMissing: false,
    /** Between the wish to play and the first picture or sound. */
    isStarting: false,
    /** A new one builds a fresh video. */
    videoRenderKey: 0,
  });
  readonly events = new Emitter<MediaEvents>();
  video: VideoPlayer | undefined;
  audio: AudioContext | undefined;
  isPortrait = false;
  #isAudioReady = false;
  #isRunning = false;
  /** What was asked of a sound that could not play yet. */
  #held: { seek?: number; play?: boolean } = {};
  #time = 0;
  readonly #stalls = new StallWatch(() => this.#time);

  constructor(private readonly logTag: string) {}

  get hasVideo(): boolean {
    return this.state.videoUrl !== '';
  }

  get hasAudio(): boolean {
    return !this.hasVideo && this.state.audioUrl !== '';
  }

  get hasSource(): boolean {
    return this.hasVideo || this.hasAudio;
  }

  get isPlayable(): boolean {
    return this.hasSource && !this.state.errorText && !this.state.videoTrackMissing;
  }

  /** Where a seek to this position really goes: Android's video knows whole seconds only. */
  seekable(seconds: number): number | null {
    return toMediaSeekSeconds(seconds, this.hasVideo && platform.native?.os === 'Android');
  }

  /** For every video that the page builds. */
  attach(video: VideoPlayer): void {
    this.video = video;
    this.#isRunning = false;
    for (const event of ['play', 'pause', 'ended'] as const) video.on(event, () => this.#tell(event));
    video.on('timeupdate', (time) => this.#tellTime(time));
    video.on('fullscreenchange', (change) => this.events.emit('fullscreenchange', change));
    video.on('loadedmetadata', (metadata) => this.#onLoadedMeta(metadata));
    video.on('error', (failure) => this.#onError(failure));
  }

  play(): void {
    this.#stalls.start();
    this.state.isStarting = !this.#isRunning;
    try {
      if (this.hasVideo) return this.video?.play();
      const audio = this.#readyAudio();
      if (audio) audio.play();
      else this.#held.play = true;
    } catch (failure) {
      this.#onError(failure);
    }
  }

  pause(): void {
    this.#held.play = false;
    this.#stalls.stop();
    [this.#isRunning, this.state.isStarting] = [false, false];
    quietly(() => (this.hasVideo ? this.video : this.audio)?.pause());
  }

  seek(seconds: number): void {
    quietly(() => {
      if (this.hasVideo) return this.video?.seek(seconds);
      const audio = this.#readyAudio();
      if (audio) audio.seek(seconds);
      else this.#held.seek = seconds;
    });
  }

  setRate(rate: number): void {
    this.state.rate = rate;
    quietly(() => (this.hasVideo ? this.video?.rate(rate) : this.audio && (this.audio.playbackRate = rate)));
  }

  /** After a failure. A video is built anew with the next drawing. */
  renew(): void {
    Object.assign(this.state, { errorText: '', videoTrackMissing: false });
    if (this.hasVideo) this.state.videoRenderKey += 1;
  }

  releaseAudio(): void {
    const { audio } = this;
    [this.audio, this.#isAudioReady, this.#isRunning, this.#held] = [undefined, false, false, {}];
    this.#stalls.stop();
    quietly(() => audio?.destroy());
  }

  /** Begins to load the sound if nobody has yet. */
  #readyAudio(): AudioContext | undefined {
    if (this.hasAudio && !this.audio) this.#createAudio();
    return this.#isAudioReady ? this.audio : undefined;
  }

  #createAudio(): void {
    const audio = platform.media.createAudio();
    this.audio = audio;
    audio.on('canplay', () => this.#onCanPlay(audio));
    for (const event of ['play', 'pause', 'ended'] as const) audio.on(event, () => this.#tell(event));
    audio.on('stop', () => this.#tell('pause'));
    audio.on('timeupdate', () => this.#tellTime(audio.currentTime));
    audio.on('error', (failure) => this.#onError(failure));
    audio.obeyMuteSwitch = false;
    audio.src = this.state.audioUrl;
    this.events.emit('audioCreated', undefined);
  }

  /** In full screen, the system's own buttons play and pause, too. */
  #tell(event: 'play' | 'pause' | 'ended'): void {
    if (event === 'play') this.#stalls.start();
    else this.#stalls.stop();
    this.#isRunning = event === 'play';
    this.state.isStarting = false;
    this.events.emit(event, undefined);
  }

  #tellTime(time: number): void {
    this.#time = time;
    this.events.emit('timeupdate', time);
  }

  #onCanPlay(audio: AudioContext): void {
    const { seek, play } = this.#held;
    [this.#isAudioReady, this.#held] = [true, {}];
    if (audio.duration > 0) this.state.duration = audio.duration;
    this.setRate(this.state.rate);
    if (seek !== undefined) this.seek(seek);
    if (play) this.play();
    this.events.emit('loaded', undefined);
  }

  #onLoadedMeta({ duration, width, height }: VideoEvents['loadedmetadata']): void {
    const { state } = this;
    const hasPicture = Number(width) > 0 && Number(height) > 0;
    if (duration > 0) state.duration = duration;
    if (hasPicture) this.isPortrait = Number(height) > Number(width);
    state.errorText = '';
    state.videoTrackMissing = (width !== undefined || height !== undefined) && !hasPicture;
    if (state.videoTrackMissing) console.warn(`${this.logTag} 视频源未检测到画面轨道`, state.videoUrl);
    // A fresh video begins at 1x, whatever the button says.
    this.setRate(state.rate);
    this.events.emit('loaded', undefined);
  }

  #onError(failure: unknown): void {
    console.error(`${this.logTag} 媒体加载失败`, failure);
    this.#stalls.stop();
    this.state.isStarting = false;
    this.state.errorText = this.hasVideo ? '视频加载失败，请检查网络后重试' : '音频加载失败，请检查网络后重试';
    this.events.emit('error', failure);
    if (!this.audio) return;
    // The next sound goes on where this one broke off.
    const seek = this.#held.seek ?? this.audio.currentTime;
    this.releaseAudio();
    this.#held = { seek };
  }
}
