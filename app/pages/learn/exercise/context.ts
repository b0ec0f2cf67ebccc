/*
 * Works out what an exercise visit is about from the page's address and the record kept on the
 * phone, and gives it a client token. Two separate comparisons with the stored record steer
 * `initContext`: `isContinued` decides whether stored values may fill gaps in the address, and
 * `isSameScope`, run on the finished result, decides whether the old token and creation time carry
 * on. Nothing is written here; the caller has to store the returned context, as `adoptContext`
 * does in the exercise.
 */
import type { KeyValueStore, PageQuery } from '../../../../platform/platform';
import { type NameIn, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { isClientToken } from '../../../utils/learning/clientToken';
import { parseEntryIds, sameIds } from '../../../utils/learning/entryIds';
import {
  type ClassicExerciseContext,
  type ContextFields,
  groupNumbers,
  groupTexts,
  isSameGroup,
} from '../../../utils/learning/groups/handOver';
import { readRestartGeneration } from '../../../utils/learning/learningIdentity';
import { learningKeys, readRecord } from '../../../utils/learning/storageKeys';

/** The context once the exercise has taken it over. */
export type ExerciseContext = ClassicExerciseContext & { client_token: string };

const MAX_TOKEN_LENGTH = 64;

/** FNV-1a of 32 bits, over UTF-16 code units. */
export function hashText(text: string): string {
  let hash = 2166136261;
  // `Math.imul` keeps the low 32 bits exactly; an ordinary product could pass 2^53 and lose them.
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 16777619);
  // The loop leaves a signed number; `>>> 0` makes it unsigned, so no minus sign gets into the
  // token.
  return (hash >>> 0).toString(36);
}

const asToken = (text: string): string => text.replace(/[^A-Za-z0-9_-]/g, '_').slice(0, MAX_TOKEN_LENGTH);

/**
 * An array in the scope is joined by commas, so `['3', [5, 6]]` is hashed as `3|5,6`.
 */
const clientTokenOf = (...scope: unknown[]): string =>
  asToken(`classic_${Date.now().toString(36)}_${hashText(scope.join('|'))}`);

/** The stored context fills in what the address leaves out, if the address speaks of the same exercise. */
function isContinued(query: PageQuery, stored: ContextFields): boolean {
  // An empty parameter counts as given and has to match; only an absent one is left to the stored
  // record.
  const isGiven = (name: string): boolean => query[name] !== undefined;
  // An address that gives none of these names agrees at once, since `every` on an empty list is
  // true.
  const agrees =
    ([...groupTexts, 'order'] as const).filter(isGiven).every((name) => query[name] === textIn(stored, name)) &&
    groupNumbers.filter(isGiven).every((name) => Number(query[name]) === Number(stored[name] ?? 0));
  if (!isGiven('entry_ids')) return agrees;
  // An address with its own entries continues the record only as the same interleaved task with
  // the same ids in the same order: `6,5` does not continue `[5, 6]`.
  return (
    agrees &&
    isGiven('workbook_id') &&
    query['source'] === 'classic_interleave' &&
    positiveId(query['task_id']) === positiveId(stored.task_id) &&
    sameIds(parseEntryIds(query['entry_ids']), parseEntryIds(stored.entry_ids))
  );
}

/** What is to be practised. Who enters the same group again gets the same client token, and with it the same session. */
export function initContext(storage: KeyValueStore, account: string, query: PageQuery): ExerciseContext {
  const stored = readRecord<ClassicExerciseContext>(storage, learningKeys.exerciseContext(account));
  const base = stored && isContinued(query, stored) ? stored : null;
  const kept = (name: NameIn<ClassicExerciseContext>): string => textIn(base ?? {}, name);
  // `||` passes over an empty value from the address, while `??` below lets it stand.
  const workbookId = query['workbook_id'] || kept('workbook_id');
  const chapterId = query['chapter_id'] ?? kept('chapter_id');
  // A continued exercise stays in its own round; otherwise the round noted on the phone for this
  // book counts. A round named in the address goes before both.
  const generation = base ? kept('restart_generation') : readRestartGeneration(storage, account, workbookId);
  const scope: ClassicExerciseContext = {
    workbook_id: workbookId,
    task_id: positiveId(query['task_id'] ?? kept('task_id')),
    entry_ids: parseEntryIds(query['entry_ids'] ?? base?.entry_ids),
    chapter: query['chapter'] ?? (kept('chapter') || chapterId),
    chapter_id: chapterId,
    stage_no: query['stage_no'] ?? kept('stage_no'),
    source: query['source'] || kept('source') || 'classic',
    order: query['order'] || kept('order') || 'provided',
    restart_generation: positiveId(query['restart_generation'] ?? generation),
    created_at: Date.now(),
  };

  // Compared with `stored`, not `base`: an address that spells out a whole group may fail
  // `isContinued` and still name the same group, and then it keeps its token.
  const same: ContextFields = stored && isSameScope(stored, scope) ? stored : {};
  const { workbook_id, entry_ids, chapter, chapter_id, stage_no, source, order, restart_generation, task_id } = scope;
  const createdAt = Number(same.created_at) || scope.created_at;
  const told = [workbook_id, entry_ids, chapter, chapter_id, stage_no, source, order, account, restart_generation];
  const prepared = query['preparation_token'];
  // The address has to bring the preparation token itself, and it must equal the one stored for
  // this same group; a stored token alone is not carried over.
  const isPrepared =
    source === 'classic_interleave' && task_id > 0 && isClientToken(prepared) && prepared === same.preparation_token;
  return {
    ...scope,
    created_at: createdAt,
    client_token: asToken(textIn(same, 'client_token')) || clientTokenOf(...told, task_id, createdAt),
    ...(isPrepared && { preparation_token: prepared }),
  };
}

function isSameScope(stored: ContextFields, scope: ClassicExerciseContext): boolean {
  // Gives the stored record the same defaults as `initContext` gives the scope, so that a missing
  // source or chapter does not by itself make the group look different.
  const filledIn = {
    ...stored,
    source: textIn(stored, 'source') || 'classic',
    chapter: textIn(stored, 'chapter', 'chapter_id'),
  };
  return isSameGroup(filledIn, scope);
}

/** For a new session in the place of one that is gone. What was prepared for that one is not used again. */
export function withNewClientToken(context: ExerciseContext): ExerciseContext {
  const now = Date.now();
  // A copy, so that the `delete` below leaves the caller's context as it was.
  const renewed = { ...context, created_at: now };
  delete renewed.preparation_token;
  return { ...renewed, client_token: clientTokenOf(context.workbook_id, context.entry_ids, context.source, now) };
}
