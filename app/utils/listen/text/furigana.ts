import { withoutBlanks } from '../../text/withoutBlanks';
import { katakanaToHiragana } from './longKatakana';
import type { ListenToken } from './tokens';

const KANJI = '\\u4e00-\\u9fff々〆ヵヶ';
const KANJI_RUN = `${KANJI}0-9０-９`;
const EDGE = `[\\s()[\\].,!?:;"'、。，！？・…～—–―「」『』（）［］【】〔〕〈〉《》]`;

const kanjiCharPattern = new RegExp(`[${KANJI}]`);
const kanjiRunPattern = new RegExp(`^[${KANJI_RUN}]+$`);
const kanjiRunSplitPattern = new RegExp(`[${KANJI_RUN}]+|[^${KANJI_RUN}]+`, 'g');
const edgePunctuationPattern = new RegExp(`^(${EDGE}*)(.*?)(${EDGE}*)$`, 's');
const readingPattern = /^[\u3041-\u3096ー]+$/;

/** Sentences are drawn while this runs: a word whose reading could lie in too many ways gets none. */
const MOST_VISITS = 1000;

/** The part of the reading that belongs over each run of a word; `null` unless there is exactly one way to lay it. */
export function alignFuriganaRuns(runs: readonly string[], reading: string): string[] | null {
  const written = withoutBlanks(reading);
  if (!written) return [];
  const folded = katakanaToHiragana(written);
  const found: string[][] = [];
  let budget = MOST_VISITS;

  const visit = (at: number, pieces: string[]): void => {
    if (found.length > 1 || --budget < 0) return;
    const run = runs[pieces.length];
    if (run === undefined) {
      if (at === folded.length) found.push(pieces);
    } else if (kanjiRunPattern.test(run)) {
      for (let end = at + 1; readingPattern.test(folded.charAt(end - 1)); end += 1) {
        visit(end, [...pieces, written.slice(at, end)]);
      }
    } else {
      const kana = withoutBlanks(katakanaToHiragana(run));
      if (folded.startsWith(kana, at)) visit(at + kana.length, [...pieces, '']);
    }
  };
  visit(0, []);
  return found.length === 1 && budget >= 0 ? found[0]! : null;
}

function edgesOf(text: string) {
  const [, lead = '', core = text, trail = ''] = edgePunctuationPattern.exec(text) ?? [];
  return { lead, core, trail };
}

/** A word cut so that its reading stands over the kanji alone. Every piece keeps the word's `sourceIndex`. */
export function furiganaPieces(token: ListenToken): ListenToken[] {
  const piece = (text: string, furi = ''): ListenToken => ({ ...token, text, furi, roma: '' });
  if (!kanjiCharPattern.test(token.text)) return [piece(token.text)];

  const runs = token.text.match(kanjiRunSplitPattern) ?? [];
  const { lead, core, trail } = edgesOf(token.text);
  const reading = edgesOf(token.furi).core;
  const readings =
    alignFuriganaRuns(runs, token.furi) ?? (lead || trail ? alignFuriganaRuns(runs, lead + reading + trail) : null);
  if (readings) {
    return runs.flatMap((run, at) =>
      kanjiRunPattern.test(run) ? piece(run, readings[at]) : run.split(/(?<=[、。！？])/).map((text) => piece(text)),
    );
  }
  if (!core || !readingPattern.test(withoutBlanks(katakanaToHiragana(reading)))) return [piece(token.text)];
  return [piece(lead), piece(core, reading), piece(trail)].filter(({ text }) => text);
}

/** A piece of a word as it is set. */
export interface SetPiece {
  text: string;
  furi: string;
  /** What of a character before and after it its reading may hang over, at most all. */
  room: number[];
}

/**
 * The words of a sentence, set as close as without readings: these hang over the kana beside them, of which two readings get half each,
 * and out of the sentence.
 */
export function setReadings(words: readonly ListenToken[]): SetPiece[][] {
  const cut = words.map(furiganaPieces);
  const all = cut.flat();
  const roomFrom = (start: number, step: 1 | -1): number => {
    let kana = 0;
    for (let at = start + step; all[at]; at += step) {
      const { text, furi } = all[at]!;
      if (furi) return kana / 2;
      if (kanjiCharPattern.test(text)) return kana;
      kana += text.length;
    }
    return 1;
  };
  const roomOf = (piece: ListenToken) =>
    ([-1, 1] as const).map((step) => Math.min(1, roomFrom(all.indexOf(piece), step)));
  return cut.map((pieces) => pieces.map((piece) => ({ text: piece.text, furi: piece.furi, room: roomOf(piece) })));
}
