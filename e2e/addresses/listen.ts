/*
 * Finds listening material through the API and builds queries from the first item of each list, so
 * no id of an article, video or scene is fixed for those pages. The index and history pages get
 * three finished recordings reported as analytics events instead, and need no query.
 */
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

interface Row {
  id: number;
  media_id: number;
}

/**
 * Needs a list with at least one item: for an empty one the callers fail when they read a field.
 */
const firstOf = async (learner: Learner, path: string, query = {}): Promise<Row> =>
  (await learner.get<{ list: Row[] }>(`/listen/${path}`, query)).list[0]!;

const article = async (learner: Learner): Promise<string> => `id=${(await firstOf(learner, 'articles')).id}`;

const video = async (learner: Learner): Promise<string> => `id=${(await firstOf(learner, 'videos')).id}`;

/**
 * Two requests in a row, as the topics can only be asked for with the id of a scene.
 */
const dialogue = async (learner: Learner): Promise<Row> =>
  firstOf(learner, 'sceneTopics', { scene_id: (await firstOf(learner, 'scenes')).id });

async function practised(learner: Learner): Promise<string> {
  const played = [
    ['article', 3],
    ['article', 12],
    ['scene', (await dialogue(learner)).media_id],
  ];
  // Spreads the events over three days, with times in seconds: place 0 is two days ago and lasts 0
  // minutes, place 1 is yesterday with 10, place 2 is now with 20.
  await learner.post('/analytics/batch', {
    events: played.map(([target_type, id], at) => ({
      event_id: `ev_${at}`,
      event_name: 'listen_record_finish',
      occurred_at: Math.floor(Date.now() / 1000) - (2 - at) * 86_400,
      duration_ms: at * 600_000,
      target_type,
      target_id: String(id),
    })),
  });
  return '';
}

export default {
  'pages/listen/index': practised,
  'pages/listen/history': practised,
  'pages/listen/scene-list': async (learner) => `group_id=${(await firstOf(learner, 'sceneGroups')).id}`,
  'pages/listen/scene-topics': async (learner) => `scene_id=${(await firstOf(learner, 'scenes')).id}`,
  'pages/listen/record': async (learner) => {
    // The page's id is the medium, while the row's own id travels as topic_id; swapping them would
    // name another recording.
    const { id, media_id } = await dialogue(learner);
    // URLSearchParams encodes the kana and the slashes, so its text can be appended to the query
    // as it is.
    const texts = new URLSearchParams({ scene: 'コンビニで', thumb: '/static/listen/covers/scene-konbini.png' });
    return `id=${media_id}&topic_id=${id}&diff=easy&${texts}`;
  },
  'pages/listen/record-flow': async (learner) => `media_id=${(await dialogue(learner)).media_id}`,
  'pages/listen/article-player': article,
  'pages/listen/article-vocab': article,
  'pages/listen/video': video,
  'pages/listen/loop': video,
} satisfies Addresses;
