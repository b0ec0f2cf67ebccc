import { platform } from '../../../../platform/current';
import { whileLocked } from '../../../utils/async/whileLocked';
import { haptics } from '../../../utils/haptics';
import { type LearnFinishQuery, openRoundResult } from '../../../utils/learning/roundEnd';
import { type LearningRoundSummary, saveRoundSummary } from '../../../utils/learning/roundSummary';
import { type LearningMoment, trackLearning } from '../../../utils/learning/roundTracking';
import { pageOpenFailed } from '../../../utils/navigation/pageOpenFailed';
import { countStudyTime, forgetRound, type RoundWithProgress } from './progress';
import { type ClassicRound, taskIdOf } from './round';
import { flushResults, reportTeamProgress, type TeamRound } from './team';

export const endingState = () => ({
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

/** After the last exercise. The result is that of the whole round, what can be shared that of this visit. */
export function finishSessionAfterInterleave(round: EndingRound): void {
  if (round.sessionFinished) return;
  const { counters, countersBefore: before } = round;
  const { interleaveCorrect: passed, interleaveQuestionTotal: total, interleaveQuestionCorrect: correct } = counters;
  const passedNow = passed - (before?.interleaveCorrect ?? 0);
  round.clearDailyTaskReference();
  endRound(
    round,
    {
      wordCount: passedNow,
      totalCount: passedNow,
      correctCount: passedNow,
      questionTotal: total - (before?.interleaveQuestionTotal ?? 0),
      questionCorrect: correct - (before?.interleaveQuestionCorrect ?? 0),
    },
    { question_total: total, question_correct: correct },
  );
}

/** On the last card of a team round. The page stays until the server has every word: they would be lost with it. */
export function finishLearn(round: EndingRound): Promise<void> {
  return whileLocked(round, 'finishing', async () => {
    haptics.medium();
    await flushResults(round);
    if (round.results.length > 0) return;
    await reportTeamProgress(round);
    const learned = learnedCountOf(round);
    endRound(round, { wordCount: learned, totalCount: round.words.length, correctCount: learned });
  });
}

function endRound(
  round: EndingRound,
  ofVisit: Partial<LearningRoundSummary>,
  questions: Pick<LearnFinishQuery, 'question_total' | 'question_correct'> = {},
): void {
  const { words, counters, countersBefore, dailyTask, pendingWords } = round;
  // Where a round was gone on with, its list has only what had not passed until then.
  const total = Math.max(words.length, dailyTask?.task_count ?? 0, pendingWords?.pendingScopeIds.length ?? 0);
  const learned = learnedCountOf(round) + total - words.length;
  countStudyTime(round);
  const secondsOf = (ms: number): number => Math.max(0, Math.round(ms / 1000));
  const durationSec = secondsOf(counters.studyMs - (countersBefore?.studyMs ?? 0));
  round.sessionFinished = true;
  trackRound(round, 'finish', { word_count: learned || total, known_count: learned });
  forgetRound(round);

  const resultId = saveRoundSummary(
    platform.storage,
    { mode: 'classic', ...ofVisit, durationSec },
    round.roundShareEpoch,
  );
  round.resultQuery = {
    round_result_id: resultId,
    mode: 'classic',
    learned,
    total,
    // No round ends before each of its words has passed.
    correct: learned,
    ...questions,
    duration: secondsOf(counters.studyMs),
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
