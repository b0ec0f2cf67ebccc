import type { NoteComment } from '../../../../contract/community';
import type { Listed } from '../../../../contract/envelope';
import { noteApi } from '../../../api/noteApi';
import { sameLogin } from '../../../utils/async/latest';
import { readAuthor } from '../../../utils/community/posts';
import { type FieldsOf, isSet, nonNegativeSafeInt, recordOf, recordsOf, textIn } from '../../../utils/records/fields';
import { PAGE_SIZE, type PagedList, pagedList } from '../../../utils/lists/pagedList';
import { positiveId } from '../../../utils/records/positiveId';
import { postAge, unixSeconds } from '../../../utils/time/timeText';

const readComment = (record: FieldsOf<NoteComment>) => ({
  id: positiveId(record.id),
  canDelete: isSet(record, 'can_delete'),
  author: readAuthor(record.author),
  text: textIn(record, 'content'),
  time: postAge(unixSeconds(record.createtime), 'comment'),
});

export type CommentOnNote = ReturnType<typeof readComment>;

/** "first" begins a new run of pages: at page 1, or at the one that holds the comment `focusId`. */
export interface CommentsWanted {
  which: 'first' | 'next' | 'previous';
  focusId?: number;
}

/** One unbroken run of pages, from `startPage` to `page`. */
export interface NoteComments extends PagedList<CommentOnNote> {
  startPage: number;
  /** What was asked for last: after a failure, what to ask for again. */
  wanted: CommentsWanted;
}

export const noComments = (): NoteComments => ({
  ...pagedList(),
  hasMore: false,
  startPage: 1,
  wanted: { which: 'first' },
});

export async function loadNoteComments(list: NoteComments, noteId: number, wanted: CommentsWanted): Promise<void> {
  const { which, focusId = 0 } = wanted;
  const page = { first: 1, previous: list.startPage - 1, next: list.hasMore ? list.page + 1 : 0 }[which];
  if (!noteId || page < 1 || (which !== 'first' && list.loading)) return;
  const isNewest = list.requests.begin();
  const isSameLogin = sameLogin();
  Object.assign(list, { loading: true, failure: '', wanted });
  try {
    const query = { community_note_id: noteId, page, page_size: PAGE_SIZE, focus_id: focusId };
    const answer = recordOf<Listed<NoteComment> & { page: number }>((await noteApi.communityCommentList(query)).data);
    if (!isNewest() || !isSameLogin()) return;

    const kept = which === 'first' ? [] : list.rows;
    // A comment that was deleted meanwhile has moved others from one page to the next.
    const rows = recordsOf<NoteComment>(answer.list)
      .map(readComment)
      .filter(({ id }) => !kept.some((row) => row.id === id));
    const arrived = positiveId(answer.page) || page;
    list.rows = which === 'previous' ? [...rows, ...kept] : [...kept, ...rows];
    if (which !== 'next') list.startPage = arrived;
    if (which !== 'previous') list.page = arrived;
    list.total = nonNegativeSafeInt(answer.total);
    list.hasMore = PAGE_SIZE * list.page < list.total;
  } catch {
    if (isNewest()) list.failure = '评论加载失败，点击重试';
  } finally {
    if (isNewest()) list.loading = false;
  }
}
