/*
 * Keeps the order of study words in step between the server's setting, the account's stored
 * preference and the drill settings. Storing a setting writes both records and then remembers the
 * order in memory as confirmed for that login. Reading trusts this memory only while login and
 * switches still match; otherwise the switches decide or the server is asked. A snapshot must be
 * taken before the request, since its revision and identity decide whether the answer may still be
 * stored.
 */
import type { ApiEnvelope } from '../../../contract/envelope';
import type { StudySetting } from '../../../contract/study';
import type { EntryOrder } from '../../../contract/vocabulary/learning';
import type { KeyValueStore } from '../../../platform/platform';
import { type AccountIdentity, getAccountIdentity, isAccountIdentityCurrent } from '../login/identity';
import { recordOf } from '../records/fields';
import { readDrillSettings } from './drillSettings';
import { learningKeys, readRecord, writeRecord } from './storageKeys';
import { settingIn } from './studySetting';

/** Taken before the study setting is asked for: an answer that comes after a newer choice must lose. */
export interface SortPreferenceSnapshot {
  identity: AccountIdentity;
  revision: number;
}

/** As it is stored for an account. */
interface SortPreference {
  sortOrder: StudySetting['sort_order'];
  errorFirst: boolean;
}

export const LOGIN_NEEDED = '请登录后重新进入学习';

/**
 * Held in memory only, so after a fresh start the server is asked again even if a preference is
 * stored.
 */
let syncedEntryOrders: { owner: string; order: EntryOrder } | null = null;
/**
 * Counts the settings taken over, for all logins together. Any newer one makes an older snapshot
 * stale.
 */
let sortPreferenceRevisions = 0;
let sortPreferenceLoads: { owner: string; order: Promise<EntryOrder> } | null = null;

/**
 * The login epoch is part of it, so what was confirmed before a new epoch does not count after it.
 */
const ownerOf = ({ account, auth, loginEpoch }: AccountIdentity): string => JSON.stringify([account, auth, loginEpoch]);

/** How a request names the order of a page, which calls the book's own order "workbook". */
export const orderAsSent = (order: unknown): EntryOrder =>
  order === 'shuffle' || order === 'error_first' ? order : 'normal';

export const snapshotSortPreference = (storage: KeyValueStore): SortPreferenceSnapshot => ({
  identity: getAccountIdentity(storage),
  revision: sortPreferenceRevisions,
});

/** Takes over the `sort_order` of the server's study setting, and answers whether it did. Error-first refines "asc", on the device only. */
export function storeClassicSortPreference(
  storage: KeyValueStore,
  setting: unknown,
  identity = getAccountIdentity(storage),
  options: { expectedRevision?: number; errorFirst?: boolean } = {},
): boolean {
  const sortOrder = recordOf<StudySetting>(setting).sort_order;
  // A caller that passes no revision makes a fresh choice, which by this default cannot be stale.
  const { expectedRevision = sortPreferenceRevisions } = options;
  if (sortOrder !== 'asc' && sortOrder !== 'random') return false;
  if (!isAccountIdentityCurrent(storage, identity) || expectedRevision !== sortPreferenceRevisions) return false;

  // Forgotten before the writes: if one of them fails, no order is left that counts as confirmed.
  // The revision moves on even then, so older answers stay shut out.
  syncedEntryOrders = null;
  sortPreferenceRevisions += 1;
  const key = learningKeys.sortPreference(identity.account);
  const before = readRecord<SortPreference>(storage, key);
  // The server knows just "asc" and "random". After "asc" with error-first, another plain "asc"
  // keeps it; "random" stores false, so the next "asc" gives the normal order.
  const wasErrorFirst = before?.sortOrder === 'asc' && before.errorFirst === true;
  const errorFirst = sortOrder === 'asc' && (options.errorFirst ?? wasErrorFirst);
  const shuffle = sortOrder === 'random';
  // The other drill settings are carried over as they were stored; just the two switches are
  // replaced.
  const drillSettings = { ...readRecord(storage, learningKeys.drillSettings), shuffle, errorFirst };
  const preference: SortPreference = { sortOrder, errorFirst };
  const isStored =
    writeRecord(storage, key, preference) && writeRecord(storage, learningKeys.drillSettings, drillSettings);
  if (isStored) syncedEntryOrders = { owner: ownerOf(identity), order: orderOfSwitches({ shuffle, errorFirst }) };
  return isStored;
}

function orderOfSwitches(switches: { shuffle?: boolean; errorFirst?: boolean } | null): EntryOrder {
  // Error-first wins if both switches are on.
  if (switches?.errorFirst) return 'error_first';
  return switches?.shuffle ? 'shuffle' : 'normal';
}

/** The order that the server has confirmed for this login, as long as the drill settings still agree with it. */
export function readSyncedEntryOrder(
  storage: KeyValueStore,
  identity = getAccountIdentity(storage),
): EntryOrder | null {
  if (!identity.account || !identity.auth || syncedEntryOrders?.owner !== ownerOf(identity)) return null;
  const { order } = syncedEntryOrders;
  const { shuffle = false, errorFirst = false } = readDrillSettings(storage) ?? {};
  // Both switches must fit: "shuffle" needs shuffle on and error-first off, "normal" needs both
  // off. A switch changed elsewhere thus voids the confirmed order without any call to this
  // module.
  return shuffle === (order === 'shuffle') && errorFirst === (order === 'error_first') ? order : null;
}

export const currentEntryOrder = (storage: KeyValueStore, identity?: AccountIdentity): EntryOrder =>
  readSyncedEntryOrder(storage, identity) ?? orderOfSwitches(readDrillSettings(storage));

/** The account's order, from the server unless it was confirmed already. Callers of one login share one request. */
export async function loadSyncedEntryOrder(
  getSetting: () => Promise<ApiEnvelope>,
  storage: KeyValueStore,
): Promise<EntryOrder> {
  const snapshot = snapshotSortPreference(storage);
  const { identity } = snapshot;
  const synced = readSyncedEntryOrder(storage, identity);
  if (synced) return synced;
  if (!identity.account || !identity.auth) throw new Error(LOGIN_NEEDED);
  // A request of another login is not joined; the new one takes its place.
  if (sortPreferenceLoads?.owner === ownerOf(identity)) return sortPreferenceLoads.order;

  const load = { owner: ownerOf(identity), order: askForOrder(getSetting, storage, snapshot) };
  // Nothing is awaited between the check above and this line, so two callers cannot both start a
  // request.
  sortPreferenceLoads = load;
  try {
    return await load.order;
  } finally {
    // After a change of login this may already be the newer request, which must stay shared.
    if (sortPreferenceLoads === load) sortPreferenceLoads = null;
  }
}

async function askForOrder(
  getSetting: () => Promise<ApiEnvelope>,
  storage: KeyValueStore,
  { identity, revision }: SortPreferenceSnapshot,
): Promise<EntryOrder> {
  const { data } = await getSetting();
  // Checked before anything is read or stored, so one account's answer never ends up under
  // another.
  if (!isAccountIdentityCurrent(storage, identity)) throw new Error('学习账号已变化，请重新进入');
  // A choice confirmed while the request was out stands, and the answer is then ignored.
  if (!readSyncedEntryOrder(storage, identity)) {
    storeClassicSortPreference(storage, settingIn(data), identity, {
      expectedRevision: revision,
    });
  }
  const order = readSyncedEntryOrder(storage, identity);
  // Reached when the answer had no usable `sort_order`, its revision was outdated or a write
  // failed.
  if (!order) throw new Error('学习排序设置加载失败，请重试');
  return order;
}
