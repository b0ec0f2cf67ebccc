import { reactive } from 'vue';
import { ttsWordAudioUrl } from '../../../utils/audio/wordAudioUrl';
import type { ListenedMaterial } from '../../../utils/listen/playback/listenedMaterial';
import { type articleLoopModes, randomOther } from '../../../utils/listen/playback/loopModes';
import { clampFraction, wordIndexAt } from '../../../utils/listen/text/tokens';
import { toast } from '../../../utils/toast';
import { ArticleAudio, type ArticleSource } from './articleAudio';
import { type ArticleSentence, sentenceAt, spanOf } from './articleSentences';

type ArticleLoopMode = (typeof articleLoopModes)[number];

interface ArticlePlaybackHost {
  material: ListenedMaterial;
  onAudioCreated(): void;
  onSound(): void;
  /** Playing has stopped without the learner asking for it. */
  onStopped(): void;
}

/** In the file of the whole, a sentence counts as over this long before its end. */
const END_LEAD_S = 0.03;
const MOST_FAILURES = 2;

/** Plays an article from whichever source each sentence has, and knows which sentence and word are heard. */
export class ArticlePlayback {
  readonly state = reactive({
    subs: [] as ArticleSentence[],
    /** Seconds; 0 while unknown. */
    totalDur: 0,
    pos: 0,
    curIdx: 0,
    curWordIdx: -1,
    isPlaying: false,
    speed: 1,
    loopMode: 'none' as ArticleLoopMode,
    usingTtsFallback: false,
  });

  readonly audio = new ArticleAudio({
    onCreated: () => this.host.onAudioCreated(),
    onPlay: () => {
      this.host.onSound();
      if (this.state.isPlaying) this.host.material.play();
    },
    onReady: () => {
      this.#markHealthy();
      this.state.totalDur ||= this.audio.duration;
    },
    onProgress: () => this.#onAudioProgress(),
    onEnded: () => this.#onAudioEnded(),
    onError: (mode) => this.#onAudioError(mode),
  });

  #articleAudioUrl = '';
  #realAudioFailureCount = 0;
  #fallbackNoticeShown = false;
  /** Where the next play begins, if not where the sound stands: a place in a clip that was chosen while paused, or the start after the end. */
  #pausedSeek: { index: number; fraction: number } | undefined;
  /** Sentences with nothing to hear that were passed since the last sound. */
  readonly #passedInSilence = new Set<number>();

  constructor(private readonly host: ArticlePlaybackHost) {}

  load(subs: ArticleSentence[], articleAudioUrl: string, durationS: number): void {
    const last = subs.at(-1);
    this.#articleAudioUrl = articleAudioUrl;
    Object.assign(this.state, {
      subs,
      totalDur: durationS || last?.endS || last?.timeS || 0,
      usingTtsFallback: !articleAudioUrl && !subs.some(({ audioUrl }) => audioUrl),
    });
  }

  setSpeed(speed: number): void {
    this.state.speed = speed;
    this.audio.setSpeed(speed);
  }

  play(): void {
    const { state, audio } = this;
    state.isPlaying = true;
    const chosen = this.#pausedSeek;
    this.#pausedSeek = undefined;
    if (chosen) return this.#playSentence(chosen.index, chosen.fraction);
    const holdsIt = audio.source?.mode === 'real' ? !this.#isClip(state.curIdx) : audio.clipIndex === state.curIdx;
    if (holdsIt) audio.play();
    else this.#playSentence(state.curIdx);
  }

  pause(): void {
    this.state.isPlaying = false;
    this.host.material.pause();
    this.audio.pause();
  }

  jumpTo(index: number): void {
    this.#pausedSeek = undefined;
    Object.assign(this.state, { isPlaying: true, curWordIdx: -1 });
    this.#playSentence(index);
  }

  /** For a take of the whole: the next play begins at the start. What is playing goes on. */
  pointAtStart(): void {
    if (!this.state.isPlaying) this.#pausedSeek = { index: 0, fraction: 0 };
    Object.assign(this.state, { curIdx: 0, pos: 0, curWordIdx: -1 });
  }

  seek(seconds: number): void {
    const { state } = this;
    state.pos = seconds;
    if (state.subs.length === 0) return;
    const index = sentenceAt(state.subs, seconds);
    const fraction = this.#follow(index, seconds);
    this.#pausedSeek = undefined;
    if (!this.#isClip(index)) this.#seekRealAudio(seconds);
    else if (state.isPlaying) this.#playSentence(index, fraction);
    else this.#pausedSeek = { index, fraction };
  }

  stopAll(): void {
    this.#stop();
    this.audio.release();
  }

  #stop(): void {
    this.state.isPlaying = false;
    this.#passedInSilence.clear();
    this.host.material.pause();
    this.host.onStopped();
  }

  #span(index: number) {
    return spanOf(
      this.state.subs,
      index,
      this.state.totalDur || (this.audio.source?.mode === 'real' ? this.audio.duration : 0),
    );
  }

  /** Whether the sentence is heard from its own file or as speech, not from the file of the whole. */
  #isClip(index: number): boolean {
    const hasRealAudio = this.#articleAudioUrl !== '' && this.#realAudioFailureCount < MOST_FAILURES;
    return !hasRealAudio || Boolean(this.state.subs[index]?.audioUrl);
  }

  /** Makes the sentence and its word at this time the current ones; answers with the share of it that lies behind. */
  #follow(index: number, seconds: number): number {
    const { start, end } = this.#span(index);
    const fraction = end > start ? clampFraction((seconds - start) / (end - start)) : 0;
    this.state.curIdx = index;
    this.state.curWordIdx = wordIndexAt(this.state.subs[index]?.words ?? [], fraction);
    return fraction;
  }

  #playSentence(index: number, fraction = 0): void {
    const { start, end } = this.#span(index);
    this.state.pos = start + (end - start) * fraction;
    this.#follow(index, this.state.pos);
    if (this.#isClip(index)) this.#playClip(index, fraction);
    else this.#seekRealAudio(this.state.pos);
  }

  #seekRealAudio(seconds: number): void {
    this.#cue({ mode: 'real', url: this.#articleAudioUrl }, { seconds });
  }

  #playClip(index: number, fraction: number): void {
    const { audioUrl, jp } = this.state.subs[index]!;
    const url = audioUrl || ttsWordAudioUrl(jp);
    if (!url) return this.#passInSilence(index);
    if (!audioUrl && !this.#fallbackNoticeShown) {
      this.#fallbackNoticeShown = true;
      toast('暂无整篇原音，已切换逐句朗读', 2200);
    }
    this.#cue({ mode: audioUrl ? 'sentence' : 'tts', url, index }, { fraction });
  }

  #cue(...cue: Parameters<ArticleAudio['cue']>): void {
    this.#passedInSilence.clear();
    this.audio.cue(...cue);
    if (this.state.isPlaying) this.audio.play();
  }

  /** It ends at once; sentences of this kind could start each other for ever. */
  #passInSilence(index: number): void {
    this.audio.pause();
    if (this.#passedInSilence.has(index)) return this.#stop();
    this.#passedInSilence.add(index);
    this.#onSentenceEnded();
  }

  #markHealthy(): void {
    if (this.audio.source?.mode !== 'real') return;
    this.#realAudioFailureCount = 0;
    this.state.usingTtsFallback = false;
  }

  #onAudioProgress(): void {
    const { state, audio } = this;
    this.#markHealthy();
    if (this.#pausedSeek) return;
    if (audio.source?.mode !== 'real') return this.#onClipProgress();
    const { time } = audio;
    state.pos = Math.min(time, state.totalDur || time);
    if (state.isPlaying && time >= this.#span(state.curIdx).end - END_LEAD_S && this.#leavesRealAudio()) return;
    this.#follow(sentenceAt(state.subs, time), time);
  }

  /** At the end of a sentence in the file of the whole: goes where the loop mode leads, unless that is straight on. */
  #leavesRealAudio(): boolean {
    const { loopMode, curIdx, subs } = this.state;
    if (loopMode === 'single') this.#playSentence(curIdx);
    else if (loopMode === 'random') this.#playSentence(randomOther(curIdx, subs.length));
    else if (subs[curIdx + 1]?.audioUrl) this.#playSentence(curIdx + 1);
    else return false;
    return true;
  }

  #onClipProgress(): void {
    const { clipIndex, duration, time } = this.audio;
    if (clipIndex < 0 || duration <= 0) return;
    const { start, end } = this.#span(clipIndex);
    const seconds = start + (end - start) * Math.min(1, time / duration);
    this.state.pos = Math.min(seconds, this.state.totalDur || end);
    this.#follow(clipIndex, seconds);
  }

  #onAudioEnded(): void {
    if (this.state.isPlaying) this.#onSentenceEnded(this.audio.source?.mode === 'real');
  }

  #onSentenceEnded(isEndOfAll = false): void {
    const { state } = this;
    const { loopMode, curIdx, subs } = state;
    if (loopMode === 'random') return this.#playSentence(randomOther(curIdx, subs.length));
    if (loopMode !== 'single' && !isEndOfAll && curIdx + 1 < subs.length) return this.#playSentence(curIdx + 1);
    if (loopMode === 'none') {
      state.pos = state.totalDur || state.pos;
      this.#pausedSeek = { index: 0, fraction: 0 };
      return this.#stop();
    }
    this.host.material.repeat(loopMode);
    this.#playSentence(loopMode === 'single' ? curIdx : 0);
  }

  #onAudioError(mode: ArticleSource['mode'] | undefined): void {
    console.error('[article-player] 参考音频加载失败', mode);
    if (mode !== 'real') {
      this.#stop();
      return toast(mode === 'sentence' ? '本句独立音频加载失败' : '逐句朗读加载失败，点击播放重试');
    }
    this.#realAudioFailureCount += 1;
    if (this.#realAudioFailureCount < MOST_FAILURES) {
      this.#stop();
      return toast('原音加载失败，点击播放重试', 2200);
    }
    this.state.usingTtsFallback = true;
    this.#fallbackNoticeShown = true;
    toast('原音连续加载失败，已切换逐句朗读', 2600);
    if (this.state.isPlaying) this.#playSentence(this.state.curIdx);
    else this.#stop();
  }
}
