/*
 * Saves a learner's choice of words for a stage as the list of dropped ids, and shows the stage
 * with each word marked by it. Both public methods get the stage's words through #words, which
 * settles first whether the learner may see the book.
 */
import type { StagePreview } from '../../contract/vocabulary/workbook';
import type { Db } from '../database/database';
import { Refusal } from '../http/refusal';
import { requireInBook } from './standings';
import type { WordStates } from './wordStates';
import type { Workbooks } from './workbooks';

/** Which words of a stage a learner wants to study. Tapping a word away does not make it a learned one. */
export class StageChoices {
  constructor(
    private readonly db: Db,
    private readonly workbooks: Workbooks,
    private readonly wordStates: WordStates,
  ) {}

  preview(userId: number, bookId: number, stageNo: number): StagePreview {
    const words = this.wordStates.rows(userId, this.#words(userId, bookId, stageNo));
    const stored = this.db
      .prepare<unknown[], string>(
        'SELECT dropped_ids FROM stage_choice WHERE user_id = ? AND workbook_id = ? AND stage_no = ?',
      )
      .pluck()
      .get(userId, bookId, stageNo);
    // Without a saved choice nothing is dropped, so every word starts out selected.
    const dropped = new Set(JSON.parse(stored ?? '[]') as number[]);
    return { stage_no: stageNo, entries: words.map((word) => ({ ...word, selected: dropped.has(word.id) ? 0 : 1 })) };
  }

  keep(userId: number, bookId: number, stageNo: number, keptIds: readonly number[]): void {
    const words = this.#words(userId, bookId, stageNo);
    requireInBook(words, keptIds);
    // Of the words 21, 22 and 23, keeping 21 and 23 stores [22].
    this.db
      .prepare('INSERT OR REPLACE INTO stage_choice (user_id, workbook_id, stage_no, dropped_ids) VALUES (?, ?, ?, ?)')
      .run(userId, bookId, stageNo, JSON.stringify(words.filter((id) => !keptIds.includes(id))));
  }

  #words(userId: number, bookId: number, stageNo: number): number[] {
    // Stages count from 1, so stage 1 is at index 0. A number past the last stage finds undefined
    // and is refused.
    const words = this.workbooks.stages(this.workbooks.visible(userId, bookId).id)[stageNo - 1];
    if (!words) throw new Refusal('该关卡不存在');
    return words;
  }
}
