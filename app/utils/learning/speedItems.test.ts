/*
 * Pins down how loose stored values become speed study records: ids and counts first, then tokens
 * and actions, then whole lists of judgements. `known` and `unknown` build two judgements that
 * differ in every field but the id, so a merged result shows which list an entry came from.
 */
import { describe, expect, it } from 'vitest';
import {
  isConsistentSpeedAction,
  mergeSpeedItems,
  normalizeSpeedAction,
  normalizeSpeedItems,
  speedClientTokenPattern,
  speedItemsById,
  toNonNegativeInt,
  toPositiveId,
} from './speedItems';

const known = (entry_id: unknown) => ({ entry_id, mark_type: 'simple', is_star: 0, familiarity: 3 });
const unknown = (entry_id: unknown) => ({ entry_id, mark_type: 'newword', is_star: 1, familiarity: 0 });

// An id must be whole, while a count is rounded down: 42.5 is no id but counts as 42. Plain
// `Number` would read '0x10' as 16 and [5] as 5, yet both give 0 here.
it.each([
  [42, 42, 42],
  [' 42 ', 42, 42],
  [42.5, 0, 42],
  ['7.2', 0, 7],
  ['1e2', 100, 100],
  [true, 1, 1],
  [-3, 0, 0],
  [-0.5, 0, 0],
  [null, 0, 0],
  ['', 0, 0],
  ['0x10', 0, 0],
  ['Infinity', 0, 0],
  [[5], 0, 0],
  [undefined, 0, 0],
])('reads %j as the id %i and the count %i', (value, id, count) => {
  expect([toPositiveId(value), toNonNegativeInt(value)]).toEqual([id, count]);
});

it('knows its client tokens', () => {
  // The bounds are 8 and 64 characters, so 7 and 65 fail. The last token has eight good letters,
  // but the line break after them counts too.
  const tokens = ['abc_DEF-', 'a'.repeat(64), 'abcdefg', 'a'.repeat(65), 'abc.defg', 'abcdefgé', 'abcdefgh\n'];
  expect(tokens.map((token) => speedClientTokenPattern.test(token))).toEqual([
    true,
    true,
    false,
    false,
    false,
    false,
    false,
  ]);
});

it('takes an action only where it can lead', () => {
  expect(['stay', 'Stay', ' stay', 'done'].map(normalizeSpeedAction)).toEqual(['stay', '', '', '']);
  expect(isConsistentSpeedAction('stay', 3, 3)).toBe(true);
  expect(isConsistentSpeedAction('advance', 3, 4)).toBe(true);
  expect(isConsistentSpeedAction('advance', 3, 3)).toBe(false);
  // Completing leads to no further group, which is written as 0.
  expect(isConsistentSpeedAction('complete', 3, 0)).toBe(true);
  expect(isConsistentSpeedAction('complete', 3, 4)).toBe(false);
  expect(isConsistentSpeedAction('', 1, 1)).toBe(false);
});

describe('judgements', () => {
  it('are cleaned of what is none', () => {
    const odd = { entry_id: '7', mark_type: null, is_star: '1', familiarity: 'much' };
    // The nested list is not unpacked, id 0 is none, and `odd` takes entry 7 before the clean
    // record for it comes.
    expect(normalizeSpeedItems([null, 5, [known(1)], known(0), odd, known(7)])).toEqual([
      { entry_id: 7, mark_type: '', is_star: 1, familiarity: 0 },
    ]);
    expect(normalizeSpeedItems('list')).toEqual([]);
  });

  it('are merged by entry, and the first one holds', () => {
    expect(mergeSpeedItems([known(5)], [unknown(5), unknown(2)])).toEqual([unknown(2), known(5)]);
    // A missing list counts as empty, and a lone judgement as a list of one.
    expect(mergeSpeedItems(null, unknown(2))).toEqual([unknown(2)]);
  });

  it('are cut to 200 before they are sorted', () => {
    const from = (first: number) => Array.from({ length: 150 }, (_item, at) => known(first + at));
    // All 150 from 1000 on come first and leave room for 50, the ids 1 to 50. Sorting before the
    // cut would have kept 1 to 150 and dropped 1050 and up.
    const merged = mergeSpeedItems(from(1000), from(1));
    expect(merged.map(({ entry_id }) => entry_id)).toEqual(
      [...from(1).slice(0, 50), ...from(1000)].map((one) => one.entry_id),
    );
  });

  it('compare as equal in any order', () => {
    const items = speedItemsById([unknown(12), known(3)]);
    expect(items['12']).toEqual(unknown(12));
    // JSON text depends on the order of the keys, so both must list 3 before 12.
    expect(JSON.stringify(items)).toBe(JSON.stringify(speedItemsById([known(3), unknown(12)])));
  });
});
