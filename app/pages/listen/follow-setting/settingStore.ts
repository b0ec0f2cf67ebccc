import type { FollowSetting } from '../../../../contract/listening';
import type { FollowSettingAnswer } from '../../../../contract/listeningAnswers';
import { platform } from '../../../../platform/current';
import { listenApi } from '../../../api/listenApi';
import {
  FOLLOW_SETTING_KEY,
  normalizeFollowFontSize,
  readStoredSetting,
  type SettingFields,
} from '../../../utils/listen/followSetting';
import { captureRequestIdentity } from '../../../utils/login/identity';
import { isGiven, recordOf } from '../../../utils/records/fields';
import { safeGetStorage, safeRemoveStorage, safeSetStorage } from '../../../utils/storage/safeStorage';

/** The settings with those fields of a record that it has. */
export function applyRecord(setting: FollowSetting, record: SettingFields): FollowSetting {
  const fields = (Object.entries(setting) as [keyof FollowSetting, unknown][]).map(([name, own]) => {
    const value = isGiven(record[name]) ? record[name] : own;
    return [name, typeof own === 'boolean' ? Boolean(value) : value];
  });
  const applied = Object.fromEntries(fields) as FollowSetting;
  return { ...applied, font_size: normalizeFollowFontSize(applied.font_size) };
}

/**
 * The settings of the learner who is logged in, on the phone and on the server. An edit is also kept under their account until the server
 * has confirmed it: meanwhile the server's record is the older one.
 */
export class SettingStore {
  private readonly account = captureRequestIdentity(platform.storage).account;
  private readonly unsentKey = `follow_setting_unsent_u${this.account}`;

  readUnsent(): SettingFields | undefined {
    return readStoredSetting(this.unsentKey);
  }

  /** For the players. */
  keep(setting: FollowSetting): void {
    safeSetStorage(platform.storage, FOLLOW_SETTING_KEY, JSON.stringify(setting));
  }

  keepEdit(setting: FollowSetting): void {
    this.keep(setting);
    safeSetStorage(platform.storage, this.unsentKey, JSON.stringify(setting));
  }

  async fetch(): Promise<SettingFields> {
    const data = recordOf<FollowSettingAnswer & FollowSetting>((await listenApi.getFollowSetting()).data);
    return recordOf<FollowSetting>(data.setting ?? data);
  }

  async send(setting: FollowSetting): Promise<void> {
    // The page also closes when its learner is logged out.
    if (captureRequestIdentity(platform.storage).account !== this.account) return;
    await listenApi.saveFollowSetting({ ...setting });
    const isNewest = safeGetStorage(platform.storage, this.unsentKey) === JSON.stringify(setting);
    if (isNewest) safeRemoveStorage(platform.storage, this.unsentKey);
  }
}
