/*
 * Registers three read-only addresses for the signed-in learner, which share one
 * LearningStatistics made at registration.
 */
import { Type } from 'typebox';
import type { Routes } from '../http/routes';
import { LearningStatistics } from './learningStatistics';

/**
 * Four digits, then 01 to 12. The calendar matches days by this prefix, so a shorter month must
 * not get through.
 */
const Month = Type.String({ pattern: '^\\d{4}-(0[1-9]|1[0-2])$' });

export const statisticsRoutes: Routes = (api, house) => {
  const statistics = new LearningStatistics(house);

  api.get('/learning/stats', async ({ learner }) => statistics.stats(learner.id));

  api.get(
    '/learning/calendar',
    { schema: { querystring: Type.Object({ month: Month }) } },
    async ({ learner, query }) => statistics.calendar(learner.id, query.month),
  );

  api.get('/learning/dashboard', async ({ learner }) => statistics.today(learner.id));
};
