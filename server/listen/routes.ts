/*
 * Connects the listening addresses to the stores in house.listen. A handler takes the learner and
 * the input its schema describes, asks a store or the catalogue, and lets the functions of details
 * shape full materials. Refusals thrown on the way are not caught here. Sound and film files have
 * routes of their own that guests may use.
 */
import { join } from 'node:path';
import serveFiles from '@fastify/static';
import { Type } from 'typebox';
import {
  followFontSizeValues,
  listenSpeedSteps,
  MAX_INTERVAL_S,
  MAX_PLAY_COUNT,
  speechEngineOptions,
} from '../../contract/listening';
import type {
  FollowSettingAnswer,
  ListenHistoryRow,
  ListenHome,
  ListenShare,
  StarAnswer,
} from '../../contract/listeningAnswers';
import { pageQuery, sliceOf } from '../http/paging';
import { originOf } from '../http/origin';
import type { Routes } from '../http/routes';
import { projectFolder } from '../settings';
import { articleDetail, articleVocab, mediaDetail } from './details';
import { SHARE_PAGE } from './sharePage';
import { videoRoutes } from './videoRoutes';
import { AnyId } from '../http/ids';

const ById = Type.Object({ id: AnyId });
const order = Type.Enum(['latest', 'hot'], { default: 'latest' });
/**
 * Plain fields and not yet an object, so that sceneCollection can add group_id to them.
 */
const sceneQuery = {
  diff: Type.Enum(['all', 'easy', 'normal', 'hard', 'collected'], { default: 'all' }),
  order,
  keyword: Type.String({ default: '' }),
};
const LevelQuery = Type.Object({
  level: Type.Enum(['all', 'easy', 'normal', 'hard'], { default: 'all' }),
  order,
  ...pageQuery,
});

/**
 * No field is optional, so a save replaces the whole setting. The ranges are kept here:
 * FollowSettings.save rounds the interval but checks nothing.
 */
const Setting = Type.Object({
  speed: Type.Number({ enum: listenSpeedSteps }),
  play_count: Type.Integer({ minimum: 1, maximum: MAX_PLAY_COUNT }),
  interval: Type.Number({ minimum: 0, maximum: MAX_INTERVAL_S }),
  show_jp: Type.Boolean(),
  show_cn: Type.Boolean(),
  show_furigana: Type.Boolean(),
  show_romaji: Type.Boolean(),
  show_pos_colors: Type.Boolean(),
  font_size: Type.Enum(followFontSizeValues),
  auto_next: Type.Boolean(),
  countdown: Type.Number({ minimum: 0, maximum: MAX_INTERVAL_S }),
  speech_engine: Type.Enum(speechEngineOptions),
  dialect_recog: Type.Boolean(),
  pron_score: Type.Boolean(),
  denoise: Type.Boolean(),
});

const HOME_ROWS = 3;

/** Path, the field that names the thing, its kind, and the field of the answer. */
const starCalls = [
  ['toggleSceneFavorite', 'scene_id', 'scene', 'collected'],
  ['toggleTopicFavorite', 'topic_id', 'topic', 'collected'],
  ['toggleVideoFavorite', 'media_id', 'media', 'collected'],
  ['toggleArticleFavorite', 'article_id', 'article', 'fav'],
] as const;

/**
 * The type scene goes with a scene's own id here, unlike in usage events, where it goes with the
 * media id of a dialogue.
 */
const sharedKinds = { scene: 'scene', video: 'media', article: 'article' } as const;

/** Players ask by the address alone: without a token, and in pieces. A file's name changes with its sound. */
const mediaRoutes: Routes = (api) => {
  api.register(async (scope) => {
    // With serve off the plugin adds sendFile but opens no address for the folder, so it gives out
    // files through the routes below alone. It is awaited so that sendFile is in place for them.
    await scope.register(serveFiles, { root: join(projectFolder, 'content/listening/media'), serve: false });
    // A year of immutable caching means that a client need not ask again, so a file must not
    // change under its name.
    for (const ending of ['mp3', 'mp4']) {
      // The pattern admits no dot or slash, so a name cannot lead out of the folder. For ab-1.mp3
      // the name is ab-1, and the ending is put back when the file is sent.
      scope.get<{ Params: { name: string } }>(
        `/listen/media/:name(^[a-z0-9-]+).${ending}`,
        { config: { guests: true, bare: true } },
        (request, reply) =>
          reply
            .header('access-control-allow-origin', '*')
            .sendFile(`${request.params.name}.${ending}`, { maxAge: '365d', immutable: true }),
      );
    }
  });
};

export const listenRoutes: Routes = (api, house) => {
  const { catalogue, followSettings, history, shares, shelves, stars } = house.listen;
  mediaRoutes(api, house);
  videoRoutes(api, house);

  // Takes the newest rows from the same list as the history page, so both agree in order.
  api.get('/listen/home', async ({ learner }): Promise<ListenHome> => ({
    history: history.list(learner.id, { limit: HOME_ROWS, offset: 0 }),
  }));

  api.get(
    '/listen/history',
    { schema: { querystring: Type.Object(pageQuery) } },
    async ({ learner, query }): Promise<{ list: ListenHistoryRow[] }> => ({
      list: history.list(learner.id, sliceOf(query)),
    }),
  );

  api.get('/listen/sceneGroups', { schema: { querystring: Type.Object(sceneQuery) } }, async ({ learner, query }) =>
    shelves.groups(learner.id, query),
  );

  api.get(
    '/listen/sceneCollection',
    { schema: { querystring: Type.Object({ ...sceneQuery, group_id: AnyId }) } },
    async ({ learner, query }) => shelves.collection(learner.id, query.group_id, query),
  );

  api.get('/listen/scenes', { schema: { querystring: Type.Object(sceneQuery) } }, async ({ learner, query }) =>
    shelves.scenes(learner.id, query),
  );

  api.get(
    '/listen/sceneTopics',
    { schema: { querystring: Type.Object({ scene_id: AnyId, order }) } },
    async ({ learner, query }) => shelves.topics(learner.id, query.scene_id, query.order),
  );

  api.get('/listen/videos', { schema: { querystring: LevelQuery } }, async ({ learner, query }) =>
    shelves.videos(learner.id, query, sliceOf(query)),
  );

  api.get('/listen/videoDetail', { schema: { querystring: ById } }, async ({ learner, query }) => {
    // Dialogues are found here too, since they are media. The refusal is a code instead of the
    // catalogue's sentence.
    const media = catalogue.require('media', query.id, 'media_not_found');
    return mediaDetail(media, stars.of(learner.id, 'media').has(media.id));
  });

  api.get('/listen/articles', { schema: { querystring: LevelQuery } }, async ({ learner, query }) =>
    shelves.articles(learner.id, query, sliceOf(query)),
  );

  api.get('/listen/articleDetail', { schema: { querystring: ById } }, async ({ learner, query }) => {
    const article = catalogue.require('article', query.id);
    return articleDetail(article, stars.of(learner.id, 'article').has(article.id));
  });

  // The words do not depend on the learner, so no star is looked up.
  api.get('/listen/articleVocab', { schema: { querystring: ById } }, async ({ query }) =>
    articleVocab(catalogue.require('article', query.id)),
  );

  // Makes one route from a row: toggleArticleFavorite reads article_id from the body and answers
  // with fav, the others with collected. The schema requires the field, which is what the
  // exclamation mark relies on.
  for (const [path, field, kind, state] of starCalls) {
    api.post(
      `/listen/${path}`,
      { schema: { body: Type.Object({ [field]: AnyId }) } },
      async ({ learner, body }): Promise<StarAnswer> => ({
        [state]: stars.toggle(learner.id, kind, body[field]!),
      }),
    );
  }

  api.post(
    '/listen/shareCreate',
    { schema: { body: Type.Object({ content_type: Type.Enum(['scene', 'video', 'article']), content_id: AnyId }) } },
    async (request): Promise<ListenShare> => {
      const { learner, body } = request;
      const share = shares.create(learner.id, sharedKinds[body.content_type], body.content_id);
      // The stored share is extended with a full address, made of the origin, the path of the
      // share page and the new code.
      return { ...share, short_url: `${originOf(house.settings, request)}${SHARE_PAGE}?code=${share.code}` };
    },
  );

  // An empty object means that nothing is saved yet, which a client has to tell from a full
  // setting.
  api.get('/user/followsetting', async ({ learner }): Promise<FollowSettingAnswer> => ({
    setting: followSettings.of(learner.id),
  }));

  // The answer holds the setting as saved, so its interval may differ from the one sent: 4.26
  // comes back as 4.3.
  api.post(
    '/user/followsetting',
    { config: { invalidText: '跟读设置有误，请恢复默认后重试' }, schema: { body: Setting } },
    async ({ learner, body }): Promise<FollowSettingAnswer> => ({ setting: followSettings.save(learner.id, body) }),
  );
};
