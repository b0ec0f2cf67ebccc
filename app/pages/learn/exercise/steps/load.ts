/*
 * Brings an exercise to the point where its first question can be answered. `loadPractice` guards
 * the whole run and turns failures into page state; inside it, `openSession` settles the book and
 * words, tries the remembered session, creates one if there is none to go on with, and hands the
 * result to `activateClassicBundle`. Every step may be overtaken by a newer load or another login,
 * so the currency check is repeated after waiting and before the exercise is changed.
 */
import { MAX_EXERCISE_WORDS } from '../../../../../contract/vocabulary/exercise';
import type { WorkbookRow } from '../../../../../contract/vocabulary/workbook';
import { platform } from '../../../../../platform/current';
import { workbookApi } from '../../../../api/workbookApi';
import {
  captureRequestIdentity,
  getAccountIdentity,
  isAccountIdentityCurrent,
  isSameRequestIdentity,
} from '../../../../utils/login/identity';
import { pageAddress } from '../../../../utils/navigation/pageAddress';
import { numberIn, recordOf } from '../../../../utils/records/fields';
import { positiveId } from '../../../../utils/records/positiveId';
import { bookIn } from '../../../../utils/wordbook/dashboardBook';
import { NO_BOOK } from '../../../../utils/wordbook/openStudy';
import { sameIds } from '../../../../utils/learning/entryIds';
import { classicPrepareRegistry } from '../../../../utils/learning/groups/prepareRegistry';
import { goToVocabularyHome } from '../../../../utils/learning/roundEnd';
import { studyDay } from '../../../../utils/time/studyDay';
import { withNewClientToken } from '../context';
import type { Exercise, ResumeFields } from '../exercise';
import { errorMessage, isMissingSession, isTerminalLearningTaskError } from '../failures';
import { normalizeWordResults, passedEntryIds } from '../wordRecords';
import { endSession, type ExerciseFields, readSession, sessionIdIn, SILENT, unwrapData } from '../requests';
import { cancelClassicSessionAndLeave, completeClassicExit, exitFailed } from './exit';
import { activateClassicBundle, beginClassicBundlePreview } from './localJudging';
import { stopQuestionAudio } from './questionAudio';
import { discardClassicLocalAnswers, stopForWorkbookGenerationConflict } from './stop';
import { resetWrongWordCard } from './wrongCard';

const LOGIN_CHANGED = '登录身份已变化，请返回单词卡后重新进入';

type Check = () => boolean;

/** Loading again would fail with the same. */
class NothingToPractise extends Error {}

/** Resumes the session of this group, or has one made. Never fails: what goes wrong ends in `loadError`. */
export async function loadPractice(exercise: Exercise): Promise<void> {
  // `loadFailed` sets this for failures that a further try cannot mend.
  if (exercise.generationConflict) return;
  // If load 5 starts while load 4 is waiting, 4 finds `loadSeq` at 5, changes nothing more and
  // leaves `loading` to 5.
  const seq = ++exercise.loadSeq;
  const login = getAccountIdentity(platform.storage);
  const isLoggedIn = Boolean(login.account && login.auth);
  // Without a login at the start there is none that could change. Answering `true` lets the error
  // about the missing login reach the page.
  const isSameLogin = (): boolean => !isLoggedIn || isAccountIdentityCurrent(platform.storage, login);
  const isCurrent = (): boolean => seq === exercise.loadSeq && isSameLogin();

  exercise.loading = true;
  exercise.recovered = false;
  exercise.loadError = '';
  exercise.dropBundle();
  exercise.clearSubmitError();
  resetWrongWordCard(exercise);
  try {
    if (!isLoggedIn) throw new Error('登录状态已失效，请返回后重新登录');
    if (login.account !== exercise.storageAccountId) throw new Error(LOGIN_CHANGED);
    await openSession(exercise, isCurrent);
  } catch (failure) {
    if (isCurrent() && !stopForWorkbookGenerationConflict(exercise, failure)) loadFailed(exercise, failure);
  } finally {
    // Asks only for the sequence, not for the login: after a change of login `loading` must still
    // be lowered, and the local answers are given up.
    if (seq === exercise.loadSeq) {
      if (!isSameLogin()) discardClassicLocalAnswers(exercise, LOGIN_CHANGED);
      exercise.recovering = false;
      exercise.loading = false;
    }
  }
}

async function openSession(exercise: Exercise, isCurrent: Check): Promise<void> {
  const record = exercise.readResume();
  // A preview starts at the first question with nothing answered, so it is shown only when there
  // is no progress to take up.
  if (!record) beginClassicBundlePreview(exercise);
  const resumedId = exercise.resumedSessionId();
  exercise.recovering = resumedId > 0;
  await ensureContext(exercise, isCurrent);
  if (!isCurrent()) return;

  const resumed = record && resumedId ? await resume(exercise, record, isCurrent) : null;
  // `resume` also answers `null` when it has sent the learner elsewhere; `sessionFinished` then
  // keeps a new session from being made.
  if (!isCurrent() || exercise.sessionFinished) return;
  const session = resumed ?? (await createPractice(exercise, isCurrent));
  if (!isCurrent()) return;
  if (exercise.exitAfterSessionReady) return exitAfterSessionCreated(exercise, session);
  // The record goes along only with a resumed session, so that old progress and errors do not leak
  // into a new one.
  if (!activateClassicBundle(exercise, session, resumed && record))
    throw new Error('学习身份、日期或词本范围已变化，请返回单词卡后重新进入');
}

function loadFailed(exercise: Exercise, failure: unknown): void {
  console.error('[exercise] load practice failed', failure);
  if (exercise.exitAfterSessionReady) exitFailed(exercise, failure);
  // The record is removed as well, or the next visit would try to resume the same dead task.
  if (isTerminalLearningTaskError(failure)) {
    exercise.generationConflict = true;
    exercise.removeResume();
  }
  if (failure instanceof NothingToPractise) exercise.generationConflict = true;
  exercise.loadError = errorMessage(failure);
  // A preview may already be on screen, so its questions, card and sound are taken away together.
  exercise.questions = [];
  resetWrongWordCard(exercise);
  stopQuestionAudio(exercise);
}

/** An address without a book means the current one. */
async function ensureContext(exercise: Exercise, isCurrent: Check): Promise<void> {
  if (!exercise.context.workbook_id) {
    const book = bookIn((await workbookApi.getCurrent({}, SILENT)).data);
    if (!isCurrent()) return;
    // An id of 0 becomes an empty string here, not the truthy '0', so that the check for a missing
    // book below catches it.
    exercise.context = {
      ...exercise.context,
      workbook_id: String(positiveId(book.id) || ''),
      restart_generation: positiveId(recordOf<WorkbookRow['user_state']>(book.user_state).restart_generation),
    };
  }
  const { workbook_id: book, entry_ids: words } = exercise.context;
  if (!book) throw new NothingToPractise(NO_BOOK);
  if (words.length > MAX_EXERCISE_WORDS) throw new NothingToPractise(`本轮最多练习 ${MAX_EXERCISE_WORDS} 个单词`);
  if (words.length === 0) throw new NothingToPractise('缺少本轮练习的单词范围，请返回上一页重新开始');
  // Stored only after the checks, so a context without a book or with a bad number of words is not
  // kept.
  exercise.storeContext();
}

/** The state of the session to go on with; `null` when that is gone, or the page has been left instead. */
async function resume(exercise: Exercise, record: ResumeFields, isCurrent: Check): Promise<ExerciseFields | null> {
  const sessionId = positiveId(record.session_id);
  try {
    const state = await readSession(sessionId);
    if (!isCurrent()) return null;
    // Cold means that the page holds no session yet, as after being opened again. A reload within
    // a running exercise skips the comparison with the record.
    const isCold = !exercise.sessionId && !exercise.exiting && state.status !== 'finished';
    if (isCold && !canResumeColdClassicPractice(exercise, state, record)) {
      // The old session must be over before its words are opened again. If ending it fails, the
      // load fails and can be repeated.
      if (state.status !== 'cancelled' && !(await endSession(sessionId))) throw new Error('旧练习尚未结束，请重试');
      if (isCurrent()) returnToOpenWords(exercise, state);
      return null;
    }
    // A cancelled session is treated like a missing one and goes on below.
    exercise.recovered = state.status !== 'cancelled';
    if (exercise.recovered) return state;
  } catch (failure) {
    // Only a missing session may lead to a new one; after a network failure, for example, the old
    // one may still be there.
    if (!isMissingSession(failure)) throw failure;
    if (!isCurrent()) return null;
  }
  if (exercise.exiting) completeClassicExit(exercise);
  else rotateClientToken(exercise);
  return null;
}

/**
 * All must agree: the day, the book, its restart, the task and the words. A record from yesterday
 * is refused even if the rest matches. `Number` is needed because the context holds the book id as
 * text.
 */
function canResumeColdClassicPractice({ context }: Exercise, state: ExerciseFields, record: ResumeFields): boolean {
  return (
    record.business_date === studyDay() &&
    (['workbook_id', 'restart_generation', 'task_id'] as const).every(
      (name) => numberIn(state, name) === Number(context[name]),
    ) &&
    sameIds(state.entry_ids, context.entry_ids)
  );
}

/** Words of another day's exercise are read again before they are asked. */
function returnToOpenWords(exercise: Exercise, state: ExerciseFields): void {
  // With words 5, 8 and 9 and 8 passed, the cards open with "5,9". With none left, or if the
  // redirect fails, the learner lands on the vocabulary home.
  const { workbook_id, entry_ids: words, task_id: taskId } = exercise.context;
  const passed = passedEntryIds(normalizeWordResults(state.word_results));
  const open = words.filter((id) => !passed.includes(id));
  exercise.sessionFinished = true;
  exercise.clearResume();
  if (open.length === 0) return void goToVocabularyHome();
  const cards = pageAddress('/pages/learn/classic', { workbook_id, entry_ids: open.join(), task_id: taskId || null });
  platform.nav.redirect(cards).catch(goToVocabularyHome);
}

/**
 * Prepares for a new session after the old one is gone. The preparation identity is cleared too,
 * as `createPractice` checks it before using the preparation token.
 */
function rotateClientToken(exercise: Exercise): void {
  exercise.removeResume();
  exercise.preparationIdentity = null;
  exercise.adoptContext(withNewClientToken(exercise.context));
}

async function createPractice(exercise: Exercise, isLoadCurrent: Check): Promise<ExerciseFields> {
  const { context, classicBundleScope: group, loadSeq } = exercise;
  const isOwn = isSameRequestIdentity(exercise.preparationIdentity, platform.storage);
  const preparationToken = isOwn ? context.preparation_token : undefined;
  // The context is compared by reference, so replacing it during the wait, as `rotateClientToken`
  // does, ends this attempt.
  const isCurrent = (): boolean =>
    isLoadCurrent() && exercise.isRunning && exercise.context === context && exercise.canPersistCurrentGeneration();
  const login = captureRequestIdentity(platform.storage);
  // A preparation under way is waited for first. The second check covers what changed in the wait,
  // before the server is asked to create anything.
  if (!(await classicPrepareRegistry.wait(preparationToken ?? '', login, group, isCurrent)) || !isCurrent())
    throw new Error('学习页面已失效，请重新进入');

  const request = {
    ...group,
    task_id: group.task_id || undefined,
    client_bundle_version: 1,
    client_token: context.client_token,
    preparation_token: preparationToken,
  };
  exercise.creatingSeq = loadSeq;
  try {
    return unwrapData(await workbookApi.classicPracticeCreate(request, SILENT));
  } finally {
    // Clears only its own mark: if load 4 began creating while 3 was waiting, the end of 3 leaves
    // the 4 in place.
    if (exercise.creatingSeq === loadSeq) exercise.creatingSeq = 0;
  }
}

/** The learner asked to leave while the session was being made. */
async function exitAfterSessionCreated(exercise: Exercise, session: ExerciseFields): Promise<void> {
  // The id is set before leaving, because a session without one could not be cancelled. The wish
  // to leave is lowered so that it is acted on once.
  exercise.sessionId = sessionIdIn(session);
  if (!exercise.sessionId) throw new Error('classic_session_id_missing');
  exercise.exitAfterSessionReady = false;
  await cancelClassicSessionAndLeave(exercise, exercise.sessionId);
  // The exit has failed, and the learner is still here: they need the questions.
  if (exercise.isRunning) activateClassicBundle(exercise, session, null);
}
