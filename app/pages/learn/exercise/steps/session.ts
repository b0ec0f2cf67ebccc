import { clamp } from '../../../../../contract/arithmetic';
import type { SessionRecord } from '../../../../../contract/vocabulary/exercise';
import { platform } from '../../../../../platform/current';
import { workbookApi } from '../../../../api/workbookApi';
import { sameLogin } from '../../../../utils/async/latest';
import { isRecord, numberIn, recordOf, textIn } from '../../../../utils/records/fields';
import { validateClassicClientBundle, type ValidatedBundle } from '../../../../utils/learning/caches/classicBundle';
import { parseEntryIds } from '../../../../utils/learning/entryIds';
import { positiveId } from '../../../../utils/records/positiveId';
import type { Exercise, ResumeFields } from '../exercise';
import { errorMessage } from '../failures';
import { type ClassicExerciseQuestion, questionIdOf } from '../../../../utils/learning/questions/question';
import { entryIdsIn, generatedIdsIn, readQueue, type ScopeFields } from '../validateQueue';
import { normalizeWordResults } from '../wordRecords';
import { type ExerciseFields, readSession, sessionIdIn, SILENT, unwrapData } from '../requests';
import { activateQuestionAudio, prefetchClassicQuestionAudio } from './questionAudio';
import { stopForWorkbookGenerationConflict } from './stop';

export const BUNDLE_CHANGED = '练习题包已变化，请重新加载确认作答';

export const bundleIn = (exercise: Exercise, answer: ExerciseFields): ValidatedBundle | null =>
  validateClassicClientBundle(answer.client_bundle, exercise.bundleIdentity(), exercise.classicBundleScope);

const keysById = (bundle: ValidatedBundle | null): Map<number, string> =>
  new Map([...(bundle?.byKey ?? [])].map(([key, question]) => [questionIdOf(question), key]));

/** A question's key is believed only where a valid bundle names it. */
export function withClassicBundleKeys(exercise: Exercise, answer: ExerciseFields): ExerciseFields {
  const { questions } = answer;
  if (!Array.isArray(questions)) return answer;
  const known = exercise.questions.map(({ id, questionKey }) => [id, questionKey] as const);
  const keys = new Map([...known, ...keysById(bundleIn(exercise, answer))]);
  const keyed = (raw: unknown) => (isRecord(raw) ? { ...raw, question_key: keys.get(questionIdOf(raw)) ?? '' } : raw);
  return { ...answer, questions: questions.map(keyed) };
}

/** Takes the bundle that has come with an answer in the place of the one in use. */
export function adoptClassicFeedbackBundle(exercise: Exercise, answer: ExerciseFields): void {
  const bundle = bundleIn(exercise, answer);
  if (!bundle) throw new Error(BUNDLE_CHANGED);
  const keys = keysById(bundle);
  exercise.bundle = bundle;
  exercise.questions = exercise.questions.map((one) => ({ ...one, questionKey: keys.get(one.id) ?? one.questionKey }));
  prefetchClassicQuestionAudio(exercise);
}

export function captureSessionScope({ context }: Exercise, answer: ExerciseFields): ScopeFields {
  const generated = generatedIdsIn(answer);
  return {
    entry_ids: entryIdsIn(answer),
    // An empty list in its place would refuse every makeup question.
    ...(generated && { generated_entry_ids: generated }),
    workbook_id: numberIn(answer, 'workbook_id') || Number(context.workbook_id),
    restart_generation: answer.restart_generation ?? context.restart_generation,
    source: textIn(answer, 'source') || context.source,
    chapter_id: answer.chapter_id ?? context.chapter_id,
    client_token: textIn(answer, 'client_token') || context.client_token,
  };
}

/**
 * Puts a session's state on the page, whole or not at all. The learner is shown the question that `stayOn` picks, else the one at which the
 * session stands.
 */
export function applySession(
  exercise: Exercise,
  answer: ExerciseFields,
  record: ResumeFields | null,
  stayOn: (question: ClassicExerciseQuestion) => boolean = () => false,
): void {
  exercise.clearCorrectAutoAdvance();
  const queue = readQueue(answer, exercise.context);
  const sessionId = sessionIdIn(answer) || exercise.sessionId;
  if (!sessionId) throw new Error('练习会话无效，请重新加载');
  exercise.sessionId = sessionId;
  if (numberIn(answer, 'restart_generation') !== exercise.context.restart_generation)
    throw new Error('词书已重新开始，请返回后重新进入');

  if (answer.content_revision) {
    exercise.host.liveLearningRevision = textIn(answer, 'content_revision');
    exercise.host.liveLearningScope = exercise.liveScope;
  }
  exercise.sessionScope = captureSessionScope(exercise, answer);
  exercise.studyMsBefore ??= positiveId(record?.study_ms);
  exercise.queue = queue;
  exercise.wordResults = normalizeWordResults(answer.word_results ?? answer.wordResults);
  const wrongIds = queue.questions.filter((one) => one.answered && !one.isCorrect).map(({ entryId }) => entryId);
  exercise.errorEntryIds.clear();
  for (const id of [...parseEntryIds(record?.error_entry_ids), ...wrongIds]) exercise.errorEntryIds.add(String(id));

  const stayed = queue.questions.findIndex(stayOn);
  const wanted =
    Number(recordOf<SessionRecord['progress']>(answer.progress).current_index ?? record?.current_index) || 0;
  showQuestion(exercise, stayed >= 0 ? stayed : positionIn(queue.questions, wanted));
}

/** The wanted question if that is open, else the first open one, else the last. */
function positionIn(questions: ClassicExerciseQuestion[], wanted: number): number {
  const last = Math.max(0, questions.length - 1);
  const open = questions.findIndex(({ answered }) => !answered);
  const clamped = clamp(Math.trunc(wanted), 0, last);
  if (open < 0) return last;
  return questions[clamped]!.answered ? open : clamped;
}

export function showQuestion(exercise: Exercise, index: number): void {
  exercise.clearCorrectAutoAdvance();
  exercise.currentIndex = index;
  exercise.answerStartedAt = Date.now();
  if (!exercise.wrongCard.visible) activateQuestionAudio(exercise);
  if (exercise.bundle) prefetchClassicQuestionAudio(exercise);
  preloadCurrentCardViewed(exercise);
  exercise.saveResume();
}

/** Goes to a question by the learner's wish, and fetches it where only its place is there. */
export function moveToQuestion(exercise: Exercise, index: number): void {
  exercise.clearSubmitError();
  showQuestion(exercise, index);
  if (exercise.currentQuestion.pendingGeneration) void retryGeneration(exercise);
}

/** Every answer waits for this report on its word. It is made once, unless the server says that it did not count. */
export function ensureClassicCardViewed(exercise: Exercise, entryId: number): Promise<void> {
  const { sessionId, context, cardReports } = exercise;
  const key = `${sessionId}:${entryId}`;
  const report = async (): Promise<void> => {
    const body = { session_id: sessionId, entry_id: entryId, client_token: context.client_token };
    const { enabled } = unwrapData(await workbookApi.classicPracticeCardViewed(body, SILENT));
    if (exercise.sessionId !== sessionId || exercise.context.client_token !== context.client_token)
      throw new Error('练习会话已切换，请重试');
    if (Number(enabled) === 0) cardReports.delete(key);
  };
  const reported =
    cardReports.get(key) ??
    report().catch((failure: unknown) => {
      cardReports.delete(key);
      throw failure;
    });
  cardReports.set(key, reported);
  return reported;
}

/** While the learner is still reading, so that the answer need not wait. */
export function preloadCurrentCardViewed(exercise: Exercise): void {
  const { entryId } = exercise.currentQuestion;
  if (exercise.pageVisible && !exercise.exiting && exercise.sessionId && entryId)
    ensureClassicCardViewed(exercise, entryId).catch(() => {});
}

/** Fetches the makeup questions that the server had yet to make. */
export async function retryGeneration(exercise: Exercise): Promise<void> {
  const { sessionId, loadSeq } = exercise;
  if (exercise.loading || exercise.submitting || !sessionId || exercise.bundlePending > 0) return;
  const isSameLogin = sameLogin();
  const isCurrent = (): boolean =>
    exercise.isRunning &&
    exercise.sessionId === sessionId &&
    exercise.loadSeq === loadSeq &&
    exercise.isSameAccount() &&
    isSameLogin() &&
    exercise.canPersistCurrentGeneration();

  exercise.loading = true;
  try {
    // A request for them that got lost would leave their places empty for good.
    if (!(await exercise.remediation) && isCurrent()) await prepareRemediation(exercise);
    if (!isCurrent()) return;
    const state = await readSession(sessionId);
    if (!isCurrent()) return;
    applySession(exercise, withClassicBundleKeys(exercise, state), exercise.readResume());
    if (exercise.activatedSessionId && state.client_bundle) adoptClassicFeedbackBundle(exercise, state);
  } catch (failure) {
    if (isCurrent() && !stopForWorkbookGenerationConflict(exercise, failure))
      platform.ui.toast({ title: errorMessage(failure, '补题生成失败，请重试') });
  } finally {
    exercise.remediation = null;
    if (exercise.loadSeq === loadSeq) exercise.loading = false;
  }
}

/** Asks the server to make the makeup questions that it has put off; answers whether the request got through. */
export function prepareRemediation(exercise: Exercise): Promise<boolean> {
  exercise.remediation = workbookApi.classicPracticeRemediationPrepare({ session_id: exercise.sessionId }, SILENT).then(
    () => true,
    (failure: unknown) => {
      console.warn('[exercise] remediation preparation deferred', failure);
      return false;
    },
  );
  return exercise.remediation;
}
