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

/** No Japanese word begins so. */
const HEADING = /^(单词|生词|词汇|日语|日文|假名|平假名|读音|word|kana)/i;
const WORD_COLUMN = /^(单词|生词|词汇|日语|日文|日本語|単語|汉字|漢字|word)/i;
const KANA_COLUMN = /^(假名|平假名|读音|仮名|かな|読み|kana)/i;

const HAS_KANA = /[ぁ-ヺ]/;

const places = { word: 0, kana: 1 };

/** Where a heading says that word and reading stand; undefined for a row that is none. */
function placesIn(cells: string[]): typeof places | undefined {
  if (!cells.some((cell) => HEADING.test(cell))) return undefined;
  const [word, kana] = [WORD_COLUMN, KANA_COLUMN].map((name) => cells.findIndex((cell) => name.test(cell)));
  // A file of readings alone has its words in them.
  return { word: word! >= 0 ? word! : Math.max(0, kana!), kana: kana! >= 0 ? kana! : word! + 1 };
}

function rowsOf(text: string): Row[] {
  const rows: Row[] = [];
  let lastLine = 0;
  let columns: typeof places | undefined;
  const take = (cells: string[], { lines }: { lines: number }): null => {
    const row = lastLine + 1;
    lastLine = lines;
    const texts = cells.map(plainWord);
    // Spreadsheet programs write an empty row as a line of commas.
    if (texts.join('') === '') return null;
    const heading = columns ? undefined : placesIn(texts);
    columns ??= heading ?? places;
    const { [columns.word]: word = '', [columns.kana]: reading = '' } = texts;
    // Where the second column has the meaning, it says nothing of the reading.
    const kana = HAS_KANA.test(reading) ? reading : '';
    // Where words in kanji have a column of their own, it is empty for テレビ.
    if (!heading) rows.push({ row, word: word || (columns === places ? '' : kana), kana });
    if (rows.length > MAX_ROWS) throw new Refusal(`CSV 文件最多 ${MAX_ROWS} 行，请拆分后再导入`);
    return null;
  };
  try {
    // Files saved as "Unicode text" have tabs between their cells, those of many European computers semicolons.
    parse(text.replace(/\r\n?/g, '\n'), { delimiter: [',', '\t', ';'], relax_column_count: true, on_record: take });
  } catch (error) {
    throw error instanceof Refusal ? error : new Refusal(`第 ${lastLine + 1} 行的引号不成对，请修改后重新导入`);
  }
  return rows;
}
