/*
 * Connects the HTTP calls under /qa to the question board. The schemas fill in what a request
 * omits, the handlers add the learner from the request's context, and the board does the checking
 * of content. New questions and answers are both answered with their id and a status.
 */
import { Type } from 'typebox';
import type { SentPost } from '../../contract/community';
import { qaTags } from '../community/files';
import { AnyId } from '../http/ids';
import { pageQuery, sliceOf } from '../http/paging';
import type { Routes } from '../http/routes';

/**
 * A missing text becomes an empty one, so the board can refuse it in its own words instead of the
 * schema.
 */
const Text = Type.String({ default: '' });
const ById = Type.Object({ id: AnyId });
/**
 * `images` is JSON text, so its default is the text of an empty list. An empty text would not
 * parse, and a question without pictures would be refused.
 */
const Draft = Type.Object({ title: Text, content: Text, tag_id: AnyId, images: Type.String({ default: '[]' }) });

/**
 * Shared by the two calls that create a post; likes and favourites go without it.
 */
const config = { publishes: true };
/**
 * The status is fixed, because posts are shown without a review.
 */
const published = (id: number): SentPost => ({ id, audit_status: 'approved' });

export const qaRoutes: Routes = (api, { helpBoard }) => {
  api.get('/qa/tagList', async () => ({ list: qaTags }));

  // Without a tag the board gets 0, which it takes as any tag.
  api.get(
    '/qa/questionList',
    { schema: { querystring: Type.Object({ tag_id: Type.Optional(AnyId), keyword: Text, ...pageQuery }) } },
    async ({ learner, query }) => helpBoard.list(learner.id, query.tag_id ?? 0, query.keyword, sliceOf(query)),
  );

  api.get('/qa/questionFavorites', { schema: { querystring: Type.Object(pageQuery) } }, async ({ learner, query }) =>
    helpBoard.favorites(learner.id, sliceOf(query)),
  );

  api.get('/qa/questionDetail', { schema: { querystring: ById } }, async ({ learner, query }) =>
    helpBoard.detail(learner.id, query.id),
  );

  api.post('/qa/questionCreate', { config, schema: { body: Draft } }, async ({ learner, body }) =>
    published(helpBoard.ask(learner.id, body)),
  );

  api.post(
    '/qa/answerCreate',
    { config, schema: { body: Type.Object({ question_id: AnyId, content: Text }) } },
    async ({ learner, body }) => published(helpBoard.answer(learner.id, body.question_id, body.content)),
  );

  api.post('/qa/questionToggleLike', { schema: { body: ById } }, async ({ learner, body }) =>
    helpBoard.toggleLike(learner.id, body.id),
  );

  api.post('/qa/answerToggleLike', { schema: { body: ById } }, async ({ learner, body }) =>
    helpBoard.toggleAnswerLike(learner.id, body.id),
  );

  api.post('/qa/questionToggleFavorite', { schema: { body: ById } }, async ({ learner, body }) =>
    helpBoard.toggleFavorite(learner.id, body.id),
  );
};
