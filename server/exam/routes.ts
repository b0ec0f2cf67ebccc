import type { App, Routes } from '../http/routes';
import { errorBookRoutes } from './errorBook/routes';
import { resultRoutes } from './results/routes';
import { sessionRoutes } from './sessions/routes';

export const examRoutes: Routes = (api, house) => {
  api.register(async (scope) => {
    const exam = scope as unknown as App;
    // A session whose time has run out is over for every reader, whether or not anybody was there to hand it in.
    exam.addHook('preHandler', async ({ learner }) => house.exams.sessions.settle(learner.id));
    for (const routes of [sessionRoutes, resultRoutes, errorBookRoutes]) routes(exam, house);
  });
};
