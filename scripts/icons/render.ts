import { Resvg } from '@resvg/resvg-js';
import { existsSync } from 'node:fs';
import type { Pixels } from './png';

/** x, y, width and height of the part of the drawing plane that a picture shows. */
type View = readonly [number, number, number, number];

/** A pixel fainter than this does not count as drawn: it is the soft edge of a curve. */
const FAINT = 24;
const MEASURED_SIDE = 640;

/** Of Debian's `fonts-noto-cjk`. */
const LETTERING_FONT = '/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc';

/** Words in a picture: `x` is their middle unless they start there, `y` the line that they stand on. */
export const lettering = (
  text: string,
  x: number,
  y: number,
  size: number,
  colour: string,
  anchor: 'middle' | 'start' = 'middle',
): string =>
  `<text x="${x}" y="${y}" font-family="Noto Sans CJK SC" font-weight="700" font-size="${size}" text-anchor="${anchor}" fill="${colour}">${text}</text>`;

/** Without its font the renderer would leave the words out and say nothing. */
function fontsFor(shapes: string): string[] {
  if (!shapes.includes('<text')) return [];
  if (!existsSync(LETTERING_FONT)) throw new Error(`Pictures with words need ${LETTERING_FONT}`);
  return [LETTERING_FONT];
}

export function render(shapes: string, view: View, width: number, height: number): Pixels {
  const image = paint(shapes, view, width, height);
  return { width: image.width, height: image.height, data: straighten(image.pixels) };
}

function paint(shapes: string, view: View, width: number, height: number) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${view.join(' ')}" preserveAspectRatio="xMidYMid slice">${shapes}</svg>`;
  return new Resvg(svg, { font: { loadSystemFonts: false, fontFiles: fontsFor(shapes) } }).render();
}

/** The renderer multiplies colours by their opacity; PNG wants them as they are. */
function straighten(pixels: Uint8Array): Uint8Array {
  const out = new Uint8Array(pixels);
  for (let i = 0; i < out.length; i += 4) {
    const alpha = out[i + 3] ?? 0;
    if (alpha === 0 || alpha === 255) continue;
    for (let c = i; c < i + 3; c++) out[c] = Math.min(255, Math.round(((out[c] ?? 0) * 255) / alpha));
  }
  return out;
}

/** The box that the drawing really covers, in the units of its plane. */
export function drawnBox(shapes: string, view: View): View {
  const scale = MEASURED_SIDE / Math.max(view[2], view[3]);
  const { width, height, pixels } = paint(shapes, view, Math.round(view[2] * scale), Math.round(view[3] * scale));
  let [left, top, right, bottom] = [width, height, -1, -1];
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if ((pixels[(y * width + x) * 4 + 3] ?? 0) < FAINT) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = Math.max(bottom, y);
    }
  }
  if (right < 0) throw new Error('This picture is empty');
  return [view[0] + left / scale, view[1] + top / scale, (right + 1 - left) / scale, (bottom + 1 - top) / scale];
}

export interface Drawing {
  /** SVG shapes on the plane that `view` shows. */
  shapes: string;
  view: View;
  /** When given, the drawing is centred and its longer side fills this share of the square picture. */
  share?: number;
}

export function shownView({ shapes, view, share }: Drawing): View {
  return share ? squareAround(drawnBox(shapes, view), share) : view;
}

/** The square view in which the longer side of `box` takes up `share` of the side, with the box in the middle. */
function squareAround(box: View, share: number): View {
  const side = Math.max(box[2], box[3]) / share;
  return [box[0] + box[2] / 2 - side / 2, box[1] + box[3] / 2 - side / 2, side, side];
}
