/*
 * Lets a learner read and change their study settings and dismiss a tip. The schemas here check
 * the input, and studySettings does the reading and writing. Both settings routes answer with the
 * whole setting, so a phone can replace its copy after a save.
 */
import { Type } from 'typebox';
import { LEARNING_HOME_TIP, type TipState } from '../../contract/statistics';
import { studyGuides, type StudyGuide, type StudySetting, type StudySettingAnswer } from '../../contract/study';
import type { Routes, SchemasOf } from '../http/routes';

const Flag = Type.Enum([0, 1]);

/**
 * One optional flag for each entry of studyGuides, so a guide added to the contract is accepted
 * here too. Object.fromEntries loses the exact keys, hence the cast.
 */
const guides = Object.fromEntries(studyGuides.map((guide) => [`guide_${guide}`, Type.Optional(Flag)])) as Record<
  `guide_${StudyGuide}`,
  ReturnType<typeof Type.Optional<typeof Flag>>
>;

const Tip = Type.Object({ tip: Type.Literal(LEARNING_HOME_TIP) });

export const studyRoutes: Routes = (api, { studySettings }) => {
  api.get('/study_setting/get', async ({ learner }): Promise<StudySettingAnswer> => ({
    setting: studySettings.of(learner.id),
  }));

  // Each field is optional, because a page sends just what it changes and save() keeps the rest.
  api.post(
    '/study_setting/save',
    {
      schema: {
        body: Type.Object({
          daily_goal: Type.Optional(Type.Integer({ minimum: 1, maximum: 1000 })),
          filter_mode: Type.Optional(Flag),
          sort_order: Type.Optional(Type.Enum(['asc', 'random'])),
          group_size: Type.Optional(Type.Integer({ minimum: 1, maximum: 200 })),
          auto_pronounce: Type.Optional(Flag),
          show_kana_stroke: Type.Optional(Flag),
          ...guides,
        } satisfies SchemasOf<StudySetting>),
      },
    },
    async ({ learner, body }): Promise<StudySettingAnswer> => ({ setting: studySettings.save(learner.id, body) }),
  );

  api.get(
    '/user_tip/get',
    { schema: { querystring: Tip } },
    async ({ learner, query: { tip } }): Promise<TipState> => ({
      tip,
      dismissed: studySettings.isTipDismissed(learner.id, tip) ? 1 : 0,
    }),
  );

  // Can be repeated: a tip that is dismissed already gives the same answer.
  api.post('/user_tip/dismiss', { schema: { body: Tip } }, async ({ learner, body: { tip } }): Promise<TipState> => {
    studySettings.dismissTip(learner.id, tip);
    return { tip, dismissed: 1 };
  });
};
