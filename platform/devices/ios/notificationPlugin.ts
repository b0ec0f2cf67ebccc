import type { NotificationSettings } from '../notificationSettings';

type Callback = (status: string) => void;

/** The plugin that reads and asks for the permission to notify. */
export const createNotificationPlugin = (settings: NotificationSettings) => ({
  readNotificationAuthorizationByJs: (answer: Callback): void => answer(settings.status),
  requestNotificationAuthorizationByJs: (answer: Callback): void =>
    void settings.prompt().then(() => answer(settings.status)),
});
