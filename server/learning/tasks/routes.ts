/*
 * Checks what the phone sends for learning tasks and passes it on, with the id of the calling
 * learner, to the services that hold the logic. Creating and reading go through tasks and leave as
 * records of taskRecords, while preparing, warming up and polling go to preparations, whose
 * answers are returned as they come. A warm-up or preparation yields the prepare_id that the later
 * calls name.
 */
import { Type, type Static } from 'typebox';
import { entryOrders, MAX_TASK_WORDS, type TaskMode } from '../../../contract/vocabulary/learning';
import { codedRefusal } from '../../http/refusal';
import type { Routes } from '../../http/routes';
import { Id } from '../../http/ids';
import { ClientToken, entryIds } from '../schemas';
import type { TaskRequest } from './tasks';

const Flag = Type.Integer({ minimum: 0, maximum: 1, default: 0 });
const Order = Type.Enum(entryOrders, { default: 'normal' });

const asked = {
  workbook_id: Id,
  client_token: ClientToken,
  task_type: Type.Enum(['daily', 'extra'] as const, { default: 'daily' }),
  extra_count: Type.Optional(Type.Integer({ minimum: 1, maximum: MAX_TASK_WORDS })),
  entry_order: Order,
};
const Asked = Type.Object(asked);

/**
 * The mode is an argument because only the create route takes one from the body; the others fix it
 * to classic. The count falls back to 0, not undefined, since isSameRequest compares it strictly
 * with the stored row when a token is sent again.
 */
function taskRequest(body: Static<typeof Asked>, mode: TaskMode): TaskRequest {
  const { workbook_id, task_type, extra_count = 0, entry_order } = body;
  // Refuses both mismatches: an extra task without a count gives true !== false, a daily one with
  // a count of 3 gives false !== true. A daily task without a count passes.
  if ((task_type === 'extra') !== extra_count > 0) throw codedRefusal('learning_extra_count_invalid');
  return { workbook_id, mode, task_type, extra_count, entry_order };
}

export const taskRoutes: Routes = (api, { tasks, taskRecords, preparations }) => {
  api.post(
    '/workbook/learningTaskCreate',
    { schema: { body: Type.Object({ ...asked, mode: Type.Enum(['classic', 'speed'] as const) }) } },
    async ({ learner, body }) =>
      taskRecords.of(tasks.create(learner.id, body.client_token, taskRequest(body, body.mode))),
  );

  api.get(
    '/workbook/learningTaskState',
    { schema: { querystring: Type.Object({ task_id: Id, include_initial_data: Flag }) } },
    async ({ learner, query }) =>
      taskRecords.of(tasks.get(learner.id, query.task_id), query.include_initial_data === 1),
  );

  api.post(
    '/workbook/learningTaskPrepare',
    {
      schema: {
        body: Type.Object({
          ...asked,
          include_initial_data: Flag,
          candidate_prepare_id: Type.Optional(Id),
          candidate_token: Type.Optional(ClientToken),
          retry_failed: Flag,
          attempt_no: Type.Optional(Id),
        }),
      },
    },
    async ({ learner, body }) => {
      // A candidate counts only with both its id and its token; one alone is dropped without a
      // refusal. In the same way attempt_no has no effect unless retry_failed is 1.
      const { candidate_prepare_id: prepareId, candidate_token: token } = body;
      return preparations.prepare(learner.id, body.client_token, taskRequest(body, 'classic'), {
        withInitialData: body.include_initial_data === 1,
        retriedAttempt: body.retry_failed ? body.attempt_no : undefined,
        candidate: prepareId && token ? { prepareId, token } : undefined,
      });
    },
  );

  api.get(
    '/workbook/learningTaskPreparationState',
    { schema: { querystring: Type.Object({ prepare_id: Id, include_initial_data: Flag }) } },
    async ({ learner, query }) => preparations.state(learner.id, query.prepare_id, query.include_initial_data === 1),
  );

  // It comes too late: the task is there since the phone first asked for it.
  api.post(
    '/workbook/learningTaskPreparationCancel',
    { schema: { body: Type.Object({ prepare_id: Id }) } },
    async ({ learner, body }) => preparations.state(learner.id, body.prepare_id, false),
  );

  api.post('/workbook/learningTaskWarmup', { schema: { body: Asked } }, async ({ learner, body }) =>
    preparations.warmUp(learner.id, body.client_token, taskRequest(body, 'classic')),
  );

  api.post(
    '/workbook/learningTaskPrepareClassicGroup',
    {
      schema: {
        body: Type.Object({ prepare_id: Id, ordered_entry_ids: entryIds(MAX_TASK_WORDS), entry_order: Order }),
      },
    },
    async ({ learner, body }) =>
      preparations.prepareFirstGroup(learner.id, body.prepare_id, body.ordered_entry_ids, body.entry_order),
  );
};
