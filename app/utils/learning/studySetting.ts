import type { StudySetting, StudySettingAnswer } from '../../../contract/study';
import { type FieldsOf, recordOf } from '../records/fields';

/** The account's study setting in the `data` of an answer. */
export const settingIn = (data: unknown): FieldsOf<StudySetting> =>
  recordOf(recordOf<StudySettingAnswer>(data).setting);
