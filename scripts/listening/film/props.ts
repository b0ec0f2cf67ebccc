/*
 * Builds the things that stand in the middle of a shot, as strings of SVG joined once when the
 * module loads. Small helpers turn numbers into markup, drawings that several entries need are
 * kept as constants, and the exported table sets both beside cover drawings. The order of joining
 * is the order of painting: a later shape hides an earlier one, so a shadow comes before what
 * stands on it. `scenery` finds a drawing by the second word of a shot, so renaming a key turns
 * the shots that use it into faults, and no key can hold a space.
 */
import { branch, cat, house, onigiri, train, umbrella } from '../../icons/pictures/articleCovers';
import { around, INK, PAPER, placed, shadow, steam } from '../../icons/pictures/coverKit';
import {
  alarmClock,
  books,
  bread,
  bus,
  chart,
  laptop,
  noodles,
  parcel,
  signpost,
  store,
  sweater,
} from '../../icons/pictures/listenCovers';
import { disc, line, rect, shape } from '../../icons/pictures/shapes';

/**
 * Unlike things share this value: a new red changes the apple, a bin and the column of the
 * thermometer together.
 */
const RED = '#e0554a';
/**
 * Not for eggs alone: a firework and the bowl's filling take it too.
 */
const YOLK = '#ffcf4d';
const GREEN = '#1ba874';
const BLUE = '#4a9fe0';
const WOOD = '#9a6a45';

/**
 * `wide` and `high` are radii, not whole sizes: the pan's outer oval, 100 by 50 around (186, 178),
 * reaches from 86 to 286 across and from 128 to 228 down.
 */
const oval = (x: number, y: number, wide: number, high: number, colour: string): string =>
  `<ellipse cx="${x}" cy="${y}" rx="${wide}" ry="${high}" fill="${colour}"/>`;
/**
 * Turns clockwise by degrees around (x, y), a point of the drawing's own plane. A ring therefore
 * needs the centre of its disc here: the clock draws one mark above (200, 150) and turns it around
 * that point.
 */
const turned = (turn: number, x: number, y: number, shapes: string): string =>
  `<g transform="rotate(${turn} ${x} ${y})">${shapes}</g>`;
/**
 * Joins without a separator, so `draw` must return whole elements. Its index picks a colour or a
 * place: the third bin, at 2, begins at 82 + 2 × 82 = 246.
 */
const each = <Item>(items: Item[], draw: (item: Item, at: number) => string): string => items.map(draw).join('');

/**
 * The bar squares off the underside: both outer discs end at 140 + 42 = 144 + 38 = 182, just where
 * the bar ends. One opaque colour hides the joins. Rain starts at 200, so a lower base would run
 * into the drops.
 */
const cloudIn = (colour: string): string =>
  disc(152, 140, 42, colour) +
  disc(204, 116, 56, colour) +
  disc(256, 144, 38, colour) +
  rect(152, 140, 104, 42, colour);

/**
 * The handle comes first, so that the body covers its near end. The inner oval sits 8 higher than
 * the outer one, which leaves a rim of 4 at the back and 20 at the front, and so the pan looks
 * deep. Food has to stay within 98 to 274 across and 132 to 208 down to lie inside; the `frying`
 * oval spans 110 to 262 and 141 to 201.
 */
const pan =
  shadow(232, 96) +
  line('M270 160L338 124', WOOD, 18) +
  oval(186, 178, 100, 50, INK) +
  oval(186, 170, 88, 38, '#4b6472');

/**
 * `level` is the y of the column's top, so a smaller number shows more heat. The foot stays at
 * 206, inside the red bulb, because the height is 206 - level: 126 gives a column of 80, and 176
 * one of 30, which ends below the lowest mark at 168. Keep it between the tube's top at 52 and
 * 206, beyond which the height is negative.
 */
const thermometer = (level: number): string =>
  rect(176, 52, 48, 160, '#fff', 24) +
  disc(200, 208, 40, '#fff') +
  disc(200, 208, 28, RED) +
  rect(190, level, 20, 206 - level, RED, 10) +
  line('M238 84h20M238 112h14M238 140h20M238 168h14', INK, 5);

/**
 * Has no shadow of its own, because `appleTree` hangs this same drawing among its leaves five
 * times at a scale of 0.17. The entry `apple` adds the shadow for the one that stands alone.
 */
const apple =
  shape(
    'M200 108C150 76 112 122 124 176C134 224 172 244 200 230C228 244 266 224 276 176C288 122 250 76 200 108Z',
    RED,
  ) +
  line('M200 108Q200 84 210 70', WOOD, 8) +
  shape('M210 90C220 62 252 62 262 68C254 92 230 98 210 90Z', GREEN) +
  line('M152 138Q144 156 150 174', '#f7a59d', 8);

/**
 * (x, y) is the middle of the body, not of the whole fish, which looks left and reaches from x -
 * 19 to x + 34. The tail starts at x + 14, inside the body's radius of 19, so no gap shows between
 * them.
 */
const fish = (x: number, y: number): string =>
  oval(x, y, 19, 10, '#f5703a') + shape(`M${x + 14} ${y}l20 -11v22Z`, '#f5703a') + disc(x - 10, y - 2, 2, INK);

/**
 * One ray is drawn straight up and turned to each angle that `around` hands over. `size` is the
 * distance from the centre to the dots, and the ray runs from 0.35 to 0.8 of it: at 40, from 14 to
 * 32, with the dot at 40. Stroke and dots keep their thickness, so a small burst looks denser.
 */
const burst = (x: number, y: number, size: number, colour: string): string =>
  around(14, (turn) =>
    turned(turn, x, y, line(`M${x} ${y - size * 0.35}V${y - size * 0.8}`, colour, 5) + disc(x, y - size, 4, PAPER)),
  );

/** What a shot shows, each in the middle of a plane of 400 × 300, standing on about 240. */
export const props: Readonly<Record<string, string>> = {
  alarmClock,
  books,
  branch,
  bread,
  bus,
  cat,
  chart,
  house,
  laptop,
  noodles,
  onigiri,
  parcel,
  signpost,
  store,
  sweater,
  train,
  umbrella,
  apple: shadow(240, 70) + apple,
  appleTree:
    shadow(246, 80) +
    rect(188, 160, 24, 86, WOOD, 8) +
    disc(148, 138, 50, '#2fb984') +
    disc(252, 138, 50, '#2fb984') +
    disc(200, 104, 62, '#2fb984') +
    each(
      [
        [140, 136],
        [186, 84],
        [236, 104],
        [200, 140],
        [264, 150],
      ],
      ([x, y]) => placed(apple, x!, y!, 0.17),
    ),
  bags:
    shadow(240, 110) +
    each(
      [150, 250],
      (x, at) =>
        oval(x, 186, 58, 54, at ? '#fff3cf' : PAPER) +
        shape(`M${x} 140l-26 -36l26 12l26 -12Z`, at ? '#fff3cf' : PAPER) +
        line(`M${x - 12} 134h24M${x - 20} 176h40M${x - 20} 196h28`, at ? RED : GREEN, 6),
    ),
  bins:
    shadow(240, 130) +
    each(
      [RED, BLUE, GREEN],
      (colour, at) =>
        rect(82 + at * 82, 130, 72, 108, colour, 10) +
        rect(78 + at * 82, 112, 80, 18, INK, 8) +
        disc(118 + at * 82, 180, 18, PAPER),
    ),
  bottles:
    shadow(240, 104) +
    each(
      [GREEN, '#c9935e'],
      (colour, at) =>
        rect(112 + at * 62, 128, 50, 110, colour, 16) +
        rect(127 + at * 62, 72, 20, 70, colour, 6) +
        rect(112 + at * 62, 166, 50, 40, PAPER),
    ) +
    rect(238, 150, 54, 88, '#c4d0d8', 8) +
    rect(238, 166, 54, 56, RED),
  bowl:
    shadow(238, 76) +
    shape('M104 140H296C296 200 256 234 200 234S104 200 104 140Z', BLUE) +
    oval(200, 140, 96, 26, PAPER) +
    oval(200, 142, 82, 18, YOLK) +
    line('M204 142L284 58M218 144L300 72', WOOD, 6),
  bridge:
    oval(200, 232, 140, 22, '#7cc6ee') +
    line('M84 216Q200 136 316 216', RED, 18) +
    line('M88 174Q200 92 312 174M88 174V212M142 144V184M200 134V174M258 144V184M312 174V212', RED, 8),
  calendar:
    shadow(246, 88) +
    rect(112, 72, 176, 168, '#fff', 14) +
    rect(112, 72, 176, 42, RED, 14) +
    line('M152 60V86M248 60V86', INK, 9) +
    each([138, 174, 210], (y) =>
      each([140, 170, 200, 230, 260], (x) => rect(x - 10, y - 8, 20, 20, x === 140 ? '#f7a59d' : '#d5dee2', 5)),
    ),
  clock:
    disc(200, 150, 88, WOOD) +
    disc(200, 150, 76, PAPER) +
    around(12, (turn) => turned(turn, 200, 150, line('M200 82v8', INK, 4))) +
    line('M200 98V150L166 170', INK, 8) +
    disc(200, 150, 8, RED),
  coldThermometer: thermometer(176),
  cloud: placed(cloudIn('#9fb4c4'), 244, 130, 0.7) + placed(cloudIn('#fff'), 186, 172, 1),
  cup:
    steam(180, 108) +
    steam(216, 102) +
    shadow(238, 76) +
    line('M250 146C300 140 300 206 248 202', BLUE, 14) +
    rect(138, 122, 116, 114, BLUE, 22) +
    oval(196, 128, 54, 11, PAPER),
  drum:
    shadow(246, 90) +
    line('M150 244L236 180M250 244L164 180', WOOD, 12) +
    disc(200, 140, 78, '#b8582f') +
    disc(200, 140, 62, '#fbe2b4') +
    around(16, (turn) => turned(turn, 200, 140, disc(200, 70, 3.5, INK))) +
    disc(200, 140, 20, RED) +
    line('M96 80L150 124M304 80L250 124', PAPER, 9),
  eggs:
    shadow(232, 120) +
    each(
      [122, 200, 278],
      (x) =>
        shape(`M${x} 128c24 0 37 40 37 64a37 37 0 0 1 -74 0c0 -24 13 -64 37 -64Z`, '#fff') +
        oval(x - 13, 172, 5, 12, '#fbe9cf'),
    ),
  fireworks: burst(190, 124, 84, '#ff8fb0') + burst(296, 176, 46, YOLK) + burst(98, 186, 40, '#7fe0d0'),
  fridge:
    shadow(248, 76) +
    rect(140, 52, 120, 194, '#fff', 14) +
    line('M142 122H258', '#c4d0d8', 5) +
    line('M158 80V104M158 142V182', '#7a8894', 7) +
    rect(200, 144, 40, 46, '#ffe08a', 3) +
    disc(220, 144, 6, RED),
  frying: steam(160, 116) + steam(210, 110) + pan + oval(186, 171, 76, 30, YOLK),
  goldfish:
    oval(200, 192, 128, 52, BLUE) +
    oval(200, 184, 116, 42, '#bfe3f7') +
    fish(140, 184) +
    fish(204, 204) +
    fish(250, 176) +
    line('M236 100L296 62', '#f2708b', 9) +
    disc(208, 116, 34, '#f2708b') +
    disc(208, 116, 27, PAPER),
  jars:
    shadow(238, 106) +
    each(
      ['#f2708b', BLUE],
      (colour, at) =>
        rect(108 + at * 100, 126, 84, 110, '#fff', 16) +
        rect(112 + at * 100, 104, 76, 26, colour, 8) +
        rect(126 + at * 100, 162, 48, 36, colour, 6),
    ),
  lanterns:
    line('M60 76Q200 112 340 76', PAPER, 3) +
    each([108, 200, 292], (x, at) => {
      // The cord sags, so the middle lantern hangs lower. The curve is at 94 in its middle and at
      // about 86 above the outer two, which is y - 58, the top of each holder, for 152 and 144.
      // Whoever moves the cord must move these with it.
      const y = at === 1 ? 152 : 144;
      return (
        rect(x - 18, y - 58, 36, 116, INK, 5) +
        oval(x, y, 40, 50, at === 1 ? '#fff3cf' : RED) +
        line(`M${x - 32} ${y - 22}h64M${x - 37} ${y}h74M${x - 32} ${y + 22}h64`, '#f7b679', 3)
      );
    }),
  omelette:
    steam(176, 116) +
    steam(224, 112) +
    oval(200, 208, 128, 32, '#fff') +
    each(
      [140, 200, 260],
      (x) =>
        rect(x - 28, 140, 56, 72, YOLK, 22) +
        line(`M${x} 178c10 0 10 -20 0 -20c-20 0 -20 40 0 40c10 0 15 -6 16 -14`, '#eda72c', 4),
    ),
  pan: pan + oval(176, 170, 30, 11, '#f7dd9a'),
  rain: cloudIn('#7f97aa') + each([140, 180, 220, 260], (x) => line(`M${x} 200l-12 34`, '#2f7fc4', 8)),
  rightTurn:
    rect(194, 190, 12, 58, '#7a8894') +
    disc(200, 130, 78, '#fff') +
    disc(200, 130, 70, '#2f7fc4') +
    line('M172 172V132Q172 116 190 116H234M214 92L238 116L214 140', '#fff', 14),
  rolling:
    pan +
    oval(176, 172, 62, 26, '#ffe08a') +
    turned(-8, 220, 166, rect(196, 134, 46, 64, YOLK, 20)) +
    line('M226 150L290 58M238 156L306 70', WOOD, 6),
  signal:
    line('M108 246V110H140', '#7a8894', 12) +
    rect(132, 78, 180, 68, INK, 34) +
    each(['#35d49a', '#7c7440', '#7c4a48'], (colour, at) => disc(168 + at * 54, 112, 22, colour)),
  snow:
    cloudIn('#9fb4c4') +
    each([140, 200, 260], (x, at) =>
      around(6, (turn) => turned(turn, x, 212 + (at % 2) * 14, line(`M${x} ${212 + (at % 2) * 14}v-17`, '#fff', 5))),
    ),
  stall:
    line('M108 110V240M292 110V240', '#c9935e', 9) +
    each([0, 1, 2, 3, 4, 5], (at) => rect(92 + at * 36, 70, 36, 56, at % 2 ? PAPER : RED, 10)) +
    rect(100, 186, 200, 56, '#e0ac72', 6) +
    each([146, 200, 254], (x) => steam(x, 166) + oval(x, 180, 20, 10, YOLK)),
  sun: around(12, (turn) => turned(turn, 200, 150, line('M200 54v22', '#ff9f2e', 10))) + disc(200, 150, 58, '#ffb83f'),
  thermometer: thermometer(126),
  truck:
    shadow(234, 124) +
    rect(84, 96, 156, 114, GREEN, 14) +
    shape('M246 124H290L318 168V210H246Z', '#fff') +
    shape('M258 136H284L302 166H258Z', INK) +
    line('M110 134H214M110 162H184', PAPER, 8) +
    each([130, 276], (x) => disc(x, 212, 22, '#3c3340') + disc(x, 212, 9, '#d5dee2')),
  wind: line(
    'M92 122H236C280 122 276 70 240 74M72 158H296C340 158 336 214 296 206M112 194H206C242 194 240 238 208 234',
    '#2f7fc4',
    12,
  ),
};
