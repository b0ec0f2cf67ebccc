/*
 * Serves the comments on dictionary entries over HTTP: listing them and their replies, writing,
 * deleting and liking. The handlers hold no rules of their own. Each passes the learner's id and
 * the input that its schema has let through to the `comments` store, and both lists are cut to a
 * page by `sliceOf`.
 */
import { Type } from 'typebox';
import type { NewComment } from '../../contract/comment';
import type { Routes } from '../http/routes';
import { contributions } from '../dictionary/contributions';
import { pageQuery, sliceOf } from '../http/paging';
import { Id } from '../http/ids';

/**
 * Both an absent id and 0 pass, so whatever takes the body has to cope with either.
 */
const OptionalId = Type.Optional(Type.Integer({ minimum: 0 }));
const Comment = Type.Object({ comment_id: Id });

/** The app counts to 200 but lets emoji go beyond. */
const MAX_LENGTH = 1000;

export const commentRoutes: Routes = (api, { comments }) => {
  api.get('/comment/list', contributions, async ({ learner, query }) =>
    comments.list(learner.id, query.entry_id, query.sort, sliceOf(query)),
  );

  api.get(
    '/comment/replies',
    { config: { guests: true }, schema: { querystring: Type.Object({ comment_id: Id, ...pageQuery }) } },
    async ({ learner, query }) => comments.replies(learner.id, query.comment_id, sliceOf(query)),
  );

  // `images` is one string, not a list, and is held to the same bound as the text. Both bounds
  // stand in the schema, so a longer text is refused before the handler runs and nothing of it is
  // stored.
  api.post(
    '/comment/create',
    {
      config: { publishes: true, invalidText: '评论太长了，请删减后再发布' },
      schema: {
        body: Type.Object({
          entry_id: Id,
          content: Type.String({ maxLength: MAX_LENGTH }),
          images: Type.Optional(Type.String({ maxLength: MAX_LENGTH })),
          parent_id: OptionalId,
          reply_to_user_id: OptionalId,
        }),
      },
    },
    async ({ learner, body }): Promise<NewComment> => ({ comment: comments.create(learner.id, body) }),
  );

  api.post('/comment/delete', { schema: { body: Comment } }, async ({ learner, body }) =>
    comments.remove(learner.id, body.comment_id),
  );

  api.post('/comment/toggleLike', { schema: { body: Comment } }, async ({ learner, body }) =>
    comments.toggleLike(learner.id, body.comment_id),
  );
};
