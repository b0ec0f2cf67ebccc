/*
 * Draws the course pictures for the shop in the same style as the wordbook covers. Each entry
 * supplies a ground, an ornament and a motif on the 300 by 400 cover plane. squareCover paints the
 * entry with paintCover and shows just a square from the middle, so a motif has to keep between y
 * 53 and y 353 to stay in sight. The square leaves out the spine, which belongs to wordbooks.
 */
import type { Picture } from '../picture';
import { paintCover, type Cover } from './covers';
import { KANA_A, line } from './shapes';

/**
 * Spans y 295 to 317, inside the square crop. It goes first in a motif, because whatever is added
 * later is painted over it.
 */
const shadow = '<ellipse cx="150" cy="306" rx="96" ry="11" fill="#000" opacity=".1"/>';
/**
 * The radius is half the height of 46, which makes the ends round. The text line of a pill lies 23
 * below its y, as with 128 and 151. The grammar rows run from x 48 to 252 with gaps of 12, so a
 * wider pill needs a narrower neighbour.
 */
const pill = (x: number, y: number, width: number, colour: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="46" rx="23" fill="${colour}"/>`;

/** Pictures of the shop's own courses. */
const courses: Record<string, Cover> = {
  kana: {
    ground: ['#79b6ff', '#3a6fe2'],
    ornament: 'rings',
    motif:
      shadow +
      '<rect x="74" y="122" width="152" height="170" rx="30" fill="#fff"/><path d="M96 207H204M150 140V274" stroke="#d5e5ff" stroke-width="4" stroke-dasharray="9 9"/>' +
      `<g transform="translate(92 150) scale(1.15)">${line(KANA_A, '#2f66d8', 10.5)}</g>`,
  },
  speaking: {
    ground: ['#ffa98f', '#e8553f'],
    ornament: 'waves',
    motif:
      '<path d="M160 202H222C238 202 250 214 250 230V262C250 278 238 290 222 290V312L196 290H160C144 290 132 278 132 262V230C132 214 144 202 160 202Z" fill="#ffd9cb"/>' +
      '<path d="M76 112H184C202 112 216 126 216 144V190C216 208 202 222 184 222H112L80 250V222H76C58 222 44 208 44 190V144C44 126 58 112 76 112Z" fill="#fff"/>' +
      '<circle cx="94" cy="167" r="10" fill="#f2705a"/><circle cx="130" cy="167" r="10" fill="#f2705a"/><circle cx="166" cy="167" r="10" fill="#f2705a"/>',
  },
  listening: {
    ground: ['#b7a0fb', '#6a3fd8'],
    ornament: 'waves',
    motif:
      line('M76 224V198A74 74 0 0 1 224 198V224', '#fff', 18) +
      '<rect x="56" y="208" width="46" height="76" rx="22" fill="#fff"/><rect x="198" y="208" width="46" height="76" rx="22" fill="#fff"/>' +
      line('M124 232V262M150 208V286M176 232V262', '#ffd772', 12),
  },
  grammar: {
    ground: ['#5ad3a6', '#158a60'],
    ornament: 'hemp',
    motif:
      pill(48, 128, 92, '#fff') +
      pill(152, 128, 100, '#c8f1df') +
      pill(48, 186, 62, '#ffd772') +
      pill(122, 186, 130, '#fff') +
      pill(48, 244, 128, '#c8f1df') +
      pill(188, 244, 64, '#fff') +
      line('M72 151H116M146 209H226M210 267H230', '#35ab7c', 7),
  },
  n2: {
    ground: ['#ffc766', '#ee7f16'],
    ornament: 'feathers',
    motif:
      line('M76 258V150L136 258V150M176 180C180 142 234 144 234 180C234 206 196 224 176 258H238', '#fff', 25) +
      '<rect x="60" y="290" width="180" height="9" rx="4.5" fill="#fff" opacity=".55"/>',
  },
  kaoyan: {
    ground: ['#5b95f7', '#2350c4'],
    ornament: 'hemp',
    motif:
      '<path d="M92 200H208V250C208 274 180 286 150 286C120 286 92 274 92 250Z" fill="#a9c8ff"/><path d="M140 122C147 119 153 119 160 122L256 164C266 168 266 182 256 186L160 230C153 233 147 233 140 230L44 186C34 182 34 168 44 164Z" fill="#fff"/>' +
      line('M244 180V246', '#ffd772', 8) +
      '<circle cx="244" cy="254" r="11" fill="#ffd772"/>',
  },
};

/** The middle of a cover, as the mall shows it. */
export const squareCover = (path: string, cover: Cover): Picture => ({
  path,
  width: 420,
  height: 420,
  shapes: paintCover(cover),
  view: [0, 53, 300, 300],
});

/**
 * The key becomes part of the file name, so renaming kana would also move course-kana.png.
 */
export const coursePictures: Picture[] = Object.entries(courses).map(([name, course]) =>
  squareCover(`static/shop/courses/course-${name}.png`, course),
);
