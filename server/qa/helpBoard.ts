/*
 * Runs the board on which learners ask and answer questions, with views, likes, favourites and a
 * best answer that earns points. Lists first select ids in their order and then load each question
 * through one prepared statement, which the detail page uses as well. Reads go through
 * shown_qa_question and shown_qa_answer, and writes are preceded by a check there, so a post that
 * is not shown can be neither answered nor marked. Choosing the best answer moves the mark and
 * books the reward in one transaction.
 */
import {
  MAX_POST_PICTURES,
  postLimits,
  type FavoriteMark,
  type QaAnswer,
  type QaQuestion,
  type QaQuestionDetail,
  SHORTEST_QUESTION_TITLE,
} from '../../contract/community';
import { seconds, type Clock } from '../clock';
import { qaTags } from '../community/files';
import {
  AUTHOR,
  type Authored,
  holding,
  isMarked,
  markCount,
  patternOf,
  previewOf,
  toggleLike,
  withAuthor,
  writtenText,
} from '../community/posts';
import { AMONG_FEW, fewHolding } from '../community/search';
import type { Asides } from '../database/asides';
import { inTransaction, type Db } from '../database/database';
import { toggleMark } from '../database/marks';
import { addOnce } from '../database/repeats';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import type { Points } from '../points/points';
import type { Uploads } from '../uploads/uploads';

interface QuestionDraft {
  title: string;
  content: string;
  tag_id: number;
  /** JSON text of a list of addresses. */
  images: string;
}

/**
 * A question as the database holds it: `images` is still JSON text, and `#read` adds the preview
 * and the name of the tag.
 */
type Row = Authored<Omit<QaQuestionDetail, 'content_preview' | 'tag_name' | 'images' | 'answers'>> & { images: string };

const BEST_ANSWER_POINTS = 10;

const GONE = '问题不存在或已删除';

/** Questions that learners ask one another, and the answers. Nobody reviews them before they are seen. */
export class HelpBoard {
  /**
   * Prepared once for the life of the board, because `#read` runs it for every single question of
   * a list.
   */
  readonly #question;

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly asides: Asides,
    private readonly uploads: Uploads,
    private readonly points: Points,
  ) {
    // The best answer is looked up among the shown ones, so its id falls back to 0 both when none
    // is marked and when the marked one is not shown. The answer count leaves out the same
    // answers.
    this.#question = db.prepare<object, Row>(
      `SELECT q.id, q.title, q.content, q.tag_id, q.images, q.createtime, ${AUTHOR},
         COALESCE((SELECT a.id FROM shown_qa_answer a WHERE a.question_id = q.id AND a.is_best = 1), 0) AS best_answer_id,
         (SELECT COUNT(*) FROM shown_qa_answer a WHERE a.question_id = q.id) AS answer_count,
         ${markCount('qa_view', 'q')} AS view_count, ${markCount('qa_question_like', 'q')} AS like_count,
         ${isMarked('qa_question_like', 'q')} AS my_liked, ${isMarked('qa_favorite', 'q')} AS my_favorited
       FROM shown_qa_question q JOIN user u ON u.id = q.user_id WHERE q.id = :id`,
    );
  }

  /** Newest first; `tagId` 0 is any tag. */
  list(viewer: number, tagId: number, keyword: string, slice: Slice): { list: QaQuestion[] } {
    // Where this yields candidates, the query is narrowed to them; otherwise that condition is
    // just TRUE. The test on title and content applies in both cases, so the candidates only save
    // work and do not decide what matches.
    const few = fewHolding(this.db, 'qa_question', keyword);
    const ids = this.db
      .prepare<object, number>(
        `SELECT id FROM shown_qa_question
         WHERE ${few ? AMONG_FEW : 'TRUE'} AND ${tagId ? 'tag_id = :tagId' : 'TRUE'} AND ${holding('title', 'content')}
         ORDER BY createtime DESC, id DESC LIMIT :limit OFFSET :offset`,
      )
      .pluck()
      .all({ tagId, pattern: patternOf(keyword), few: JSON.stringify(few), ...slice });
    // One more query for each id. The order comes from the ids, so it survives the loading.
    return { list: ids.map((id) => this.#read(viewer, id)) };
  }

  /** What was kept last comes first. */
  favorites(userId: number, slice: Slice): { list: QaQuestion[]; total: number } {
    // Shared by page and total, so a favourite whose question is no longer shown is missing from
    // both.
    const kept = 'FROM qa_favorite f JOIN shown_qa_question q ON q.id = f.target_id WHERE f.user_id = :userId';
    const ids = this.db
      .prepare<object, number>(`SELECT q.id ${kept} ORDER BY f.id DESC LIMIT :limit OFFSET :offset`)
      .pluck()
      .all({ userId, ...slice });
    const total = this.db.prepare<object, number>(`SELECT COUNT(*) ${kept}`).pluck().get({ userId })!;
    return { list: ids.map((id) => this.#read(userId, id)), total };
  }

  /** Reading it counts as a view, once for each learner. */
  detail(viewer: number, id: number): QaQuestionDetail {
    // Comes first so that no view is recorded for a question that is not shown, and because
    // `#read` takes its row for granted.
    this.#mustExist(id);
    const view = this.db.prepare('INSERT OR IGNORE INTO qa_view (target_id, user_id) VALUES (?, ?)');
    this.asides.make(() => view.run(id, viewer));
    return { ...this.#read(viewer, id), answers: this.answers(viewer, id) };
  }

  /** Oldest first. */
  answers(viewer: number, id: number): QaAnswer[] {
    return this.db
      .prepare<object, Authored<QaAnswer>>(
        `SELECT a.id, a.content, a.createtime, a.is_best AS is_best_answer, ${AUTHOR},
           ${markCount('qa_answer_like', 'a')} AS like_count, ${isMarked('qa_answer_like', 'a')} AS liked
         FROM shown_qa_answer a JOIN user u ON u.id = a.user_id WHERE a.question_id = :id ORDER BY a.id`,
      )
      .all({ viewer, id })
      .map(withAuthor);
  }

  ask(userId: number, draft: QuestionDraft, createtime = seconds(this.clock)): number {
    const title = writtenText(draft.title, '标题', postLimits.title);
    // Measured on what `writtenText` returns, not on the raw draft: surrounding spaces do not help
    // a title to its minimum length.
    if (title.length < SHORTEST_QUESTION_TITLE) throw new Refusal(`标题至少${SHORTEST_QUESTION_TITLE}个字`);
    const content = writtenText(draft.content, '问题内容', postLimits.question);
    if (!qaTags.some(({ id }) => id === draft.tag_id)) throw new Refusal('请选择分类');
    // The list goes in as JSON and is handed on joined by commas. What gets stored is the result
    // of `ownPictures`, not the addresses as they were sent.
    const images = this.uploads.ownPictures(userId, addressesIn(draft.images).join(','), MAX_POST_PICTURES);
    const question = { tag_id: draft.tag_id, title, content, images: JSON.stringify(images) };
    return addOnce(this.db, 'qa_question', { user_id: userId, createtime, ...question });
  }

  answer(userId: number, questionId: number, content: string, createtime = seconds(this.clock)): number {
    this.#mustExist(questionId);
    const answer = { question_id: questionId, content: writtenText(content, '回答', postLimits.reply) };
    return addOnce(this.db, 'qa_answer', { user_id: userId, createtime, ...answer });
  }

  toggleLike(userId: number, id: number) {
    this.#mustExist(id);
    return toggleLike(this.db, 'qa_question_like', id, userId);
  }

  toggleAnswerLike(userId: number, id: number) {
    // Called only for its refusal; the row that it returns is not needed.
    this.#answer(id);
    return toggleLike(this.db, 'qa_answer_like', id, userId);
  }

  toggleFavorite(userId: number, id: number): FavoriteMark {
    this.#mustExist(id);
    return { favorited: toggleMark(this.db, 'qa_favorite', id, userId).set ? 1 : 0 };
  }

  /** The mark may move to another answer; the points are given once a question. Answers how many were given now. */
  chooseBest(answerId: number, reward = BEST_ANSWER_POINTS): number {
    return inTransaction(this.db, () => {
      // An unknown answer is refused here, before anything is written.
      const { question_id: questionId, user_id: author } = this.#answer(answerId);
      // One statement sets the chosen answer to 1 and all others of the question to 0, so two can
      // never be marked at once. With answers 4 and 5, choosing 5 gives 4 → 0 and 5 → 1, whatever
      // was marked before.
      this.db.prepare('UPDATE qa_answer SET is_best = (id = ?) WHERE question_id = ?').run(answerId, questionId);
      // Test and set in one step: the first choice changes one row, every later one changes none,
      // and that number tells whether a reward is due.
      const first = this.db
        .prepare('UPDATE qa_question SET rewarded = 1 WHERE id = ? AND rewarded = 0')
        .run(questionId);
      // A reward of 0 has still used up the question's only chance, because `rewarded` is set by
      // now. A later choice with 10 points then gives 0.
      if (first.changes === 0 || reward === 0) return 0;
      this.points.book(author, { bizType: 'point_reward_qa_best_answer', cause: questionId, change: reward });
      return reward;
    });
  }

  /**
   * The id has to belong to a shown question: the row is not checked, and without one this would
   * fail. Callers pass ids that they have just selected or checked.
   */
  #read(viewer: number, id: number): Omit<QaQuestionDetail, 'answers'> {
    const row = withAuthor(this.#question.get({ viewer, id })!);
    // A tag that is no longer among `qaTags` gets an empty name instead of an error.
    return {
      ...row,
      content_preview: previewOf(row.content),
      tag_name: qaTags.find((tag) => tag.id === row.tag_id)?.name ?? '',
      images: addressesIn(row.images),
    };
  }

  #answer(id: number) {
    const answer = this.db
      .prepare<[number], { question_id: number; user_id: number }>(
        'SELECT question_id, user_id FROM shown_qa_answer WHERE id = ?',
      )
      .get(id);
    if (!answer) throw new Refusal('回答不存在或已删除');
    return answer;
  }

  #mustExist(id: number): void {
    if (!this.db.prepare('SELECT 1 FROM shown_qa_question WHERE id = ?').get(id)) throw new Refusal(GONE);
  }
}

/**
 * Used for drafts and for stored rows alike. `[]` is a valid list without pictures. `{` fails to
 * parse, while `{}` and `[1]` parse but are no lists of texts; all three end in the same refusal.
 */
function addressesIn(json: string): string[] {
  try {
    const list: unknown = JSON.parse(json);
    if (Array.isArray(list) && list.every((one) => typeof one === 'string')) return list;
  } catch {
    // Refused below, like every text that is no list.
  }
  throw new Refusal('图片无效，请重新选择');
}
