/*
 * Turns an uploaded CSV file into a preview of which rows name an entry, which words the
 * dictionary lacks, and which rows fail and why. The workroom splits the file into rows; the
 * lookups run here, in file order, because a repeat is judged against the first row that had the
 * same word.
 */
import { setImmediate as letOthersIn } from 'node:timers/promises';
import type { CsvImportPreview } from '../../../contract/vocabulary/workbook';
import type { Dictionary } from '../../dictionary/dictionary';
import { Refusal } from '../../http/refusal';
import { inWorkroom } from '../../workroom/workroom';
import { matchWord } from './matchWord';

export const MAX_CSV_BYTES = 1_048_576;

/** Says what would become of each row of a file. */
export async function previewCsv(userId: number, dictionary: Dictionary, file: Buffer): Promise<CsvImportPreview> {
  if (file.length > MAX_CSV_BYTES) throw new Refusal('CSV 文件不能超过 1MB');
  const rows = await inWorkroom(userId, 'rowsOfCsv', file);
  const preview: CsvImportPreview = { matched: [], missing: [], failed: [] };
  /** By entry id, or by the text of a missing word. */
  const firstRows = new Map<number | string, number>();
  for (const { row, word, kana } of rows) {
    // Up to 1000 rows with several lookups each would otherwise hold the event loop to the end.
    await letOthersIn();
    const match = word ? matchWord(dictionary, word, kana) : ({ is: 'unclear', reason: '单词不能为空' } as const);
    if (match.is === 'unclear') {
      preview.failed.push({ row, word, reason: match.reason });
      continue;
    }
    // By entry id, 猫 and ねこ count as one word. Unclear rows never get here, so a repeated one
    // fails again for its own reason.
    const key = match.is === 'found' ? match.entry.id : word;
    const first = firstRows.get(key);
    // Keeps the earliest row, so a third repeat names it too. Rows begin at 1, which lets the
    // check below take any number as seen.
    firstRows.set(key, first ?? row);
    if (first) preview.failed.push({ row, word, reason: `与第 ${first} 行重复` });
    else if (match.is === 'unknown') preview.missing.push({ row, word });
    else preview.matched.push({ row, entry_id: match.entry.id, word: match.entry.headword, kana: match.entry.kana });
  }
  return preview;
}
