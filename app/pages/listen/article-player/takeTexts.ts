import type { TakePlayback } from '../../../utils/listen/takes/takePlayer';
import type { LocalRecordingResult, TakePhase } from '../../../utils/listen/takes/takeRecorder';
import { playTime } from '../../../utils/time/durationText';

/** All that the buttons of one sentence, or of the whole article, show of its take. */
export interface TakeView {
  /** Of its own take: idle while another one runs. */
  phase: TakePhase;
  /** Another take runs, or this one is being saved. */
  dimmed: boolean;
  take: LocalRecordingResult | undefined;
  playback: TakePlayback;
  error: string;
}

export const takeLength = ({ duration }: LocalRecordingResult): string => playTime(Math.round(duration));

function recordLabel({ phase, take }: TakeView, what: string, first: string): string {
  return { starting: '启动中', saving: '保存中', recording: `停止${what}`, idle: take ? `重录${what}` : first }[phase];
}

export const fullRecordLabel = (view: TakeView): string => recordLabel(view, '整篇', '录制整篇');

export const sentenceRecordLabel = (view: TakeView): string => recordLabel(view, '本句', '录本句');

export function fullRecordHint({ phase, take }: TakeView): string {
  return {
    starting: '正在启动麦克风，请稍候；再次点击可取消',
    recording: '正在连续录制，可滚动阅读全文',
    saving: '正在保存整篇录音…',
    idle: take ? `已录制 ${takeLength(take)}，可回放或重录` : '连续录制全文，不会覆盖单句录音',
  }[phase];
}

/** `sentenceNumber` is 0 without a sentence. */
export function floatingRecordLabel(phase: TakePhase, isOfArticle: boolean, sentenceNumber: number): string {
  if (phase === 'idle') return sentenceNumber ? `录制第 ${sentenceNumber} 句` : '暂无可录制内容';
  if (phase === 'saving') return '录音保存中';
  if (isOfArticle) return '整篇录音中';
  return phase === 'starting' ? '正在启动麦克风，点击取消' : '停止本句录音';
}
