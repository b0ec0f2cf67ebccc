import type { WorkbookCollection, WorkbookRestart } from '../../contract/vocabulary/workbook';
import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';
import type { Receipts } from '../http/receipts';
import { codedRefusal, Refusal } from '../http/refusal';
import { collectionOf } from './records';
import type { Standings } from './standings';
import type { Workbooks } from './workbooks';

/** What a learner does with any book they can see: leave it, begin it anew, collect it. */
export class Memberships {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly receipts: Receipts,
    private readonly workbooks: Workbooks,
    private readonly standings: Standings,
  ) {}

  /** The progress stays for the day the learner comes back. */
  quit(userId: number, bookId: number): void {
    const { id } = this.workbooks.visible(userId, bookId);
    this.db.prepare('UPDATE workbook_member SET joined = 0 WHERE user_id = ? AND workbook_id = ?').run(userId, id);
  }

  /** Begins the next round of a finished book. Tasks and sessions name their round, and so end with it. */
  restart(userId: number, bookId: number, clientToken: string): WorkbookRestart {
    const request = { kind: 'workbook_restart', clientToken, body: bookId, conflict: 'learning_client_token_conflict' };
    return this.receipts.once(userId, request, () => {
      const { words, unlearned } = this.standings.of(userId, this.workbooks.visible(userId, bookId));
      if (words.length === 0 || unlearned.length > 0) throw new Refusal('该词书还没有学完，暂时不能重新学习');
      const generation = this.workbooks.join(userId, bookId).generation + 1;
      this.db
        .prepare('UPDATE workbook_member SET generation = ? WHERE user_id = ? AND workbook_id = ?')
        .run(generation, userId, bookId);
      return { restart_generation: generation, restarted_at: seconds(this.clock) };
    });
  }

  setCollected(userId: number, bookId: number, collected: boolean): WorkbookCollection {
    const collection = () => collectionOf(userId, this.workbooks.visible(userId, bookId));
    if (!collection().can_collect && collected) throw codedRefusal('forbidden');
    const change = collected
      ? 'INSERT OR IGNORE INTO collected_workbook (user_id, workbook_id) VALUES (?, ?)'
      : 'DELETE FROM collected_workbook WHERE user_id = ? AND workbook_id = ?';
    this.db.prepare(change).run(userId, bookId);
    return collection();
  }
}
