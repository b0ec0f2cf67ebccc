/*
 * Runs the sort preference against a learner's storage, from storing a setting to reading the
 * order back. The confirmed order and the revision live in the module and outlast a test, so each
 * test logs in as another learner. The cases cover the server's plain order, late answers,
 * switches changed by hand and shared requests.
 */
import { expect, it } from 'vitest';
import { getAccountIdentity } from '../login/identity';
import { readDrillSettings } from './drillSettings';
import {
  currentEntryOrder,
  loadSyncedEntryOrder,
  readSyncedEntryOrder,
  snapshotSortPreference,
  storeClassicSortPreference,
} from './sortPreference';
import { learnerStorage } from './testing';

const asc = { sort_order: 'asc' };
const random = { sort_order: 'random' };

it("keeps error-first through the server's plain order, and loses it to the shuffled one", () => {
  const storage = learnerStorage('a');
  // Loosely typed on purpose: the settings read at the end show 0.75 and false, and the unusable
  // batch size is gone.
  storage.set('drillSettings', { audioSpeed: '0.75', showKana: 0, batchSize: 'many' });
  storeClassicSortPreference(storage, asc, undefined, { errorFirst: true });
  // The second "asc" differs from the first only in what is stored before it: "random" has cleared
  // error-first by then.
  const orders = [asc, random, asc].map((setting) => {
    storeClassicSortPreference(storage, setting);
    return readSyncedEntryOrder(storage);
  });
  expect(orders).toEqual(['error_first', 'shuffle', 'normal']);
  expect(readDrillSettings(storage)).toEqual({ audioSpeed: 0.75, showKana: false, shuffle: false, errorFirst: false });
});

it('lets a late answer, or one for another login, lose', () => {
  const storage = learnerStorage('b');
  const { identity, revision } = snapshotSortPreference(storage);
  storeClassicSortPreference(storage, random);
  // Storing "random" has moved the revision on by one, so the snapshot's number no longer matches.
  expect(storeClassicSortPreference(storage, asc, identity, { expectedRevision: revision })).toBe(false);

  const earlier = getAccountIdentity(storage);
  storage.set('token', 'c');
  expect(storeClassicSortPreference(storage, asc, earlier)).toBe(false);
  // Nothing is confirmed for the new login, but the drill settings are not kept per account and
  // still say shuffle.
  expect([readSyncedEntryOrder(storage), currentEntryOrder(storage)]).toEqual([null, 'shuffle']);
});

it('follows a change of the drill settings at once', () => {
  const storage = learnerStorage('d');
  storeClassicSortPreference(storage, random);
  storage.set('drillSettings', { shuffle: false, errorFirst: true });
  expect([readSyncedEntryOrder(storage), currentEntryOrder(storage)]).toEqual([null, 'error_first']);
});

it('asks the server once for all who wait, and again after an answer without an order', async () => {
  const storage = learnerStorage('e');
  // Two answers serve four calls: the first pair shares `{}` and fails together, the second pair
  // shares "random".
  const settings = [{}, random];
  const load = () =>
    loadSyncedEntryOrder(async () => ({ code: 1, msg: '', data: { setting: settings.shift() } }), storage);
  await expect(Promise.all([load(), load()])).rejects.toThrow('学习排序设置加载失败，请重试');
  expect(await Promise.all([load(), load()])).toEqual(['shuffle', 'shuffle']);
});
