/*
 * Describes the notification setting to a shared `ServerSetting`: the calls that load and save it,
 * its defaults, and the text for a save that failed. An answer of the server passes through
 * `readSetting`, which always builds a full record.
 */
import type { NotificationSetting } from '../../../../contract/message';
import { messageApi } from '../../../api/messageApi';
import { refusalText } from '../../../api/request/serverErrors';
import { type FieldsOf, textIn } from '../../../utils/records/fields';
import { ServerSetting } from '../../../utils/settings/serverSetting';

export const SAME_TIMES_TEXT = '开始时间和结束时间不能相同';

const notificationSettingDefaults: NotificationSetting = {
  allow_notification: 1,
  official_reply: 1,
  official_notice: 1,
  dnd_enabled: 0,
  dnd_start: '22:30',
  dnd_end: '08:00',
};

/**
 * Keyed by what `refusalText` finds in a failure. Whatever has no entry here gets the general
 * sentence about the network.
 */
const refusalTexts = new Map([
  ['notification_setting_schema_missing', '消息通知设置正在维护，请稍后重试'],
  ['dnd_time_range_invalid', SAME_TIMES_TEXT],
]);

const notificationSaveErrorText = (failure: unknown): string =>
  refusalTexts.get(refusalText(failure)) ?? '设置未保存，请检查网络后重试';

/** A switch is on unless the server says that it is off. */
function readSetting(answered: FieldsOf<NotificationSetting>): NotificationSetting {
  // A missing field gives NaN and counts as on, while 0, '0' and null all give 0 and count as off.
  const isOn = (name: keyof NotificationSetting) => (Number(answered[name]) === 0 ? 0 : 1);
  // Five characters keep hours and minutes: '22:30:00' becomes '22:30'. An empty text takes the
  // default.
  const time = (name: 'dnd_start' | 'dnd_end') =>
    (textIn(answered, name) || notificationSettingDefaults[name]).slice(0, 5);
  return {
    allow_notification: isOn('allow_notification'),
    official_reply: isOn('official_reply'),
    official_notice: isOn('official_notice'),
    dnd_enabled: isOn('dnd_enabled'),
    dnd_start: time('dnd_start'),
    dnd_end: time('dnd_end'),
  };
}

export const notificationSetting = new ServerSetting<NotificationSetting>({
  name: '消息通知设置',
  defaults: notificationSettingDefaults,
  get: messageApi.settingGet,
  save: messageApi.settingSave,
  read: readSetting,
  saveErrorText: notificationSaveErrorText,
});
