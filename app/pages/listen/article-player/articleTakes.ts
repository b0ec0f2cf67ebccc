import type { ListenSession } from '../../../mixins/listenRecordSessionMixin';
import type { TakeRequest } from '../../../utils/listen/takes/takeRecorder';
import { toast } from '../../../utils/toast';
import type { ArticlePlayback } from './articlePlayback';
import { floatingRecordLabel, type TakeView } from './takeTexts';

const ARTICLE_LIMIT_MS = 600_000;

/** A take for each sentence, and one of the whole article; neither replaces the other. */
export class ArticleTakes {
  /** Takes go with their page, so keys need not name the article. */
  readonly fullKey = 'full';

  constructor(
    private readonly session: ListenSession,
    private readonly playback: ArticlePlayback,
  ) {}

  /** A sentence is being recorded, or about to be. */
  get isOfSentence(): boolean {
    return this.#recorder.isRecording && this.#recorder.state.key !== this.fullKey;
  }

  /** What the record button of the mini player shows. */
  get floating() {
    const { phase, key } = this.#recorder.state;
    const { subs, curIdx } = this.playback.state;
    return {
      recordLabel: floatingRecordLabel(phase, key === this.fullKey, subs.length && curIdx + 1),
      recording: this.isOfSentence && phase === 'recording',
      recordDimmed: !this.isOfSentence && (subs.length === 0 || this.#recorder.isBusy),
    };
  }

  sentenceKey(index: number): string {
    return `sentence:${index}`;
  }

  viewOf(key: string): TakeView {
    const { myRecording } = this.session;
    const phase = this.#recorder.phaseOf(key);
    return {
      phase,
      dimmed: this.#recorder.isBusy && (phase === 'idle' || phase === 'saving'),
      take: this.session.takes[key],
      playback: myRecording.playbackOf(key),
      error: myRecording.errorOf(key),
    };
  }

  toggleSentenceRecording(index: number): void {
    const sentence = this.playback.state.subs[index];
    if (sentence) this.#toggle({ key: this.sentenceKey(index), lineId: sentence.id });
    else toast('当前句无法跟读');
  }

  toggleFullRecording(): void {
    if (this.playback.state.subs.length === 0) return toast('暂无可跟读内容');
    if (!this.#recorder.isBusy) this.playback.pointAtStart();
    this.#toggle({ key: this.fullKey, lineId: 0, limitMs: ARTICLE_LIMIT_MS });
  }

  /** The article may have moved on since the take began: it is stopped whichever sentence it is of. */
  toggleFromMiniPlayer(): void {
    if (this.isOfSentence) this.#recorder.toggle({ key: this.#recorder.state.key, lineId: 0 });
    else this.toggleSentenceRecording(this.playback.state.curIdx);
  }

  play(key: string): void {
    if (!this.session.takes[key]) toast(key === this.fullKey ? '暂无整篇录音' : '本句暂无录音');
    else if (this.#recorder.isBusy) toast('请先结束当前录音');
    else this.session.playMyRecording(key);
  }

  get #recorder() {
    return this.session.recorder;
  }

  #toggle(request: TakeRequest): void {
    const { isBusy, isRecording, state } = this.#recorder;
    if (!isBusy || (isRecording && state.key === request.key)) this.#recorder.toggle(request);
    else toast(isRecording ? '请先结束当前录音' : '录音正在保存，请稍候');
  }
}
