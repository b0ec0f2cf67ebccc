/*
 * Keeps the comments on words, with their replies, likes and pictures. A new comment passes the
 * checks in create, is written by add and is read back through #read, which also feeds both lists,
 * so a comment has the same shape everywhere. Threads are one level deep: #topOf turns the comment
 * that is answered into the top of its thread before anything is stored. Counts and lists read the
 * view shown_word_comment, while deleting works on the table word_comment.
 */
import type { CommentPage, LikeAnswer, WordComment } from '../../contract/comment';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { toggleMark } from '../database/marks';
import { addOnce } from '../database/repeats';
import type { Dictionary } from '../dictionary/dictionary';
import type { Slice } from '../http/paging';
import { hasVisibleText } from '../http/visibleText';
import { Refusal } from '../http/refusal';
import type { Uploads } from '../uploads/uploads';

interface CommentDraft {
  entry_id: number;
  content: string;
  /** Addresses of uploaded pictures, joined with commas. */
  images?: string;
  /** The comment that is answered; 0 for none. */
  parent_id?: number;
  /**
   * Has an effect just together with parent_id, and if that user has spoken in the thread.
   */
  reply_to_user_id?: number;
}

/**
 * In the database the pictures are JSON text; #read parses it and adds an empty list of replies.
 */
type CommentRow = Omit<WordComment, 'images' | 'replies'> & { images: string };

const MAX_IMAGES = 3;
/**
 * How many replies come along with a comment. The others are fetched through replies().
 */
const SHOWN_REPLIES = 3;

const GONE = '该评论已删除';

/** What learners say about a word. Replies hang on a comment, never on one another. */
export class Comments {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly dictionary: Dictionary,
    private readonly uploads: Uploads,
  ) {}

  list(viewer: number, entryId: number, sort: 'latest' | 'hot', { limit, offset }: Slice): CommentPage {
    // One of two fixed texts goes into the SQL, not what the caller sent. The id at the end
    // settles ties, so pages don't overlap when times are equal.
    const order = sort === 'hot' ? 'c.like_count DESC, c.createtime DESC, c.id DESC' : 'c.createtime DESC, c.id DESC';
    const rows = this.#read(viewer, `c.entry_id = ? AND c.parent_id IS NULL ORDER BY ${order} LIMIT ? OFFSET ?`, [
      entryId,
      limit,
      offset,
    ]);
    // Counts comments at the top alone, like the list, so replies don't swell it.
    const total = this.#count('entry_id = ? AND parent_id IS NULL', entryId);
    return { list: rows.map((row) => this.#withReplies(viewer, row)), total };
  }

  replies(viewer: number, commentId: number, { limit, offset }: Slice): CommentPage {
    // Oldest first, unlike the list of comments, so a thread reads downwards.
    const list = this.#read(viewer, 'c.parent_id = ? ORDER BY c.createtime, c.id LIMIT ? OFFSET ?', [
      commentId,
      limit,
      offset,
    ]);
    return { list, total: this.#count('parent_id = ?', commentId) };
  }

  create(userId: number, draft: CommentDraft): WordComment {
    const content = draft.content.trim();
    const paths = this.uploads.ownPictures(userId, draft.images ?? '', MAX_IMAGES);
    // Comes after the pictures are resolved, because a picture without words is enough.
    if (!hasVisibleText(content) && paths.length === 0) throw new Refusal('请输入评论内容');
    if (!this.dictionary.hitOf(draft.entry_id)) throw new Refusal('当前词条暂不可用');

    // Finding the thread, writing and reading back belong together; if the answered comment is
    // gone, the refusal leaves nothing written.
    return inTransaction(this.db, () => {
      // Both a missing parent_id and 0 make a comment at the top of the list.
      const parent = draft.parent_id ? this.#topOf(draft.parent_id, draft.entry_id) : null;
      const id = this.add({
        entryId: draft.entry_id,
        userId,
        parentId: parent,
        replyTo: parent && draft.reply_to_user_id ? this.#speaker(parent, draft.reply_to_user_id) : null,
        content,
        images: paths,
      });
      // Read back by id, as add may have returned an earlier comment, which can have likes and
      // replies already.
      return this.#withReplies(userId, this.#read(userId, 'c.id = ?', [id])[0]!);
    });
  }

  /** Writes a comment as it is, unless its writer has just done so and it still stands there. */
  add(comment: {
    entryId: number;
    userId: number;
    parentId?: number | null;
    replyTo?: number | null;
    content: string;
    images?: string[];
    official?: boolean;
    createtime?: number;
  }): number {
    // Nothing is checked here: text, pictures and parent are stored as given, so a caller other
    // than create must see to them. Without a createtime the present second is taken.
    const row = {
      entry_id: comment.entryId,
      user_id: comment.userId,
      parent_id: comment.parentId ?? null,
      reply_to_user_id: comment.replyTo ?? null,
      content: comment.content,
      images: JSON.stringify(comment.images ?? []),
      official: comment.official ? 1 : 0,
      createtime: comment.createtime ?? seconds(this.clock),
    };
    // The last argument tells whether an earlier comment still stands. One deleted in between
    // counts 0, so the same words are written anew.
    return addOnce(this.db, 'word_comment', row, (id) => this.#count('id = ?', id) > 0);
  }

  /** Takes the replies along, and the pictures of them all. */
  async remove(userId: number, id: number): Promise<void> {
    // Collected before the deletion, since the rows that name the pictures are gone afterwards.
    const pictures = this.db
      .prepare<unknown[], { owner: number; path: string }>(
        `SELECT c.user_id AS owner, image.value AS path FROM word_comment c, json_each(c.images) image
         WHERE c.id = ? OR c.parent_id = ?`,
      )
      .all(id, id);
    const { changes } = this.db.prepare('DELETE FROM word_comment WHERE id = ? AND user_id = ?').run(id, userId);
    // Nothing deleted but the comment is there: it is somebody else's. The refusal comes before a
    // picture is released. If it isn't there, the call ends quietly.
    if (changes === 0 && this.#count('id = ?', id)) throw new Refusal('只能删除自己的评论');
    // Released in the name of whoever wrote the comment, as a reply's picture isn't owned by the
    // one who deletes the thread.
    for (const { owner, path } of pictures) await this.uploads.release(owner, [path]);
  }

  toggleLike(userId: number, id: number): LikeAnswer {
    if (!this.#count('id = ?', id)) throw new Refusal(GONE);
    const { set, count } = toggleMark(this.db, 'word_comment_like', id, userId);
    return { liked: set, like_count: count };
  }

  /** The comment at the top of a thread, whichever comment of it is named. */
  #topOf(id: number, entryId: number): number {
    // For comment 7 at the top this gives 7, and for reply 9 beneath it also 7. The entry_id keeps
    // a reply from landing in a thread on another word.
    const top = this.db
      .prepare<unknown[], number>(
        'SELECT COALESCE(parent_id, id) FROM shown_word_comment WHERE id = ? AND entry_id = ?',
      )
      .pluck()
      .get(id, entryId);
    if (top === undefined) throw new Refusal(GONE);
    return top;
  }

  /** Only who spoke in a thread can be answered there. */
  #speaker(thread: number, userId: number): number | null {
    const spoke = this.db.prepare('SELECT 1 FROM word_comment WHERE user_id = ? AND (id = ? OR parent_id = ?) LIMIT 1');
    // Naming somebody who didn't speak there is no error: the reply is stored without an
    // addressee, and reply_to_nickname comes out empty.
    return spoke.get(userId, thread, thread) ? userId : null;
  }

  /**
   * The condition becomes part of the SQL, so it must be fixed text with a single ? for the id,
   * which may be that of a comment or a word.
   */
  #count(condition: string, id: number): number {
    return this.db
      .prepare<[number], number>(`SELECT COUNT(*) FROM shown_word_comment WHERE ${condition}`)
      .pluck()
      .get(id)!;
  }

  #withReplies(viewer: number, comment: WordComment): WordComment {
    return { ...comment, replies: this.replies(viewer, comment.id, { limit: SHOWN_REPLIES, offset: 0 }).list };
  }

  /**
   * The condition may go on with ORDER BY and LIMIT. Its values are bound after the two viewer
   * ids, because those question marks stand earlier in the statement, for is_liked and can_delete.
   */
  #read(viewer: number, condition: string, values: number[]): WordComment[] {
    return this.db
      .prepare<unknown[], CommentRow>(
        `SELECT c.id, c.user_id, u.nickname, u.avatar, u.avatar_frame_url, c.content, c.images, c.createtime,
           c.like_count,
           EXISTS (SELECT 1 FROM word_comment_like l WHERE l.target_id = c.id AND l.user_id = ?) AS is_liked,
           c.user_id = ? AS can_delete, COALESCE(c.parent_id, 0) AS parent_id,
           (SELECT COUNT(*) FROM shown_word_comment r WHERE r.parent_id = c.id) AS reply_count,
           c.official AS is_official, COALESCE(a.nickname, '') AS reply_to_nickname
         FROM shown_word_comment c JOIN user u ON u.id = c.user_id LEFT JOIN user a ON a.id = c.reply_to_user_id
         WHERE ${condition}`,
      )
      .all(viewer, viewer, ...values)
      .map((row) => ({ ...row, images: JSON.parse(row.images) as string[], replies: [] }));
  }
}
