import { parse } from 'csv-parse/sync';
import { Refusal } from '../../http/refusal';
import { plainWord } from './matchWord';

const MAX_ROWS = 1000;

/** Spreadsheet programs may write thousands of empty rows behind the last word. */
const MAX_LINES = 100_000;

/** As wide as an old spreadsheet: some programs write all its columns. */
const MAX_COLUMNS = 256;

/** More than any list has in a row, with all its examples. */
const MAX_ROW_LENGTH = 10_000;

interface CsvRow {
  /** The line of the file on which it begins. */
  row: number;
  word: string;
  kana: string;
}
/** Chinese spreadsheet programs write GB18030 unless they are told otherwise. */
function decode(file: Uint8Array): string {
  const mark = Buffer.from(file.subarray(0, 2)).toString('hex');
  const encodings = { fffe: ['utf-16le'], feff: ['utf-16be'] }[mark] ?? ['utf-8', 'gb18030'];
  for (const encoding of encodings) {
    const text = decodeAs(encoding, file);
    if (text !== undefined && !/[^\P{Cc}\t\r\n]/u.test(text)) return text;
  }
  throw new Refusal('文件不是 CSV 文本，请用表格软件另存为 CSV 后重试');
}

function decodeAs(encoding: string, file: Uint8Array): string | undefined {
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

/** The words of a file with their readings. Refusals are sentences: the app shows those of an upload as they come. */
export function rowsOfCsv(file: Uint8Array): CsvRow[] {
  const text = decode(file).replace(/\r\n?/g, '\n');
  const tooMany = new Refusal(`CSV 文件最多 ${MAX_ROWS} 行，请拆分后再导入`);
  if (text.split('\n').length > MAX_LINES) throw tooMany;
  const rows: CsvRow[] = [];
  let lastLine = 0;
  let columns: typeof places | undefined;
  const take = (cells: string[], { lines }: { lines: number }): null => {
    const row = lastLine + 1;
    if (cells.length > MAX_COLUMNS) throw new Refusal(`第 ${row} 行超过 ${MAX_COLUMNS} 列，请删除多余的列后重新导入`);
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
    if (rows.length > MAX_ROWS) throw tooMany;
    return null;
  };
  try {
    parse(text, {
      // Files saved as "Unicode text" have tabs between their cells, those of many European computers semicolons.
      delimiter: [',', '\t', ';'],
      relax_column_count: true,
      // A quote that is never closed would take in all that follows.
      max_record_size: MAX_ROW_LENGTH,
      on_record: take,
    });
  } catch (error) {
    throw error instanceof Refusal ? error : new Refusal(`第 ${lastLine + 1} 行太长或引号不成对，请修改后重新导入`);
  }
  return rows;
}
