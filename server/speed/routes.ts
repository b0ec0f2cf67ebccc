/*
 * Checks what a phone sends for speed study and hands it to speedStudy together with the learner's
 * id. A round is opened, its groups are fetched by number, and judgements are sent back in
 * batches.
 */
import { Type } from 'typebox';
import { MAX_SPEED_ITEMS } from '../../contract/vocabulary/speed';
import type { Routes } from '../http/routes';
import { Id } from '../http/ids';
import { ClientToken, Whole } from '../learning/schemas';

const GroupSize = Type.Integer({ minimum: 1, maximum: 50, default: 6 });

/**
 * Opening a round and sending its judgements name it by the same two fields; a single group is
 * fetched by its book alone.
 */
const round = { workbook_id: Id, task_id: Whole };

const Item = Type.Object({
  entry_id: Id,
  mark_type: Type.Enum(['simple', 'newword'] as const),
  is_star: Type.Enum([0, 1] as const),
  familiarity: Type.Integer({ minimum: 0, maximum: 5 }),
});

/**
 * An empty batch is turned away here and never reaches speedStudy.
 */
const Submission = Type.Object({
  ...round,
  restart_generation: Whole,
  items: Type.Array(Item, { minItems: 1, maxItems: MAX_SPEED_ITEMS }),
  client_token: ClientToken,
});

export const speedRoutes: Routes = (api, { speedStudy }) => {
  api.post(
    '/workbook/speedSessionCreate',
    { schema: { body: Type.Object({ ...round, group_size: GroupSize }) } },
    async ({ learner, body }) => speedStudy.session(learner.id, body, body.group_size),
  );

  api.get(
    '/workbook/speedSessionGroup',
    { schema: { querystring: Type.Object({ workbook_id: Id, group_no: Id, group_size: GroupSize }) } },
    async ({ learner, query }) => speedStudy.group(learner.id, query.workbook_id, query.group_no, query.group_size),
  );

  // The token goes separately from the batch: a batch sent again with the same token gets the same
  // receipt.
  api.post(
    '/workbook/speedSessionSubmit',
    { schema: { body: Submission } },
    async ({ learner, body: { client_token: token, ...batch } }) => speedStudy.submit(learner.id, token, batch),
  );
};
