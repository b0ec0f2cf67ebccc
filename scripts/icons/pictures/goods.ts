/*
 * Draws the square product pictures of the shop and lists them for rendering. `cover` looks up a
 * colour pair and hands its darker second tone to a motif function as ink, so lettering is tinted
 * like the ground it lies on. Helpers such as `sheet` and `book` take their words first and return
 * that motif function, while `worn` borrows its shape from `framePictures`. The last step turns
 * the keys of `covers` into file names. All of this runs while the module loads, so an error
 * thrown in a motif stops the import.
 */
import type { Picture } from '../picture';
import { lettering } from '../render';
import { bird } from './bird';
import { squareCover } from './courses';
import { type Cover } from './covers';
import { framePictures } from './frames';
import { line } from './shapes';
import { star } from './twoTone';

// Covers of the mall's goods. Motifs stand around the point (150, 203).

const grounds = {
  green: ['#5ad3a6', '#158a60'],
  teal: ['#5fd6cf', '#11878f'],
  blue: ['#79b6ff', '#3a6fe2'],
  navy: ['#5b7fd6', '#24397f'],
  purple: ['#b7a0fb', '#6a3fd8'],
  pink: ['#ffa8c5', '#e0477f'],
  red: ['#ffa98f', '#e8553f'],
  orange: ['#ffc766', '#ee7f16'],
} as const;

/**
 * Follows the keys of `grounds`, so a new pair can be used as soon as it is added there, and a
 * misspelt colour in a cover fails type checking.
 */
type Colour = keyof typeof grounds;

/**
 * Shared by the books' ribbon, the notebook's pencil, the pin and the school clock; a change shows
 * on all of them.
 */
const GOLD = '#ffd772';
/**
 * Reaches from y 297 to 315, just under motifs that end near 296. It has to come first in a
 * motif's string, because later SVG shapes paint over earlier ones.
 */
const shadow = '<ellipse cx="150" cy="306" rx="92" ry="9" fill="#000" opacity=".1"/>';

/**
 * Calls `motif` at once rather than storing it: for 'green' the motif gets #158a60, the second
 * colour of the pair. Motifs with fixed colours simply take no argument.
 */
const cover = (colour: Colour, ornament: Cover['ornament'], motif: (ink: string) => string): Cover => ({
  ground: grounds[colour],
  ornament,
  motif: motif(grounds[colour][1]),
});

/**
 * Takes the word now and the ink later, which is the form `cover` expects. The page runs from x 78
 * to 224, so the word is set at its middle, 151. The page outline leaves out the top right corner
 * and the fold is a second path through the same points, (186, 108) and (224, 146); move them
 * together.
 */
const sheet = (word: string) => (ink: string) =>
  `<rect x="80" y="112" width="144" height="182" rx="14" fill="#fff" opacity=".45" transform="rotate(8 150 203)"/>
<path d="M92 108H186L224 146V280Q224 294 210 294H92Q78 294 78 280V122Q78 108 92 108Z" fill="#fff"/><path d="M186 108L224 146H198Q186 146 186 134Z" fill="${ink}" opacity=".25"/>
${lettering(word, 151, 208, 50, ink)}<g opacity=".28">${line('M102 240H200M102 264H170', ink, 9)}</g>`;

/**
 * The spine strip covers x 78 to 98 of a cover that ends at 220, so both words are set at 159, the
 * middle of what remains, and not at the middle of the whole book. The band behind the small word
 * fills exactly that remainder, 98 + 122 = 220.
 */
const book = (large: string, small: string) => (ink: string) =>
  `${shadow}<rect x="86" y="118" width="140" height="178" rx="10" fill="#e9e4da"/><rect x="78" y="108" width="142" height="180" rx="10" fill="#fff"/>
<path d="M88 108H98V288H88Q78 288 78 278V118Q78 108 88 108Z" fill="${ink}" opacity=".3"/><path d="M184 108H204V142L194 134L184 142Z" fill="${GOLD}"/>
${lettering(large, 159, 200, 46, ink)}<rect x="98" y="222" width="122" height="40" fill="${ink}"/>${lettering(small, 159, 251, 23, '#fff')}`;

/**
 * The tilted card is drawn first and half transparent, so the upright one lies on top of it. The
 * upright card spans x 48 to 252, which puts the word at 150. The crown keeps its own yellow
 * whatever the ink is.
 */
const membersCard = (word: string) => (ink: string) =>
  `<rect x="52" y="140" width="196" height="126" rx="18" fill="#fff" opacity=".4" transform="rotate(-9 150 203)"/><rect x="48" y="142" width="204" height="130" rx="18" fill="#fff"/>
<path d="M68 162L77 170L86 158L95 170L104 162L100 184H72Z" fill="#f5b32c"/>${lettering(word, 150, 232, 37, ink)}<g opacity=".28">${line('M80 251H220', ink, 5)}</g>`;

/**
 * Turns about (150, 340), a point below the card, so several cards spread like a hand held at the
 * bottom. The card's middle is at (150, 197), 143 above the pivot: a turn of 19 degrees moves it
 * about 47 to the right and 8 down. The card meant to lie on top must be added last.
 */
const kanaCard = (turn: number, kana: string, ink: string) =>
  `<g transform="rotate(${turn} 150 340)"><rect x="98" y="122" width="104" height="150" rx="16" fill="#fff" stroke="${ink}" stroke-opacity=".25" stroke-width="2"/><circle cx="150" cy="140" r="6" fill="${ink}" opacity=".3"/>${lettering(kana, 150, 230, 68, ink)}</g>`;

/** A frame, worn by the bird. */
function worn(name: string): () => string {
  // The slash before the name makes the whole file name count, not just its ending. The `!` only
  // quiets the compiler: for a name without a frame, reading `frame.shapes` throws, and since
  // `cover` calls the motif straight away, that happens on import. The frame's own origin lands on
  // (150, 203), the middle of both circles, and it is painted after the bird.
  const frame = framePictures.find(({ path }) => path.endsWith(`/${name}.png`))!;
  return () =>
    `<circle cx="150" cy="203" r="118" fill="#fff" opacity=".85"/><circle cx="150" cy="203" r="66" fill="#e4f8ee"/>
<g transform="translate(97 146) scale(.53)">${bird({ eyes: 'happy' })}</g><g transform="translate(150 203) scale(1.55)">${frame.shapes}</g>`;
}

/**
 * Keys become file names, so renaming one renames its picture. In 'answer-sheets' the array [1, 3,
 * 0, 2] gives the filled option for each row, counted from 0: row 0 fills option 1 at (136, 172),
 * row 3 fills option 2 at (166, 262).
 */
const covers: Record<string, Cover> = {
  'frame-fuji': cover('blue', 'waves', worn('fuji')),
  'frame-koi': cover('teal', 'waves', worn('koi')),
  'frame-fireworks': cover('navy', 'dots', worn('fireworks')),
  'sheet-verb-forms': cover('green', 'hemp', sheet('动词')),
  'sheet-counters': cover('orange', 'dots', sheet('量词')),
  'sheet-polite-speech': cover('purple', 'rings', sheet('敬语')),
  'sheet-particles': cover('blue', 'waves', sheet('助词')),
  'sheet-verb-pairs': cover('teal', 'feathers', sheet('自他')),
  'sheet-false-friends': cover('red', 'hemp', sheet('汉字')),
  'kana-cards': cover(
    'pink',
    'rings',
    (ink) => kanaCard(-19, '', ink) + kanaCard(19, '', ink) + kanaCard(0, 'あ', ink),
  ),
  'word-notebook': cover(
    'teal',
    'dots',
    (ink) =>
      `${shadow}<rect x="84" y="110" width="140" height="184" rx="14" fill="#fff"/><g opacity=".25">${line('M116 156H208M116 186H208M116 216H208M116 246H208M146 132V272M178 132V272', ink, 3)}</g>` +
      line('M74 136H98M74 169H98M74 202H98M74 235H98M74 268H98', '#0b5a60', 8) +
      `<g transform="rotate(24 226 230)"><rect x="216" y="150" width="20" height="116" rx="4" fill="${GOLD}"/><path d="M216 264H236L226 290Z" fill="#ffeccb"/><path d="M222 280H230L226 290Z" fill="#0b5a60"/></g>`,
  ),
  'canvas-bag': cover(
    'orange',
    'waves',
    () =>
      shadow +
      line('M116 168V138C116 92 184 92 184 138V168', '#fff1d6', 11) +
      `<path d="M82 158H218L228 284Q229 298 215 298H85Q71 298 72 284Z" fill="#fffaf0"/><g transform="translate(98 172) scale(.52)">${bird({ right: 125 })}</g>`,
  ),
  'tea-cup': cover(
    'navy',
    'waves',
    () =>
      `${shadow}<g opacity=".6">${line('M128 138C116 124 138 116 128 100M170 138C158 124 180 116 170 100', '#fff', 7)}</g>
<path d="M86 160H214L206 266Q204 294 176 294H124Q96 294 94 266Z" fill="#fff"/><ellipse cx="150" cy="160" rx="64" ry="12" fill="#a5d68a" stroke="#fff" stroke-width="6"/>
<circle cx="182" cy="204" r="11" fill="#f2554a"/><path d="M102 272C122 256 132 234 139 214H161C168 234 178 256 198 272Z" fill="#5b95f7"/><path d="M131 234L139 214H161L169 234L159 229L150 238L141 229Z" fill="#dcecfd"/>`,
  ),
  'members-pin': cover(
    'purple',
    'hemp',
    () =>
      `<path d="M112 236L92 306L124 294L142 316L150 244ZM188 236L208 306L176 294L158 316L150 244Z" fill="#ff7d6b"/><circle cx="150" cy="188" r="78" fill="${GOLD}"/><circle cx="150" cy="188" r="60" fill="#f5a623"/><g fill="#fff">${star(150, 191, 38)}</g>`,
  ),
  'coupon-universal': cover(
    'red',
    'dots',
    (ink) =>
      `<g transform="rotate(-7 150 203)"><path d="M56 144H244Q256 144 256 156V186A17 17 0 0 0 256 220V250Q256 262 244 262H56Q44 262 44 250V220A17 17 0 0 0 44 186V156Q44 144 56 144Z" fill="#fff"/>${lettering('¥10', 150, 216, 60, ink)}${lettering('通用券', 150, 247, 20, ink)}</g>`,
  ),
  'n3-word-book': cover('green', 'waves', book('N3', '核心词汇')),
  'n1-grammar-book': cover('navy', 'hemp', book('N1', '语法辨析')),
  'gaokao-essay-book': cover('purple', 'feathers', book('高考', '作文范文')),
  'school-choice': cover(
    'blue',
    'rings',
    (ink) =>
      `${shadow}<rect x="52" y="196" width="196" height="100" rx="8" fill="#dcebff"/><path d="M106 158L150 118L194 158V296H106Z" fill="#fff"/>` +
      line('M98 164L150 116L202 164', '#ff8d75', 11) +
      `<circle cx="150" cy="182" r="20" fill="${GOLD}"/>${line('M150 171V183H159', ink, 4)}<path d="M131 296V256A19 19 0 0 1 169 256V296Z" fill="${ink}"/>` +
      line('M79 222V230M79 260V268M221 222V230M221 260V268', '#79b6ff', 18),
  ),
  'answer-sheets': cover(
    'teal',
    'rings',
    (ink) =>
      `<rect x="80" y="112" width="144" height="182" rx="14" fill="#fff" opacity=".45" transform="rotate(8 150 203)"/><rect x="78" y="108" width="146" height="186" rx="14" fill="#fff"/><rect x="96" y="126" width="110" height="22" rx="6" fill="${ink}" opacity=".22"/>` +
      [0, 1, 2, 3]
        .flatMap((row) =>
          [0, 1, 2, 3].map(
            (option) =>
              `<ellipse cx="${106 + option * 30}" cy="${172 + row * 30}" rx="10" ry="8" fill="${option === [1, 3, 0, 2][row] ? ink : '#fff'}" stroke="${ink}" stroke-width="3.5"/>`,
          ),
        )
        .join(''),
  ),
  'mock-interview': cover(
    'purple',
    'waves',
    (ink) =>
      `<ellipse cx="112" cy="298" rx="54" ry="7" fill="#000" opacity=".12"/><g transform="translate(40 166) scale(.72)">${bird({ eyes: 'happy', right: 20 })}</g><path d="M158 96H232C246 96 256 106 256 120V158C256 172 246 182 232 182H206L184 202V182H158C144 182 134 172 134 158V120C134 106 144 96 158 96Z" fill="#fff"/>` +
      lettering('面试', 195, 155, 44, ink),
  ),
  'research-plan': cover('pink', 'feathers', sheet('研究')),
  'essay-month': cover('orange', 'rings', membersCard('作文月卡')),
  'study-coach': cover('navy', 'rings', membersCard('规划季卡')),
};

/**
 * Pictures come out in the order of the entries above, for instance 'frame-fuji' as
 * `static/shop/goods/frame-fuji.png`.
 */
export const goodsPictures: Picture[] = Object.entries(covers).map(([name, drawing]) =>
  squareCover(`static/shop/goods/${name}.png`, drawing),
);
