/*
 * Ends a round: makes sure that the answers are saved and complete, stores the outcome and opens
 * the next page. `finishLearn` runs these checks in order and, in an activated session, lets the
 * server confirm the result first. `leaveBy` keeps the way out in `completion`, so a retry after
 * failed navigation repeats the navigation alone. Failures that can be repeated go through
 * `offerRetry`, which reopens the round and sets the flag that `retryAnswer` looks for.
 */
import { platform } from '../../../../../platform/current';
import { haptics } from '../../../../utils/haptics';
import { toast } from '../../../../utils/toast';
import {
  type ClassicInterleaveResult,
  GROUP_ANSWERED,
  type GroupAnsweredEvent,
} from '../../../../utils/learning/groups/handOver';
import { openRoundResult, VOCABULARY_HOME } from '../../../../utils/learning/roundEnd';
import { saveRoundSummary } from '../../../../utils/learning/roundSummary';
import { learningKeys, writeRecord } from '../../../../utils/learning/storageKeys';
import type { Exercise } from '../exercise';
import { errorMessage } from '../failures';
import { passedEntryIds, passedWordCount, wordsOf } from '../wordRecords';
import { readSession, requireSession } from '../requests';
import { stopQuestionAudio } from './questionAudio';
import { applySession, moveToQuestion, withClassicBundleKeys } from './session';
import {
  beginSubmission,
  discardClassicLocalAnswers,
  releaseClassicSubmission,
  SCOPE_CHANGED,
  stopForWorkbookGenerationConflict,
  stopWhenOutlived,
} from './stop';
import { resetWrongWordCard } from './wrongCard';

/** After the last question: hands the outcome to the cards, or to the result page where the exercise was opened on its own. */
export async function finishLearn(exercise: Exercise): Promise<void> {
  if (!exercise.isRunning) return;
  // The outcome has been dealt with already. Going through the steps below again would announce
  // and store it twice.
  if (exercise.completion) {
    if (!exercise.completion.isCurrent()) return discardClassicLocalAnswers(exercise, SCOPE_CHANGED);
    // `offerRetry` had reset this when the navigation failed.
    exercise.sessionFinished = true;
    return exercise.completion.navigate();
  }
  if (exercise.hasUnsavedAnswers) return stopWhenOutlived(exercise) ? undefined : toast('正在保存本轮作答，请稍候');
  // Comes before the search for open questions, because the confirmation can change the questions
  // and their answers.
  if (exercise.activatedSessionId && (exercise.submitting || !(await confirmAllPassed(exercise)))) return;

  exercise.clearCorrectAutoAdvance();
  // -1 when all are answered; otherwise the learner is taken to the first open one.
  const open = exercise.questions.findIndex(({ answered }) => !answered);
  if (open >= 0) {
    moveToQuestion(exercise, open);
    return toast('请完成剩余题目');
  }

  emitClassicGroupAnswered(exercise);
  haptics.medium();
  resetWrongWordCard(exercise);
  stopQuestionAudio(exercise);
  // From here on `completeClassicExit` returns at once, so an exit cannot clear the resume records
  // while the next page opens.
  exercise.sessionFinished = true;
  if (exercise.returnToClassic) returnToCards(exercise);
  else showResult(exercise);
}

/** Where the phone has judged by itself, the server has the last word. */
async function confirmAllPassed(exercise: Exercise): Promise<boolean> {
  const submission = beginSubmission(exercise);
  let hasPassed = false;
  try {
    const state = await readSession(submission.sessionId);
    if (submission.isCurrent()) {
      // The state of another session throws into the catch below and ends in an offer to retry,
      // before anything is applied.
      requireSession(state, submission.sessionId);
      // Applied first, so that the check below reads the server's answers and word results instead
      // of the local ones.
      applySession(exercise, withClassicBundleKeys(exercise, state), exercise.readResume());
      const passed = passedEntryIds(exercise.wordResults);
      // Both are required: a word whose questions are all answered but which has not passed keeps
      // the round open.
      hasPassed = exercise.questions.every(({ answered, entryId }) => answered && passed.includes(entryId));
      if (!hasPassed) toast('请完成剩余题目，学习结果以已保存作答为准');
    }
  } catch (failure) {
    if (submission.isCurrent() && !stopForWorkbookGenerationConflict(exercise, failure))
      offerRetry(exercise, errorMessage(failure, '学习结果尚未确认，请重试'));
  }
  // The release stands on the left so that it runs in every case. With `hasPassed` first, a round
  // that has not passed would never release its submission.
  return releaseClassicSubmission(exercise, submission) && hasPassed;
}

/**
 * Undoes the finished state, so that `finishLearn` can run again.
 */
function offerRetry(exercise: Exercise, text: string): void {
  exercise.sessionFinished = false;
  exercise.finishNeedsRetry = true;
  exercise.submitError = text;
  exercise.saveResume();
}

/** The cards prepare their next group on this, while they are still in the background. */
function emitClassicGroupAnswered({ returnToClassic, interleaveEnd: end, interleaveScope, context }: Exercise): void {
  // `end` must be a whole number from 0 up, so NaN and -1 announce nothing; neither does a round
  // without a positive task id.
  if (!returnToClassic || !Number.isInteger(end) || end < 0 || context.task_id <= 0) return;
  platform.events.emit(GROUP_ANSWERED, {
    end,
    scopeKey: interleaveScope,
    taskId: context.task_id,
    workbookId: context.workbook_id,
    restartGeneration: context.restart_generation,
  } satisfies GroupAnsweredEvent);
}

/**
 * `learned` and `correct` count words, the two question figures count questions. The time is
 * rounded to seconds: 90500 ms give 91, and a negative time gives 0.
 */
const figuresOf = ({ questions, wordResults, studyMs }: Exercise) => ({
  learned: wordsOf(questions).length,
  correct: passedWordCount(wordResults, questions),
  questionTotal: questions.length,
  questionCorrect: questions.filter(({ isCorrect }) => isCorrect).length,
  duration: Math.max(0, Math.round(studyMs / 1000)),
});

function returnToCards(exercise: Exercise): void {
  const { context, storageAccountId } = exercise;
  const result: ClassicInterleaveResult = {
    resultVersion: 1,
    workbookId: context.workbook_id,
    restartGeneration: context.restart_generation,
    taskId: context.task_id,
    endIndex: exercise.interleaveEnd,
    scopeKey: exercise.interleaveScope,
    entryIds: context.entry_ids,
    passedEntryIds: passedEntryIds(exercise.wordResults),
    skipped: exercise.skippedItems,
    ...figuresOf(exercise),
    completedAt: Date.now(),
  };
  // Returns before `leaveBy`, so `completion` stays unset and a retry goes through the whole
  // finish, including this write. Without an account id nothing is written and the way out is
  // still taken.
  if (storageAccountId && !writeRecord(platform.storage, learningKeys.exerciseResult(storageAccountId), result))
    return offerRetry(exercise, '作答已保存，页面进度暂未保存，请重试');
  const { nav } = platform;
  // With a single page on the stack there is nothing to go back to, so the home page is launched
  // instead.
  leaveBy(exercise, () => (nav.pages().length > 1 ? nav.back() : nav.relaunch(VOCABULARY_HOME)));
}

function showResult(exercise: Exercise): void {
  const { learned, correct, questionTotal, questionCorrect, duration } = figuresOf(exercise);
  const summary = {
    mode: 'classic',
    wordCount: learned,
    totalCount: learned,
    correctCount: correct,
    questionTotal,
    questionCorrect,
    durationSec: duration,
  };
  // The id may be missing. The result page then gets an empty one, but the figures travel with the
  // call in any case.
  const id = saveRoundSummary(platform.storage, summary, exercise.loginEpoch);
  leaveBy(exercise, () =>
    openRoundResult({
      mode: 'classic',
      learned,
      total: learned,
      correct,
      question_total: questionTotal,
      question_correct: questionCorrect,
      duration,
      round_result_id: id ?? '',
    }),
  );
}

/** The records by which the round can be resumed stay until the way out has worked. */
function leaveBy(exercise: Exercise, go: () => Promise<void>): void {
  // Captured now and compared when the navigation ends, as the account or the round may have
  // changed by then.
  const { identity, clientToken, seq } = exercise.captureClassicAnswerIdentity();
  const isCurrent = (): boolean =>
    clientToken === exercise.context.client_token && exercise.isSameAccount() && exercise.isIdentityCurrent(identity);
  const arrived = (): void => {
    // For a changed round the resume records are left alone, since they may belong to the new one.
    if (!isCurrent()) return;
    exercise.clearResume();
    exercise.completion = null;
  };
  const failed = (): void => {
    // The same round gets a retry. A changed one is discarded only if no other load has begun
    // since.
    if (isCurrent()) offerRetry(exercise, '作答已保存，页面打开失败，请重试');
    else if (seq === exercise.loadSeq) discardClassicLocalAnswers(exercise, SCOPE_CHANGED);
  };
  // Set before the first call, so that a failed navigation leaves something for `finishLearn` to
  // repeat. Both outcomes are handled here, and the caller does not wait for them.
  exercise.completion = { isCurrent, navigate: () => void go().then(arrived, failed) };
  exercise.completion.navigate();
}
