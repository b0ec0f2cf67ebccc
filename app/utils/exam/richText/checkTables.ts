/*
 * Checks the tables of a question before anything is rewritten, walking the tags in order with one
 * stack for table tags and for the mark-up inside cells. A grid records the places that cells and
 * their spans cover, and is judged when its table closes. Outside a table the stack stays empty,
 * so mark-up there goes unchecked here. The first broken rule throws its code.
 */
import { countTagStarts, isBlank, refuse, type Tag } from './htmlTags';

export const TABLE_TAGS: ReadonlySet<string> = new Set(['table', 'tbody', 'tr', 'td', 'th']);
export const CELL_MARKUP: ReadonlySet<string> = new Set('p strong b u em i span ruby rt rp rb'.split(' '));

/** Rows and columns alike. */
const GRID_LIMIT = 16;

const allowedParents: Readonly<Record<string, readonly (string | undefined)[]>> = {
  table: [undefined],
  tbody: ['table'],
  tr: ['table', 'tbody'],
  td: ['tr'],
  th: ['tr'],
};

export const isCell = (name: string): boolean => name === 'td' || name === 'th';

interface CellSpan {
  rowspan: number;
  colspan: number;
  /** The attributes to write back into the tag. */
  html: string;
}

/**
 * Accepts one or two attributes, each after exactly one space, in lower case and double quotes,
 * with a size from 1 to 16. This strict form is why the text can be written back unchanged. A
 * missing span counts as 1.
 */
export function parseCellSpanAttributes(attributes: string): CellSpan {
  const span = { rowspan: 1, colspan: 1, html: '' };
  if (isBlank(attributes)) return span;
  if (!/^(?: (?:row|col)span="(?:[1-9]|1[0-6])"){1,2}$/.test(attributes)) refuse('exam_table_span_attributes_invalid');
  const given = [...attributes.matchAll(/(\w+)="(\d+)"/g)].map(([, name, size]) => [name!, Number(size)] as const);
  if (given[0]![0] === given[1]?.[0]) refuse('exam_table_span_duplicate');
  return { ...span, ...Object.fromEntries(given), html: attributes };
}

/** The places that the cells of one table cover. */
class Grid {
  /**
   * A set of covered columns for each row, counted from 0. A rowspan fills sets for rows that have
   * not begun, so this list can be longer than the number of rows.
   */
  private readonly covered: Set<number>[] = [];
  private rows = 0;
  private column = 0;
  private rowParent = '';

  get spansBelowLastRow(): boolean {
    return this.covered.length > this.rows;
  }

  /**
   * Counting places is enough: a cell takes the first free column, so no gap lies before it, and a
   * row that stops short has fewer places than the first. A table without rows or cells fails as
   * well.
   */
  get isFilledRectangle(): boolean {
    const widths = Array.from({ length: this.rows }, (_, row) => this.covered[row]?.size ?? 0);
    return !this.spansBelowLastRow && Boolean(widths[0]) && widths.every((width) => width === widths[0]);
  }

  addRow(parent: string): void {
    // Rows stand either all directly in the table or all in a tbody; several tbody groups are
    // fine.
    if (this.rowParent && this.rowParent !== parent) refuse('exam_table_mixed_row_groups');
    this.rowParent = parent;
    this.column = 0;
    this.rows += 1;
    if (this.rows > GRID_LIMIT) refuse('exam_table_grid_limit');
  }

  addCell({ rowspan, colspan }: CellSpan): void {
    const top = this.rows - 1;
    // Places held by a rowspan from above are skipped. If column 0 is covered that way, the first
    // cell of this row lands in column 1.
    while (this.covered[top]?.has(this.column)) this.column += 1;
    if (top + rowspan > GRID_LIMIT || this.column + colspan > GRID_LIMIT) refuse('exam_table_grid_limit');
    for (let row = top; row < top + rowspan; row += 1) {
      const places = (this.covered[row] ??= new Set());
      for (let column = this.column; column < this.column + colspan; column += 1) {
        // Only the starting place is known to be free. With column 1 held from above, a cell of
        // colspan 2 starting at column 0 collides here.
        if (places.has(column)) refuse('exam_table_span_overlap');
        places.add(column);
      }
    }
    this.column += colspan;
  }
}

/**
 * Works on the same stack as the table tags, so a b left open in a cell also makes the closing td
 * fail.
 */
function checkCellMarkup({ name, closing }: Tag, open: string[]): void {
  if (name === 'br') {
    if (closing) refuse('exam_table_invalid_br');
  } else if (!CELL_MARKUP.has(name)) refuse('exam_table_unsupported_cell_markup');
  else if (!closing) open.push(name);
  else if (open.pop() !== name) refuse('exam_table_inline_unbalanced');
}

/** Throws unless every table is a full rectangle of cells that hold nothing but text mark-up. */
export function checkTables(html: string, tags: readonly Tag[]): void {
  const open: string[] = [];
  let grid = new Grid();
  let textStart = 0;

  for (const tag of tags) {
    const { name, closing, attributes } = tag;
    // True inside a table but in no cell, where only table tags and white space may stand.
    const betweenCells = open.length > 0 && !open.some(isCell);
    if (betweenCells && !isBlank(html.slice(textStart, tag.start))) refuse('exam_table_text_outside_cell');
    textStart = tag.end;

    if (!TABLE_TAGS.has(name)) {
      if (betweenCells) refuse('exam_table_markup_outside_cell');
      if (open.length > 0) checkCellMarkup(tag, open);
      continue;
    }

    // Only an opening td or th may carry attributes; closing tags and the other table tags must
    // have none.
    const span = isCell(name) && !closing ? parseCellSpanAttributes(attributes) : null;
    if (!span && !isBlank(attributes)) refuse('exam_table_attributes_forbidden');

    if (closing) {
      if (open.pop() !== name) refuse('exam_table_unbalanced');
      // Must be checked as each group closes, since rows of a later tbody could otherwise fill the
      // rows that a span reaches into.
      if (name === 'tbody' && grid.spansBelowLastRow) refuse('exam_table_span_crosses_row_group');
      if (name === 'table' && !grid.isFilledRectangle) refuse('exam_table_non_rectangular_or_empty');
      continue;
    }

    const parent = open.at(-1);
    if (!allowedParents[name]!.includes(parent)) refuse('exam_table_invalid_parent_or_nested');
    // Each table starts with fresh counts, or the rows of an earlier one would add to its size.
    if (name === 'table') grid = new Grid();
    if (name === 'tr') grid.addRow(parent!);
    if (span) grid.addCell(span);
    open.push(name);
  }

  if (open.length > 0) refuse('exam_table_unclosed');
  // A tag that begins but never ends is missing from the list of tags, so the two counts differ.
  const read = tags.filter(({ name }) => TABLE_TAGS.has(name)).length;
  if (countTagStarts(html, TABLE_TAGS) !== read) refuse('exam_table_malformed_tag');
}
