/*
 * Compiles what the items of a set share: the passage that is read and the script that is heard. A
 * passage comes out as plain text, as HTML where plain text is not enough, and as a flat list of
 * sentences with their translations. Script lines go through sentenceOf as well, which reports
 * missing translations and broken marks.
 */
import type { PaperSentence, ScriptLine, SetMaterial, Speaker } from '../../../contract/exam/paper';
import { hasBrokenMark, htmlOf, plainOf } from './marks';
import { columnsOf, type Fault, type Line, type SourceSet } from './notation';

export const speakers: Readonly<Record<string, Speaker>> = { N: 'narrator', Q: 'narrator', F: 'woman', M: 'man' };
const lineTypes: Readonly<Record<string, ScriptLine['line_type']>> = { N: 'instruction', Q: 'question' };

export function checkMarks({ line, text }: Line, fault: Fault): void {
  if (hasBrokenMark(text)) fault(line, 'a reading {…|…} or an underline _…_ is not closed');
}

function sentenceOf(line: number, marked: string, chinese: string | undefined, fault: Fault): PaperSentence {
  checkMarks({ line, text: marked }, fault);
  if (!chinese) fault(line, 'the Chinese translation is missing');
  return { jp_text: plainOf(marked), zh_text: chinese ?? '' };
}

/** A paragraph is its sentences, a table the cells of its rows. */
type Piece = { sentences: string[] } | { rows: string[][] };

export function compilePassage({ passage }: SourceSet, fault: Fault): SetMaterial['passage'] {
  const pieces: Piece[] = [];
  const sentences: PaperSentence[] = [];
  // The piece that takes the next line. An empty line closes it, and a line of the other kind
  // begins a new one.
  let open: Piece | undefined;
  for (const { line, text, kind } of passage) {
    if (text === '') {
      open = undefined;
    } else if (kind === 'sentence') {
      const [marked = '', chinese] = columnsOf(text);
      if (!open || !('sentences' in open)) pieces.push((open = { sentences: [] }));
      open.sentences.push(marked);
      sentences.push(sentenceOf(line, marked, chinese, fault));
    } else {
      const [row = '', chinese] = text.split(' || ');
      // A bar divides cells only between two spaces, so the one in `{word|reading}` is left alone.
      // The added spaces let a row begin or end with an empty cell: "| 月" gives an empty cell and
      // 月.
      const cells = ` ${row} `.split(/(?<= )\|(?= )/).map((cell) => cell.trim());
      if (!open || !('rows' in open)) pieces.push((open = { rows: [] }));
      if (open.rows[0] && open.rows[0].length !== cells.length) fault(line, 'not as many cells as the first row has');
      open.rows.push(cells);
      sentences.push(sentenceOf(line, cells.join('　'), chinese?.trim(), fault));
    }
  }
  const marked = pieces.map(markedOf).join('\n');
  const text = plainOf(marked);
  // A table needs HTML even when it has no marks, since the plain text has only tabs between its
  // cells.
  const isPlain = text === marked && pieces.every((piece) => 'sentences' in piece);
  return { text, html: isPlain ? '' : pieces.map(pieceHtml).join(''), sentences };
}

const markedOf = (piece: Piece): string =>
  'rows' in piece ? piece.rows.map((cells) => cells.join('\t')).join('\n') : piece.sentences.join('');

function pieceHtml(piece: Piece): string {
  if ('sentences' in piece) return `<p>${htmlOf(piece.sentences.join(''))}</p>`;
  const rows = piece.rows.map((cells, index) => {
    const tag = index === 0 ? 'th' : 'td';
    return `<tr>${cells.map((cell) => `<${tag}>${htmlOf(cell)}</${tag}>`).join('')}</tr>`;
  });
  return `<table>${rows.join('')}</table>`;
}

export const compileScript = ({ script }: SourceSet, fault: Fault): ScriptLine[] =>
  script.map(({ line, text, mark }) => {
    const [marked = '', chinese] = columnsOf(text);
    const sentence = sentenceOf(line, marked, chinese, fault);
    // `marked` keeps the stated readings for the voice, while the jp_text in `sentence` has lost
    // them.
    return { speaker: speakers[mark]!, line_type: lineTypes[mark] ?? 'dialogue', marked, ...sentence };
  });

/** A spoken option is called by its number, which holds in a drill as in its paper. */
export function choiceLine({ line, text }: Line, index: number, speaker: Speaker, fault: Fault): ScriptLine {
  const [words = '', chinese] = columnsOf(text);
  const marked = `${index + 1}、${words}`;
  // The `&&` keeps a missing translation empty, so that sentenceOf reports it; with the number in
  // front it would pass for one.
  const sentence = sentenceOf(line, marked, chinese && `${index + 1}. ${chinese}`, fault);
  return { speaker, line_type: 'choice', marked, ...sentence };
}
