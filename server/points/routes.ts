/*
 * Lets a learner read their own balance and log. The learner comes from the request, never from
 * the path, and the ledger books what is due before it answers.
 */
import { Type } from 'typebox';
import { pointsLogTypes } from '../../contract/points';
import type { Routes } from '../http/routes';
import { pageQuery, sliceOf } from '../http/paging';

export const pointsRoutes: Routes = (api, { points }) => {
  api.get('/points/account', async ({ learner }) => points.account(learner.id));

  api.get(
    '/points/log/type/:type/page/:page/page_size/:page_size',
    { schema: { params: Type.Object({ type: Type.Enum(pointsLogTypes), ...pageQuery }) } },
    async ({ learner, params }) => points.log(learner.id, params.type, sliceOf(params)),
  );
};
