/*
 * Paints wordbook covers as SVG strings on a plane 300 wide and 400 high. A Cover names its
 * colours, its pattern and its motif; paintCover stacks them in that order, and wordbook adds a
 * spine and the output size. The motifs are put together from small helpers and fixed drawings by
 * joining strings, so what comes later in a string lies on top. The course pictures reuse
 * paintCover with a square view, which is why the spine is kept out of it.
 */
import type { Picture } from '../picture';
import { KANA_NO, line } from './shapes';

// Covers of wordbooks: a traditional pattern on a coloured ground and one motif in the middle, so that a cover can be
// cropped to a square as well.

const patterns = {
  /** Overlapping waves. */
  waves: `<pattern id="ornament" width="60" height="30" patternUnits="userSpaceOnUse"><g fill="none" stroke="#fff" stroke-width="2"><circle cx="0" cy="30" r="29"/><circle cx="0" cy="30" r="19"/><circle cx="0" cy="30" r="9"/><circle cx="60" cy="30" r="29"/><circle cx="60" cy="30" r="19"/><circle cx="60" cy="30" r="9"/></g></pattern>`,
  /** Hemp leaves. */
  hemp: `<pattern id="ornament" width="52" height="90" patternUnits="userSpaceOnUse"><g fill="none" stroke="#fff" stroke-width="2"><path d="M26 0V30L0 15M26 30L52 15M0 45L26 30L52 45M0 45L26 60L52 45M26 60V90M26 60L0 75M26 60L52 75M0 15V75M52 15V75M0 15L26 0L52 15M0 75L26 90L52 75M8.7 30H0M43.3 30H52"/></g></pattern>`,
  /** Seven treasures: rings that share their quarters. */
  rings: `<pattern id="ornament" width="56" height="56" patternUnits="userSpaceOnUse"><g fill="none" stroke="#fff" stroke-width="2"><circle cx="28" cy="28" r="28"/><circle cx="0" cy="0" r="28"/><circle cx="56" cy="0" r="28"/><circle cx="0" cy="56" r="28"/><circle cx="56" cy="56" r="28"/></g></pattern>`,
  /** Arrow feathers. */
  feathers: `<pattern id="ornament" width="48" height="60" patternUnits="userSpaceOnUse"><g fill="#fff"><path d="M0 0L24 16V46L0 30ZM48 0L24 16V46L48 30Z" opacity=".7"/></g></pattern>`,
  dots: `<pattern id="ornament" width="36" height="36" patternUnits="userSpaceOnUse"><g fill="#fff"><circle cx="9" cy="9" r="3.5"/><circle cx="27" cy="27" r="3.5"/></g></pattern>`,
} as const;

/**
 * A cover before painting. Its coordinates belong to the 300 by 400 plane, whatever size the
 * picture is written at.
 */
export interface Cover {
  /**
   * First the colour at the top left, then the one at the bottom.
   */
  ground: readonly [string, string];
  ornament: keyof typeof patterns;
  /**
   * Raw SVG that is inserted as it stands, above ground and ornament. It must not define the ids
   * ground or ornament, which paintCover already uses.
   */
  motif: string;
}

/**
 * The level letters and digits are centre lines between about y 180 and y 268, and the covers
 * stroke them 22 wide. N therefore reaches 11 units past its last point, to x 139, and the digits
 * have to start far enough to the right of that.
 */
const N = 'M76 268V180L128 268V180';
/**
 * Ends in the same lower curve as THREE, so a change to the bowl belongs in both.
 */
const FIVE = 'M220 180H176L172 218C196 206 226 216 226 242C226 270 190 276 168 260';
/**
 * One stroke without lifting: up the stem, down the slant to x 160, then along the bar, which
 * crosses the stem at x 204 and ends at 226.
 */
const FOUR = 'M204 268V180L160 246H226';
const THREE = 'M170 180H220L190 214C212 212 226 224 226 241C226 270 190 276 168 260';
const TWO = 'M170 206C166 172 224 170 222 204C221 226 184 246 170 268H226';
/**
 * The base is a second subpath, since the stem ends in its middle and not at its end.
 */
const ONE = 'M174 202L204 180V268M176 268H230';

/**
 * The root is at the origin and the tip 58 units above it, so the leaf turns about the point where
 * it joins the stem. A negative turn leans left: leaf(152, 130, -58, 1) has its tip near x 103, y
 * 99.
 */
const leaf = (x: number, y: number, turn: number, size: number, colour: string) =>
  `<path transform="translate(${x} ${y}) rotate(${turn}) scale(${size})" d="M0 0C-14 -16 -12 -42 0 -58C12 -42 14 -16 0 0Z" fill="${colour}"/>`;

/** Five petals around a heart. */
export const blossom = (x: number, y: number, size: number, colour: string, heart: string) => {
  // Five steps of 72 degrees close the circle. Each petal points up before it is turned, with a
  // notch at its outer edge.
  const petals = [0, 72, 144, 216, 288].map(
    (turn) => `<path transform="rotate(${turn})" d="M0 -3C-13 -11 -12 -25 -4 -28L0 -24L4 -28C12 -25 13 -11 0 -3Z"/>`,
  );
  // The heart comes last, as its radius of 5 hides the inner petal ends, which start 3 units from
  // the centre. Petals reach about 28 units, so a size of 1.35 makes that 38.
  return `<g transform="translate(${x} ${y}) scale(${size})"><g fill="${colour}">${petals.join('')}</g><circle r="5" fill="${heart}"/></g>`;
};

/**
 * Fills everything from its wavy edge down to the bottom of the plane. Covers add it last, so that
 * it hides the foot of a gate or a house.
 */
const hill = (colour: string) =>
  `<path d="M0 338C60 312 110 326 150 330C200 336 246 312 300 330V400H0Z" fill="${colour}"/>`;

/**
 * The snow repeats the summit curve of the rock point for point. If one outline moves without the
 * other, rock shows beside the snow or snow hangs over the slope.
 */
const fuji = (snow: string, rock: string) =>
  `<path d="M30 330C80 300 112 222 128 178C132 168 138 164 150 164C162 164 168 168 172 178C188 222 220 300 270 330Z" fill="${rock}"/><path d="M106 232C116 210 123 192 128 178C132 168 138 164 150 164C162 164 168 168 172 178C177 192 184 210 194 232L178 222L164 240L150 224L136 240L122 222Z" fill="${snow}"/>`;

/**
 * Symmetrical about x 150. The shade repeats the upper edge of the top beam and darkens the pillar
 * feet, so it has to be painted after the coloured group and follow any change to it.
 */
const torii = (colour: string, shade: string) =>
  `<g fill="${colour}"><path d="M58 132C100 142 200 142 242 132L246 152C200 162 100 162 54 152Z"/><path d="M74 190H226V206H74Z"/><path d="M92 156H112L108 324H84ZM188 156H208L216 324H192Z"/><path d="M141 158H159V192H141Z"/></g><path d="M58 132C100 142 200 142 242 132L243 138C200 148 100 148 57 138Z" fill="${shade}"/><path d="M82 312H110V326H82ZM190 312H218V326H190Z" fill="${shade}"/>`;

/**
 * The order matters at the foot: the shade along the bottom edge also runs over the dark wrap, so
 * a darker strip from y 275 to 284 is laid across it again. The face comes after both.
 */
const onigiri = `<path d="M150 120C166 120 176 130 186 148L234 232C248 258 234 284 204 284H96C66 284 52 258 66 232L114 148C124 130 134 120 150 120Z" fill="#fffdf7"/>
<path d="M112 216H188V284H112Z" fill="#2d5347"/><path d="M96 284H204C216 284 226 280 232 272C214 276 86 276 68 272C74 280 84 284 96 284Z" fill="#f3e8d4"/><path d="M112 275H188V284H112Z" fill="#234338"/>
<circle cx="124" cy="188" r="7" fill="#3b2a20"/><circle cx="176" cy="188" r="7" fill="#3b2a20"/>${line('M141 194Q150 203 159 194', '#3b2a20', 5)}<ellipse cx="108" cy="202" rx="10" ry="6" fill="#ffb09c"/><ellipse cx="192" cy="202" rx="10" ry="6" fill="#ffb09c"/>`;

/**
 * Covers y 278 to 310, around the lower edge of the motifs that stand on it. It must precede the
 * motif, or it would darken the object itself.
 */
const shadow = (colour: string) => `<ellipse cx="150" cy="294" rx="112" ry="16" fill="${colour}" opacity=".35"/>`;

/** The satchel of Japan's schoolchildren. */
const satchel = `${line('M128 124V112C128 98 172 98 172 112V124', '#8f1d2c', 9)}<rect x="58" y="196" width="26" height="84" rx="12" fill="#a32435"/><rect x="216" y="196" width="26" height="84" rx="12" fill="#a32435"/>
<rect x="74" y="122" width="152" height="172" rx="30" fill="#c22f41"/><path d="M108 116H192C212 116 226 130 226 150V226C226 240 216 248 204 248H96C84 248 74 240 74 226V150C74 130 88 116 108 116Z" fill="#e8485a"/>
${line('M92 232H208', '#fff', 3.5)}<path d="M96 248H112V266H96ZM188 248H204V266H188Z" fill="#8f1d2c"/><rect x="132" y="236" width="36" height="30" rx="8" fill="#ffd772"/><circle cx="150" cy="251" r="5" fill="#b97812"/>`;

/**
 * The handle is drawn before the body, which starts at y 150 and hides the handle's ends at 154.
 * The lower shade follows the body's corner radius of 26, so both change together.
 */
const medicalCase = `${line('M118 154V136C118 120 182 120 182 136V154', '#fff', 12)}<rect x="56" y="150" width="188" height="142" rx="26" fill="#fffdf7"/><path d="M56 258V266C56 281 67 292 82 292H218C233 292 244 281 244 266V258C232 268 220 272 206 272H94C80 272 68 268 56 258Z" fill="#f5dfe0"/>
<path d="M138 164H162V182H180V206H162V224H138V206H120V182H138Z" fill="#1fa37f"/>
<circle cx="118" cy="234" r="7" fill="#3b2a20"/><circle cx="182" cy="234" r="7" fill="#3b2a20"/>${line('M141 240Q150 249 159 240', '#3b2a20', 5)}<ellipse cx="100" cy="248" rx="10" ry="6" fill="#ffb09c"/><ellipse cx="200" cy="248" rx="10" ry="6" fill="#ffb09c"/>`;

/**
 * Wall first, then the roof over its upper edge; the band down to y 218 reads as the shadow under
 * the eaves. The bars cross in the middle of the window, at x 123 and y 261, and would need to
 * move with its frame.
 */
const house = `<path d="M224 78C206 82 196 98 200 114C206 134 230 140 246 124C222 126 210 98 224 78Z" fill="#ffe9a8"/><path d="M82 198H218V332H82Z" fill="#fff6e6"/><path d="M82 198H218V218H82Z" fill="#e9d9c4"/>
<path d="M150 118C162 118 168 124 178 134L244 194C254 204 248 216 234 216H66C52 216 46 204 56 194L122 134C132 124 138 118 150 118Z" fill="#2c3684"/>${line('M84 196H216M106 174H194M128 152H172', '#4450b4', 5)}
<rect x="98" y="238" width="50" height="46" rx="5" fill="#ffcf5c"/>${line('M123 238V284M98 261H148', '#b98a50', 5)}<path d="M166 238H204V332H166Z" fill="#b98a50"/><path d="M172 246H198V292H172Z" fill="#ffe3a0"/>${line('M185 246V292M172 269H198', '#b98a50', 4)}`;

/**
 * The sheet and its lines are turned separately, by the same angle about the same point, and would
 * drift apart if one changed. The case is painted later and hides the lower part of the sheet from
 * y 182 on.
 */
const briefcase = `<path d="M96 108H176L204 136V236H96Z" fill="#fff" transform="rotate(-7 150 180)"/><g transform="rotate(-7 150 180)">${line('M114 132H160M114 152H184', '#b9c9d8', 7)}</g>
${line('M122 186V172C122 158 178 158 178 172V186', '#5c351b', 11)}<rect x="52" y="182" width="196" height="114" rx="20" fill="#a9683a"/><path d="M72 182H228C239 182 248 191 248 202V222C220 238 184 244 150 244C116 244 80 238 52 222V202C52 191 61 182 72 182Z" fill="#c98650"/><rect x="132" y="228" width="36" height="30" rx="8" fill="#ffd772"/><circle cx="150" cy="243" r="5" fill="#8a5a12"/>`;

/**
 * The tilted rear bag comes first and is partly hidden by the front one. The face is centred on x
 * 120, the middle of the front bag.
 */
const shoppingBags = `<g transform="rotate(8 200 220)">${line('M176 168V146C176 122 216 122 216 146V168', '#fff', 7)}<path d="M146 162H246L254 296H138Z" fill="#ffd25e"/><path d="M146 162H246L247 178H145Z" fill="#f0b52e"/></g>
${line('M94 194V166C94 138 146 138 146 166V194', '#fff', 8)}<path d="M60 186H180L190 296H50Z" fill="#fffdf7"/><path d="M60 186H180L182 204H58Z" fill="#e6eef0"/>
<circle cx="100" cy="236" r="6.5" fill="#3b2a20"/><circle cx="140" cy="236" r="6.5" fill="#3b2a20"/>${line('M112 242Q120 250 128 242', '#3b2a20', 5)}<ellipse cx="86" cy="248" rx="9" ry="5.5" fill="#ffb09c"/><ellipse cx="154" cy="248" rx="9" ry="5.5" fill="#ffb09c"/>`;

/** One eye is painted with the wish, the other once it has come true. */
const daruma = `<path d="M150 106C204 106 238 146 238 202C238 262 204 296 150 296C96 296 62 262 62 202C62 146 96 106 150 106Z" fill="#dc3b38"/><path d="M62 214C64 266 98 296 150 296C202 296 236 266 238 214C226 254 194 276 150 276C106 276 74 254 62 214Z" fill="#b02528"/>
<path d="M150 142C172 130 212 142 212 178C212 212 186 222 150 222C114 222 88 212 88 178C88 142 128 130 150 142Z" fill="#fff3df"/>${line('M104 158C114 148 128 150 136 158M164 158C172 150 186 148 196 158', '#3b2a20', 8)}
<circle cx="120" cy="182" r="15" fill="#fff"/><circle cx="180" cy="182" r="15" fill="#fff"/><circle cx="120" cy="182" r="8" fill="#3b2a20"/><circle cx="180" cy="182" r="14" fill="none" stroke="#3b2a20" stroke-width="3"/>
${line('M138 206Q150 212 162 206', '#3b2a20', 5)}${line('M108 246C118 262 132 268 150 268C168 268 182 262 192 246M134 244C138 252 144 254 150 254C156 254 162 252 166 244', '#ffd772', 7)}`;

/**
 * The pivot lies below the card, at y 330, so a turn swings the card sideways like one held in a
 * hand. With -17 degrees its centre moves from x 150, y 204 to about x 113, y 210. The inner
 * shapes turn with it and must be drawn for the upright card.
 */
const card = (turn: number, colour: string, inner = '') =>
  `<g transform="rotate(${turn} 150 330)"><rect x="88" y="124" width="124" height="160" rx="18" fill="${colour}"/>${inner}</g>`;

/**
 * Each key becomes a file name, so renaming one moves its picture. Within a level's motif the stem
 * comes first, then leaves or flowers, then the characters, and the hill last.
 */
const covers: Record<string, Cover> = {
  kaoyan: {
    ground: ['#5b95f7', '#2350c4'],
    ornament: 'hemp',
    motif:
      '<circle cx="84" cy="132" r="30" fill="#ffd772"/>' +
      fuji('#ffffff', '#16389a') +
      line('M150 164V112', '#fff', 6) +
      '<path d="M153 112C168 104 180 120 198 112V138C180 146 168 130 153 138Z" fill="#ff7d6b"/>' +
      '<path d="M0 318C70 296 120 312 160 318C210 326 250 306 300 318V400H0Z" fill="#0f2c80"/>',
  },
  gaopin: {
    ground: ['#4bd3a0', '#128a5d'],
    ornament: 'waves',
    motif:
      card(-17, '#a5e8cd') +
      card(12, '#d6f6e8') +
      card(
        -2,
        '#fff',
        `<g transform="translate(100 152) scale(1)">${line(KANA_NO, '#1ba874', 12)}</g><rect x="126" y="254" width="48" height="8" rx="4" fill="#c9eedd"/>`,
      ),
  },
  wenhua: {
    ground: ['#ff9a80', '#d93a3f'],
    ornament: 'waves',
    motif: '<circle cx="150" cy="176" r="92" fill="#ffe3b8"/>' + torii('#c4262e', '#7d151d') + hill('#8f1a24'),
  },
  n5: {
    ground: ['#b5e36a', '#4fae3d'],
    ornament: 'dots',
    motif:
      line('M152 176C152 156 150 140 152 122', '#f4ffdc', 8) +
      leaf(152, 130, -58, 1, '#f4ffdc') +
      leaf(152, 130, 56, 1.1, '#e3fab0') +
      line(N, '#fff', 22) +
      line(FIVE, '#fff', 22) +
      hill('#3c9331'),
  },
  n4: {
    ground: ['#5fd6cf', '#11878f'],
    ornament: 'rings',
    motif:
      line('M152 176C150 146 156 118 150 84', '#e9fffb', 8) +
      leaf(152, 142, -62, 1, '#e9fffb') +
      leaf(153, 134, 58, 1.05, '#bff5ea') +
      leaf(151, 104, -40, 0.85, '#bff5ea') +
      leaf(151, 98, 36, 0.9, '#e9fffb') +
      line(N, '#fff', 22) +
      line(FOUR, '#fff', 22) +
      hill('#0c6c73'),
  },
  n3: {
    ground: ['#8fcdfb', '#2f7fd3'],
    ornament: 'feathers',
    motif:
      line('M152 176C149 146 155 116 152 78', '#eef8ff', 8) +
      leaf(151, 160, -64, 1, '#eef8ff') +
      leaf(153, 154, 60, 1.05, '#c5e5ff') +
      leaf(152, 124, -56, 0.85, '#c5e5ff') +
      leaf(153, 118, 54, 0.85, '#eef8ff') +
      blossom(152, 66, 1.35, '#fff', '#ffd772') +
      line(N, '#fff', 22) +
      line(THREE, '#fff', 22) +
      hill('#2263ad'),
  },
  n2: {
    ground: ['#c9b0fb', '#7645cf'],
    ornament: 'hemp',
    motif:
      line(
        'M152 176C150 150 154 128 152 98M152 146C134 136 118 128 104 106M153 134C170 126 186 116 198 96',
        '#f3ecff',
        9,
      ) +
      leaf(128, 128, -78, 0.6, '#d9c6ff') +
      leaf(176, 122, 78, 0.6, '#d9c6ff') +
      blossom(100, 94, 1.2, '#ffd9ea', '#f06a9f') +
      blossom(152, 72, 1.45, '#fff', '#f06a9f') +
      blossom(204, 86, 1.2, '#ffd9ea', '#f06a9f') +
      line(N, '#fff', 22) +
      line(TWO, '#fff', 22) +
      hill('#5a30a8'),
  },
  n1: {
    ground: ['#f79a8e', '#b62f52'],
    ornament: 'waves',
    motif:
      line('M152 176V110M152 154L118 110M152 148L186 106', '#ffe9dc', 11) +
      `<path d="M152 26C178 22 196 38 198 54C218 56 230 74 222 92C222 112 202 122 184 116C172 126 132 126 120 116C102 122 82 112 82 92C74 74 86 56 106 54C108 38 126 22 152 26Z" fill="#fff1e6"/>` +
      [
        [118, 84],
        [152, 56],
        [188, 80],
        [150, 100],
      ]
        .map(([x, y]) => `<circle cx="${x}" cy="${y}" r="11" fill="#f5a623"/>`)
        .join('') +
      line(N, '#fff', 22) +
      line(ONE, '#fff', 22) +
      hill('#8a1c3c'),
  },
  shenghuo: {
    ground: ['#ffcf70', '#f28a1e'],
    ornament: 'feathers',
    motif: shadow('#b85d08') + onigiri,
  },
  campus: { ground: ['#ffe082', '#f0a92c'], ornament: 'dots', motif: shadow('#a86a08') + satchel },
  clinic: { ground: ['#ffb7c5', '#e0607f'], ornament: 'rings', motif: shadow('#8c2142') + medicalCase },
  home: { ground: ['#98a4f4', '#4754bd'], ornament: 'hemp', motif: house + hill('#27307a') },
  work: { ground: ['#a3bccf', '#47657f'], ornament: 'feathers', motif: shadow('#17293a') + briefcase },
  shopping: { ground: ['#82dcea', '#2193b4'], ornament: 'waves', motif: shadow('#0b4d63') + shoppingBags },
  gaokao: { ground: ['#f5d79b', '#c98f3c'], ornament: 'waves', motif: shadow('#6b430c') + daruma },
};

/** Stands for any book without a picture. */
const plainCover: Cover = {
  ground: ['#7fdcb7', '#2a9d74'],
  ornament: 'hemp',
  motif:
    '<path d="M146 150C126 132 96 126 68 128C62 128 58 132 58 138V248C58 254 62 258 68 258C96 256 126 260 146 276Z" fill="#fff"/><path d="M154 150C174 132 204 126 232 128C238 128 242 132 242 138V248C242 254 238 258 232 258C204 256 174 260 154 276Z" fill="#dff6ec"/>' +
    line('M80 162C98 162 112 166 124 172M80 192C98 192 112 196 124 202', '#9adcc1', 9) +
    line('M176 172C188 166 202 162 220 162M176 202C188 196 202 192 220 192', '#9adcc1', 9),
};

/**
 * Gives the contents of an SVG without the outer element. The ids are fixed, so two painted covers
 * in one document would collide, and each picture needs its own.
 */
export function paintCover({ ground, ornament, motif }: Cover): string {
  // The gradient runs from the top left corner to x 120 at the bottom. The pattern is measured in
  // plane units, so its tiles grow with the picture, and the opacity of .13 comes on top of its
  // own: feathers at .7 end at about .09.
  return `<defs><linearGradient id="ground" x1="0" y1="0" x2=".4" y2="1"><stop stop-color="${ground[0]}"/><stop offset="1" stop-color="${ground[1]}"/></linearGradient>${patterns[ornament]}</defs>
<rect width="300" height="400" fill="url(#ground)"/><rect width="300" height="400" fill="url(#ornament)" opacity=".13"/>${motif}`;
}

/**
 * A dark band 16 wide and a light edge of 2.5 beside it, as where a book folds. It is added after
 * the motif and darkens whatever reaches that far left.
 */
const SPINE =
  '<rect width="16" height="400" fill="#000" opacity=".12"/><rect x="16" width="2.5" height="400" fill="#fff" opacity=".25"/>';

/**
 * Both sides grow by 1.2, from 300 by 400 to 360 by 480, so nothing is stretched.
 */
function wordbook(path: string, cover: Cover): Picture {
  return { path, width: 360, height: 480, shapes: paintCover(cover) + SPINE, view: [0, 0, 300, 400] };
}

/**
 * The plain cover goes to a path of its own, outside the folder that is filled from the keys.
 */
export const coverPictures: Picture[] = [
  ...Object.entries(covers).map(([name, cover]) => wordbook(`static/learn/covers/${name}.png`, cover)),
  wordbook('static/images/book-cover.png', plainCover),
];
