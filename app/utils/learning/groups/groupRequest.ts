import { CLASSIC_QUESTION_VERSION } from '../task/learningTask';

/** Cards between two exercises. */
export const GROUP_SIZE = 5;
/** The two questions of a meaning pair need five others between them. */
const PAIR_GROUP_SIZE = 6;

/** How many words from `start` on are practised together; 0 when they cannot form a group. */
export function classicGroupSize(words: readonly { id: number }[], start: number, pairIds: readonly unknown[]): number {
  const rest = words.slice(start);
  const hasPair = (some: typeof rest) => some.some(({ id }) => pairIds.includes(id));
  let size = Math.min(GROUP_SIZE, rest.length);
  if (hasPair(rest.slice(0, size))) {
    if (rest.length < PAIR_GROUP_SIZE) return 0;
    size = PAIR_GROUP_SIZE;
  }
  const tail = rest.slice(size);
  return tail.length < PAIR_GROUP_SIZE && hasPair(tail) ? rest.length : size;
}

export const isTooFewForPair = (ids: readonly number[], pairIds: readonly number[]): boolean =>
  ids.length < PAIR_GROUP_SIZE && ids.some((id) => pairIds.includes(id));

/** The words of one exercise, as the server is asked to prepare them. */
export type ClassicGroupRequest = {
  workbook_id: number;
  classic_question_version: number;
  entry_ids: number[];
  source: string;
  chapter_id: number;
  task_id: number;
  restart_generation: number;
};

/** Caches go by the JSON text of a request, so every request is made here, with its seven fields in one order. */
export const classicGroupRequest = (group: {
  workbook_id: number | string;
  entry_ids: readonly number[];
  source?: string;
  chapter_id?: number | string;
  task_id?: number;
  restart_generation?: number;
}): ClassicGroupRequest => ({
  workbook_id: Number(group.workbook_id),
  classic_question_version: CLASSIC_QUESTION_VERSION,
  entry_ids: [...group.entry_ids],
  source: group.source ?? 'classic_interleave',
  chapter_id: Number(group.chapter_id) || 0,
  task_id: group.task_id ?? 0,
  restart_generation: group.restart_generation ?? 0,
});

export const groupRequestKey = (request: ClassicGroupRequest): string => JSON.stringify(classicGroupRequest(request));
