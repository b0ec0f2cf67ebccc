import { holding, patternOf } from '../community/posts';
import type { Db } from '../database/database';
import type { Slice } from '../http/paging';

export interface Post {
  kind: PostKind;
  id: number;
  /** With the addresses of its pictures or its sound. */
  text: string;
  /** Nothing for the articles of the editors, and for a team without members. */
  user_id: number | null;
  nickname: string | null;
  /** Where it stands. */
  page: string;
}

/** What the operator has taken down is hidden: nobody else sees it until it is given back. */
export type PostState = keyof typeof states;

const withPictures = (...texts: string[]): string => `concat_ws(' ', ${texts.join(', ')}, NULLIF(images, '[]'))`;

const onPage = (page: string, id: string): string => `'/pages/${page}=' || ${id} AS page`;

const states = { shown: 'd.kind IS NULL', hidden: 'd.kind IS NOT NULL' } as const;

const hidden = (kind: string): string => `SELECT target_id FROM taken_down WHERE kind = '${kind}'`;

/**
 * What others can read or hear, taken down or not. A reported note that was made private can be published again at any time, and so counts, too.
 * Readers see it through the views of `160_taken_down.sql`.
 */
const sources = {
  article: `SELECT id, title AS text, NULL AS user_id, ${onPage('article/detail?id', 'id')} FROM article WHERE is_shown`,
  article_comment: `SELECT id, content AS text, user_id, ${onPage('article/detail?id', 'article_id')} FROM article_comment`,
  dict_comment: `SELECT id, ${withPictures('content')} AS text, user_id, ${onPage('word/comments?id', 'entry_id')} FROM word_comment
    WHERE parent_id IS NULL OR EXISTS (SELECT 1 FROM shown_word_comment s WHERE s.id = word_comment.parent_id)`,
  pronunciation_ugc: `SELECT id, audio_path AS text, user_id, ${onPage('word/pronunciation?id', 'entry_id')} FROM pronunciation`,
  community_note: `SELECT id, ${withPictures('title', 'content')} AS text, user_id, ${onPage('notes/detail?communityId', 'id')} FROM note
    WHERE is_public = 1 OR id IN (SELECT target_id FROM report WHERE target_type = 'community_note')
      OR id IN (${hidden('community_note')})`,
  note_comment: `SELECT id, content AS text, user_id, ${onPage('notes/detail?communityId', 'note_id')} FROM note_comment
    WHERE note_id IN (SELECT id FROM community_note)`,
  qa_question: `SELECT id, ${withPictures('title', 'content')} AS text, user_id, ${onPage('community/question-detail?id', 'id')} FROM qa_question`,
  qa_answer: `SELECT id, content AS text, user_id, ${onPage('community/question-detail?id', 'question_id')} FROM qa_answer
    WHERE question_id IN (SELECT id FROM shown_qa_question)`,
  shop_review: `SELECT id, ${withPictures('content')} AS text, user_id, ${onPage('shop/detail?id', 'item_id')} FROM shop_review`,
  team_name: `SELECT id, name AS text, (SELECT user_id FROM team_member WHERE team_id = team.id ORDER BY id LIMIT 1) AS user_id,
    ${onPage('team/room?team_id', 'id')} FROM team`,
  workbook: `SELECT id, concat_ws(' ', title, NULLIF(description, ''), NULLIF(cover, '')) AS text, user_id,
    ${onPage('wordbook/index?workbook_id', 'id')} FROM workbook
    WHERE user_id IS NOT NULL AND NOT deleted AND (is_public = 1 OR id IN (${hidden('workbook')}))`,
} as const;

export type PostKind = keyof typeof sources;
export const postKinds = Object.keys(sources) as PostKind[];

const select = (kind: PostKind, state: PostState): string =>
  `SELECT '${kind}' AS kind, p.*, u.nickname FROM (${sources[kind]}) p LEFT JOIN user u ON u.id = p.user_id
     LEFT JOIN taken_down d ON d.kind = '${kind}' AND d.target_id = p.id WHERE ${states[state]}`;

/** SQL for whether this column names one that others can see. */
export const isShown = (kind: PostKind, column: string): string =>
  `EXISTS (SELECT 1 FROM (${select(kind, 'shown')}) s WHERE s.id = ${column})`;

const MOST_FOUND = 20;

export const readPost = (db: Db, kind: PostKind, id: number, state: PostState = 'shown'): Post | undefined =>
  db.prepare<[number], Post>(`${select(kind, state)} AND p.id = ?`).get(id);

/** The latest ones of each kind that hold these words. */
export const findPosts = (db: Db, words: string): Post[] =>
  postKinds.flatMap((kind) =>
    db
      .prepare<object, Post>(`${select(kind, 'shown')} AND ${holding('p.text')} ORDER BY p.id DESC LIMIT ${MOST_FOUND}`)
      .all({ pattern: patternOf(words) }),
  );

/** Latest first. */
export function hiddenPosts(db: Db, { limit, offset }: Slice): Post[] {
  const taken = db.prepare<unknown[], { kind: PostKind; target_id: number }>(
    `SELECT kind, target_id FROM taken_down ORDER BY createtime DESC, target_id DESC`,
  );
  return taken
    .all()
    .flatMap(({ kind, target_id: id }) => readPost(db, kind, id, 'hidden') ?? [])
    .slice(offset, offset + limit);
}
