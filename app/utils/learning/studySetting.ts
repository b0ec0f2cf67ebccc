import type { StudyPreferences, StudySetting, StudySettingAnswer } from '../../../contract/study';
import { studySettingApi } from '../../api/studySettingApi';
import { change, whenChanged } from '../async/lastChange';
import { type FieldsOf, recordOf } from '../records/fields';

/** The account's study setting in the `data` of an answer. */
export const settingIn = (data: unknown): FieldsOf<StudySetting> =>
  recordOf(recordOf<StudySettingAnswer>(data).setting);

const THING = 'study setting';

/** What a save that is still on its way changes is in it. */
export async function fetchStudySetting(): Promise<FieldsOf<StudySetting>> {
  await whenChanged(THING);
  return settingIn((await studySettingApi.get()).data);
}

/** Answers whether the learner is still logged in. */
export const saveStudySetting = (to: { [Name in keyof StudyPreferences]?: unknown }): Promise<boolean> =>
  change({ thing: THING, to, send: async () => void (await studySettingApi.save(to)) });
