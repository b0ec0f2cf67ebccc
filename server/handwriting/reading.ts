import { foldJapanese } from '../../contract/japanese/kana';
import { featuresOf } from './features';
import { boxAround, heightOf, type Ink, type Piece, piecesOf, widthOf } from './ink';
import { layoutsOf } from './rows';
import type { Shapes } from './shapes';

export interface Verdict {
  isRight: boolean;
  /** The free reading: what the picture says to one who expects nothing. */
  text: string;
}

/** Pieces that follow one another in a row, taken as one character. */
interface Group {
  /** Places in the reading order of all pieces; `to` is behind the last. */
  from: number;
  to: number;
  /** Of all ink. */
  share: number;
  penalty: number;
  /** To each kana of the table. */
  distances: number[];
}

/** A way through the pieces: a group and its kana for each character. */
interface Reading {
  cost: number;
  steps: { group: Group; kana: number }[];
}

/** More ink or more pieces than this are a photo or a scribble. */
const MOST_INK = 0.3;
const MOST_PIECES = 80;
/** What is smaller is a touch of the finger, not a stroke. */
const SMALLEST_PIECE_PX = 2;
const SMALLEST_WRITING_PX = 10;

const MOST_PIECES_A_KANA = 7;
/** These four are in heights of the row. A group may be wider than `WIDE`, at a price: a row of flat kana such as い is low. */
const WIDE = 1.35;
const WIDEST = 2;
const TINY = 0.4;
const CLOSE = 0.08;

/** Costs and margins are squared distances, as `Shapes` measures them. */
const WIDE_PENALTY = 60;
const TINY_PENALTY = 25;
const CUT_PENALTY = 60;
const SECOND_ROW_PENALTY = 5;
const MARGIN = 20;

const largeOfSmall = new Map([...'ぁぃぅぇぉっゃゅょゎ'].map((small, at) => [small, 'あいうえおつやゆよわ'[at]!]));

/** Size is lost when a character is centred, and a sound doesn't say in which script it is written. */
export const asJudged = (text: string): string =>
  [...foldJapanese(text)].map((kana) => largeOfSmall.get(kana) ?? kana).join('');

/** Reads kana that were written one by one from left to right. Nothing for a picture that cannot be a word. */
export function readWord(shapes: Shapes, ink: Ink, expected: string): Verdict | undefined {
  if (ink.cells.reduce((sum, cell) => sum + cell, 0) > MOST_INK * ink.cells.length) return undefined;
  const pieces = piecesOf(ink).filter((piece) => sizeOf([piece]) >= SMALLEST_PIECE_PX);
  if (pieces.length === 0 || pieces.length > MOST_PIECES || sizeOf(pieces) < SMALLEST_WRITING_PX) return undefined;

  const judged = shapes.kana.map(asJudged);
  const anyKana = [...judged.keys()];
  // What the table lacks, such as the dot between two names, need not be written.
  const wanted = [...asJudged(expected)].filter((kana) => judged.includes(kana));
  const wantedKana = wanted.map((kana) => anyKana.filter((at) => judged[at] === kana));

  const layouts = layoutsOf(pieces).map((rows) => ({
    groups: groupsOf(shapes, rows),
    start: { cost: (rows.length - 1) * SECOND_ROW_PENALTY, steps: [] },
  }));
  const free = cheapest(layouts.map(({ groups, start }) => freeReading(groups, start, anyKana)))!;
  const held = cheapest(layouts.map(({ groups, start }) => heldReading(groups, start, wantedKana)));

  const text = free.steps.map(({ kana }) => shapes.kana[kana]).join('');
  const isNear =
    held !== undefined &&
    held.cost <= free.cost + MARGIN &&
    held.steps.every(({ group: { distances }, kana }) => distances[kana]! <= Math.min(...distances) + MARGIN);
  return { isRight: isNear || asJudged(text) === wanted.join(''), text };
}

function sizeOf(pieces: readonly Piece[]): number {
  const box = boxAround(pieces);
  return Math.max(widthOf(box), heightOf(box));
}

/** Every group that may be a character, by its first piece. */
function groupsOf(shapes: Shapes, rows: readonly Piece[][]): Group[] {
  const allInk = rows.flat().reduce((sum, { points }) => sum + points.length, 0);
  const groups: Group[] = [];
  let before = 0;
  for (const row of rows) {
    const line = heightOf(boxAround(row));
    for (let from = 0; from < row.length; from += 1) {
      for (let to = from + 1; to <= Math.min(row.length, from + MOST_PIECES_A_KANA); to += 1) {
        const pieces = row.slice(from, to);
        const box = boxAround(pieces);
        const width = pieces.length > 1 ? widthOf(box) / line : 0;
        if (width > WIDEST) break;
        const overlap = to < row.length ? (box.right - boxAround(row.slice(to)).left) / line + CLOSE : 0;
        const points = pieces.flatMap((piece) => piece.points);
        groups.push({
          from: before + from,
          to: before + to,
          share: points.length / allInk,
          penalty:
            WIDE_PENALTY * Math.max(0, width - WIDE) +
            CUT_PENALTY * Math.max(0, overlap) +
            (sizeOf(pieces) < TINY * line ? TINY_PENALTY : 0),
          distances: shapes.distances(featuresOf(points)),
        });
      }
    }
    before += row.length;
  }
  return groups;
}

const cheapest = (readings: readonly (Reading | undefined)[]): Reading | undefined =>
  readings.reduce((best, reading) => (reading && (!best || reading.cost < best.cost) ? reading : best), undefined);

/** The reading with one more character: the nearest of these kana. */
function extended(reading: Reading | undefined, group: Group, choices: readonly number[]): Reading | undefined {
  if (!reading) return undefined;
  const { distances, share, penalty } = group;
  const kana = choices.reduce((best, at) => (distances[at]! < distances[best]! ? at : best));
  return { cost: reading.cost + share * distances[kana]! + penalty, steps: [...reading.steps, { group, kana }] };
}

/** Both searches keep the cheapest reading that ends before each piece. */
function freeReading(groups: readonly Group[], start: Reading, anyKana: readonly number[]): Reading | undefined {
  const upTo: (Reading | undefined)[] = [start];
  for (const group of groups) upTo[group.to] = cheapest([upTo[group.to], extended(upTo[group.from], group, anyKana)]);
  return upTo[groups.at(-1)!.to];
}

/** Nothing when the pieces cannot be that many characters. */
function heldReading(groups: readonly Group[], start: Reading, word: readonly number[][]): Reading | undefined {
  let upTo: (Reading | undefined)[] = [start];
  for (const choices of word) {
    const next: typeof upTo = [];
    for (const group of groups) next[group.to] = cheapest([next[group.to], extended(upTo[group.from], group, choices)]);
    upTo = next;
  }
  return upTo[groups.at(-1)!.to];
}
