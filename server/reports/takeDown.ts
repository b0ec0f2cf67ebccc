import { seconds } from '../clock';
import { inTransaction } from '../database/database';
import type { House } from '../house';
import type { Post } from './posts';

type Desk = Pick<House, 'db' | 'clock'>;

/** Hides from others what they could see. It stays with its author and can be given back, with the reports on it. A team only goes by another name. */
export function takeDown(desk: Desk, post: Post): void {
  inTransaction(desk.db, () => {
    desk.db
      .prepare('INSERT INTO taken_down (kind, target_id, createtime) VALUES (?, ?, ?)')
      .run(post.kind, post.id, seconds(desk.clock));
    withhold(desk, post, 1);
  });
}

export function giveBack(desk: Desk, post: Post): void {
  inTransaction(desk.db, () => {
    desk.db.prepare('DELETE FROM taken_down WHERE kind = ? AND target_id = ?').run(post.kind, post.id);
    withhold(desk, post, 0);
  });
}

/** Its pictures or its sound. Whoever has their address needs no post to open them. */
function withhold({ db }: Desk, { user_id: author, text }: Post, withheld: 0 | 1): void {
  db.prepare('UPDATE attachment SET withheld = ? WHERE user_id = ? AND instr(?, path)').run(withheld, author, text);
}
