import { percentOf } from '../../../../contract/arithmetic';
import { foldJapanese, toHiragana } from '../../../../contract/japanese/kana';
import { platform } from '../../../../platform/current';
import { haptics } from '../../haptics';
import { type LearningRoundSummary, normalizeRoundSummary } from '../../learning/roundSummary';
import { getAccountIdentity } from '../../login/identity';
import { withoutBlanks } from '../../text/withoutBlanks';
import { playTime } from '../../time/durationText';
import { secondsInFront, timeInFront } from '../../time/timeInFront';
import type { TrainingWord } from '../trainingWord';
import { WordVoice } from '../wordVoice';
import { type RoundKindName, roundKinds } from './kinds';

/** "peeked" is an answer that was shown on request. */
export type Verdict = 'right' | 'wrong' | 'skipped' | 'peeked';

/** The words of one round of spelling or dictation, and the way through them. */
export class TrainingRound {
  currentIdx = 0;
  /** What is typed or chosen for the current word. */
  answer = '';
  /** Of the current word; from then on its answer is shown. */
  lastResult: Verdict | null = null;
  /** By the place of the word. Going back to one keeps its verdict until it is answered again. */
  history: Verdict[] = [];
  /** Until the next word comes by itself; 0 when it doesn't. */
  autoNextSec = 0;
  doneDurationSec: number | null = null;
  readonly voice = new WordVoice();
  /** The login that may share the round. */
  readonly account = getAccountIdentity(platform.storage);

  private readonly startTime = timeInFront();
  private autoNextTimer: ReturnType<typeof setInterval> | undefined;

  constructor(
    readonly kind: RoundKindName,
    readonly words: readonly TrainingWord[],
    /** The meanings offered for each word of a dictation. */
    readonly options: readonly string[][],
    private readonly onFinish: () => void,
  ) {}

  get word(): TrainingWord {
    return this.words[this.currentIdx]!;
  }

  /** A word written in kana would give its own spelling away: it is asked by its sound and meaning. */
  get isAskedUnseen(): boolean {
    const { jp, kana } = this.word;
    return this.kind === 'spell' && foldJapanese(jp) === foldJapanese(kana);
  }

  get isLastWord(): boolean {
    return this.currentIdx === this.words.length - 1;
  }

  get doneStat() {
    const total = this.history.length;
    const correct = this.history.filter((verdict) => verdict === 'right').length;
    const time = playTime(this.doneDurationSec ?? 0);
    return { total, correct, wrong: total - correct, acc: percentOf(correct, total), time };
  }

  get summary(): LearningRoundSummary | null {
    const { total, correct } = this.doneStat;
    return normalizeRoundSummary({
      mode: this.kind,
      wordCount: total,
      totalCount: total,
      correctCount: correct,
      questionTotal: total,
      questionCorrect: correct,
      durationSec: this.doneDurationSec,
    });
  }

  /** A reading in katakana may be typed in hiragana, which a phone's keyboard gives first. */
  isRight(answer: string): boolean {
    const right = withoutBlanks(roundKinds[this.kind].rightAnswer(this.word));
    return [right, toHiragana(right)].includes(withoutBlanks(answer));
  }

  setAnswer(answer: string): void {
    if (!this.lastResult) this.answer = answer;
  }

  confirm(): void {
    if (this.lastResult) return;
    if (!this.answer.trim()) return platform.ui.toast({ title: roundKinds[this.kind].texts.noAnswer });
    haptics.medium();
    this.reveal(this.isRight(this.answer) ? 'right' : 'wrong');
  }

  skip(): void {
    this.giveUp('skipped');
  }

  showAnswer(): void {
    this.giveUp('peeked');
  }

  manualNext(): void {
    if (!this.lastResult) return this.skip();
    haptics.light();
    this.nextWord();
  }

  prevWord(): void {
    if (this.currentIdx === 0) return;
    haptics.light();
    this.moveTo(this.currentIdx - 1);
  }

  playAudio(): void {
    haptics.light();
    this.voice.playAudio(this.word);
  }

  moveTo(index: number): void {
    this.pause();
    this.currentIdx = index;
    this.answer = '';
    this.lastResult = null;
    if (roundKinds[this.kind].isByEar || this.isAskedUnseen) this.playAudio();
  }

  /** While the page is out of sight, and for good when the round is left. */
  pause(): void {
    this.clearAutoNext();
    this.voice.killAudio();
  }

  /** From its full time. An answer that was asked for waits for the learner. */
  startAutoNext(): void {
    this.clearAutoNext();
    if (!this.lastResult || this.lastResult === 'peeked') return;
    this.autoNextSec = roundKinds[this.kind].autoNextSeconds;
    this.autoNextTimer = setInterval(() => {
      this.autoNextSec -= 1;
      if (this.autoNextSec === 0) this.nextWord();
    }, 1000);
  }

  private clearAutoNext(): void {
    clearInterval(this.autoNextTimer);
    this.autoNextSec = 0;
  }

  private giveUp(verdict: 'skipped' | 'peeked'): void {
    if (this.lastResult) return;
    haptics.light();
    this.reveal(verdict);
  }

  private reveal(verdict: Verdict): void {
    this.lastResult = this.history[this.currentIdx] = verdict;
    this.startAutoNext();
  }

  private nextWord(): void {
    if (!this.isLastWord) return this.moveTo(this.currentIdx + 1);
    if (this.doneDurationSec !== null) return;
    this.pause();
    this.doneDurationSec = secondsInFront(this.startTime);
    this.onFinish();
  }
}
