/*
 * Connects the message centre and three groups of settings to their services. Handlers take the
 * learner from the request context and pass the id on, so a body can't name another learner. Both
 * reads of the message centre first let a due reminder be written, then query. The settings come
 * in pairs of get and save, told apart by the group name given to `messageSettings`.
 */
import { Type } from 'typebox';
import {
  type DeletedMessages,
  type GameNotifySetting,
  MAX_DELETED_MESSAGES,
  notificationCategories,
  type NotificationSetting,
  type ReminderSetting,
} from '../../contract/message';
import { pageQuery, sliceOf } from '../http/paging';
import type { Routes, SchemasOf } from '../http/routes';

const Switch = Type.Optional(Type.Enum([0, 1]));
/**
 * Two digits each, from 00:00 to 23:59. The padding matters because the reminder query compares
 * times as text: '7:30' would sort after '10:00'.
 */
const Time = Type.Optional(Type.String({ pattern: '^([01]\\d|2[0-3]):[0-5]\\d$' }));
/**
 * Weekdays from 1 to 7, where 7 is Sunday, as in '1,3,5'. An empty string passes too and matches
 * no day in the reminder query.
 */
const Weekdays = Type.Optional(Type.String({ pattern: '^([1-7](,[1-7]){0,6})?$' }));
const Category = Type.Enum(['all', ...notificationCategories], { default: 'all' });

export const messageRoutes: Routes = (api, { notifications, messageSettings, reminders }) => {
  api.get('/notification/unreadCount', async ({ learner }) => {
    // Must come before the count, or a reminder that falls due now would be missing from the
    // number shown.
    reminders.sendDue(learner.id);
    return notifications.unread(learner.id);
  });

  api.get(
    '/notification/list',
    { schema: { querystring: Type.Object({ category: Category, ...pageQuery }) } },
    async ({ learner, query }) => {
      // The same order as for the count, so the new reminder is already in this list and its
      // total.
      reminders.sendDue(learner.id);
      return notifications.list(learner.id, query.category, sliceOf(query));
    },
  );

  api.post('/notification/read', { schema: { body: Type.Object({ id: Type.Integer() }) } }, async ({ learner, body }) =>
    notifications.markRead(learner.id, body.id),
  );

  // `affected` can be lower than the number of ids sent, since unknown ids and those of other
  // learners aren't counted.
  api.post(
    '/notification/delete',
    { schema: { body: Type.Object({ ids: Type.Array(Type.Integer(), { maxItems: MAX_DELETED_MESSAGES }) }) } },
    async ({ learner, body }): Promise<DeletedMessages> => ({ affected: notifications.remove(learner.id, body.ids) }),
  );

  api.get('/notification/settingGet', async ({ learner }) => ({
    setting: messageSettings.of(learner.id, 'notification'),
  }));

  // `satisfies` checks the fields against the contract at compile time and keeps the precise
  // schema type for `body`. The two times are checked one by one, so 22:00 to 07:00 passes.
  api.post(
    '/notification/settingSave',
    {
      schema: {
        body: Type.Object({
          allow_notification: Switch,
          official_reply: Switch,
          official_notice: Switch,
          dnd_enabled: Switch,
          dnd_start: Time,
          dnd_end: Time,
        } satisfies SchemasOf<NotificationSetting>),
      },
    },
    async ({ learner, body }) => ({ setting: messageSettings.save(learner.id, 'notification', body) }),
  );

  api.get('/reminder/settingGet', async ({ learner }) => ({ setting: messageSettings.of(learner.id, 'reminder') }));

  api.post(
    '/reminder/settingSave',
    {
      schema: {
        body: Type.Object({
          is_enabled: Switch,
          remind_time: Time,
          remind_days: Weekdays,
          rest_remind: Switch,
          review_remind: Switch,
        } satisfies SchemasOf<ReminderSetting>),
      },
    },
    async ({ learner, body }) => ({ setting: messageSettings.save(learner.id, 'reminder', body) }),
  );

  api.get('/user/notifySettingGet', async ({ learner }) => ({ setting: messageSettings.of(learner.id, 'games') }));

  // Lives under `/user`, but is kept by the same `messageSettings` as the others, as the group
  // 'games'.
  api.post(
    '/user/notifySettingSave',
    {
      schema: { body: Type.Object({ pk_notify: Switch, team_notify: Switch } satisfies SchemasOf<GameNotifySetting>) },
    },
    async ({ learner, body }) => ({ setting: messageSettings.save(learner.id, 'games', body) }),
  );
};
