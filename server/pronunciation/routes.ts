/*
 * Connects the HTTP calls on recordings to the methods that list, publish, delete and like them.
 * Each handler takes the acting learner from the request's context, never from body or query.
 */
import { Type } from 'typebox';
import type { Routes } from '../http/routes';
import { contributions } from '../dictionary/contributions';
import { sliceOf } from '../http/paging';
import { Id } from '../http/ids';

const Recording = Type.Object({ ugc_id: Id });
/** A missing value gets the answer that the word card knows. */
const Missing = Type.Integer({ minimum: 0, default: 0 });

export const pronunciationRoutes: Routes = (api, { pronunciations }) => {
  api.get('/pronunciation/list', contributions, async ({ learner, query }) =>
    pronunciations.list(learner.id, query.entry_id, query.sort, sliceOf(query)),
  );

  // An omitted id arrives as 0 and so passes the schema; `create` then refuses it with a code such
  // as `entry_id_required`. A negative id fails at the schema already.
  api.post(
    '/pronunciation/create',
    {
      config: { publishes: true },
      schema: {
        body: Type.Object({
          entry_id: Missing,
          attachment_id: Missing,
          audio_path: Type.String({ maxLength: 500, default: '' }),
        }),
      },
    },
    async ({ learner, body }) => pronunciations.create(learner.id, body),
  );

  api.post('/pronunciation/delete', { schema: { body: Recording } }, async ({ learner, body }) =>
    pronunciations.remove(learner.id, body.ugc_id),
  );

  api.post('/pronunciation/toggleLike', { schema: { body: Recording } }, async ({ learner, body }) =>
    pronunciations.toggleLike(learner.id, body.ugc_id),
  );
};
