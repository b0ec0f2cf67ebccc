/*
 * Opens the support conversation to the app: greeting, history, sending, and the count and marking
 * of unread messages. Apart from the fixed greeting, each route passes the learner's id on to the
 * support service.
 */
import { Type } from 'typebox';
import type { SupportConfig } from '../../contract/support';
import type { Routes } from '../http/routes';
import { pageQuery, sliceOf } from '../http/paging';
import { hotQuestions, WELCOME } from './answers';
import { Id } from '../http/ids';

export const supportRoutes: Routes = (api, { support }) => {
  // Open to guests, and the handler reads no learner.
  api.get('/support/config', { config: { guests: true } }, async (): Promise<SupportConfig> => ({
    welcome: WELCOME,
    questions: hotQuestions,
  }));

  // The size is called pageSize in this query, so it is renamed for sliceOf.
  api.get(
    '/support/history',
    { schema: { querystring: Type.Object({ page: pageQuery.page, pageSize: pageQuery.page_size }) } },
    async ({ learner, query }) => support.history(learner.id, sliceOf({ page: query.page, page_size: query.pageSize })),
  );

  // Text may be empty as far as the schema goes; request_id may not.
  api.post(
    '/support/send',
    {
      config: { publishes: true },
      schema: {
        body: Type.Object({
          content: Type.String({ maxLength: 2000 }),
          request_id: Type.String({ minLength: 1, maxLength: 100 }),
          attachment_ids: Type.Optional(Type.Array(Id, { maxItems: 9 })),
          question_id: Type.Optional(Type.Integer()),
        }),
      },
    },
    async ({ learner, body }) => support.send(learner.id, body),
  );

  api.get('/support/unreadCount', async ({ learner }) => support.unread(learner.id));

  // Without up_to_id the service gets undefined and decides how far to mark.
  api.post(
    '/support/markRead',
    { schema: { body: Type.Object({ up_to_id: Type.Optional(Type.Integer({ minimum: 0 })) }) } },
    async ({ learner, body }) => support.markRead(learner.id, body.up_to_id),
  );
};
