/*
 * Follows the groups of a round from cutting words into sizes, through ordering and planning, to
 * finding and awaiting what the server has prepared. The tables give expected ids and sizes, so a
 * changed rule shows up as a changed order. Preparations are remembered first and then asked for
 * under a different progress, time or setting, which must miss. Most tests share one storage and
 * one identity, and the last one runs on a clock that starts at 0.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { usePlatform } from '../../../../platform/current';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { entryIdsOf, parseEntryIds } from '../entryIds';
import { getLearningIdentity } from '../learningIdentity';
import { idsUpTo, learnerStorage, readyTask, wordsOf } from '../testing';
import { classicGroupRequest, classicGroupSize } from './groupRequest';
import { planClassicInterleave, rememberPreparedInterleave, takePreparedInterleave } from './interleavePlan';
import { matchTaskClassicPreparation, readPreparedCandidate, rememberPreparedCandidate } from './preparedGroup';
import { classicPrepareRegistry } from './prepareRegistry';
import { classicProgressKey } from './progressKey';
import { orderClassicWords } from './wordOrder';

usePlatform(createFakePhone().platform);

afterEach(() => void vi.useRealTimers());

/**
 * Shared by the whole file: what one test stores here is still there for the tests after it.
 */
const storage = learnerStorage();
const identity = getLearningIdentity(storage, 12);

// Repeats, 0, negative numbers and words drop out. `%2C` is decoded before the text is split, so
// an encoded comma separates as well.
it('reads ids from an address', () => {
  expect(['3,3,0,-2,7,abc', '5%2C9', undefined].map(parseEntryIds)).toEqual([[3, 7], [5, 9], []]);
});

// A pair word among the first five raises the group to six, as with 7 words and pair 3. A pair
// word in a tail of fewer than six draws the whole tail in: with 12 words and pair 11, the second
// group would leave 11 and 12 over, so it takes all seven. Five words with a pair cannot form a
// group and give 0.
it.each([
  [12, [], [5, 5, 2]],
  [12, [11], [5, 7]],
  [7, [3], [6, 1]],
  [8, [6], [8]],
  [11, [1, 11], [11]],
  [5, [2], [0]],
])('cuts %i words with the meaning pairs %j into groups of %j', (count, pairs, sizes) => {
  let start = 0;
  for (const size of sizes) {
    expect(classicGroupSize(wordsOf(idsUpTo(count)), start, pairs)).toBe(size);
    start += size;
  }
});

describe('a shuffled round', () => {
  const byServer = {
    entry_ids: [9, 3, 1, 2],
    selection: { classic_entry_order: 'shuffle', global_shuffle_version: 'v' },
  };

  // A saved order counts only if it has exactly the words of the round, so both [2, 3, 4] and [2,
  // 2, 1] are passed over. The server's order loses 9, which is not in this round. A random value
  // of 1 lies outside what `Math.random` returns and must still give a full list; `NaN` orders
  // like 0.
  it.each([
    ['keeps its saved order', [2, 3, 1], byServer, 0, [2, 3, 1]],
    ["takes the server's where the saved one is of other words", [2, 3, 4], byServer, 0, [3, 1, 2]],
    ['is shuffled here without either', [2, 2, 1], null, 0, [2, 3, 1]],
    ['loses no word to a random 1', null, null, 1, [1, 2, 3]],
    ['loses none to a random NaN', null, null, NaN, [2, 3, 1]],
  ])('%s', (name, saved, task, random, ids) => {
    // `restored` is expected by the name of the case, so renaming the first case changes what is
    // tested.
    expect(orderClassicWords(wordsOf([1, 2, 3]), saved, () => random, task)).toMatchObject({
      entryOrderIds: ids,
      restored: name.startsWith('keeps'),
    });
  });
});

// The keys are written out and not computed: a change in how they are built fails here, where it
// would otherwise leave stored progress unfound. Each order has its own key.
it('keeps progress under keys that later versions must find again', () => {
  expect(classicProgressKey(identity, readyTask(), 'normal')).toBe('classic_progress_v2_u7_12_g0_3942639468');
  expect(classicProgressKey(identity, readyTask(), 'shuffle')).toBe('classic_progress_v2_u7_12_g0_1409918881');
});

describe('the next group of a task', () => {
  // The second list puts word 1 behind the others in `error_first` order.
  const words = wordsOf(idsUpTo(12), [1]);

  // The id of the last practised word outweighs its index: after 7 comes 8, whatever
  // `practicedThrough` says, and an unknown id starts over. The index counts from 0, so 9 in the
  // reversed order is word 3 and leaves 2 and 1. Progress in a shuffled round is of no use without
  // an order of the same words, and progress of another restart generation gives no plan.
  it.each([
    ['normal', null, [1, 2, 3, 4, 5]],
    ['error_first', null, [2, 3, 4, 5, 6]],
    ['normal', { practicedThrough: 4, practicedEntryId: 7 }, [8, 9, 10, 11, 12]],
    ['normal', { practicedThrough: 4, practicedEntryId: 99 }, [1, 2, 3, 4, 5]],
    ['shuffle', { practicedThrough: 9, entryOrderIds: idsUpTo(12).toReversed() }, [2, 1]],
    ['shuffle', { practicedThrough: 0 }, undefined],
    ['shuffle', { entryOrderIds: [1, 2] }, undefined],
    ['normal', { practicedThrough: 11 }, undefined],
    ['normal', { restartGeneration: 1 }, undefined],
  ] as const)('in %s order after %j is %j', (order, progress, ids) => {
    expect(planClassicInterleave(identity, readyTask(), words, order, progress)?.request.entry_ids).toEqual(ids);
  });

  it.each([
    { selection: { classic_entry_order: 'error_first' } },
    { business_date: '2020-01-01' },
    { remaining_entry_ids: [1] },
  ])('is not planned for a task with %j', (changes) =>
    expect(planClassicInterleave(identity, readyTask(undefined, changes), words, 'normal')).toBeNull(),
  );

  it('is found prepared in the order that the warm-up drew, for ten minutes and until the learner moves on', () => {
    const plan = planClassicInterleave(identity, readyTask(), words, 'shuffle')!;
    rememberPreparedInterleave(identity, readyTask(), plan, 'token');
    const take = (progress: Record<string, unknown> | null, now?: number) =>
      takePreparedInterleave(identity, readyTask(), words, 'shuffle', progress, now);
    // The order is the same but five words are done. This miss must not use up the entry, since
    // the next line still finds it.
    expect(take({ entryOrderIds: plan.entry_order_ids, practicedThrough: 4 })).toBeNull();
    expect(take(null)).toMatchObject({ request: plan.request, preparation_token: 'token' });
    // An entry whose end is exactly now is already over.
    expect(take(null, Date.now() + 600_000)).toBeNull();
  });
});

describe('a first group that the server has prepared', () => {
  const group = { prepare_id: 4, ordered_entry_ids: idsUpTo(7), entry_order: 'normal' as const, entry_ids: idsUpTo(5) };
  const answer = { ...group, prepared: 1, entry_order_ids: idsUpTo(7), candidate_token: 'c', preparation_token: 'p' };

  it('is claimed for ten minutes at most, and only in the order that it was made for', () => {
    // The server's end is two hours away, but the reads below show that the claim lasts ten
    // minutes.
    const remember = (changes = {}) =>
      rememberPreparedCandidate(identity, 't', group, { ...answer, expires_at: Date.now() / 1000 + 7200, ...changes });
    expect([remember({ entry_ids: [1] }), remember({ expires_at: 1 }), remember()]).toEqual([false, false, true]);
    expect(readPreparedCandidate(identity, 't', storage)).toEqual({ candidate_prepare_id: 4, candidate_token: 'c' });
    expect(readPreparedCandidate(identity, 't', storage, Date.now() + 600_000)).toEqual({});

    // Remembered anew, so that the next miss comes from the changed setting and not from the read
    // at a later time above.
    remember();
    storage.set('drillSettings', { errorFirst: true });
    expect(readPreparedCandidate(identity, 't', storage)).toEqual({});
  });

  // The `workbook` order of a page corresponds to `normal` in the answer. Four words are refused
  // because seven without a pair start with a group of five. In `error_first` order word 6 must
  // come last, so the plain order 1 to 7 does not match.
  it.each([
    ['workbook', {}, idsUpTo(7)],
    ['shuffle', {}, undefined],
    ['workbook', { entry_ids: idsUpTo(4) }, undefined],
    ['error_first', { entry_order: 'error_first' }, undefined],
    ['error_first', { entry_order: 'error_first', entry_order_ids: [1, 2, 3, 4, 5, 7, 6] }, [1, 2, 3, 4, 5, 7, 6]],
  ])('fixes the order of a page in %s order, with %j, as %j', (order, changes, ids) => {
    const task = readyTask(idsUpTo(7), { classic_preparation: { ...answer, ...changes } });
    const match = matchTaskClassicPreparation(task, wordsOf(idsUpTo(7), [6]), order);
    expect(match ? entryIdsOf(match.words) : undefined).toEqual(ids);
  });
});

// Started 5900 ms ago, a preparation has 100 ms of its six seconds left. An answer ends the wait
// at once, at 2050, whereas a page gone at 250 is noticed only at 300.
it.each([
  ['until it is answered', { answeredAt: 2050 }, [true, 2050]],
  ['six seconds from its start at most', { startedAt: -5900 }, [true, 100]],
  ['no longer than its own page lives', { goneAt: 250 }, [false, 300]],
])('an exercise waits for the preparation of its group %s', async (name, times, outcome) => {
  const { answeredAt = 60_000, startedAt = 0, goneAt = Infinity } = times as Record<string, number>;
  vi.useFakeTimers({ now: 0 });
  const login = { account: '7', token: 'token-1' };
  const request = classicGroupRequest({ workbook_id: 12, entry_ids: [1, 2], task_id: 345 });
  // Registered under the name of the case, so the cases do not meet in the shared registry. The
  // preparation fails when its time comes, and a failure also lets the exercise go on.
  classicPrepareRegistry.register(
    name,
    login,
    request,
    new Promise((_, reject) => setTimeout(reject, answeredAt)),
    startedAt,
  );

  const creation = { client_token: 'own', ...request };
  // The time is taken as soon as the wait ends, because running all timers below moves the clock
  // on to the late rejection at 60 seconds.
  const waited = classicPrepareRegistry
    .wait(name, login, creation, () => Date.now() < goneAt)
    .then((goesOn) => [goesOn, Date.now()]);
  await vi.runAllTimersAsync();
  expect(await waited).toEqual(outcome);
});
