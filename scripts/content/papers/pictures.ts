import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Resvg } from '@resvg/resvg-js';
import type { PaperPicture } from '../../../contract/exam/paper';
import { sha256 } from '../../../server/sha256';
import { imageSize } from '../../../server/uploads/fileType';
import { scenes } from './scenes/scenes';

/** Sharp on a phone, and still when enlarged. */
const WIDTH_PX = 900;

interface RenderedPicture {
  record: Omit<PaperPicture, 'id'>;
  png: Buffer;
}

/**
 * Renders a drawing or a scene, unless its picture lies in `compiledFolder` already. Fonts differ between machines, and a picture that changed for that
 * reason alone would reload the page of everybody who is looking at it.
 */
export function renderPicture(drawings: string, name: string, compiledFolder: string): RenderedPicture | undefined {
  const drawing = join(drawings, `${name}.svg`);
  const svg = /^[\w-]+$/.test(name) && existsSync(drawing) ? readFileSync(drawing) : scenes.get(name);
  if (!svg) return undefined;
  const source_sha256 = sha256(svg);
  const file = `${name}.${source_sha256.slice(0, 8)}.png`;
  const png = existsSync(join(compiledFolder, file)) ? readFileSync(join(compiledFolder, file)) : render(svg);
  return {
    png,
    record: { name, file, sha256: sha256(png), bytes: png.length, ...imageSize(png, 'png'), source_sha256 },
  };
}

const render = (svg: Buffer | string): Buffer =>
  new Resvg(svg, {
    background: 'white',
    fitTo: { mode: 'width', value: WIDTH_PX },
    font: { defaultFontFamily: 'Noto Sans CJK JP' },
  })
    .render()
    .asPng();
