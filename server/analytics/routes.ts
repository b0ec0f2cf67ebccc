/*
 * Takes batches of at most 50 usage events; the items stay unchecked here, as usageEvents drops
 * malformed ones singly.
 */
import { Type } from 'typebox';
import type { Routes } from '../http/routes';

const MAX_EVENTS = 50;

export const analyticsRoutes: Routes = (api, { usageEvents }) => {
  api.post(
    '/analytics/batch',
    { schema: { body: Type.Object({ events: Type.Array(Type.Unknown(), { maxItems: MAX_EVENTS }) }) } },
    async ({ learner, body }) => usageEvents.add(learner.id, body.events),
  );
};
