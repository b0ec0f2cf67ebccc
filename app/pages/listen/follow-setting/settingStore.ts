import type { FollowSetting } from '../../../../contract/listening';
import type { FollowSettingAnswer } from '../../../../contract/listeningAnswers';
import { platform } from '../../../../platform/current';
import { listenApi } from '../../../api/listenApi';
import { change } from '../../../utils/async/lastChange';
import {
  FOLLOW_SETTING_KEY,
  normalizeFollowFontSize,
  readStoredSetting,
  type SettingFields,
} from '../../../utils/listen/followSetting';
import { captureRequestIdentity } from '../../../utils/login/identity';
import { isGiven, isRecord, recordOf } from '../../../utils/records/fields';
import { safeRemoveStorage, safeSetStorage } from '../../../utils/storage/safeStorage';

/** The settings with those fields of a record that it has. */
export function applyRecord(setting: FollowSetting, record: SettingFields): FollowSetting {
  const fields = (Object.entries(setting) as [keyof FollowSetting, unknown][]).map(([name, own]) => {
    const value = isGiven(record[name]) ? record[name] : own;
    return [name, typeof own === 'boolean' ? Boolean(value) : value];
  });
  const applied = Object.fromEntries(fields) as FollowSetting;
  return { ...applied, font_size: normalizeFollowFontSize(applied.font_size) };
}

export const isSameSetting = (one: SettingFields, other: SettingFields): boolean =>
  JSON.stringify(one) === JSON.stringify(other);

interface Edit {
  setting: SettingFields;
  /** What was on the server before. */
  known: SettingFields;
}

/**
 * The settings of the learner who is logged in, on the phone and on the server. An edit is also kept under their account until the server
 * has confirmed it: while the server has what was there before, its record is the older one.
 */
export class SettingStore {
  private readonly account = captureRequestIdentity(platform.storage).account;
  private readonly unsentKey = `follow_setting_unsent_u${this.account}`;

  readUnsent(): Edit | undefined {
    const { setting, known } = recordOf<Edit>(readStoredSetting(this.unsentKey));
    return isRecord<FollowSetting>(setting) && isRecord<FollowSetting>(known) ? { setting, known } : undefined;
  }

  /** Also for the players. */
  keep(setting: SettingFields): void {
    safeSetStorage(platform.storage, FOLLOW_SETTING_KEY, JSON.stringify(setting));
    safeRemoveStorage(platform.storage, this.unsentKey);
  }

  keepEdit(edit: Edit): void {
    this.keep(edit.setting);
    safeSetStorage(platform.storage, this.unsentKey, JSON.stringify(edit));
  }

  async fetch(): Promise<SettingFields> {
    const data = recordOf<FollowSettingAnswer & FollowSetting>((await listenApi.getFollowSetting()).data);
    return recordOf<FollowSetting>(data.setting ?? data);
  }

  async send(setting: FollowSetting): Promise<void> {
    // The page also closes when its learner is logged out.
    if (captureRequestIdentity(platform.storage).account !== this.account) return;
    const send = async () => {
      await listenApi.saveFollowSetting({ ...setting });
      const unsent = this.readUnsent();
      if (unsent && isSameSetting(unsent.setting, setting)) this.keep(setting);
      else if (unsent) this.keepEdit({ ...unsent, known: setting });
    };
    await change({ thing: 'shadowing settings', to: { ...setting }, send });
  }
}
