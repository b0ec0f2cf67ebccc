/*
 * Paints the background of a shot as SVG text that fills the given size. Each set lays down a wall
 * or sky, then what stands before it, and the ground or its edge towards the end, since later
 * shapes cover earlier ones. `floor` differs between films with subtitles, films without and
 * covers, so whatever rests on the ground is measured from it.
 */
import { PAPER } from '../../icons/pictures/coverKit';
import { disc, line, rect, shape } from '../../icons/pictures/shapes';

/** Draws a place over the whole of a picture this large, whose floor begins at `floor`. */
type DrawSet = (width: number, height: number, floor: number) => string;

/** One drawing every `step` units across the picture. */
const across = (width: number, step: number, draw: (x: number, at: number) => string): string =>
  Array.from({ length: Math.ceil(width / step) + 1 }, (_, at) => draw(at * step, at)).join('');

/**
 * Comes back as two pieces, not one string, so that a set can paint hills or houses between them.
 */
const grounds = (width: number, height: number, floor: number, above: string, below: string): [string, string] => [
  rect(0, 0, width, height, above),
  rect(0, floor, width, height - floor, below),
];

const windowAt = (x: number, y: number): string =>
  rect(x, y, 96, 80, PAPER, 8) + rect(x + 7, y + 7, 82, 66, '#bfe3f7', 4) + line(`M${x + 48} ${y + 6}v68`, PAPER, 5);

/**
 * Walls are 68 wide on a step of 78, which leaves gaps of 10, and start at -20, so the picture's
 * edge cuts the first house.
 */
const houses = (width: number, floor: number, wall: string, lit: string): string =>
  across(width, 78, (x, at) => {
    const tall = [96, 140, 72, 118][at % 4]!;
    const windows = [16, 40].map((aside) => rect(x + aside - 20, floor - tall + 16, 13, 16, lit, 2)).join('');
    return rect(x - 20, floor - tall, 68, tall, wall, 4) + windows;
  });

export const sets: Readonly<Record<string, DrawSet>> = {
  // The window is 96 wide, so `width - 122` leaves 26 on the right, as on the left.
  room(width, height, floor) {
    const [wall, boards] = grounds(width, height, floor, '#fff0d9', '#e6bf91');
    return (
      wall +
      windowAt(26, floor - 230) +
      windowAt(width - 122, floor - 230) +
      boards +
      rect(0, floor - 8, width, 8, PAPER)
    );
  },
  kitchen(width, height, floor) {
    const [wall, counter] = grounds(width, height, floor, '#d8f5e6', '#f3cd9c');
    const tiles = across(width, 44, (x) =>
      [48, 92].map((up) => rect(x + 2, floor - up, 40, 40, '#ecfbf3', 5)).join(''),
    );
    // These hang from the top edge, not from the floor. Starting at -10 puts the rounded upper
    // corners outside the picture.
    const cupboards = across(
      width,
      108,
      (x) => rect(x + 3, -10, 102, 44, '#a5e3c6', 8) + rect(x + 40, 20, 28, 5, PAPER, 2),
    );
    return wall + tiles + cupboards + counter + rect(0, floor, width, 10, '#e0ac72');
  },
  street(width, height, floor) {
    const [sky, road] = grounds(width, height, floor, '#dff1ff', '#b7c4cd');
    const marks = across(width, 90, (x) => rect(x, floor + 46, 48, 6, PAPER, 3));
    return sky + houses(width, floor, '#c5e0f5', '#eef8ff') + road + rect(0, floor, width, 12, '#d5dee2') + marks;
  },
  park(width, height, floor) {
    const [sky, grass] = grounds(width, height, floor, '#e3f5ff', '#9adcb4');
    // A curve of this kind rises half as high as its control point: 110 above the floor for even
    // hills, 75 for odd ones.
    const hills = across(width, 230, (x, at) =>
      shape(
        `M${x - 170} ${floor}Q${x} ${floor - 220 + (at % 2) * 70} ${x + 170} ${floor}Z`,
        at % 2 ? '#b9e8cd' : '#cdeedb',
      ),
    );
    return sky + hills + grass;
  },
  night(width, height, floor) {
    const [sky, ground] = grounds(width, height, floor, '#2a3a6b', '#46507e');
    // The remainder scatters the stars without chance: the first three stand at 16, 69 and 26.
    // Random heights would give `digestFilm` a new result on each run.
    const stars = across(width, 47, (x, at) => disc(x, 16 + ((at * 53) % 96), 1.5 + (at % 2), '#fff5cf'));
    return sky + stars + houses(width, floor, '#223059', '#ffd25e') + ground;
  },
  studio(width, height, floor) {
    const [wall, stage] = grounds(width, height, floor, '#c3e1fa', '#6fa8dc');
    return wall + across(width, 80, (x) => rect(x, 0, 40, floor, '#cfe8fc')) + stage + rect(0, floor, width, 8, PAPER);
  },
};
