/*
 * Binds the article paths to the methods of Articles. The schemas check ids, paging and the length
 * of text; what depends on stored data, such as whether an article is out, is decided in the
 * methods.
 */
import { Type } from 'typebox';
import type { Routes } from '../http/routes';
import { pageQuery, sliceOf } from '../http/paging';

/**
 * Serves as a query and as a body, and lends its properties to the larger schemas below.
 */
const Article = Type.Object({ id: Type.Integer({ minimum: 1 }) });

/** Articles are open to everybody. The paths differ in case, as the app asks for them. */
export const articleRoutes: Routes = (api, { articles }) => {
  api.get(
    '/article/list',
    { config: { guests: true }, schema: { querystring: Type.Object(pageQuery) } },
    async ({ query }) => articles.list(sliceOf(query)),
  );

  // Guests have a learner.id here too; it decides is_liked and is_favorited.
  api.get(
    '/article/detail',
    { config: { guests: true }, schema: { querystring: Article } },
    async ({ learner, query }) => articles.read(learner.id, query.id),
  );

  api.post('/article/togglelike', { schema: { body: Article } }, async ({ learner, body }) =>
    articles.toggleLike(learner.id, body.id),
  );

  api.post('/article/togglefavorite', { schema: { body: Article } }, async ({ learner, body }) =>
    articles.toggleFavorite(learner.id, body.id),
  );

  api.get(
    '/article/comments',
    { config: { guests: true }, schema: { querystring: Type.Object({ ...Article.properties, ...pageQuery }) } },
    async ({ learner, query }) => articles.comments(learner.id, query.id, sliceOf(query)),
  );

  // The limit stands in the schema and in the message, so change both together. It applies to the
  // text as sent, before comment() trims it.
  api.post(
    '/article/comment',
    {
      config: { publishes: true, invalidText: '评论最多1000字' },
      schema: {
        body: Type.Object({ ...Article.properties, content: Type.String({ maxLength: 1000 }) }),
      },
    },
    async ({ learner, body }) => articles.comment(learner.id, body.id, body.content),
  );

  // The article isn't named, as removeComment learns it from the deleted row. The answer is null
  // if the comment was gone.
  api.post(
    '/article/commentDelete',
    { schema: { body: Type.Object({ comment_id: Type.Integer({ minimum: 1 }) }) } },
    async ({ learner, body }) => articles.removeComment(learner.id, body.comment_id),
  );
};
