import { type Fields, recordOf, textIn } from '../../records/fields';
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

export const entryIdOfRow = (row: Fields): number => positiveId(row['id'] || row['entry_id']);

/** From a row of a wordbook's entries. */
export const normalizeWord = (row: Fields): ClassicWord => ({
  id: entryIdOfRow(row),
  word: textIn(row, 'headword', 'jp', 'kana'),
  fam: Number(recordOf(row['user_entry_state'])['familiarity']) || 0,
  learned: false,
});
