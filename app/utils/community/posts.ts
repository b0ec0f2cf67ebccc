import type { Author, QaAnswer, QaQuestionDetail } from '../../../contract/community';
import { mediaUrl } from '../pictures/mediaUrl';
import { type FieldsOf, isSet, nonNegativeSafeInt, recordOf, wordIn } from '../records/fields';
import { type ListSource, loadPage, type PagedList, type WhichPage } from '../lists/pagedList';

export interface PostAuthor {
  name: string;
  avatar: string;
  frame: string;
}

/** How long a page stays after its toast of success. */
export const LEAVE_AFTER_MS = 1500;

export function readAuthor(author: unknown, nameless = '匿名用户'): PostAuthor {
  const record = recordOf<Author>(author);
  return {
    name: wordIn(record, 'nickname') || nameless,
    avatar: mediaUrl(wordIn(record, 'avatar')),
    frame: mediaUrl(wordIn(record, 'avatar_frame_url')),
  };
}

/** What the learner likes has one like at least. */
export function readLikes(
  record: FieldsOf<QaAnswer | QaQuestionDetail>,
  flag: 'liked' | 'my_liked' = 'liked',
): { liked: boolean; likes: number } {
  const liked = isSet(record, flag);
  return { liked, likes: Math.max(Number(liked), nonNegativeSafeInt(record.like_count)) };
}

/** As `loadPage`. Where a first page fails, the rows go: they may be those of another filter. */
export async function loadPosts<Row extends { id: number }>(
  list: PagedList<Row>,
  which: WhichPage,
  source: ListSource<Row>,
): Promise<void> {
  if ((await loadPage(list, which, source)) === 'failed' && which === 'first')
    Object.assign(list, { rows: [], page: 0 });
}
