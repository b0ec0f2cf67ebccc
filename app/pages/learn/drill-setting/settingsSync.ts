/*
 * Moves drill settings between the device and the account. Reading lays the account's values over
 * the device's own; saving sends to the server first and writes to storage afterwards. Both check
 * after the request that the same login is still there, so that one learner's settings do not land
 * under another.
 */
import type { StudyPreferences } from '../../../../contract/study';
import type { KeyValueStore } from '../../../../platform/platform';
import type { DrillSettings } from '../../../utils/learning/drillSettings';
import { readSyncedEntryOrder, storeClassicSortPreference } from '../../../utils/learning/sortPreference';
import { learningKeys, writeRecord } from '../../../utils/learning/storageKeys';
import { fetchStudySetting, saveStudySetting } from '../../../utils/learning/studySetting';
import { type AccountIdentity, isAccountIdentityCurrent } from '../../../utils/login/identity';

export const defaultDrillSettings: Readonly<DrillSettings> = {
  batchSize: 20,
  dailyGoal: 30,
  showKana: true,
  showRomaji: false,
  defaultReveal: false,
  autoPlay: true,
  audioSpeed: 1,
  shuffle: true,
  errorFirst: false,
  speedSwipe: true,
  speedAutoCard: true,
};

function requireSameLogin(storage: KeyValueStore, identity: AccountIdentity): void {
  if (!isAccountIdentityCurrent(storage, identity)) throw new Error('学习账号已变化');
}

/** The device's settings, with those that the account keeps in their place. */
export async function withAccountSettings(
  storage: KeyValueStore,
  identity: AccountIdentity,
  own: DrillSettings,
): Promise<DrillSettings> {
  const setting = await fetchStudySetting();
  requireSameLogin(storage, identity);
  // Has to come before the order is read back below, which takes it from storage and not from the
  // answer.
  if (!storeClassicSortPreference(storage, setting, identity)) throw new Error('学习排序设置加载失败');
  const order = readSyncedEntryOrder(storage, identity);
  // A missing group size or goal leaves the device's value, while a missing flag counts as off.
  // Romaji, speed and the other fields come from `own` unchanged.
  return {
    ...own,
    batchSize: Number(setting.group_size ?? own.batchSize),
    dailyGoal: Number(setting.daily_goal ?? own.dailyGoal),
    autoPlay: Boolean(setting.auto_pronounce),
    showKana: Boolean(setting.show_kana_stroke),
    shuffle: order === 'shuffle',
    errorFirst: order === 'error_first',
  };
}

/** The device keeps only what the server has taken. */
export async function saveDrillSettings(
  storage: KeyValueStore,
  identity: AccountIdentity,
  settings: DrillSettings,
): Promise<void> {
  // The order sent is random or asc. Wrong words first goes out as asc, and is passed to the local
  // store separately below.
  const setting = {
    group_size: settings.batchSize,
    daily_goal: settings.dailyGoal,
    auto_pronounce: Number(settings.autoPlay),
    show_kana_stroke: Number(settings.showKana),
    sort_order: settings.shuffle ? 'random' : 'asc',
  } satisfies Partial<Record<keyof StudyPreferences, unknown>>;
  // A rejection leaves here, before anything is written on the device.
  await saveStudySetting(setting);
  requireSameLogin(storage, identity);
  storeClassicSortPreference(storage, setting, identity, { errorFirst: settings.errorFirst });
  // A failed write is only logged, because the account already has the settings.
  if (!writeRecord(storage, learningKeys.drillSettings, settings)) console.warn('[drill-setting] 本地设置缓存失败');
}
