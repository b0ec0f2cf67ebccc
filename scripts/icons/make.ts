import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { glyphs, type Glyph } from './glyphs.ts';
import { fixedColours, iconColours, rgb } from './palette.ts';
import type { Picture } from './picture.ts';
import { brandPictures } from './pictures/brand.ts';
import { illustrationPictures } from './pictures/illustrations.ts';
import { tabBar } from './pictures/tabBar.ts';
import { encodePng, encodeTinted } from './png.ts';
import { drawnBox, render, squareAround } from './render.ts';

const ICON_SIDE = 96;
const publicFolder = fileURLToPath(new URL('../../public/', import.meta.url));

const pictures: Picture[] = [...tabBar, ...brandPictures, ...illustrationPictures];

function save(path: string, content: Buffer): void {
  const file = join(publicFolder, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content);
}

function shownView({ shapes, view, share }: Glyph | Picture) {
  return share ? squareAround(drawnBox(shapes, view), share) : view;
}

function makeIcons(): void {
  for (const [name, glyph] of Object.entries(glyphs)) {
    const { data } = render(glyph.shapes, shownView(glyph), ICON_SIDE, ICON_SIDE);
    const alpha = data.filter((_, at) => at % 4 === 3);
    const colours = { ...iconColours, ...fixedColours[name] };
    for (const [suffix, colour] of Object.entries(colours)) {
      save(`static/icons/${name}${suffix}.png`, encodeTinted(alpha, ICON_SIDE, ICON_SIDE, rgb(colour)));
    }
  }
}

function makePictures(): void {
  for (const picture of pictures) {
    save(picture.path, encodePng(render(picture.shapes, shownView(picture), picture.width, picture.height)));
  }
}

makeIcons();
makePictures();
