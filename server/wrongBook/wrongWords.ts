import type { WrongWordList } from '../../contract/vocabulary/workbook';
import { businessDay, seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { isEntry } from '../dictionary/dictionary';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import type { WordStates } from '../workbook/wordStates';
import { IS_VISIBLE } from '../workbook/workbooks';
import { addWrongRow } from './wrongRows';

interface Row {
  id: number;
  entry_id: number;
  book_name: string;
  wrong_count: number;
  updatetime: number;
}

/** A word that the dictionary has lost cannot be shown, and is not counted. */
const ROWS = `FROM wrong_word w WHERE w.user_id = :userId AND w.status = :status
  AND ${isEntry('w.entry_id')}`;

const LATEST_FIRST = 'ORDER BY updatetime DESC, id DESC';

/** The words that a learner has answered wrongly: one row a word, however often and in whichever book. */
export class WrongWords {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly wordStates: WordStates,
  ) {}

  /** The latest error first. */
  list(userId: number, status: 'active' | 'cleared', slice: Slice): WrongWordList {
    const rows = this.db
      .prepare<object, Row>(
        `SELECT id, entry_id, wrong_count, updatetime,
           COALESCE((SELECT b.title FROM workbook b WHERE b.id = w.workbook_id AND ${IS_VISIBLE}), '') AS book_name
         ${ROWS} ${LATEST_FIRST} LIMIT :limit OFFSET :offset`,
      )
      .all({ userId, status, ...slice });
    const figures = this.db.prepare<object, WrongWordList['stats']>(
      `SELECT COUNT(*) AS total, TOTAL(active_since = :day) AS today_new, TOTAL(wrong_count) AS total_wrong ${ROWS}`,
    );
    const day = businessDay(this.clock);
    const stats = figures.get({ userId, status: 'active', day })!;
    return {
      list: rows.flatMap((row) => this.wordStates.rows(userId, [row.entry_id]).map((word) => ({ ...word, ...row }))),
      total: status === 'active' ? stats.total : figures.get({ userId, status, day })!.total,
      stats,
    };
  }

  /** All on the active list: a diligent learner has thousands. */
  activeIds(userId: number): number[] {
    const ids = this.db.prepare<object, number>(`SELECT entry_id ${ROWS} ${LATEST_FIRST}`).pluck();
    return ids.all({ userId, status: 'active' });
  }

  /** Takes a word off the active list, until its next wrong answer. */
  resolve(userId: number, rowId: number): void {
    const { changes } = this.db
      .prepare(`UPDATE wrong_word SET status = 'cleared' WHERE id = ? AND user_id = ?`)
      .run(rowId, userId);
    if (changes === 0) throw new Refusal('错词记录不存在，请刷新后重试');
  }

  /** Counts one wrong answer; a word that was cleared comes back. */
  add(userId: number, entryId: number, workbookId = 0): void {
    const error = { userId, entryId, workbookId, day: businessDay(this.clock), now: seconds(this.clock) };
    inTransaction(this.db, () => {
      const { changes } = this.db
        .prepare(
          `UPDATE wrong_word SET wrong_count = wrong_count + 1, workbook_id = :workbookId, updatetime = :now,
             active_since = IIF(status = 'active', active_since, :day), status = 'active'
           WHERE user_id = :userId AND entry_id = :entryId`,
        )
        .run(error);
      if (changes > 0) return;
      const id = addWrongRow(this.db, userId);
      this.db
        .prepare(
          `INSERT INTO wrong_word (id, user_id, entry_id, workbook_id, wrong_count, status, active_since, updatetime)
           VALUES (:id, :userId, :entryId, :workbookId, 1, 'active', :day, :now)`,
        )
        .run({ ...error, id });
    });
  }
}
