/*
 * Ties the study reminder to the shared ServerSetting by supplying its defaults, its two requests,
 * the reading of an answer and the text for a failed save. ServerSetting calls these itself, so
 * callers only use its load and change.
 */
import type { ReminderSetting } from '../../../contract/message';
import { messageApi } from '../../api/messageApi';
import { refusalText, serverErrorMessage } from '../../api/request/serverErrors';
import type { FieldsOf } from '../records/fields';
import { ServerSetting } from './serverSetting';

export const DEFAULT_REMIND_TIME = '20:00';
export const EVERY_DAY = '1,2,3,4,5,6,7';

export const flag = (on: boolean): 0 | 1 => (on ? 1 : 0);

/**
 * Only the missing schema gets a message of its own; for other failures the learner is asked to
 * try again.
 */
function reminderSaveErrorText(failure: unknown): string {
  const msg = refusalText(failure);
  return msg === 'reminder_schema_missing' ? serverErrorMessage(msg) : '提醒设置未保存，请重新操作';
}

/** A time that is none reads as an empty text. */
function readReminderSetting(answered: FieldsOf<ReminderSetting>, shown: ReminderSetting): ReminderSetting {
  // Both 1 and "1" count as on; a missing field is NaN and so off, even where the default is 1.
  const isOn = (name: keyof ReminderSetting) => flag(Number(answered[name]) === 1);
  // "08:30:00" becomes "08:30", while "24:00" and "8:30" become empty.
  return {
    is_enabled: isOn('is_enabled'),
    remind_time: /^((?:[01]\d|2[0-3]):[0-5]\d)(?::[0-5]\d)?$/.exec(String(answered.remind_time))?.[1] ?? '',
    remind_days: String(answered.remind_days ?? shown.remind_days),
    rest_remind: isOn('rest_remind'),
    review_remind: isOn('review_remind'),
  };
}

/** The study reminder, as the settings and its own page edit it. */
export const reminderSetting = new ServerSetting<ReminderSetting>({
  name: '提醒设置',
  defaults: { is_enabled: 0, remind_time: '', remind_days: '1,2,3,4,5', rest_remind: 0, review_remind: 1 },
  get: messageApi.reminderGet,
  save: messageApi.reminderSave,
  read: readReminderSetting,
  saveErrorText: reminderSaveErrorText,
});
