import { MAX_TASK_WORDS } from '../../../contract/vocabulary/learning';
import { positiveId } from '../records/positiveId';
import { decodeText } from '../text/decodeText';

/** From a list, or from ids between commas as an address carries them: each id once, in its first place. */
export function parseEntryIds(value: unknown): number[] {
  const text = Array.isArray(value) ? value.join(',') : String(value ?? '');
  return [...new Set(decodeText(text).split(',').map(positiveId))].filter(Boolean);
}

/** The same ids in the same order, whether as numbers or as texts. */
export const sameIds = (one: unknown, other: unknown): boolean =>
  Array.isArray(one) &&
  Array.isArray(other) &&
  one.length === other.length &&
  one.every((id, at) => Number(id) === Number(other[at]));

export const hasRepeats = (values: readonly unknown[]): boolean => new Set(values).size !== values.length;

/** The words of a task or a part of it: not empty, and each a number that comes once. */
export const isIdList = (value: unknown): value is number[] =>
  Array.isArray(value) &&
  value.length > 0 &&
  value.length <= MAX_TASK_WORDS &&
  value.every((id) => typeof id === 'number' && positiveId(id) > 0) &&
  !hasRepeats(value);

export const isSameIdSet = (one: unknown, other: unknown): boolean =>
  isIdList(one) && isIdList(other) && one.length === other.length && allAmong(one, other);

export const allAmong = (some: unknown, all: readonly unknown[]): boolean =>
  Array.isArray(some) && some.every((id) => all.includes(id));

export const entryIdsOf = (words: readonly { id: unknown }[]): number[] => words.map(({ id }) => positiveId(id));
