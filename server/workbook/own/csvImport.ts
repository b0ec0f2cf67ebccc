import { parse } from 'csv-parse/sync';
import type { CsvImportPreview } from '../../../contract/vocabulary/workbook';
import type { Dictionary } from '../../dictionary/dictionary';
import { Refusal } from '../../http/refusal';
import { matchWord, plainWord } from './matchWord';

export const MAX_CSV_BYTES = 1_048_576;
const MAX_ROWS = 1000;

interface Row {
  /** The line of the file on which it begins. */
  row: number;
  word: string;
  kana: string;
}

/** Says what would become of each row of a file. Refusals are sentences: the app shows those of an upload as they come. */
export function previewCsv(dictionary: Dictionary, file: Buffer): CsvImportPreview {
  if (file.length > MAX_CSV_BYTES) throw new Refusal('CSV 文件不能超过 1MB');
  const preview: CsvImportPreview = { matched: [], missing: [], failed: [] };
  /** By entry id, or by the text of a missing word. */
  const firstRows = new Map<number | string, number>();
  for (const { row, word, kana } of rowsOf(decode(file))) {
    const match = word ? matchWord(dictionary, word, kana) : ({ is: 'unclear', reason: '单词不能为空' } as const);
    if (match.is === 'unclear') {
      preview.failed.push({ row, word, reason: match.reason });
      continue;
    }
    const key = match.is === 'found' ? match.entry.id : word;
    const first = firstRows.get(key);
    firstRows.set(key, first ?? row);
    if (first) preview.failed.push({ row, word, reason: `与第 ${first} 行重复` });
    else if (match.is === 'unknown') preview.missing.push({ row, word });
    else preview.matched.push({ row, entry_id: match.entry.id, word: match.entry.headword, kana: match.entry.kana });
  }
  return preview;
}

/** Chinese spreadsheet programs write GB18030 unless they are told otherwise. */
function decode(file: Buffer): string {
  const mark = file.subarray(0, 2).toString('hex');
  const encodings = { fffe: ['utf-16le'], feff: ['utf-16be'] }[mark] ?? ['utf-8', 'gb18030'];
  for (const encoding of encodings) {
    const text = decodeAs(encoding, file);
    if (text !== undefined && !/[^\P{Cc}\t\r\n]/u.test(text)) return text;
  }
  throw new Refusal('文件不是 CSV 文本，请用表格软件另存为 CSV 后重试');
}

function decodeAs(encoding: string, file: Buffer): string | undefined {
  try {
    return new TextDecoder(encoding, { fatal: true }).decode(file);
  } catch {
    return undefined;
  }
}

function rowsOf(text: string): Row[] {
  const rows: Row[] = [];
  let lastLine = 0;
  let isFirst = true;
  const take = (cells: string[], { lines }: { lines: number }): null => {
    const row = lastLine + 1;
    lastLine = lines;
    const [word = '', kana = '', ...others] = cells.map(plainWord);
    // Spreadsheet programs write an empty row as a line of commas.
    if (word + kana + others.join('') === '') return null;
    if (!(isFirst && /^(单词|word)/i.test(word))) rows.push({ row, word, kana });
    isFirst = false;
    if (rows.length > MAX_ROWS) throw new Refusal(`CSV 文件最多 ${MAX_ROWS} 行，请拆分后再导入`);
    return null;
  };
  try {
    // Files saved as "Unicode text" have tabs between their cells.
    parse(text.replace(/\r\n?/g, '\n'), { delimiter: [',', '\t'], relax_column_count: true, on_record: take });
  } catch (error) {
    throw error instanceof Refusal ? error : new Refusal(`第 ${lastLine + 1} 行的引号不成对，请修改后重新导入`);
  }
  return rows;
}
