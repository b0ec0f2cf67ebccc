/*
 * Connects the routes for a learner's own notes and for the community to their two services. The
 * schemas check shape and fill in defaults; whether a note may be seen or changed, and whether its
 * text will do, is decided in the services. Under `/note`, `id` is the learner's own note, and the
 * `/note_community` routes work on public ones.
 */
import { Type } from 'typebox';
import { noteTags } from '../../contract/community';
import { AnyId } from '../http/ids';
import { pageQuery, sliceOf } from '../http/paging';
import type { Routes } from '../http/routes';

/**
 * A text left out becomes an empty string, so the service can answer with its own message instead
 * of a schema error.
 */
const Text = Type.String({ default: '' });
const ById = Type.Object({ id: AnyId });
/**
 * Plain properties rather than a schema, so that larger bodies and queries can spread them.
 */
const note = { community_note_id: AnyId };
const ByNote = Type.Object(note);

/**
 * Shared by create and update, so an update must send the whole draft. `media_urls` has no
 * default, because leaving it out means something other than an empty list.
 */
const draft = {
  title: Text,
  content: Text,
  tags: Type.Array(Type.Enum(noteTags), { maxItems: 10, default: [] }),
  media_urls: Type.Optional(Type.Array(Type.String())),
  is_public: Type.Integer({ minimum: 0, maximum: 1 }),
};

/**
 * The values of `tab` must be keys of `orders` in the community service, which looks up its
 * sorting by them.
 */
const Feed = Type.Object({
  tab: Type.Enum(['recommend', 'latest'] as const, { default: 'recommend' }),
  tag: Text,
  keyword: Text,
  ...pageQuery,
});

/**
 * Set on the three routes that store text written by a learner: creating a note, updating it and
 * commenting.
 */
const config = { publishes: true };

export const noteRoutes: Routes = (api, { notes, communityNotes }) => {
  api.get(
    '/note/list',
    { schema: { querystring: Type.Object({ tag: Text, ...pageQuery }) } },
    async ({ learner, query }) => notes.list(learner.id, query.tag, sliceOf(query)),
  );

  api.get('/note/detail', { schema: { querystring: ById } }, async ({ learner, query }) =>
    notes.detail(learner.id, query.id),
  );

  api.post('/note/create', { config, schema: { body: Type.Object(draft) } }, async ({ learner, body }) => ({
    id: notes.create(learner.id, body),
  }));

  // `body` still carries the `id`, which does no harm: the service picks the columns by name.
  api.post(
    '/note/update',
    { config, schema: { body: Type.Object({ id: AnyId, ...draft }) } },
    async ({ learner, body }) => notes.update(learner.id, body.id, body),
  );

  api.post('/note/delete', { schema: { body: ById } }, async ({ learner, body }) => notes.remove(learner.id, body.id));

  api.get('/note_community/feed', { schema: { querystring: Feed } }, async ({ learner, query }) =>
    communityNotes.feed(learner.id, query, sliceOf(query)),
  );

  api.get('/note_community/detail', { schema: { querystring: ById } }, async ({ learner, query }) =>
    communityNotes.detail(learner.id, query.id),
  );

  api.post('/note_community/toggleLike', { schema: { body: ByNote } }, async ({ learner, body }) =>
    communityNotes.toggleLike(learner.id, body.community_note_id),
  );

  api.post('/note_community/toggleFavorite', { schema: { body: ByNote } }, async ({ learner, body }) =>
    communityNotes.toggleFavorite(learner.id, body.community_note_id),
  );

  // Without `focus_id` the service falls back to 0 and returns the page asked for.
  api.get(
    '/note_community/commentList',
    { schema: { querystring: Type.Object({ ...note, focus_id: Type.Optional(AnyId), ...pageQuery }) } },
    async ({ learner, query }) =>
      communityNotes.comments(learner.id, query.community_note_id, sliceOf(query), query.focus_id),
  );

  api.post(
    '/note_community/commentCreate',
    { config, schema: { body: Type.Object({ ...note, content: Text }) } },
    async ({ learner, body }) => ({ id: communityNotes.comment(learner.id, body.community_note_id, body.content) }),
  );

  // Here `id` is that of the comment; the service finds the note through it.
  api.post('/note_community/commentDelete', { schema: { body: ById } }, async ({ learner, body }) =>
    communityNotes.removeComment(learner.id, body.id),
  );
};
