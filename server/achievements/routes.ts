import type { Routes } from '../http/routes';

export const achievementRoutes: Routes = (api, { achievements }) => {
  api.get('/achievement/list', async ({ learner }) => ({ list: achievements.list(learner.id) }));
};
