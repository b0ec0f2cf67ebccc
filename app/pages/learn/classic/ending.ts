import { platform } from '../../../../platform/current';
import { whileLocked } from '../../../utils/async/whileLocked';
import { haptics } from '../../../utils/haptics';
import { type LearnFinishQuery, openRoundResult } from '../../../utils/learning/roundEnd';
import { saveRoundSummary } from '../../../utils/learning/roundSummary';
import { type LearningMoment, trackLearning } from '../../../utils/learning/roundTracking';
import { pageOpenFailed } from '../../../utils/navigation/pageOpenFailed';
import { forgetRound, type RoundWithProgress } from './progress';
import { type ClassicRound, taskIdOf } from './round';
import { flushResults, hasUnsentWords, reportTeamProgress, type TeamRound } from './team';

export const endingState = () => ({
  startTime: 0,
  /** The login that began the round: no other one may share it. */
  roundShareEpoch: -1,
  startTracked: false,
  /** A team's words are being sent. */
  finishing: false,
  /** Of a round that has ended. */
  resultQuery: null as LearnFinishQuery | null,
  openingResult: false,
});

export type EndingRound = RoundWithProgress &
  TeamRound &
  ReturnType<typeof endingState> & { clearDailyTaskReference(): void };

export const learnedCountOf = ({ words }: ClassicRound): number => words.filter(({ learned }) => learned).length;

export const trackRound = (round: ClassicRound, moment: LearningMoment, props: Record<string, unknown>): void =>
  trackLearning('classic', moment, props, round.workbookId);

/** After the last exercise. The result is that of the whole task, and what can be shared says the same. */
export function finishSessionAfterInterleave(round: EndingRound): void {
  if (round.sessionFinished) return;
  const { counters } = round;
  round.clearDailyTaskReference();
  endRound(round, {
    correct: counters.interleaveCorrect,
    question_total: counters.interleaveQuestionTotal,
    question_correct: counters.interleaveQuestionCorrect,
  });
}

/** On the last card of a team round. The page stays until the server has every word: they would be lost with it. */
export function finishLearn(round: EndingRound): Promise<void> {
  return whileLocked(round, 'finishing', async () => {
    haptics.medium();
    await flushResults(round);
    await reportTeamProgress(round);
    if (hasUnsentWords(round)) return;
    endRound(round, { correct: learnedCountOf(round) });
  });
}

function endRound(
  round: EndingRound,
  figures: Pick<LearnFinishQuery, 'correct' | 'question_total' | 'question_correct'>,
): void {
  // A task that was gone on with lists only what had not passed until then.
  const passedBefore = Math.max(0, (round.dailyTask?.task_count ?? 0) - round.words.length);
  const learned = learnedCountOf(round) + passedBefore;
  const total = round.words.length + passedBefore;
  const duration = Math.max(0, Math.round((Date.now() - round.startTime) / 1000));
  round.sessionFinished = true;
  trackRound(round, 'finish', { word_count: learned || total, known_count: figures.correct || learned });
  forgetRound(round);

  const { correct: correctCount, question_total: questionTotal, question_correct: questionCorrect } = figures;
  const summary = {
    mode: 'classic',
    wordCount: learned,
    totalCount: total,
    correctCount,
    questionTotal,
    questionCorrect,
    durationSec: duration,
  };
  const resultId = saveRoundSummary(platform.storage, summary, round.roundShareEpoch);
  round.resultQuery = {
    round_result_id: resultId,
    mode: 'classic',
    learned,
    total,
    ...figures,
    duration,
    task_id: taskIdOf(round),
  };
  void showResult(round);
}

/** Only from the page on top, whose place the result takes. Where it cannot be opened, "完成" tries again. */
export async function showResult(round: EndingRound): Promise<void> {
  const { resultQuery: query } = round;
  if (!query || !round.pageVisible) return;
  await whileLocked(round, 'openingResult', () => openRoundResult(query).catch(pageOpenFailed));
}
