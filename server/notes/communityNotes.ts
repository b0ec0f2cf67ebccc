/*
 * Serves public notes to other learners, with their likes, favourites and comments. Visibility
 * rests on `community_note`: a note that has no row there is refused, whether it is read, marked
 * or commented on. The feed first picks the ids of a page and then builds each record through
 * `detail`, so both give the same shape. Comments are written to `note_comment` but listed and
 * counted through `shown_note_comment`.
 */
import { type Author, type CommunityNoteRecord, type NoteComment, postLimits } from '../../contract/community';
import { seconds, type Clock } from '../clock';
import {
  AUTHOR,
  type Authored,
  holding,
  isMarked,
  markCount,
  patternOf,
  toggleLike,
  withAuthor,
  writtenText,
} from '../community/posts';
import { AMONG_FEW, fewHolding, TAG_MARK } from '../community/search';
import type { Db } from '../database/database';
import { toggleMark } from '../database/marks';
import { addOnce } from '../database/repeats';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import { HAS_TAG, type NoteRow, noteText } from './notes';

type Row = NoteRow & Author & CommunityNoteRecord['stats'] & CommunityNoteRecord['me'];

/**
 * The id comes last to settle ties, so notes of the same second keep their order from page to
 * page. The keys are the values that `tab` may take.
 */
const orders = { recommend: 'echo DESC, createtime DESC, id DESC', latest: 'createtime DESC, id DESC' } as const;

interface FeedSearch {
  tab: keyof typeof orders;
  /** Either may be empty. */
  tag: string;
  keyword: string;
}

/**
 * One text for both cases, so the answer doesn't reveal whether a private note exists.
 */
const GONE = '笔记不存在或已设为私密';

/** The public notes, and what others say to them. A note that turns private keeps all of that, unseen. */
export class CommunityNotes {
  readonly #note;

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {
    // Prepared once, because the feed runs it for each note on a page. Preparing compiles the SQL,
    // so the tables and views must exist before this class is constructed.
    this.#note = db.prepare<object, Row>(
      `SELECT n.*, ${AUTHOR}, ${markCount('note_like', 'n')} AS like_count,
         ${markCount('note_favorite', 'n')} AS favorite_count,
         (SELECT COUNT(*) FROM shown_note_comment c WHERE c.note_id = n.id) AS comment_count,
         ${isMarked('note_like', 'n')} AS liked, ${isMarked('note_favorite', 'n')} AS favorited
       FROM community_note n JOIN user u ON u.id = n.user_id WHERE n.id = :id`,
    );
  }

  feed(viewer: number, { tab, tag, keyword }: FeedSearch, slice: Slice): { list: CommunityNoteRecord[] } {
    // Narrows the search by the keyword if possible, else by the tag. This only preselects: the
    // tag and text conditions below still apply. An empty list is also an answer, and then nothing
    // is found.
    const few = fewHolding(this.db, 'note', keyword) ?? fewHolding(this.db, 'note', tag && TAG_MARK + tag + TAG_MARK);
    const ids = this.db
      .prepare<object, number>(
        `SELECT id FROM community_note WHERE ${few ? AMONG_FEW : 'TRUE'} AND ${HAS_TAG} AND ${holding('title', 'content')}
         ORDER BY ${orders[tab]} LIMIT :limit OFFSET :offset`,
      )
      .pluck()
      .all({ tag, pattern: patternOf(keyword), few: JSON.stringify(few), ...slice });
    return { list: ids.map((id) => this.detail(viewer, id)) };
  }

  detail(viewer: number, id: number): CommunityNoteRecord {
    const row = this.#note.get({ viewer, id });
    if (!row) throw new Refusal(GONE);
    const { author, like_count, favorite_count, comment_count, liked, favorited } = withAuthor(row);
    // Put together field by field, so other columns of `n.*` aren't copied into the answer.
    return { ...noteText(row), author, stats: { like_count, favorite_count, comment_count }, me: { liked, favorited } };
  }

  toggleLike(userId: number, id: number) {
    this.#mustBePublic(id);
    // Calls the imported function, not this method.
    return toggleLike(this.db, 'note_like', id, userId);
  }

  toggleFavorite(userId: number, id: number) {
    this.#mustBePublic(id);
    const { set, count } = toggleMark(this.db, 'note_favorite', id, userId);
    return { favorited: Number(set), favorite_count: count };
  }

  /** Oldest first. With a `focusId` of this note, the page that holds that comment. */
  comments(viewer: number, noteId: number, { limit, offset: asked }: Slice, focusId = 0) {
    this.#mustBePublic(noteId);
    // TOTAL gives 0 where SUM would give NULL, as for a note without comments. An aggregate
    // without GROUP BY yields exactly one row, hence the `!`.
    const { total, before, found } = this.db
      .prepare<object, { total: number; before: number; found: number }>(
        `SELECT COUNT(*) AS total, TOTAL(id < :focusId) AS before, TOTAL(id = :focusId) AS found
         FROM shown_note_comment WHERE note_id = :noteId`,
      )
      .get({ noteId, focusId })!;
    // Rounds down to the start of a page. With a limit of 20, the 45th comment has 44 before it,
    // and 44 - 4 = 40 is the offset of page 3. A focus that isn't among this note's shown comments
    // leaves the offset asked for.
    const offset = found ? before - (before % limit) : asked;
    const list: NoteComment[] = this.db
      .prepare<object, Authored<NoteComment>>(
        `SELECT c.id, c.content, c.createtime, c.user_id = :viewer AS can_delete, ${AUTHOR}
         FROM shown_note_comment c JOIN user u ON u.id = c.user_id WHERE c.note_id = :noteId
         ORDER BY c.id LIMIT :limit OFFSET :offset`,
      )
      .all({ viewer, noteId, limit, offset })
      .map(withAuthor);
    // Worked out from the offset really used, so the app learns which page the focus led to.
    return { list, page: offset / limit + 1, total };
  }

  comment(userId: number, noteId: number, content: string, createtime = seconds(this.clock)): number {
    this.#mustBePublic(noteId);
    const comment = { note_id: noteId, content: writtenText(content, '评论', postLimits.reply) };
    return addOnce(this.db, 'note_comment', { user_id: userId, createtime, ...comment });
  }

  removeComment(userId: number, id: number): void {
    const comment = this.db
      .prepare<[number], { note_id: number; user_id: number }>('SELECT note_id, user_id FROM note_comment WHERE id = ?')
      .get(id);
    // Deleting a comment that is already gone succeeds quietly.
    if (!comment) return;
    // Checked before ownership, so while the note is private even the comment's writer can't
    // delete it.
    this.#mustBePublic(comment.note_id);
    if (comment.user_id !== userId) throw new Refusal('只能删除自己的评论');
    this.db.prepare('DELETE FROM note_comment WHERE id = ?').run(id);
  }

  #mustBePublic(id: number): void {
    if (!this.db.prepare('SELECT 1 FROM community_note WHERE id = ?').get(id)) throw new Refusal(GONE);
  }
}
