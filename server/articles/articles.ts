/*
 * Stores articles in the database and answers for reading, liking, favouriting and commenting on
 * them. Reading, liking, favouriting and commenting pass #mustExist first, which turns away an
 * article that is hidden or dated ahead; listing puts the same two conditions into its own query.
 * Likes and favourites go through toggleMark, new comments through addOnce. Comment numbers come
 * from #commentCount, so the detail, the comment page and the answers after writing or deleting
 * agree on what they count.
 */
import type {
  ArticleComment,
  ArticleCommentPage,
  ArticleDetail,
  ArticlePage,
  ArticleRow,
} from '../../contract/article';
import { businessDay, seconds, type Clock } from '../clock';
import type { Asides } from '../database/asides';
import { inTransaction, type Db } from '../database/database';
import { toggleMark } from '../database/marks';
import { addOnce } from '../database/repeats';
import type { Slice } from '../http/paging';
import { hasVisibleText } from '../http/visibleText';
import { Refusal } from '../http/refusal';
import type { ArticleSource } from './articleFile';

/**
 * The table must be aliased as a wherever this is put in. level goes out under the name tags, and
 * the one cover fills both picture fields.
 */
const ROW = `a.id, a.title, a.intro, a.level AS tags, a.category, a.cover AS cover_image, a.cover AS cover_image_full,
  a.view_count, a.publish_time, (SELECT COUNT(*) FROM article_like l WHERE l.target_id = a.id) AS like_count`;

/** Pieces for reading. One that is dated ahead appears on its day. */
export class Articles {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly asides: Asides,
  ) {}

  /**
   * Hides what is stored, then brings back what is in the list, matched by name. A known name
   * keeps its row, so its id and view_count stay, and with them the likes and comments that point
   * to the id. An article missing from the list stays stored but hidden, and an empty list hides
   * them all. The transaction keeps a failure halfway from leaving the articles hidden.
   */
  replace(articles: ArticleSource[]): void {
    inTransaction(this.db, () => {
      this.db.exec('UPDATE article SET is_shown = 0');
      const put = this.db.prepare(
        `INSERT INTO article (name, is_shown, title, intro, author, level, category, cover, content, publish_time)
         VALUES (@name, 1, @title, @intro, @author, @level, @category, @cover, @content, @publishTime)
         ON CONFLICT (name) DO UPDATE SET is_shown = 1, title = excluded.title, intro = excluded.intro,
           author = excluded.author, level = excluded.level, category = excluded.category, cover = excluded.cover,
           content = excluded.content, publish_time = excluded.publish_time`,
      );
      for (const article of articles) put.run(article);
    });
  }

  list({ limit, offset }: Slice): ArticlePage {
    // Shared by the count and the page, so that total speaks of the same articles that are listed.
    const shown = 'FROM shown_article a WHERE a.publish_time <= ?';
    // Read once, so that an article falling due between the two queries can't be in one and not in
    // the other.
    const now = seconds(this.clock);
    const total = this.db.prepare<[number], number>(`SELECT COUNT(*) ${shown}`).pluck().get(now)!;
    // The id settles the order of articles with the same publish_time. Without it one could turn
    // up on two pages or on none.
    const list = this.db
      .prepare<unknown[], ArticleRow>(`SELECT ${ROW} ${shown} ORDER BY a.publish_time DESC, a.id LIMIT ? OFFSET ?`)
      .all(now, limit, offset);
    // With offset 20, 10 rows and a total of 35, 30 < 35 tells that more follows; at offset 30 the
    // 5 last rows make 35, and it is false.
    return { list, total, has_more: offset + list.length < total };
  }

  /** Reading it counts as a view. */
  read(viewer: number, id: number): ArticleDetail {
    // Comes before the view is handed over, so a refused request counts nothing. It also lets the
    // query below rely on finding a row.
    this.#mustExist(id);
    const view = this.db.prepare('UPDATE article SET view_count = view_count + 1 WHERE id = ?');
    this.asides.make(() => view.run(id));
    // A table name can't be bound as a value, so it is written into the SQL. Pass fixed names
    // here, not input.
    const marked = (table: string): string =>
      `EXISTS (SELECT 1 FROM ${table} m WHERE m.target_id = a.id AND m.user_id = @viewer)`;
    const row = this.db
      .prepare<unknown[], ArticleRow & { author: string; content: string; is_liked: number; is_favorited: number }>(
        `SELECT ${ROW}, a.author, a.content, ${marked('article_like')} AS is_liked,
           ${marked('article_favorite')} AS is_favorited FROM article a WHERE a.id = @id`,
      )
      .get({ id, viewer })!;
    // SQLite answers EXISTS with 1 or 0, and the fields after the spread replace those numbers
    // with booleans. businessDay asks a clock for milliseconds, so it gets one that stands still
    // at publish_time, which is in seconds.
    return {
      ...row,
      is_liked: row.is_liked === 1,
      is_favorited: row.is_favorited === 1,
      comment_count: this.#commentCount(id),
      publish_time_text: businessDay({ now: () => row.publish_time * 1000 }),
    };
  }

  toggleLike(userId: number, id: number): { is_liked: boolean; like_count: number } {
    this.#mustExist(id);
    const { set, count } = toggleMark(this.db, 'article_like', id, userId);
    return { is_liked: set, like_count: count };
  }

  toggleFavorite(userId: number, id: number): { is_favorited: boolean } {
    this.#mustExist(id);
    return { is_favorited: toggleMark(this.db, 'article_favorite', id, userId).set };
  }

  /** Newest first. */
  comments(viewer: number, articleId: number, { limit, offset }: Slice): ArticleCommentPage {
    // An unknown article gives an empty page here, not a refusal. can_delete is 1 on the viewer's
    // own comments and 0 on others.
    const list = this.db
      .prepare<unknown[], ArticleComment>(
        `SELECT c.id, c.user_id, u.nickname, u.avatar, c.content, c.createtime, c.user_id = ? AS can_delete
         FROM shown_article_comment c JOIN user u ON u.id = c.user_id WHERE c.article_id = ?
         ORDER BY c.id DESC LIMIT ? OFFSET ?`,
      )
      .all(viewer, articleId, limit, offset);
    const total = this.#commentCount(articleId);
    return { list, total, has_more: offset + list.length < total };
  }

  comment(userId: number, articleId: number, content: string): { comment_count: number } {
    this.#mustExist(articleId);
    if (!hasVisibleText(content)) throw new Refusal('评论内容不能为空');
    const comment = { article_id: articleId, content: content.trim() };
    // Runs after both refusals, and the count below is read after it, so a comment just added is
    // included.
    addOnce(this.db, 'article_comment', { user_id: userId, createtime: seconds(this.clock), ...comment });
    return { comment_count: this.#commentCount(articleId) };
  }

  /** Of a comment that is gone already, nothing tells the article whose comments could be counted. */
  removeComment(userId: number, id: number): { comment_count: number } | null {
    // One statement checks the writer, deletes, and hands back the article, which could not be
    // looked up afterwards.
    const articleId = this.db
      .prepare<unknown[], number>('DELETE FROM article_comment WHERE id = ? AND user_id = ? RETURNING article_id')
      .pluck()
      .get(id, userId);
    if (articleId !== undefined) return { comment_count: this.#commentCount(articleId) };
    // Nothing was deleted. If the row is still there, it is somebody else's and is refused; if
    // not, the answer is null, so deleting twice is no error.
    if (this.db.prepare('SELECT 1 FROM article_comment WHERE id = ?').get(id)) throw new Refusal('只能删除自己的评论');
    return null;
  }

  #commentCount(articleId: number): number {
    return this.db
      .prepare<[number], number>('SELECT COUNT(*) FROM shown_article_comment WHERE article_id = ?')
      .pluck()
      .get(articleId)!;
  }

  /**
   * An unknown id, a hidden article and one dated ahead get the same refusal. At the very second
   * of publish_time the article is already out.
   */
  #mustExist(id: number): void {
    const article = this.db.prepare('SELECT 1 FROM shown_article WHERE id = ? AND publish_time <= ?');
    if (!article.get(id, seconds(this.clock))) throw new Refusal('文章不存在或已下架');
  }
}
