import type { Routes } from '../http/routes';

export const messageRoutes: Routes = (api, { notifications }) => {
  api.get('/notification/unreadCount', async ({ learner }) => notifications.unread(learner.id));
};
