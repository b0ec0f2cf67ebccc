import type { EntryDetailRecord } from './dictionary';
import type { Listed } from './envelope';
import type { FollowSetting, ListenKeyWord, ListenLevel, ListenLine } from './listening';

/** What the back end answers about the things to listen to, as one learner sees them. */

export type ListenOrder = 'latest' | 'hot';

/** A list with the order that it came in. */
export interface OrderedList<Row> {
  list: Row[];
  order: ListenOrder;
}

/** One thing that the learner has practised. */
export interface ListenHistoryRow {
  mode: 'scene' | 'video' | 'article';
  ref_id: number;
  /** 0 for an article. */
  media_id: number;
  name: string;
  thumb: string;
  times: number;
  /** Unix seconds; `time` says it in words. */
  last_time: number;
  time: string;
  /** Of `total` sentences. */
  done: number;
  total: number;
  unit: string;
}

export interface ListenHome {
  /** The newest few. */
  history: ListenHistoryRow[];
}

export interface ListenSize {
  /** Of sentences. */
  count: number;
  minutes: number;
}

interface LevelFields {
  diff: ListenLevel;
  diff_label_cn: string;
}

export interface SceneGroupRow {
  id: number;
  name: string;
  description: string;
  thumb: string;
  difficulty: ListenLevel;
  /** Of its scenes. */
  count: number;
}

export interface SceneCollectionHead extends Omit<SceneGroupRow, 'difficulty'> {
  sentence_count: number;
  minutes: number;
}

export interface SceneRow extends ListenSize, LevelFields {
  id: number;
  name: string;
  title_jp: string;
  desc_jp: string;
  desc_cn: string;
  thumb: string;
  collected: boolean;
}

/** A dialogue. */
export interface SceneTopicRow extends ListenSize, LevelFields {
  id: number;
  scene_id: number;
  media_id: number;
  title_jp: string;
  desc_cn: string;
  thumb: string;
  collected: boolean;
}

/** A dialogue among those of a whole group. */
export interface CollectedTopicRow extends SceneTopicRow {
  scene_name: string;
  scene_collected: boolean;
}

export interface SceneCollection extends OrderedList<CollectedTopicRow> {
  group: SceneCollectionHead;
}

export interface SceneTopics extends OrderedList<SceneTopicRow> {
  scene: SceneRow;
}

interface MaterialRow extends ListenSize {
  id: number;
  title: string;
  desc: string;
  level: ListenLevel;
}

export interface ListenArticleRow extends MaterialRow {
  thumb: string;
  fav: boolean;
}

export interface FilmFields {
  topic: string;
  cover_image: string;
  video_url: string;
  /** Empty: a film has its sound with it. */
  audio_url: string;
  duration_sec: number;
}

export interface ListenVideoRow extends MaterialRow, FilmFields {
  collected: boolean;
}

export type MaterialPage<Row> = OrderedList<Row> & Listed<Row>;

/** What a player shows of the material itself. */
export interface ListenMaterialHead {
  id: number;
  title: string;
  desc: string;
  cover_image: string;
  level: ListenLevel;
  /** Of the whole; empty where there is none. */
  audio_url: string;
  duration_sec: number;
  fav: boolean;
}

export interface ListenLineRow extends Pick<ListenLine, 'id' | 'role' | 'jp' | 'cn' | 'romaji' | 'words' | 'end_ms'> {
  furigana: string;
  /** Its own sound; mostly empty. */
  audio_url: string;
}

export interface SubtitleRow extends ListenLineRow {
  start_ms: number;
}

export interface ArticleSentenceRow extends ListenLineRow {
  /** When it begins. */
  time_ms: number;
}

/** Of a dialogue or a video. */
export interface MediaDetail {
  /** Without `video_url` it is only heard. */
  video: ListenMaterialHead & Pick<FilmFields, 'topic' | 'video_url'>;
  fav: boolean;
  subtitles: SubtitleRow[];
  vocab: (Omit<ListenKeyWord, 'pos'> & { type: string })[];
  vocab_locked: 0 | 1;
}

export interface ListenArticleDetail {
  article: ListenMaterialHead;
  sentences: ArticleSentenceRow[];
}

export interface ArticleVocab {
  article: { id: number; title: string; level: ListenLevel };
  list: ListenKeyWord[];
}

/** After a tap on a star: which of the two tells it depends on what was starred. */
export type StarAnswer = { [Field in 'collected' | 'fav']?: boolean };

/** The stretch that a learner repeats of a media. */
export interface AbSetting {
  a_ms: number;
  b_ms: number;
}

/** A take that a server keeps. Ours keeps none: they stay on the phone. */
export interface ListenRecordingRow {
  id: number;
  /** 0 for a take that is of no single line. */
  line_id: number;
  audio_url: string;
  duration_ms: number;
  score: number;
  overall_score: number;
  time_text: string;
}

export interface ListenShare {
  code: string;
  /** Unix seconds. */
  expires_at: number;
  short_url: string;
}

export interface FollowSettingAnswer {
  /** Empty while nothing is saved. */
  setting: Partial<FollowSetting>;
}

/** What a tapped word means in its line. */
export interface TappedWordAnswer {
  status: 'ready' | 'missing';
  /** 0 for a word that is missing. */
  entry_id: number;
  /** Only for one that is ready. */
  detail?: EntryDetailRecord;
}
