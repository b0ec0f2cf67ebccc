import type { Finding } from '../notation';

/** A line of the file, with the indented ones that go on with it. */
export interface Line {
  line: number;
  text: string;
}

/** The paper, a section, a set or an item: its first line and the `name: value` lines below it. */
export interface Block extends Line {
  fields: (Line & { name: string })[];
}

export interface SourceItem extends Block {
  name: string;
  options: (Line & { isKey: boolean })[];
  analysis?: Line;
}

export interface SourceSet extends Block {
  passage: (Line & { kind: 'sentence' | 'row' })[];
  script: (Line & { mark: string })[];
  items: SourceItem[];
}

export interface SourceSection extends Block {
  sets: SourceSet[];
}

export interface SourcePaper extends Block {
  sections: SourceSection[];
}

export type Fault = (line: number, message: string) => void;

export const faultsInto =
  (findings: Finding[], file: string): Fault =>
  (line, message) =>
    findings.push({ severity: 'fault', file, line, message });

const fieldNames = {
  paper: ['id', 'title', 'type', 'year', 'month', 'source', 'difficulty', 'minutes', 'total'],
  section: ['intro', 'points', 'guide', 'twice'],
  set: ['points', 'renderer', 'guide', 'picture', 'figure', 'twice'],
  item: ['points', 'heard', 'accept', 'model', 'scoring', 'keywords', 'approach', 'picture', 'figure'],
} as const satisfies Record<string, readonly string[]>;

const repeatable = ['guide', 'picture', 'figure'];

export const fieldsOf = (block: Block, name: string): Line[] => block.fields.filter((field) => field.name === name);
export const fieldOf = (block: Block, name: string): Line | undefined => fieldsOf(block, name)[0];

/** Cuts a line at " | ". Where it goes on over several lines, each of them gives its share to each column. */
export function columnsOf(text: string): string[] {
  const columns: string[][] = [];
  for (const row of text.split('\n')) {
    row.split(' | ').forEach((cell, index) => (columns[index] ??= []).push(cell.trim()));
  }
  return columns.map((cells) => cells.join('\n').trim());
}

function linesOf(text: string): Line[] {
  const lines: Line[] = [];
  text.split(/\r?\n/).forEach((row, index) => {
    const last = lines.at(-1);
    if (row.trim() === '' || row.startsWith('//')) return;
    // Only plain blanks indent: a paragraph of an essay begins with an ideographic one.
    if (last && row.startsWith('  ')) last.text += `\n${row.replace(/^ +/, '').trimEnd()}`;
    else lines.push({ line: index + 1, text: row.trimEnd() });
  });
  return lines;
}

/** Reads the shape of a paper's file; what its lines mean is the compiler's business. */
export function parsePaper(text: string, fault: Fault): SourcePaper {
  const paper: SourcePaper = { line: 1, text: '', fields: [], sections: [] };
  for (const { line, text: whole } of linesOf(text)) {
    const [, mark = '', rest = ''] = /^(\S+) *(.*)$/s.exec(whole) ?? [];
    const problem = place(paper, mark, { line, text: rest });
    if (problem) fault(line, problem);
  }
  return paper;
}

/** Puts a line where it belongs, or says why it has no place. */
function place(paper: SourcePaper, mark: string, line: Line): string | void {
  const section = paper.sections.at(-1);
  const set = section?.sets.at(-1);
  const item = set?.items.at(-1);

  if (/^[a-z]+:$/.test(mark)) {
    const level = item ? 'item' : set ? 'set' : section ? 'section' : 'paper';
    return addField(item ?? set ?? section ?? paper, level, mark.slice(0, -1), line);
  }
  if (mark === '#') return void paper.sections.push({ ...line, fields: [], sets: [] });
  if (!section) return 'stands before the first section, which begins with "# "';
  if (mark === '##') return void section.sets.push({ ...line, fields: [], passage: [], script: [], items: [] });
  if (!set) return 'stands before the first set, which begins with "## "';

  if (mark === '?') {
    const [, name, stem = ''] = /^([a-z0-9][a-z0-9-]*)(?: +|\n)(.*)$/s.exec(line.text) ?? [];
    if (!name) return 'an item begins with its name in small letters and digits, then its stem';
    return void set.items.push({ line: line.line, text: stem, name, fields: [], options: [] });
  }
  if (mark === '>' || mark === '|' || /^[NQFM]:$/.test(mark)) {
    if (item) return 'a passage or script stands before the items of its set; "##" begins the next set';
    if (mark.endsWith(':')) set.script.push({ ...line, mark: mark[0]! });
    else set.passage.push({ ...line, kind: mark === '>' ? 'sentence' : 'row' });
    return;
  }
  if (!['+', '-', '='].includes(mark)) return `a line cannot begin with "${mark}"`;
  if (!item) return 'stands before the first item, which begins with "? "';
  if (mark !== '=') item.options.push({ ...line, isKey: mark === '+' });
  else if (item.analysis) return 'a second analysis; indent a line to go on with the first';
  else item.analysis = line;
}

function addField(block: Block, level: keyof typeof fieldNames, name: string, line: Line): string | void {
  const known: readonly string[] = fieldNames[level];
  if (!known.includes(name)) return `"${name}" is no field of this ${level}: ${known.join(', ')}`;
  if (fieldOf(block, name) && !repeatable.includes(name)) return `"${name}" is given twice`;
  block.fields.push({ ...line, name });
}
