/*
 * Turns a server record into a card that has a value in each field, so the list can show and sort
 * it without checks of its own. Missing colours, counts and pictures get stand-by values.
 */
import type { ArticleRow } from '../../../../contract/article';
import { mediaUrl } from '../../../utils/pictures/mediaUrl';
import { type FieldsOf, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { relativeDay, unixSeconds } from '../../../utils/time/timeText';

/** One article in the list. */
export interface ArticleCard {
  id: number;
  level: string;
  levelColor: string;
  category: string;
  title: string;
  views: number;
  likes: number;
  /** Unix seconds. */
  publishTime: number;
  time: string;
  thumb: string;
}

/**
 * The order of the entries is also the order of `articleLevels`.
 */
const articleLevelColors = new Map([
  ['初级', '#ef4444'],
  ['中级', '#3b82f6'],
  ['高级', '#8b5cf6'],
  ['实用', '#22c55e'],
]);

export const articleLevels = [...articleLevelColors.keys()];

export function readArticleCard(record: FieldsOf<ArticleRow>): ArticleCard {
  const level = wordIn(record, 'tags');
  // Brought to seconds once, so that sorting and the shown day rest on the same number.
  const publishTime = unixSeconds(record.publish_time);
  // An unknown level keeps its text and turns grey; a count that is no number becomes 0.
  return {
    id: positiveId(record.id),
    level,
    levelColor: articleLevelColors.get(level) ?? '#6b7280',
    category: wordIn(record, 'category'),
    title: wordIn(record, 'title'),
    views: Number(record.view_count) || 0,
    likes: Number(record.like_count) || 0,
    publishTime,
    time: relativeDay(publishTime),
    thumb: mediaUrl(wordIn(record, 'cover_image_full', 'cover_image')) || '/static/images/article-thumb-1.png',
  };
}
