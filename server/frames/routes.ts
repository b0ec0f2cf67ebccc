import { Type } from 'typebox';
import { frameSources } from '../../contract/avatarFrame';
import type { Routes } from '../http/routes';

export const frameRoutes: Routes = (api, { frames }) => {
  api.get('/avatar_frame/catalog', async ({ learner }) => frames.catalog(learner.id));

  api.post(
    '/avatar_frame/redeem',
    { schema: { body: Type.Object({ frame_id: Type.Integer(), expected_points: Type.Integer() }) } },
    async ({ learner, body }) => frames.redeem(learner.id, body.frame_id, body.expected_points),
  );

  api.post(
    '/avatar_frame/equip',
    {
      schema: {
        body: Type.Object({ source: Type.Enum([...frameSources, 'none']), id: Type.Integer({ default: 0 }) }),
      },
    },
    async ({ learner, body }) => ({ current: frames.equip(learner.id, body) }),
  );
};
