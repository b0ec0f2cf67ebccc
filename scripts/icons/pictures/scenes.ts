/*
 * Composes the larger scenes, avatars, cards and line signs from SVG strings and gives each a
 * path, a pixel size and a view. Small parts such as leaves, storeys and blossoms are joined into
 * whole drawings, back to front, and place fits a drawing made on one grid into another. The
 * helpers square, small, wide and card then wrap the result, each for its own grid. A drawing must
 * go to the helper whose grid it was made for, or it comes out cropped or tiny.
 */
import type { Picture } from '../picture';
import { bird } from './bird';
import { openBook } from './motifs';
import { KANA_NO, line, place } from './shapes';
import { paint } from './twoTone';

/**
 * The rectangle fills the whole width and height, so this has to lead the shapes. The gradient's
 * id is fixed, so use it once per picture: a second call would define the same id again.
 */
const ground = (from: string, to: string, width: number, height: number) =>
  `<defs><linearGradient id="ground" x1="0" y1="0" x2="0" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs><rect width="${width}" height="${height}" fill="url(#ground)"/>`;

const shadow = '<ellipse cx="100" cy="184" rx="66" ry="7" fill="#1f7a57" opacity=".13"/>';

/**
 * The leaf grows from its base at the origin up to a tip 60 units away, so x and y say where it
 * joins the stem. A negative turn leans it left, a positive one right.
 */
const leaf = (x: number, y: number, turn: number, size: number, colour: string) =>
  `<path transform="translate(${x} ${y}) rotate(${turn}) scale(${size})" d="M0 0C-16 -14 -16 -42 0 -60C16 -42 16 -14 0 0Z" fill="${colour}"/>`;

// A view over hills to the mountain, with a pagoda and a branch in blossom
const blossoms = [
  [22, 26, 1],
  [52, 40, 0.8],
  [84, 30, 1.1],
  [112, 52, 0.75],
  [40, 62, 0.65],
  [8, 58, 0.85],
]
  .map(([x = 0, y = 0, size = 1]) =>
    place(
      x,
      y,
      size,
      [0, 72, 144, 216, 288]
        .map((turn) => `<ellipse cy="-6.5" rx="5" ry="6.5" transform="rotate(${turn})" fill="#ffb3c7"/>`)
        .join('') + '<circle r="3" fill="#f0678e"/>',
    ),
  )
  .join('');

const pagoda = [0, 1, 2]
  .map((floor) => {
    // Each storey stands 26 units higher and is 4 units narrower on either side: y runs 186, 160,
    // 134 and half runs 27, 23, 19.
    const [y, half] = [186 - floor * 26, 27 - floor * 4];
    // The storeys fit by numbers. The lowest roof ends at y 160 with a flat top from x 271 to 301,
    // and the next wall covers x 272 to 300 down to y 162, so it overlaps the roof by 2 and no gap
    // shows. Changing the step of 26 or 4 breaks this fit.
    return `<rect x="${286 - half + 9}" y="${y - 16}" width="${2 * half - 18}" height="18" fill="#fff3e2"/><path d="M${286 - half - 6} ${y - 14}C${286 - half + 4} ${y - 16} ${286 - half + 8} ${y - 20} ${286 - half + 12} ${y - 26}H${286 + half - 12}C${286 + half - 8} ${y - 20} ${286 + half - 4} ${y - 16} ${286 + half + 6} ${y - 14}Z" fill="#d8574a"/>`;
  })
  .join('');

/**
 * Layers run from the sky to the branch in front. The spire is a plain line painted before the
 * pagoda, whose top roof hides its lower end.
 */
const landscape =
  ground('#cfeeff', '#fff3dc', 360, 240) +
  '<circle cx="246" cy="62" r="24" fill="#ffb08f"/>' +
  '<path d="M58 196C104 176 130 116 144 84C148 76 154 73 162 73H176C184 73 190 76 194 84C208 116 234 176 280 196Z" fill="#8fb4e3"/><path d="M125 124C133 109 139 96 144 84C148 76 154 73 162 73H176C184 73 190 76 194 84C199 96 205 109 213 124L198 116L184 130L169 117L154 130L140 116Z" fill="#fff"/>' +
  '<path d="M0 186C60 160 120 172 180 182C240 190 300 168 360 176V240H0Z" fill="#9edcb9"/>' +
  `<path d="M286 100V124" stroke="#b8443a" stroke-width="4" stroke-linecap="round"/>${pagoda}` +
  '<path d="M0 210C70 184 150 206 210 208C270 210 320 194 360 198V240H0Z" fill="#5cc192"/>' +
  line('M-6 44C24 30 60 52 124 46M40 40C52 54 50 60 44 66', '#8a5a44', 6) +
  blossoms;

// A lane in the evening: a small restaurant with a lantern and a curtain before its door
const lantern = (x: number, y: number) =>
  `<path d="M${x} ${y - 20}V${y - 12}" stroke="#5a3a2c" stroke-width="3"/><ellipse cx="${x}" cy="${y + 6}" rx="15" ry="19" fill="#f0573f"/><path d="M${x - 14} ${y}H${x + 14}M${x - 14} ${y + 12}H${x + 14}" stroke="#c93d29" stroke-width="2"/><rect x="${x - 8}" y="${y - 15}" width="16" height="5" rx="2" fill="#3c2a22"/><rect x="${x - 8}" y="${y + 23}" width="16" height="5" rx="2" fill="#3c2a22"/>`;
/**
 * Four strips, each 23 wide and set 25 apart, leave slits of 2 units. They run from x 132 to 230
 * and so hang within the doorway, which spans 130 to 230.
 */
const curtain = [0, 1, 2, 3]
  .map(
    (part) =>
      `<path d="M${132 + part * 25} 104H${155 + part * 25}V138C${150 + part * 25} 141 ${137 + part * 25} 141 ${132 + part * 25} 138Z" fill="#1f8f66"/>`,
  )
  .join('');
/**
 * The doorway must come before the curtain and the curtain before its sign, or the cloth and the
 * lettering would be hidden. The street follows the house, and the pale patch of light lies over
 * it, widening from the door towards the viewer.
 */
const lane =
  ground('#3f4f86', '#f3a98c', 360, 240) +
  '<circle cx="62" cy="44" r="17" fill="#fff1c9"/><path d="M0 130H40V104H74V146H108V240H0ZM360 120H330V98H292V150H262V240H360Z" fill="#33407a"/>' +
  '<path d="M14 152H26V164H14ZM50 122H62V134H50ZM304 116H318V130H304ZM340 140H350V152H340Z" fill="#ffd98a"/>' +
  '<path d="M84 92H276V214H84Z" fill="#a9744f"/><path d="M84 92H276V104H84Z" fill="#7d5238"/><path d="M66 92L98 56H262L294 92Z" fill="#3d4a63"/><path d="M60 90H300V99H60Z" fill="#2d374c"/>' +
  '<rect x="130" y="106" width="100" height="108" fill="#ffe3a6"/><path d="M180 106V214M130 160H230" stroke="#7d5238" stroke-width="4"/>' +
  curtain +
  place(169, 107, 0.24, line(KANA_NO, '#fff', 13)) +
  '<rect x="96" y="122" width="24" height="60" rx="3" fill="#ffe3a6"/><path d="M96 152H120M108 122V182" stroke="#7d5238" stroke-width="3"/>' +
  lantern(252, 128) +
  '<path d="M0 212H360V240H0Z" fill="#4a4f74"/><path d="M120 212H240L262 240H98Z" fill="#ffd98a" opacity=".28"/>';

// Ways of shadowing; the lower third stays calm for the name
const way = (from: string, to: string, motif: string) =>
  ground(from, to, 110, 140) +
  '<circle cx="55" cy="54" r="39" fill="#fff" opacity=".92"/><circle cx="98" cy="8" r="26" fill="#fff" opacity=".13"/><circle cx="6" cy="128" r="30" fill="#fff" opacity=".1"/>' +
  place(30, 29, 0.5, motif);
/**
 * The pale bubble is painted first so that the full one overlaps it. The shapes refer to var-pale
 * and url(#full) without setting them, which is why they go through paint with a tone before they
 * are used.
 */
const bubbles = paint({
  tone: 'green',
  shapes:
    '<path d="M50 34H80C88 34 94 40 94 48V68C94 76 88 82 80 82V94L66 82H50C42 82 36 76 36 68V48C36 40 42 34 50 34Z" fill="var-pale"/><path d="M22 8H56C65 8 71 14 71 23V41C71 50 65 56 56 56H36L20 70V56C12 55 6 49 6 41V23C6 14 13 8 22 8Z" fill="url(#full)"/><path d="M24 32H54" stroke="#fff" stroke-width="7" stroke-linecap="round"/>',
});
const screen = paint({
  tone: 'blue',
  shapes:
    '<rect x="4" y="12" width="92" height="66" rx="15" fill="url(#full)"/><path d="M42 33C42 29 46 27 49 29L65 42C67 44 67 46 65 48L49 61C46 63 42 61 42 57Z" fill="#fff"/><path d="M30 90H70" stroke="var-pale" stroke-width="9" stroke-linecap="round"/>',
});

const pot =
  '<path d="M62 128H138L130 176C129 181 126 184 121 184H79C74 184 71 181 70 176Z" fill="#ff9b57"/><rect x="54" y="114" width="92" height="20" rx="8" fill="#f47d2f"/>';
/**
 * The pot comes last because the stem starts at y 118, behind the rim that covers 114 to 134.
 */
const plant =
  line('M100 118C99 92 102 70 100 46', '#3f9f56', 7) +
  leaf(100, 96, -58, 1, '#4cc08a') +
  leaf(100, 84, 56, 1.05, '#2fae78') +
  leaf(100, 58, -36, 0.8, '#7ed957') +
  leaf(100, 52, 30, 0.85, '#97d84a') +
  pot;

/**
 * The stem rises in the gap between the two halves of the book, around x 100. Pages follow the
 * covers and are smaller, which leaves a green rim at the sides and below; the lines of text come
 * last.
 */
const bookWithSprout =
  line('M100 118C100 96 98 82 101 60', '#5bb142', 7) +
  leaf(101, 76, -56, 1.05, '#8fd44a') +
  leaf(101, 70, 54, 1.15, '#6cc447') +
  '<path d="M96 122C78 106 50 102 24 104C18 104 14 108 14 114V166C14 172 18 175 24 175C50 174 78 176 96 188Z" fill="#1ba874"/><path d="M104 122C122 106 150 102 176 104C182 104 186 108 186 114V166C186 172 182 175 176 175C150 174 122 176 104 188Z" fill="#159263"/>' +
  '<path d="M97 116C80 100 54 96 30 98V164C54 163 80 166 97 178Z" fill="#fff"/><path d="M103 116C120 100 146 96 170 98V164C146 163 120 166 103 178Z" fill="#f1faf5"/>' +
  line(
    'M44 116C58 116 70 119 82 125M44 134C58 134 70 137 82 143M118 125C130 119 142 116 156 116M118 143C130 137 142 134 156 134',
    '#bfe8d5',
    6,
  );

/**
 * The box is split in two so that the bird can be joined between the halves: this part is behind
 * it, and boxFront hides all of it below y 116.
 */
const boxBack = '<path d="M36 104H164V126H36Z" fill="#d58a3e"/>';
const boxFront =
  '<path d="M36 116H164V174C164 180 160 184 154 184H46C40 184 36 180 36 174Z" fill="#ffc27a"/><path d="M36 116L14 138C12 140 13 143 16 143H58L72 116ZM164 116L186 138C188 140 187 143 184 143H142L128 116Z" fill="#ffd6a3"/><path d="M84 152H116" stroke="#fff" stroke-width="9" stroke-linecap="round"/>';

const target =
  '<circle cx="58" cy="92" r="52" fill="#ffd0c7"/><circle cx="58" cy="92" r="37" fill="#fff"/><circle cx="58" cy="92" r="23" fill="#ff7d6b"/><circle cx="58" cy="92" r="8" fill="#fff"/>';

// Signs in lines, on a grid of 24
const sign = (colour: string, d: string) =>
  `<g fill="none" stroke="${colour}" stroke-width="1.9" stroke-linecap="round" stroke-linejoin="round">${d}</g>`;
/**
 * The wheels are lines of no length. They show as dots 3.6 wide only because sign sets round line
 * caps; with flat caps they would vanish.
 */
const cart = `<path d="M2.8 3.8h1.6a1.5 1.5 0 0 1 1.48 1.24L7.8 15a1.8 1.8 0 0 0 1.77 1.46h8.2a1.8 1.8 0 0 0 1.75-1.38l1.5-6.3a1.3 1.3 0 0 0-1.27-1.6H6.4"/><path stroke-width="3.6" d="M9.8 20h0M17.4 20h0"/>`;
const person = '<circle cx="12" cy="7.4" r="3.9"/><path d="M4.4 20.4a7.6 6 0 0 1 15.2 0"/>';

/**
 * Solid parts carry their own white fill, because sign turns filling off for the group and its
 * colour reaches strokes only. Using these in another colour means changing those fills too.
 */
const videoSigns = {
  'video-minimize-white':
    '<path d="M20.5 10V6.5A2.5 2.5 0 0 0 18 4H6a2.5 2.5 0 0 0-2.5 2.5v9A2.5 2.5 0 0 0 6 18h3.5"/><rect x="13" y="13" width="8.5" height="7" rx="1.8" fill="#fff"/>',
  'video-restore-white':
    '<rect x="3.5" y="4.5" width="17" height="15" rx="2.5"/><path d="M12.5 8.5H16.5V12.5M16.3 8.7L12.8 12.2M11.5 15.5H7.5V11.5M7.7 15.3L11.2 11.8"/>',
  'video-fullscreen-white':
    '<path d="M4 9V6.5A2.5 2.5 0 0 1 6.5 4H9M15 4h2.5A2.5 2.5 0 0 1 20 6.5V9M20 15v2.5a2.5 2.5 0 0 1-2.5 2.5H15M9 20H6.5A2.5 2.5 0 0 1 4 17.5V15"/>',
  'subtitle-cover-white':
    '<rect x="3.2" y="4.5" width="17.6" height="15" rx="2.8"/><rect x="6.4" y="12.5" width="11.2" height="4" rx="1.3" fill="#fff" stroke="none"/><path d="M7.5 8.8H13"/>',
};

const SQUARE = [0, 0, 200, 200] as const;
const GRID = [0, 0, 24, 24] as const;

/** What tells the two opponents of a duel from the learner's own bird. */
const antenna =
  line('M100 40V20', '#2f6fd6', 6) +
  '<circle cx="100" cy="14" r="9" fill="#ffd45e"/>' +
  '<rect x="50" y="75" width="100" height="36" rx="18" fill="none" stroke="#1f4fa8" stroke-width="7"/>';
/**
 * Drawn in the bird's own units, like the antenna, and passed as worn, so it is sized and moved
 * along with the bird.
 */
const headband =
  '<path d="M47 62C80 50 120 50 153 62L158 76C120 62 80 62 42 76Z" fill="#fff"/><circle cx="100" cy="60" r="7" fill="#e93c3c"/>' +
  '<path d="M154 64L180 52L176 68L188 78L157 76Z" fill="#fff"/>';

/**
 * The path includes the folder below static, whereas wide and card add images and listen
 * themselves.
 */
const square = (path: string, side: number, shapes: string): Picture => ({
  path: `static/${path}.png`,
  width: side,
  height: side,
  shapes,
  view: SQUARE,
});
/**
 * On 24 units a side of 96 gives 4 pixels per unit, so the 1.9 stroke of sign becomes 7.6 pixels.
 */
const small = (path: string, side: number, shapes: string): Picture => ({
  path: `static/${path}.png`,
  width: side,
  height: side,
  shapes,
  view: GRID,
});
const wide = (path: string, shapes: string): Picture => ({
  path: `static/images/${path}.png`,
  width: 720,
  height: 480,
  shapes,
  view: [0, 0, 360, 240],
});
/**
 * 330 by 420 pixels over 110 by 140 units keeps 3 pixels per unit both ways. In way, a motif of
 * 100 at half size placed at (30, 29) has its middle at (55, 54), the centre of the white disc.
 */
const card = (path: string, shapes: string): Picture => ({
  path: `static/listen/${path}.png`,
  width: 330,
  height: 420,
  shapes,
  view: [0, 0, 110, 140],
});

/**
 * Avatars place the bird at 0.96, so its 200 units become 192, centred with 4 to spare on each
 * side. Starting at y 26 they run to 218, past the lower edge at 200, so the view crops the bird
 * there. In the group picture the blue bird is joined first and so stands behind; both birds'
 * planes end at y 192, since 80 + 112 and 54 + 138 agree, which keeps them on one ground line.
 */
export const scenePictures: Picture[] = [
  square('images/avatar', 240, ground('#e2f7ec', '#b9ead3', 200, 200) + place(4, 26, 0.96, bird({ feet: false }))),
  square(
    'images/duel-trainer',
    240,
    ground('#e3efff', '#b4d2ff', 200, 200) +
      place(4, 26, 0.96, bird({ coat: 'blue', sprout: false, feet: false, worn: antenna })),
  ),
  square(
    'images/duel-rival',
    240,
    ground('#fff1de', '#ffd6a6', 200, 200) +
      place(4, 26, 0.96, bird({ coat: 'orange', sprout: false, eyes: 'wink', feet: false, worn: headband })),
  ),
  wide('article-thumb-1', landscape),
  wide('japan-scene', lane),

  card('card-scene', way('#4fd0a0', '#1a9a6a', bubbles)),
  card('card-video', way('#7ab5ff', '#3a74e4', screen)),
  card('card-book', way('#ffc56b', '#f08a22', paint({ tone: 'orange', shapes: openBook }))),

  square('learn/plant', 300, shadow + plant),
  square('learn/plant-t', 160, plant),
  square('learn/guide-book', 480, shadow + bookWithSprout),
  square(
    'learn/goal-hero',
    480,
    shadow +
      place(0, -4, 1, target) +
      place(52, 40, 0.74, bird({ eyes: 'happy', beak: 'singing', left: 110, right: 20 })),
  ),
  square('learn/empty-box', 480, shadow + boxBack + place(36, 10, 0.64, bird({ feet: false })) + boxFront),
  square(
    'study-group/hero-mascot',
    480,
    shadow +
      place(80, 80, 0.56, bird({ coat: 'blue', sprout: false, eyes: 'happy', right: 120 })) +
      place(4, 54, 0.69, bird({ beak: 'singing', left: 125 })),
  ),

  small('shop/ic-wode', 96, sign('#1f2937', person)),
  small('shop/ic-gouwuche', 192, sign('#374151', cart)),
  small('shop/ic-cart-w', 96, sign('#ffffff', cart)),
  ...Object.entries(videoSigns).map(([name, d]) => small(`icons/${name}`, 96, sign('#ffffff', d))),
];
