import type { Routes } from '../http/routes';

export const workbookRoutes: Routes = (api, { studySettings }) => {
  // Nobody has chosen a wordbook as long as there is none to join: the day's plan is empty, and the app invites to choose.
  api.get('/workbook/current', async ({ learner }) => {
    const setting = studySettings.of(learner.id);
    const { guide_practice_book, guide_practice_goal, guide_practice_mode } = setting;
    return {
      has_selected: 0,
      workbook: null,
      today_plan: { new_total: 0, new_learn_goal: 0, new_done: 0, new_learn: 0, need_review: 0, review_done: 0 },
      study_setting: setting,
      guide: {
        practice_book: guide_practice_book,
        practice_goal: guide_practice_goal,
        practice_mode: guide_practice_mode,
      },
    };
  });
};
