import { seconds } from '../clock';
import { inTransaction } from '../database/database';
import type { House } from '../house';
import { type Post, readPost } from './posts';

type Desk = Pick<House, 'db' | 'clock'>;

/** Hides from others what they could see. It stays with its author and can be given back, with the reports on it. A team only goes by another name. */
export function takeDown(desk: Desk, post: Post): void {
  inTransaction(desk.db, () => {
    for (const one of withReplies(desk, post)) withhold(desk, one, 1);
    desk.db
      .prepare('INSERT INTO taken_down (kind, target_id, createtime) VALUES (?, ?, ?)')
      .run(post.kind, post.id, seconds(desk.clock));
  });
}

export function giveBack(desk: Desk, post: Post): void {
  inTransaction(desk.db, () => {
    desk.db.prepare('DELETE FROM taken_down WHERE kind = ? AND target_id = ?').run(post.kind, post.id);
    for (const one of withReplies(desk, post)) withhold(desk, one, 0);
  });
}

/** While it is to be seen. Of all replies only those to a comment on a word have pictures, which go with it. */
function withReplies({ db }: Desk, post: Post): Post[] {
  if (post.kind !== 'dict_comment') return [post];
  const replies = db.prepare<[number], number>('SELECT id FROM word_comment WHERE parent_id = ?').pluck().all(post.id);
  return [post, ...replies.flatMap((id) => readPost(db, 'dict_comment', id) ?? [])];
}

/** Its pictures or its sound. Whoever has their address needs no post to open them. */
function withhold({ db }: Desk, { user_id: author, text }: Post, withheld: 0 | 1): void {
  db.prepare('UPDATE attachment SET withheld = ? WHERE user_id = ? AND instr(?, path)').run(withheld, author, text);
}
