import { Refusal } from '../http/refusal';
import type { Routes } from '../http/routes';

export const teamRoutes: Routes = (api) => {
  // Only members report their progress, and nobody can be one as long as there are no teams.
  api.post('/team/progressAdd', async () => {
    throw new Refusal('你还不是该小组的成员');
  });
};
