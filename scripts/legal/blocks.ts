/*
 * Turns the plain text of a legal document into blocks, and blocks into HTML. `readBlocks` does
 * all the checking and throws at the first faulty line, so the renderers put texts into the markup
 * as they are. Blocks made in another way would have to keep the same rules. `textsOf` gives the
 * bare texts of the same blocks in their order.
 */
import type { ProtocolBlock } from '../../app/utils/legal/builtInProtocols';

/**
 * Fixed columns share the width evenly, and `break-all` in the cells lets long links wrap instead
 * of widening the table.
 */
const TABLE_STYLE = 'width:100%;table-layout:fixed;border-collapse:collapse;font-size:12px;';
const CELL_STYLE = 'border:1px solid #d1d5db;padding:6px;word-break:break-all;vertical-align:top;';

/** Every line is a paragraph, an empty one a blank line. Lines between bars, `| 项目 | 内容 |`, are the rows of a table. */
export function readBlocks(source: string): ProtocolBlock[] {
  const blocks: ProtocolBlock[] = [];
  // One newline at the end only closes the last line; without the `replace` it would become a
  // blank paragraph.
  for (const [at, line] of source.replace(/\n$/, '').split('\n').entries()) {
    const fault = (what: string) => new Error(`line ${at + 1} ${what}: ${line}`);
    // Nothing escapes these characters later, so a text that holds one is refused.
    if (/[<>&]/.test(line)) throw fault('holds a character of markup');
    const text = line.trim();
    if (!text.startsWith('|')) {
      blocks.push({ type: 'paragraph', text });
      continue;
    }
    // A lone `|` fails too, since something must stand before the closing bar.
    if (!/.\|$/.test(text)) throw fault('is a row without an end');
    // `| 甲 | 乙 |` becomes `[['甲'], ['乙']]`: each cell is a list of one text.
    const row = text
      .slice(1, -1)
      .split('|')
      .map((cell) => [cell.trim()]);
    // Rows join the table just above them. Any other line between, even an empty one, ends it, and
    // the next row begins a new table with its own head.
    const last = blocks.at(-1);
    if (last?.type !== 'table') blocks.push({ type: 'table', rows: [row] });
    else if (last.rows[0]?.length === row.length) last.rows.push(row);
    else throw fault('has more or fewer cells than the row above');
  }
  return blocks;
}

/**
 * Blank lines stay as empty strings, and tables give their cells row by row.
 */
export const textsOf = (blocks: ProtocolBlock[]): string[] =>
  blocks.flatMap((block) => (block.type === 'table' ? block.rows.flat(2) : [block.text]));

export const renderBlocks = (blocks: ProtocolBlock[]): string =>
  blocks.map((block, at) => (block.type === 'table' ? renderTable(block.rows) : renderText(block.text, at))).join('\n');

function renderText(text: string, at: number): string {
  if (!text) return '<p><br></p>';
  // Only the very first block can be the `h1`. `十二、联系` is an `h2` and `10.2 方式` an `h3`, but
  // `10.2方式` without a space stays a paragraph.
  const tag = at === 0 ? 'h1' : /^[一二三四五六七八九十]+、/.test(text) ? 'h2' : /^\d+\.\d+\s/.test(text) ? 'h3' : 'p';
  return `<${tag}>${text}</${tag}>`;
}

function renderTable(rows: string[][][]): string {
  const lines = rows.flatMap((row, at) => {
    const tag = at === 0 ? 'th' : 'td';
    return ['<tr>', ...row.map(([text = '']) => `<${tag} style="${CELL_STYLE}">${renderCell(text)}</${tag}>`), '</tr>'];
  });
  return [`<table style="${TABLE_STYLE}">`, ...lines, '</table>'].join('\n');
}

/**
 * Only a cell that is nothing but an address becomes a link. A quotation mark would end the
 * `href`, so the pattern allows none.
 */
const renderCell = (text: string): string =>
  /^https:\/\/[^\s"]+$/.test(text) ? `<a href="${text}">${text}</a>` : text;
