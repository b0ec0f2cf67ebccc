/*
 * Draws the sketches for sample notes on a plane of 400 by 220, written out at two pixels per
 * unit. Each sketch joins ready strings from the small helpers over a cream sheet, which must stay
 * first or it would hide them.
 */
import type { Picture } from '../picture';
import { lettering } from '../render';
import { line } from './shapes';

const [INK, RED, BLUE, GREEN] = ['#1f2937', '#dc2626', '#2563eb', '#058257'];

/** A sketch in a sample learner's note. */
const sketch = (name: string, ...shapes: string[]): Picture => ({
  path: `static/notes/${name}.png`,
  width: 800,
  height: 440,
  view: [0, 0, 400, 220],
  shapes: `<rect width="400" height="220" fill="#fffbeb"/>${shapes.join('')}`,
});

/**
 * The head is drawn at the origin pointing right, then turned and moved to the tip. SVG angles
 * grow clockwise with y pointing down, which agrees with atan2 on these differences: from (280,
 * 132) to (120, 132) it gives 180 degrees, so the head points left.
 */
function arrow(x: number, y: number, toX: number, toY: number, colour: string): string {
  const turn = (Math.atan2(toY - y, toX - x) * 180) / Math.PI;
  const head = line('M-8 -6L0 0L-8 6', colour, 3);
  return `${line(`M${x} ${y}L${toX} ${toY}`, colour, 3)}<g transform="translate(${toX} ${toY}) rotate(${turn})">${head}</g>`;
}

const person = (name: string, x: number, colour: string): string =>
  `<circle cx="${x}" cy="110" r="42" fill="${colour}"/>${lettering(name, x, 119, 24, '#fff')}`;

/** あ and め, each at its height. */
const melody = (x: number, [first, second]: [number, number], word: string, colour: string): string =>
  line(`M${x - 35} ${first}L${x + 35} ${second}`, colour, 4) +
  [first, second]
    .map((y, at) => {
      // For x 105 the two circles stand at 70 and 140, right on the ends of the line. A smaller y
      // is higher, so [55, 120] falls and [120, 55] rises.
      const middle = x - 35 + 70 * at;
      return `<circle cx="${middle}" cy="${y}" r="22" fill="${colour}"/>${lettering('あめ'[at]!, middle, y + 8, 22, '#fff')}`;
    })
    .join('') +
  lettering(word, x, 190, 26, INK);

export const notePictures: Picture[] = [
  sketch(
    'shi-tsu',
    lettering('シ ン', 100, 100, 62, BLUE),
    arrow(70, 155, 130, 125, BLUE),
    lettering('像し，往上挑', 100, 192, 18, INK),
    line('M200 30V190', '#fde68a', 2),
    lettering('ツ ソ', 300, 100, 62, RED),
    arrow(315, 120, 285, 160, RED),
    lettering('像つ，往下撇', 300, 192, 18, INK),
  ),
  sketch(
    'giving',
    person('私', 60, GREEN),
    person('友達', 340, BLUE),
    lettering('私が あげる', 200, 58, 18, GREEN),
    arrow(120, 74, 280, 74, GREEN),
    arrow(280, 132, 120, 132, INK),
    lettering('友達が くれる', 200, 162, 18, BLUE),
    lettering('私が もらう', 200, 190, 18, GREEN),
  ),
  sketch('pitch', melody(105, [55, 120], '雨 ①', BLUE), melody(295, [120, 55], '飴 ⓪', RED)),
];
