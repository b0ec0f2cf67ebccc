/*
 * Draws the covers of the listening section: groups, scenes and articles. The motifs are SVG
 * strings made once on import, on a canvas 400 wide and 300 high with most of them centred on x
 * 200, and further ones come from `./articleCovers`. `scene` and `article` put one motif on a
 * ground; `group` shrinks two motifs and adds a speech bubble. Each motif used in a group also has
 * a scene of its own, so editing it changes at least two pictures.
 */
import type { Picture } from '../picture';
import * as drawn from './articleCovers';
import {
  coverAt,
  type Ground,
  INK,
  lemon,
  lilac,
  mint,
  PAPER,
  peach,
  pink,
  placed,
  shadow,
  sky,
  steam,
} from './coverKit';
import { disc, line, rect, shape } from './shapes';

/**
 * The position is the middle of the bubble, not its corner: the body reaches 32 to each side and
 * 21 up and down. The tail has the same colour and overlaps the body, so the two read as one
 * shape.
 */
const bubble = (x: number, y: number, colour = '#1ba874'): string =>
  `<g transform="translate(${x} ${y})">${rect(-32, -21, 64, 42, colour, 21)}${shape('M-18 14L-24 32L2 18Z', colour)}${[-15, 0, 15].map((at) => disc(at, 0, 4.5, '#fff')).join('')}</g>`;

/**
 * The position is the middle of the face. The coat reaches 44 to each side and 96 down. Hair comes
 * after the head so that it covers the top of it, and the eyes and mouth come last.
 */
const person = (x: number, y: number, coat: string, hair: string): string =>
  `<g transform="translate(${x} ${y})">${shape('M-44 96C-44 52 -24 36 0 36S44 52 44 96Z', coat)}${shape('M-12 37L0 64L12 37Z', '#fff')}${disc(0, 0, 30, '#ffdcbd')}${shape('M-31 2C-36 -44 36 -44 31 2C24 -8 10 -12 2 -18C-8 -8 -22 -8 -31 2Z', hair)}${disc(-10, 4, 3, INK)}${disc(10, 4, 3, INK)}${line('M-7 15Q0 21 7 15', '#c9705a', 3)}</g>`;

/**
 * The three goods stand on the bottom of the window: 172 + 28 equals 132 + 68.
 */
export const store =
  shadow(240, 116) +
  rect(106, 92, 188, 146, PAPER) +
  rect(96, 70, 208, 44, '#1ba874', 8) +
  rect(96, 100, 208, 14, '#ffb83f') +
  line('M176 85H224', '#fff', 8) +
  rect(120, 132, 76, 68, '#bfe3f7', 5) +
  ['#ef6a62', '#ffb83f', '#2fb984'].map((colour, at) => rect(130 + at * 21, 172, 14, 28, colour, 4)).join('') +
  rect(208, 132, 72, 106, '#8fc9ee', 5) +
  line('M244 134V236M236 180V196M252 180V196', PAPER, 4);

/**
 * Body and collar share the edge from (172, 84) to (228, 84); shift it in both or the neckline
 * opens.
 */
export const sweater =
  shadow(246, 78) +
  line('M200 86V74C216 68 214 50 200 50C192 50 188 56 188 60', '#8a6a58', 5) +
  shape('M172 84H228L270 102L304 192L274 204L254 152V234H146V152L126 204L96 192L130 102Z', '#2fb984') +
  shape('M172 84H228C224 112 176 112 172 84Z', '#14855c') +
  rect(146, 220, 108, 16, '#14855c', 4) +
  line('M150 158L167 144L183 158L200 144L217 158L233 144L250 158', PAPER, 7);

/**
 * The sticks are drawn before the rim and the soup, which hide their lower ends and make them seem
 * to stand in the bowl.
 */
export const noodles =
  steam(170, 92) +
  steam(208, 82) +
  shadow(240, 80) +
  line('M236 124L312 66M248 130L322 82', '#8a5a34', 6) +
  shape('M100 132H300C300 186 264 222 232 226L236 240H164L168 226C136 222 100 186 100 132Z', '#e0554a') +
  line('M132 182H146V170H162V182H178V170H194V182H210V170H226V182H242V170H258V182H268', PAPER, 4) +
  `<ellipse cx="200" cy="132" rx="100" ry="25" fill="${PAPER}"/><ellipse cx="200" cy="133" rx="88" ry="18" fill="#f0bf66"/><ellipse cx="164" cy="130" rx="20" ry="11" fill="#fff"/><ellipse cx="164" cy="130" rx="10" ry="6" fill="#ff9f2e"/>` +
  line('M196 128Q214 118 232 130M200 138Q220 128 246 138', '#fff3cf', 4);

/**
 * The two boards mirror each other about x 200, with tips at 298 and 102, and are painted after
 * the post so that it passes behind them.
 */
export const signpost =
  shadow(248, 70) +
  rect(192, 56, 16, 192, '#9a6a45', 8) +
  shape('M150 72H270L298 96L270 120H150Z', '#1ba874') +
  shape('M250 134H130L102 158L130 182H250Z', '#f5894a') +
  line('M170 96H256M144 158H230', '#fff', 8) +
  disc(168, 238, 16, '#5ed6a3') +
  disc(228, 240, 12, '#2fb984');

/**
 * The wheels are centred on the lower edge of the body, 92 + 120 = 212, and come last so that they
 * cover it.
 */
export const bus =
  shadow(230, 124) +
  rect(84, 92, 232, 120, '#ffc531', 24) +
  rect(84, 168, 232, 14, '#1ba874') +
  [102, 148, 194].map((x) => rect(x, 110, 38, 44, INK, 7)).join('') +
  rect(242, 110, 30, 94, INK, 7) +
  rect(282, 110, 34, 44, INK, 7) +
  [132, 276].map((x) => disc(x, 212, 21, '#3c3340') + disc(x, 212, 9, '#d5dee2')).join('');

/**
 * The capsule is drawn around its own origin, so it turns about its middle before it is moved to
 * (272, 204). The blue half starts at 0 and ends at 22 + 16 = 38, flush with the white one.
 */
const medicine =
  shadow(242, 100) +
  rect(132, 92, 104, 148, '#f5a03c', 18) +
  rect(140, 60, 88, 36, '#fff', 8) +
  rect(132, 130, 104, 76, PAPER) +
  line('M184 148V188M164 168H204', '#1ba874', 13) +
  `<g transform="translate(272 204) rotate(-50)">${rect(-38, -16, 76, 32, '#fff', 16)}${shape('M0 -16H22A16 16 0 0 1 22 16H0Z', '#4a9fe0')}</g>`;

/**
 * The legs come first, so the board hides their upper ends.
 */
const blackboard =
  line('M140 200L124 252M260 200L276 252', '#9a6a45', 9) +
  rect(92, 66, 216, 144, '#c9935e', 10) +
  rect(102, 76, 196, 122, '#27614e', 5) +
  line(
    'M124 112H172M144 96C140 130 144 152 148 164M166 124C156 164 122 172 124 150C128 128 184 122 180 152C178 164 168 170 160 170',
    PAPER,
    5,
  ) +
  line('M206 112H276M206 136H264M206 160H244', '#a9d9c3', 5) +
  rect(250, 190, 34, 10, '#ffd25e', 3);

/**
 * Only the top of a book is given; its height is 230 - y, so all three stand on the shelf at y
 * 230, the first being 138 tall. `as const` keeps each row a tuple, without which x and y would be
 * typed as string or number. The leaning book turns about (262, 230), its lower left corner, which
 * therefore stays on the shelf.
 */
export const books =
  rect(92, 230, 216, 12, '#c9935e', 6) +
  (
    [
      [112, 92, 36, '#ef6a62'],
      [152, 70, 40, '#1ba874'],
      [196, 104, 32, '#ffb83f'],
    ] as const
  )
    .map(
      ([x, y, width, colour]) =>
        rect(x, y, width, 230 - y, colour, 5) +
        line(`M${x + 9} ${y + 22}h${width - 18}M${x + 9} 208h${width - 18}`, PAPER, 5),
    )
    .join('') +
  `<g transform="rotate(-15 262 230)">${rect(262, 88, 34, 142, '#4a9fe0', 5)}${line('M271 110h16M271 208h16', PAPER, 5)}</g>`;

/**
 * The small portrait is set at x 172, the middle of the photo box that runs from 144 to 200, and
 * is painted before the lines of text and the badge.
 */
const resume =
  shadow(250, 84) +
  rect(128, 52, 144, 194, PAPER, 10) +
  rect(144, 70, 56, 64, '#bfe3f7', 6) +
  placed(person(200, 118, INK, '#3c3340'), 172, 104, 0.46) +
  line('M214 82H254M214 104H246M148 160H252M148 184H252M148 208H208', '#b9d8cb', 7) +
  disc(266, 218, 28, '#1ba874') +
  line('M253 218L263 228L280 208', '#fff', 7);

/**
 * Bars grow upwards from y 188: the last one is 84 high, so it starts at 104, and it alone gets
 * the strong green. They are 40 apart and 28 wide, which leaves gaps of 12.
 */
export const chart =
  line('M156 200L136 254M244 200L264 254', '#7a8894', 8) +
  rect(100, 66, 200, 140, '#fff', 10) +
  rect(92, 58, 216, 14, INK, 7) +
  [34, 52, 44, 84]
    .map((height, at) => rect(124 + at * 40, 188 - height, 28, height, at === 3 ? '#1ba874' : '#a5e3c6', 4))
    .join('') +
  line('M130 130L176 108L214 120L262 86', '#f5894a', 6);

export const laptop =
  shadow(232, 124) +
  rect(112, 84, 176, 124, INK, 12) +
  rect(122, 94, 156, 104, '#dff1ff', 5) +
  shape('M90 210H310C310 222 302 228 290 228H110C98 228 90 222 90 210Z', '#c4d0d8') +
  rect(160, 118, 80, 56, '#f7b679', 7) +
  line('M166 124L200 152L234 124', PAPER, 6) +
  disc(240, 118, 11, '#ef6a62');

/**
 * One hole at 27 above the middle of the dial is repeated with turns of 45 degrees, so eight of
 * them close the circle. A different number of holes needs a different angle, 360 divided by the
 * count.
 */
const telephone =
  shadow(240, 100) +
  shape(
    'M156 128H244C268 160 286 190 286 224A14 14 0 0 1 272 238H128A14 14 0 0 1 114 224C114 190 132 160 156 128Z',
    '#e0554a',
  ) +
  shape('M98 122C98 66 302 66 302 122V132L252 126V108C226 98 174 98 148 108V126L98 132Z', '#b8382f') +
  disc(200, 184, 40, PAPER) +
  [0, 1, 2, 3, 4, 5, 6, 7]
    .map((at) => `<circle cx="200" cy="157" r="6" fill="#e0554a" transform="rotate(${at * 45} 200 184)"/>`)
    .join('') +
  disc(200, 184, 11, '#b8382f');

/**
 * The three faces meet at (200, 146). The top is the lightest and the right side the darkest,
 * which gives the box its depth.
 */
export const parcel =
  shadow(244, 96) +
  shape('M200 70L288 108L200 146L112 108Z', '#f3cd9c') +
  shape('M112 108L200 146V244L112 204Z', '#e0ac72') +
  shape('M288 108L200 146V244L288 204Z', '#c9935e') +
  shape('M146 93L168 84L256 122V156L234 166V131Z', PAPER) +
  shape('M128 160L168 178V204L128 186Z', '#1ba874');

/**
 * The bells come before the body, which covers their inner edges. The longer hand points up and
 * the shorter one down, so the clock shows six.
 */
export const alarmClock =
  shadow(246, 76) +
  line('M156 216L142 240M244 216L258 240', INK, 10) +
  disc(146, 88, 28, '#ffb83f') +
  disc(254, 88, 28, '#ffb83f') +
  disc(200, 154, 80, '#1ba874') +
  disc(200, 154, 64, PAPER) +
  line('M200 106V154V188', INK, 8) +
  disc(200, 154, 8, '#ef6a62');

/**
 * The lighter shape repeats the lower outline of the loaf point for point; change both paths
 * together.
 */
export const bread =
  steam(170, 98) +
  steam(230, 98) +
  shadow(232, 116) +
  shape(
    'M94 196C94 138 142 112 200 112S306 138 306 196C306 218 286 226 262 226H138C114 226 94 218 94 196Z',
    '#dd9548',
  ) +
  shape('M94 196C130 212 270 212 306 196C306 218 286 226 262 226H138C114 226 94 218 94 196Z', '#f3c27c') +
  line('M160 140L142 176M208 134L190 176M254 142L238 178', '#fbe2b4', 11);

/**
 * The frame's lines end on the hubs at (138, 200) and (262, 200), so wheels and frame have to move
 * together.
 */
const bicycle =
  shape('M0 214H400V300H0Z', '#8fd6ee') +
  shape('M30 300C70 226 330 226 370 300Z', '#fbe2b4') +
  disc(286, 76, 22, '#ffd25e') +
  [138, 262].map((x) => `<circle cx="${x}" cy="200" r="42" fill="none" stroke="${INK}" stroke-width="8"/>`).join('') +
  line('M138 200L176 144H240L198 200ZM170 130L198 200M262 200L234 120', '#e0554a', 8) +
  line('M156 126H184M222 116H248', INK, 9);

/**
 * The coats span x 102 to 190 and 210 to 298, leaving 20 between the two around the middle of the
 * canvas.
 */
const twoPeople = person(146, 142, '#4a9fe0', '#3c3340') + person(254, 142, '#f2708b', '#8a5a44') + bubble(206, 70);

/**
 * The kind becomes part of the file name, as in `group-shopping.png`, so the same key could serve
 * a group and a scene without a clash.
 */
const cover = (kind: string, key: string, ground: Ground, motif: string): Picture =>
  coverAt(`static/listen/covers/${kind}-${key}.png`, ground, motif);

/** Two of the places that it leads to, and talk between them. */
const group = (key: string, ground: Ground, back: string, front: string): Picture =>
  cover('group', key, ground, placed(back, 164, 146, 0.72) + placed(front, 254, 196, 0.54) + bubble(262, 84));

const scene = (key: string, ground: Ground, motif: string): Picture => cover('scene', key, ground, motif);

const article = (key: string, ground: Ground, motif: string): Picture => cover('article', key, ground, motif);

/** Named after the keys in `content/listening`. */
export const listenCovers: Picture[] = [
  group('shopping', peach, store, noodles),
  group('travel', sky, signpost, bus),
  group('health', mint, drawn.care, medicine),
  group('campus', lemon, drawn.house, books),
  group('work', lilac, chart, laptop),
  group('telephone', pink, telephone, parcel),

  scene('konbini', sky, store),
  scene('clothes', lemon, sweater),
  scene('restaurant', peach, noodles),
  scene('station', sky, drawn.train),
  scene('street', mint, signpost),
  scene('bus', lilac, bus),
  scene('clinic', mint, drawn.care),
  scene('pharmacy', sky, medicine),
  scene('classroom', lemon, blackboard),
  scene('library', lilac, books),
  scene('flat', peach, drawn.house),
  scene('interview', sky, resume),
  scene('meeting', lilac, chart),
  scene('office', mint, laptop),
  scene('business-call', lemon, telephone),
  scene('service-call', pink, parcel),

  article('my-morning', lemon, alarmClock),
  article('neighbour-cat', mint, drawn.cat),
  article('rice-balls', pink, drawn.onigiri),
  article('rainy-sunday', lilac, drawn.umbrella),
  article('public-bath', sky, drawn.bath),
  article('cherry-forecast', sky, drawn.branch),
  article('night-bakery', peach, bread),
  article('lost-bicycle', sky, bicycle),
  article('mended-bowl', lemon, drawn.mendedBowl),
  article('vending-machines', mint, drawn.machine),
  article('soft-no', lilac, twoPeople),
  article('ready-for-quakes', peach, drawn.helmet),
];
