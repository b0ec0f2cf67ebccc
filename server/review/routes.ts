/*
 * Connects two routes to the reviews, one to read the queue and one to submit an answer. The
 * schemas check the input first, and the learner is taken from the request's context, not from the
 * query or body.
 */
import { Type } from 'typebox';
import { REVIEW_PAGE_ROWS } from '../../contract/vocabulary/review';
import type { Routes } from '../http/routes';
import { Id } from '../http/ids';
import { ClientToken } from '../learning/schemas';

/**
 * Without parameters this asks for the first page of what is due today. Later pages need the token
 * that the queue answered with.
 */
const QueueQuery = Type.Object({
  window_days: Type.Integer({ minimum: 0, maximum: 365, default: 0 }),
  limit: Type.Integer({ minimum: 1, maximum: REVIEW_PAGE_ROWS, default: REVIEW_PAGE_ROWS }),
  page: Type.Integer({ minimum: 1, maximum: 1_000_000, default: 1 }),
  queue_token: Type.String({ maxLength: 64, default: '' }),
});

/**
 * The date is held to a length only; how it relates to today is judged in the reviews.
 */
const Submission = Type.Object({
  entry_id: Id,
  result: Type.Enum(['known', 'unknown'] as const),
  task_key: Type.String({ maxLength: 100 }),
  business_date: Type.String({ maxLength: 10 }),
  client_token: ClientToken,
});

export const reviewRoutes: Routes = (api, { reviews }) => {
  api.get('/workbook/learningReviewQueue', { schema: { querystring: QueueQuery } }, async ({ learner, query }) =>
    reviews.queue(learner.id, query),
  );

  api.post(
    '/workbook/learningReviewSubmit',
    // By this code a phone knows that sending the same again is of no use.
    { config: { invalidText: 'learning_review_params_invalid' }, schema: { body: Submission } },
    async ({ learner, body: { client_token: token, ...judgement } }) => reviews.submit(learner.id, token, judgement),
  );
};
