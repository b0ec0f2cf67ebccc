/*
 * Carries an answer from the tap to its confirmation. A choice is compared with the bundle's key,
 * entered in `localFeedback` and queued in one go; the outbox sends it once a session is
 * activated, and `acknowledge` removes the local verdict when the server agrees. A preview can
 * start this before the session exists, and `activateClassicBundle` then joins the two.
 * `localFeedback` is keyed by question key and holds verdicts that are still unconfirmed.
 */
import { recordOf } from '../../../../utils/records/fields';
import { classicBundleCache } from '../../../../utils/learning/caches/classicBundle';
import type { Exercise, ResumeFields } from '../exercise';
import {
  classicExpectedQuestion,
  errorMessage,
  isClassicContentChangedError,
  isWorkbookGenerationConflict,
} from '../failures';
import { ClassicAnswerOutbox, type ClassicOutboxItem } from '../outbox';
import { type ClassicExerciseQuestion, normalizeQuestions } from '../../../../utils/learning/questions/question';
import { validateQueue } from '../validateQueue';
import { type ExerciseFields, sendAnswer } from '../requests';
import { type AnswerResult, applyClassicAnswerResult, readStoredAnswer } from './answerResult';
import { scheduleCorrectAutoAdvance } from './moving';
import { prefetchClassicQuestionAudio } from './questionAudio';
import { applySession, bundleIn, ensureClassicCardViewed, showQuestion, withClassicBundleKeys } from './session';
import { discardClassicLocalAnswers, stopForWorkbookGenerationConflict } from './stop';
import { openWrongWordCard, resetWrongWordCard } from './wrongCard';

/*
 * With a bundle the phone judges at once and the answers follow in the outbox. The server's verdict always wins; without a usable bundle it
 * is simply asked for each.
 */

/** Shows the questions that were fetched ahead, if there are any, before the session exists. Answers given now wait for it. */
export function beginClassicBundlePreview(exercise: Exercise): void {
  exercise.dropBundle();
  exercise.previewDigest = '';
  const { context, classicBundleScope: scope } = exercise;
  // Without a book or words there is no fence, and so no preview.
  const fence = (exercise.fence = scope.workbook_id && scope.entry_ids.length > 0 ? exercise.bundleIdentity() : null);
  const preview =
    fence && context.preparation_token && classicBundleCache.take(context.preparation_token, fence, scope);
  if (!preview || !exercise.isFenceCurrent()) return;

  try {
    const queue = { questions: normalizeQuestions(preview.bundle.questions), skipped: [], unavailable: [] };
    validateQueue(queue, { ...recordOf(preview.bundle.scope), client_token: context.client_token }, context);
    // A preview stands for a session not yet begun, so a question already answered or still to be
    // made rules it out.
    if (queue.questions.some(({ answered, pendingGeneration }) => answered || pendingGeneration)) return;
    exercise.queue = queue;
  } catch {
    // The session brings its own questions.
    return;
  }
  exercise.wordResults = {};
  exercise.bundle = preview;
  exercise.previewDigest = preview.bundle.bundle_digest;
  // Stays up until `activateClassicBundle` lowers it, and holds off a live refresh until then.
  exercise.bundleActivating = true;
  exercise.loading = false;
  installClassicAnswerOutbox(exercise);
  showQuestion(exercise, 0);
}

/** Takes in the session that was made or resumed; `false` when it is no longer wanted. */
export function activateClassicBundle(
  exercise: Exercise,
  answer: ExerciseFields,
  record: ResumeFields | null,
): boolean {
  const identity = exercise.captureClassicAnswerIdentity();
  if (!exercise.isCurrentClassicAnswer(identity)) return false;
  exercise.fence ??= identity.identity;
  const offered = bundleIn(exercise, answer);
  // The session's bundle must be the one previewed. With digest 'a' on screen, an offered 'a' is
  // taken, while 'b' or none gives `null`. Without a preview the digest is empty, and any valid
  // offer is taken.
  const bundle = [offered?.bundle.bundle_digest, ''].includes(exercise.previewDigest) ? offered : null;
  const shownKey = bundle && exercise.currentQuestion.questionKey;
  if (!bundle) {
    exercise.dropBundle();
    resetWrongWordCard(exercise);
  }

  exercise.bundleActivating = false;
  exercise.clearSubmitError();
  // Questions without a known key all carry an empty one, so an empty key must not count as a
  // match.
  const isShown = ({ questionKey }: ClassicExerciseQuestion): boolean => questionKey !== '' && questionKey === shownKey;
  applySession(exercise, withClassicBundleKeys(exercise, answer), record, isShown);
  exercise.identityInvalid = false;
  if (!bundle) return true;

  exercise.bundle = bundle;
  // Set before `drain`, because `send` refuses an answer while no session is activated.
  exercise.activatedSessionId = exercise.sessionId;
  prefetchClassicQuestionAudio(exercise);
  // An outbox from the preview is kept, since it holds the answers given before the session came.
  if (!exercise.outbox) installClassicAnswerOutbox(exercise);
  void exercise.outbox?.drain();
  const { id, localAnswered } = exercise.currentQuestion;
  // `applySession` has called off any running timer, so a right answer given in the preview needs
  // a new one.
  if (localAnswered) scheduleCorrectAutoAdvance(exercise, id);
  return true;
}

/** `false` when the phone cannot judge this answer, or may not queue it. */
export function queueClassicLocalAnswer(exercise: Exercise, question: ClassicExerciseQuestion, key: string): boolean {
  const { bundle, outbox } = exercise;
  const correctAnswerKey = bundle && bundle.expires > Date.now() && bundle.feedback.get(question.questionKey);
  // Reading started at 1000 and answered at 4200 gives 3200 ms. A clock set back in between gives
  // 0, not a negative time.
  const costMs = Math.max(0, Date.now() - exercise.answerStartedAt);
  // Queued before anything is shown: if the outbox refuses, no verdict appears and the caller has
  // to take another way.
  if (!correctAnswerKey || !outbox?.enqueue({ key: question.questionKey, selectedKey: key, costMs })) return false;

  const verdict = { selectedKey: key, isCorrect: key === correctAnswerKey, correctAnswerKey };
  // A new object, not a change in place, because `refreshLiveLearningContent` compares references
  // to notice an answer.
  exercise.localFeedback = { ...exercise.localFeedback, [question.questionKey]: verdict };
  exercise.bundlePending = outbox.pending;
  if (verdict.isCorrect) scheduleCorrectAutoAdvance(exercise, question.id);
  else void openWrongWordCard(exercise, question.entryId);
  if (exercise.activatedSessionId) void outbox.drain();
  return true;
}

export function installClassicAnswerOutbox(exercise: Exercise): void {
  const identity = exercise.captureClassicAnswerIdentity();
  // The session id is read at each call, as an outbox installed for a preview starts without one.
  const isCurrent = (): boolean =>
    exercise.isCurrentClassicAnswer(identity, exercise.activatedSessionId || exercise.sessionId);
  const outbox: ClassicAnswerOutbox = new ClassicAnswerOutbox<AnswerResult>({
    isCurrent,
    send: (item) => send(exercise, item, isCurrent),
    acknowledged(item, result) {
      acknowledge(exercise, item, result);
      // The item just acknowledged is taken off the count, which does not go below zero.
      exercise.bundlePending = Math.max(0, outbox.pending - 1);
    },
    failed(failure) {
      if (stopForWorkbookGenerationConflict(exercise, failure)) return;
      // The learner stays on the question, where the error and the chance to retry belong.
      exercise.clearCorrectAutoAdvance();
      exercise.submitError = failureText(failure);
    },
  });
  exercise.outbox = outbox;
}

async function send(exercise: Exercise, item: ClassicOutboxItem, isCurrent: () => boolean): Promise<AnswerResult> {
  const { activatedSessionId: sessionId } = exercise;
  if (!sessionId) throw new Error('练习尚未确认');
  const question = exercise.questions.find(({ questionKey }) => questionKey === item.key);
  if (!question?.id) throw new Error('题目已变化，请重新加载');
  try {
    // The report on the card must get through before the answer is sent; the page may have changed
    // by then, hence the check after it.
    await ensureClassicCardViewed(exercise, question.entryId);
    if (!isCurrent()) throw new Error('学习页面已失效');
    return {
      question,
      key: item.selectedKey,
      data: await sendAnswer(sessionId, question, item.selectedKey, item.costMs),
    };
  } catch (failure) {
    if (!isCurrent() || isWorkbookGenerationConflict(failure)) throw failure;
    // A request can fail after the server has stored the answer, so it is read back. If 'B' was
    // sent and 'B' is stored, that counts as success; with 'C' or nothing stored, the first
    // failure is passed on.
    const stored = await readStoredAnswer(sessionId, question);
    if (stored?.key !== item.selectedKey) throw failure;
    return stored;
  }
}

function acknowledge(exercise: Exercise, item: ClassicOutboxItem, result: AnswerResult): void {
  applyClassicAnswerResult(exercise, result, 'outbox');
  const confirmed = exercise.questions[exercise.indexOfQuestion(result.question.id)];
  const { [item.key]: local, ...unconfirmed } = exercise.localFeedback;
  // A local verdict that is missing or differs from the server's discards all local answers. The
  // throw keeps the outbox from taking this item as done.
  if (!confirmed?.answered || confirmed.isCorrect !== local?.isCorrect) {
    discardClassicLocalAnswers(exercise, '判分状态已更新，请重新加载确认作答');
    throw new Error('判分状态已更新');
  }
  exercise.localFeedback = unconfirmed;
  scheduleCorrectAutoAdvance(exercise, confirmed.id);
}

/**
 * The two known causes come first, as the general message would not tell the learner what to do.
 */
function failureText(failure: unknown): string {
  if (isClassicContentChangedError(failure)) return '学习内容已更新，正在同步最新题目';
  if (classicExpectedQuestion(failure)) return '作答顺序与已保存的进度不一致，请先完成前面的题目后重试';
  return errorMessage(failure, '保存失败，请重试');
}
