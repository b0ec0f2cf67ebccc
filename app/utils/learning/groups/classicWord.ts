import type { WorkbookEntryRow, WordState } from '../../../../contract/vocabulary/workbook';
import { type FieldsOf, recordOf, textIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';

/** One word of a round of cards. */
export interface ClassicWord {
  /** Of its dictionary entry; 0 when it has none. */
  id: number;
  word: string;
  /** How well the learner knows it, from 0. */
  fam: number;
  /** Its card was seen. */
  learned: boolean;
}

export type EntryRowFields = FieldsOf<WorkbookEntryRow, 'jp'>;

export const entryIdOfRow = (row: FieldsOf<Pick<WorkbookEntryRow, 'id' | 'entry_id'>>): number =>
  positiveId(row.id || row.entry_id);

/** From a row of a wordbook's entries. */
export const normalizeWord = (row: EntryRowFields): ClassicWord => ({
  id: entryIdOfRow(row),
  word: textIn(row, 'headword', 'jp', 'kana'),
  fam: Number(recordOf<WordState>(row.user_entry_state).familiarity) || 0,
  learned: false,
});
