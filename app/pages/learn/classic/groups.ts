import { entryIdsOf, isIdList } from '../../../utils/learning/entryIds';
import {
  type ClassicGroupRequest,
  classicGroupRequest,
  classicGroupSize,
  GROUP_SIZE,
} from '../../../utils/learning/groups/groupRequest';
import { isReadyClassicTask } from '../../../utils/learning/task/learningTask';
import { captureClassicLoadIdentity, type ClassicRound, isCurrentClassicLoad, isLastWord } from './round';

/** 0 when the words from there on cannot form a group. */
function interleaveSizeAt({ dailyTask: task, words }: ClassicRound, start: number): number {
  if (task?.meaning_pair_entry_ids.length) return classicGroupSize(words, start, task.meaning_pair_entry_ids);
  const leftToday = task?.task_type === 'daily' ? task.remaining_today : 0;
  return leftToday > 0 ? Math.min(GROUP_SIZE, leftToday) : GROUP_SIZE;
}

export const groupStart = (round: ClassicRound): number => round.practicedThrough + 1;

export const effectiveInterleaveSize = (round: ClassicRound): number => interleaveSizeAt(round, groupStart(round));

/** The card that is shown is the last of its group. */
export const shouldStartInterleave = (round: ClassicRound): boolean =>
  round.currentIndex - round.practicedThrough >= effectiveInterleaveSize(round) || isLastWord(round);

/** A group that the server can prepare. */
export interface ClassicPreparationScope {
  /** Changes with all that would make a preparation worthless. */
  key: string;
  request: ClassicGroupRequest;
}

/** Only the groups of a task are prepared ahead. */
export function classicPreparationScopeAt(round: ClassicRound, start: number): ClassicPreparationScope | null {
  const { dailyTask: task } = round;
  if (!task || !isReadyClassicTask(task, round.workbookId) || round.teamId || round.sessionFinished) return null;
  const identity = captureClassicLoadIdentity(round);
  const isOfGeneration =
    identity.generation <= round.restartGeneration && task.restart_generation === round.restartGeneration;
  if (!identity.token || !isCurrentClassicLoad(round, identity) || !isOfGeneration) return null;

  const ids = entryIdsOf(round.words);
  const groupIds = ids.slice(start, start + interleaveSizeAt(round, start));
  if (!isIdList(groupIds)) return null;
  const request = classicGroupRequest({
    workbook_id: round.workbookId,
    entry_ids: groupIds,
    chapter_id: round.chapterId,
    task_id: task.task_id,
    restart_generation: round.restartGeneration,
  });
  return { key: JSON.stringify([identity, request, round.entryOrder, ids, start]), request };
}

/** Of the group whose cards the learner is reading. */
export function classicGroupPreparationScope(round: ClassicRound): ClassicPreparationScope | null {
  const place = round.currentIndex - groupStart(round);
  const isInGroup = place >= 0 && place < effectiveInterleaveSize(round);
  return isInGroup && !round.awaitingInterleave ? classicPreparationScopeAt(round, groupStart(round)) : null;
}
