/*
 * Serves a learner's achievements, settling the exam sessions first because finished papers count
 * towards them.
 */
import type { Routes } from '../http/routes';

export const achievementRoutes: Routes = (api, { achievements, exams }) => {
  api.get('/achievement/list', async ({ learner }) => {
    exams.sessions.settle(learner.id);
    return { list: achievements.list(learner.id) };
  });
};
