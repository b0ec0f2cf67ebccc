/*
 * Describes the video list and the article list as two objects of one shape, so that the same code
 * can ask for, show, star and open either. A row from the shelf's endpoint goes through readCard,
 * and the resulting card supplies the id for the star and the values for the address. The fields
 * read alike for both kinds come from one shared helper.
 */
import type { ApiEnvelope } from '../../../../contract/envelope';
import type { ListenLevel } from '../../../../contract/listening';
import type { ListenArticleRow, ListenVideoRow } from '../../../../contract/listeningAnswers';
import type { Endpoint } from '../../../api/request/endpoints';
import { listenApi } from '../../../api/listenApi';
import { type FieldsOf, textIn, trimmedText } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { FALLBACK_THUMB, minutesFor, normalizeLevel, sentenceCountIn } from './levels';

export interface ListenMaterialCard {
  id: number;
  title: string;
  desc: string;
  level: ListenLevel;
  /** Of its sentences. */
  count: number;
  /**
   * May be 0 for an article whose length and sentences are both unknown.
   */
  mins: number;
  fav: boolean;
  thumb: string;
}

type ArticleFields = FieldsOf<ListenArticleRow, 'difficulty' | 'sentence_count'>;
type VideoFields = FieldsOf<
  ListenVideoRow,
  'difficulty' | 'sentence_count' | 'media_type' | 'description' | 'is_fav' | 'thumb' | 'cover'
>;

/** All in which the list of videos and that of articles differ. */
export interface MaterialShelf {
  kind: 'video' | 'article';
  noun: string;
  playBadge: boolean;
  ask: Endpoint;
  /** Only the first page is ever asked for. */
  pageSize: number;
  /** Nothing for a row that is not listed. */
  readCard(row: ArticleFields & VideoFields): ListenMaterialCard | undefined;
  star(id: number): Promise<ApiEnvelope>;
  addressOf(card: ListenMaterialCard): string;
}

/**
 * The level may stand under either name, and it passes through normalizeLevel, so an unknown one
 * becomes easy.
 */
const readHead = (row: ArticleFields | VideoFields) => ({
  id: positiveId(row.id),
  title: textIn(row, 'title'),
  level: normalizeLevel(textIn(row, 'level', 'difficulty')),
  count: sentenceCountIn(row),
});

export const videoShelf: MaterialShelf = {
  kind: 'video',
  noun: '视频',
  playBadge: true,
  ask: listenApi.videos,
  pageSize: 20,
  // The length is taken from the minutes, else from the seconds rounded up, else from the
  // sentences: 61 seconds give 2 minutes. A missing duration makes NaN, which falls through like
  // 0, and with nothing known the result is 1.
  readCard(row: VideoFields) {
    // A row without a video address, or one marked as legacy audio, is left out of the list.
    if (!trimmedText(row.video_url) || row.media_type === 'legacy_audio') return undefined;
    const head = readHead(row);
    return {
      ...head,
      desc: textIn(row, 'desc', 'description', 'topic'),
      mins: Number(row.minutes) || Math.ceil(Number(row.duration_sec) / 60) || minutesFor(head.count),
      fav: Boolean(row.collected || row.is_fav),
      thumb: textIn(row, 'cover_image', 'thumb', 'cover') || FALLBACK_THUMB,
    };
  },
  star: (media_id) => listenApi.toggleVideoFavorite({ media_id }),
  // An id of 0 is written as an empty value here, while the article address writes the 0.
  addressOf: ({ id, title }) => `/pages/listen/video?id=${id || ''}&title=${encodeURIComponent(title)}`,
};

export const articleShelf: MaterialShelf = {
  kind: 'article',
  noun: '文章',
  playBadge: false,
  ask: listenApi.articles,
  pageSize: 50,
  // Every row gives a card. Without minutes the sentences decide, so 13 give 3, but a count of 0
  // stays 0 and is not raised to 1.
  readCard(row: ArticleFields) {
    const head = readHead(row);
    return {
      ...head,
      desc: textIn(row, 'desc'),
      mins: Number(row.minutes) || (head.count && minutesFor(head.count)),
      fav: Boolean(row.fav),
      thumb: textIn(row, 'thumb') || FALLBACK_THUMB,
    };
  },
  star: (article_id) => listenApi.toggleArticleFavorite({ article_id }),
  // Unlike a video's address, this one also carries the normalized level.
  addressOf: ({ id, title, level }) =>
    `/pages/listen/article-player?id=${id}&title=${encodeURIComponent(title)}&level=${level}`,
};
