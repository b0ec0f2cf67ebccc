/*
 * Takes the cards of a group to the exercise page and moves the round on by the result that comes
 * back through the storage. startInterleave stores a context and opens the page;
 * consumeInterleaveResult later takes the result out, matches it against the round and either
 * advances practicedThrough or has the words that did not pass studied again. The flag
 * awaitingInterleave is up between the two. Once the whole list is practised,
 * finishAfterInterleave loads words that the server has added to the task, or else ends the
 * session.
 */
import { platform } from '../../../../platform/current';
import { workbookApi } from '../../../api/workbookApi';
import { audioPrefetchCache } from '../../../utils/learning/caches/audioPrefetch';
import { allAmong, entryIdsOf, hasRepeats, parseEntryIds, sameIds } from '../../../utils/learning/entryIds';
import { isTooFewForPair } from '../../../utils/learning/groups/groupRequest';
import {
  type ClassicExerciseContext,
  type ClassicInterleaveResult,
  reusableClassicClientToken,
} from '../../../utils/learning/groups/handOver';
import { learningKeys, readRecord, removeRecord, writeRecord } from '../../../utils/learning/storageKeys';
import { fetchFreshTaskState } from '../../../utils/learning/task/activeTask';
import {
  isReadyClassicTask,
  type LearningTask,
  normalizeLearningTask,
} from '../../../utils/learning/task/learningTask';
import { captureRequestIdentity } from '../../../utils/login/identity';
import { pageAddress } from '../../../utils/navigation/pageAddress';
import type { FieldsOf } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { killAudio, type SoundingRound } from './cardAudio';
import { type EndingRound, finishSessionAfterInterleave } from './ending';
import { effectiveInterleaveSize, groupStart } from './groups';
import type { loadingState } from './loading';
import { classicGroupPreparationToken, invalidateClassicGroupPreparation, type PreparingRound } from './preparation';
import { clearLocalProgress, progressKeyOf, saveLocalProgress } from './progress';
import {
  canPersistCurrentGeneration,
  captureClassicLoadIdentity,
  isLastWord,
  isSuperseded,
  isWhollyPracticed,
  markLearnedThrough,
  replaceWords,
  taskIdOf,
} from './round';

export const interleaveState = () => ({
  /** The server is being asked whether it has added words to the task. */
  extending: false,
});

type InterleavedRound = PreparingRound &
  SoundingRound &
  EndingRound &
  ReturnType<typeof loadingState> &
  ReturnType<typeof interleaveState> & {
    readonly runningLoad: Promise<void> | null;
    fetchWords(): Promise<void>;
  };

// --- To the exercise ----------------------------------------------------------------------------------------------------

/** Hands the cards that were just read to the exercise. */
export async function startInterleave(round: InterleavedRound): Promise<void> {
  // A second call while the exercise is opening would store another context and push the page
  // twice.
  if (round.awaitingInterleave) return;
  // The group runs from the first card not yet practised to the current one: with practicedThrough
  // at 4 and currentIndex at 9, the cards 5 to 9.
  const ids = entryIdsOf(round.words.slice(groupStart(round), round.currentIndex + 1)).filter(Boolean);
  if (ids.length === 0) return isLastWord(round) ? finishAfterInterleave(round) : undefined;
  if (effectiveInterleaveSize(round) === 0 || isTooFewForPair(ids, round.dailyTask?.meaning_pair_entry_ids ?? [])) {
    return platform.ui.toast({ title: '剩余单词暂时无法安排练习，请返回后重试' });
  }

  // Must come before storeContext, which copies the token into the context only when it is not
  // empty.
  round.bundleTransfer = classicGroupPreparationToken(round, ids);
  const context = storeContext(round, ids);
  killAudio(round);
  round.awaitingInterleave = true;
  saveLocalProgress(round);
  // Book, scope and generation are also what consumeInterleaveResult matches a result against.
  const address = pageAddress('/pages/learn/exercise', {
    return_to: 'classic',
    source: context.source,
    workbook_id: context.workbook_id,
    entry_ids: ids.join(),
    interleave_end: round.currentIndex,
    interleave_scope: progressKeyOf(round),
    restart_generation: context.restart_generation,
    task_id: context.task_id || null,
    preparation_token: context.preparation_token,
    order: context.order,
  });
  try {
    await platform.nav.push(address);
  } catch {
    round.bundleTransfer = '';
    audioPrefetchCache.clear();
    // Left up, the flag would make startInterleave return at its first line, and the learner could
    // not try again.
    round.awaitingInterleave = false;
    platform.ui.toast({ title: '练习页打开失败，请重试' });
  }
}

function storeContext(round: InterleavedRound, ids: number[]): ClassicExerciseContext {
  const key = learningKeys.exerciseContext(round.storageAccountId);
  const context: ClassicExerciseContext = {
    workbook_id: round.workbookId,
    restart_generation: round.restartGeneration,
    task_id: taskIdOf(round),
    entry_ids: ids,
    chapter: round.chapter,
    chapter_id: round.chapterId,
    stage_no: round.stageNo,
    source: 'classic_interleave',
    order: 'provided',
    origin_order: round.entryOrder,
    ...(round.bundleTransfer && { preparation_token: round.bundleTransfer }),
    created_at: Date.now(),
  };
  // The old record is read before it is overwritten. What reusableClassicClientToken yields goes
  // into the storage only, not into the context that is returned.
  writeRecord(platform.storage, key, {
    ...context,
    ...reusableClassicClientToken(readRecord(platform.storage, key), context),
  });
  return context;
}

// --- Back from it -------------------------------------------------------------------------------------------------------

/** Moves the round on by what the exercise has stored, also before a restart of the app. The caller shows the card that is then current. */
export function consumeInterleaveResult(round: InterleavedRound): void {
  round.bundleTransfer = '';
  // Before the words are loaded there is nothing to match a result against, so it stays in the
  // storage for a later call.
  if (round.words.length === 0) return;
  const key = learningKeys.exerciseResult(round.storageAccountId);
  const result = readRecord<ClassicInterleaveResult>(platform.storage, key);
  // Taken out before the checks, so a result counts once at most, and one that fails them is
  // dropped as well.
  removeRecord(platform.storage, key);
  const wasAwaited = round.awaitingInterleave;
  if (!wasAwaited && !result) return;
  if (captureRequestIdentity(platform.storage).account !== round.storageAccountId) return;
  if (!canPersistCurrentGeneration(round)) return;

  invalidateClassicGroupPreparation(round);
  round.awaitingInterleave = false;
  // The result may be absent or hold fields of another type. Without one, the first comparison is
  // with the text "undefined", which fits no book id.
  const isOfRound =
    String(result?.workbookId) === round.workbookId &&
    result?.scopeKey === progressKeyOf(round) &&
    Number(result.restartGeneration) === round.restartGeneration;
  if (isOfRound) applyResult(round, result);
  else if (wasAwaited) beginGroup(round);
}

function applyResult(round: InterleavedRound, result: FieldsOf<ClassicInterleaveResult>): void {
  const end = Number(result.endIndex);
  // With 10 words and practicedThrough at 4, the ends 4 to 9 are accepted.
  if (!Number.isInteger(end) || end < round.practicedThrough || end >= round.words.length) return;
  const groupIds = entryIdsOf(round.words.slice(groupStart(round), end + 1));
  const passedIds = passedIdsOf(result, groupIds, taskIdOf(round));
  // Null adds nothing to the counters. An empty list is a valid result in which no word passed, so
  // it goes on and its questions and duration are counted.
  if (!passedIds) return refreshIncompleteInterleave(round, []);

  const { counters } = round;
  counters.interleaveCorrect += passedIds.length;
  counters.interleaveQuestionTotal += positiveId(result.questionTotal);
  counters.interleaveQuestionCorrect += positiveId(result.questionCorrect);
  counters.interleaveDuration += positiveId(result.duration);
  // The counters have been raised by now, since the questions were answered either way. If 3 of 5
  // words passed, practicedThrough stays where it is.
  if (passedIds.length < groupIds.length) return refreshIncompleteInterleave(round, passedIds);
  round.practicedThrough = end;
  beginGroup(round);
  if (isWhollyPracticed(round)) void finishAfterInterleave(round);
}

/** `null` when the result is not of just this group. */
function passedIdsOf(result: FieldsOf<ClassicInterleaveResult>, groupIds: number[], taskId: number): number[] | null {
  const { passedEntryIds: passed } = result;
  const isOfGroup =
    result.resultVersion === 1 && Number(result.taskId) === taskId && sameIds(result.entryIds, groupIds);
  // A repeated id could hide a missing word: [4, 4, 9] is as long as the group [4, 7, 9] and would
  // pass for a complete result.
  return isOfGroup && Array.isArray(passed) && allAmong(passed, groupIds) && !hasRepeats(passed) ? passed : null;
}

/** At the first card after what has passed. */
function beginGroup(round: InterleavedRound): void {
  // After the last group, groupStart lies one beyond the list; with 10 words it is 10, and the cap
  // keeps card 9 current.
  round.currentIndex = Math.min(groupStart(round), round.words.length - 1);
  markLearnedThrough(round, round.practicedThrough);
  saveLocalProgress(round);
}

/** What has not passed is studied again. Of a task, the server says what that is. */
function refreshIncompleteInterleave(round: InterleavedRound, passedIds: number[]): void {
  saveLocalProgress(round);
  clearLocalProgress(round);
  if (round.dailyTask) return void reloadTask(round, round.dailyTask);

  // Later groups are included. With 10 words, practicedThrough at 4 and the words at 5 and 7
  // passed, those at 6, 8 and 9 remain.
  const pending = round.words.slice(groupStart(round)).filter(({ id }) => !passedIds.includes(id));
  // Taken from the full list the first time and kept from then on, because round.words shrinks
  // with each such refresh.
  const pendingScopeIds = round.pendingWords?.pendingScopeIds ?? entryIdsOf(round.words);
  round.pendingWords = { pendingScopeIds, pendingEntryIds: entryIdsOf(pending) };
  replaceWords(round, pending);
  // Indexes now count in the shortened list, where nothing has been practised yet.
  round.practicedThrough = -1;
  beginGroup(round);
}

async function reloadTask(round: InterleavedRound, task: LearningTask): Promise<void> {
  const identity = captureClassicLoadIdentity(round);
  // With dailyTask null, the next load reads the task named here, and refuses an answer whose
  // generation or day differs from partialTaskScope.
  round.routeLearningTaskId = task.task_id;
  round.partialTaskScope = { generation: task.restart_generation, businessDate: task.business_date };
  round.dailyTask = null;
  round.listLoading = true;
  replaceWords(round, []);
  // A result that waited in the storage is taken in by a load, and `fetchWords` would only join that one.
  await round.runningLoad;
  // The load that was awaited may have set dailyTask already, or the identity may be outdated; a
  // second load is then not begun.
  if (!isSuperseded(round, identity) && !round.dailyTask) await round.fetchWords();
}

/** After the last group: the result, unless the server has found more words for a task that it could not fill at first. */
export async function finishAfterInterleave(round: InterleavedRound): Promise<void> {
  if (round.sessionFinished || round.extending) return;
  const { dailyTask: task } = round;
  // With a target of 10 and a count of 8 the server is asked; with 10 and 10 it is not.
  const mayHaveGrown = task && round.routeLearningTaskId > 0 && task.selection_target_count > task.task_count;
  if (mayHaveGrown && (await continueExtendedScope(round, task))) return;
  finishSessionAfterInterleave(round);
}

/** Whether the new words are being loaded. */
async function continueExtendedScope(round: InterleavedRound, task: LearningTask): Promise<boolean> {
  round.extending = true;
  try {
    const now = normalizeLearningTask((await fetchFreshTaskState(workbookApi, task.task_id)).data);
    // A higher count is not enough: some remaining word must be new to the round, or the learner
    // would only get known cards again.
    const hasGrown =
      now.task_id === task.task_id &&
      isReadyClassicTask(now, round.workbookId) &&
      now.restart_generation === task.restart_generation &&
      now.business_date === task.business_date &&
      now.task_count > task.task_count &&
      !allAmong(parseEntryIds(now.remaining_entry_ids), entryIdsOf(round.words));
    // Runs up to its first await at once, so the list is empty and listLoading is up before
    // extending drops.
    if (hasGrown) void reloadTask(round, now);
    return hasGrown;
  } catch {
    // A failed request counts as no growth, so the learner still reaches the result.
    return false;
  } finally {
    round.extending = false;
  }
}
