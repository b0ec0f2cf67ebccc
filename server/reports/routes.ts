/*
 * Offers the reasons to choose from, to guests as well, and files a learner's report with
 * `Reports`.
 */
import { Type } from 'typebox';
import type { ReportMeta } from '../../contract/report';
import type { Routes } from '../http/routes';
import { reportReasons, reportTargets } from './reports';

export const reportRoutes: Routes = (api, { reports }) => {
  api.get('/report/meta', { config: { guests: true } }, async (): Promise<ReportMeta> => ({
    reason_options: reportReasons,
  }));

  // The schema admits only the kinds in `reportTargets`, so `create` gets a kind that `readPost`
  // has a query for.
  api.post(
    '/report/create',
    {
      schema: {
        body: Type.Object({
          target_type: Type.Enum(reportTargets),
          target_id: Type.Integer({ minimum: 1 }),
          reason: Type.String({ minLength: 1, maxLength: 100 }),
        }),
      },
    },
    async ({ learner, body }) => reports.create(learner.id, body),
  );
};
