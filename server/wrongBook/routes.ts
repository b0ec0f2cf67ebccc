/*
 * Registers the error book's routes: a paged list, the resolving of one row and the deletion of
 * many. Each handler takes the learner's id from the request's learner, not from query or body, so
 * row ids sent by a phone reach only its own rows.
 */
import { Type } from 'typebox';
import { pageQuery, sliceOf } from '../http/paging';
import type { Routes } from '../http/routes';
import { Id } from '../http/ids';
import { deleteWrongRows } from './wrongRows';

/** A round of training may be so long. */
const MAX_WORDS_A_PAGE = 500;

const WordsQuery = Type.Object({
  status: Type.Optional(Type.Enum(['', 'active', 'cleared'] as const)),
  question_type: Type.Optional(Type.Enum(['', 'vocab'] as const)),
  page: pageQuery.page,
  page_size: Type.Optional(Type.Integer({ minimum: 1, maximum: MAX_WORDS_A_PAGE })),
});

export const wrongBookRoutes: Routes = (api, { db, wrongWords }) => {
  // An empty status falls to 'active' just as a missing one does; ?? would pass '' on, which no
  // row carries.
  api.get('/wrong/book/list', { schema: { querystring: WordsQuery } }, async ({ learner, query }) =>
    wrongWords.list(learner.id, query.status || 'active', sliceOf(query)),
  );

  api.post('/wrong/book/resolve', { schema: { body: Type.Object({ id: Id }) } }, async ({ learner, body }) =>
    wrongWords.resolve(learner.id, body.id),
  );

  api.post(
    '/wrong/book/batchDelete',
    // Who clears the book may have missed every word of the dictionary.
    { bodyLimit: 262_144, schema: { body: Type.Object({ ids: Type.Array(Id) }) } },
    async ({ learner, body }) => ({ deleted_count: deleteWrongRows(db, learner.id, body.ids) }),
  );
};
