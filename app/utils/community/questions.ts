/*
 * Reads questions, answers and tags of the community into the shapes that its pages show.
 * Questions and answers share the readers of authors and likes, and both pass through sinceMarked
 * at the end, under a key made of their kind and id. Tags are fetched here as well, while the
 * other readers only work on records handed to them.
 */
import type { QaAnswer, QaQuestion, QaQuestionDetail, QaTag, SentPost } from '../../../contract/community';
import { qaApi } from '../../api/qaApi';
import { sinceMarked } from '../async/toggleMark';
import { mediaUrl } from '../pictures/mediaUrl';
import { type FieldsOf, isSet, nonNegativeSafeInt, recordOf, recordsOf, textIn, textsOf } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { postAge, unixSeconds } from '../time/timeText';
import { readAuthor, readLikes } from './posts';

const chip = (background: string, borderColor: string, color: string) => ({ background, borderColor, color });

const blue = chip('#eff6ff', '#bfdbfe', '#2563eb');
const green = chip('#f0fdf4', '#bbf7d0', '#15803d');

/**
 * The position counts: a tag's id picks its colours from these lists, so a changed order recolours
 * existing tags.
 */
const qaTagColors = [blue, chip('#fef2f2', '#fecaca', '#b91c1c'), chip('#f5f3ff', '#ddd6fe', '#7c3aed'), green];
const qaFavoriteTagColors = [blue, green, chip('#fef3c7', '#fde68a', '#b45309'), chip('#fce7f3', '#fbcfe8', '#be185d')];

/**
 * Both types follow from the readers below, so a field added there is known to the pages at once.
 */
export type Question = ReturnType<typeof readQuestion>;
export type Answer = ReturnType<typeof readAnswer>;

/** Among the favourites a question has colours and a time text of its own. */
export function readQuestion(
  record: FieldsOf<QaQuestion | QaQuestionDetail>,
  place: 'question' | 'favorite' = 'question',
) {
  const colors = place === 'favorite' ? qaFavoriteTagColors : qaTagColors;
  const id = positiveId(record.id);
  // With four colours, tag 1 takes the first, tag 4 the last and tag 5 the first again. A missing
  // tag id counts as 1, which keeps the index from going below zero. The likes are spread in last
  // and read my_liked, where an answer has liked.
  const question = {
    id,
    tag: textIn(record, 'tag_name') || '其他',
    tagColors: colors[((positiveId(record.tag_id) || 1) - 1) % colors.length]!,
    title: textIn(record, 'title'),
    preview: textIn(record, 'content_preview', 'content'),
    content: textIn(record, 'content'),
    images: textsOf(record.images).map(mediaUrl),
    solved: positiveId(record.best_answer_id) > 0,
    time: postAge(unixSeconds(record.createtime), place),
    author: readAuthor(record.author),
    answers: nonNegativeSafeInt(record.answer_count),
    views: nonNegativeSafeInt(record.view_count),
    favorited: isSet(record, 'my_favorited'),
    ...readLikes(record, 'my_liked'),
  };
  // The prefix keeps question 7 and answer 7 apart. The names after the row are the marks a
  // learner can set on it, so both must already be in the object.
  return sinceMarked(`question ${id}`, question, 'liked', 'favorited');
}

export function readAnswer(record: FieldsOf<QaAnswer>) {
  const id = positiveId(record.id);
  // The mark of the best answer goes through Number first, because Boolean alone would take the
  // text "0" for true.
  const answer = {
    id,
    author: readAuthor(record.author),
    content: textIn(record, 'content'),
    isBest: Boolean(Number(record.is_best_answer)),
    time: postAge(unixSeconds(record.createtime), 'question'),
    ...readLikes(record),
  };
  return sinceMarked(`answer ${id}`, answer, 'liked');
}

export async function fetchQaTags(): Promise<QaTag[]> {
  // A failed request isn't caught here: it rejects to the caller.
  const { data } = await qaApi.tagList();
  return recordsOf<QaTag>(recordOf<{ list: QaTag[] }>(data).list).map((tag) => ({
    id: positiveId(tag.id),
    name: textIn(tag, 'name'),
  }));
}

/** Else it waits for review. */
export const isApproved = (created: unknown): boolean => recordOf<SentPost>(created).audit_status === 'approved';
