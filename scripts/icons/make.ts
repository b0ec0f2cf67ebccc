/*
 * Writes the app's pictures below `public/`, or, when run with `--check`, writes nothing and only
 * reports missing ones. A normal run takes two paths: glyphs are rendered once and tinted in
 * several colours, while the listed pictures are rendered in their own colours at their own size.
 * Both paths get their pixels from `render` and end in `save`.
 */
import { encode as encodeJpeg } from 'jpeg-js';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { missingPictures } from './check';
import { glyphs } from './glyphs';
import { fixedColours, iconColours, rgb } from './palette';
import type { Picture } from './picture';
import { articleCovers } from './pictures/articleCovers';
import { bannerPictures } from './pictures/banners';
import { brandPictures } from './pictures/brand';
import { contactCodes } from './pictures/contactCodes';
import { coverPictures } from './pictures/covers';
import { framePictures } from './pictures/frames';
import { goodsPictures } from './pictures/goods';
import { heroPictures } from './pictures/heroes';
import { illustrationPictures } from './pictures/illustrations';
import { listenCovers } from './pictures/listenCovers';
import { mascotPictures } from './pictures/mascot';
import { notePictures } from './pictures/notes';
import { tabBar } from './pictures/tabBar';
import { questPictures } from './pictures/quest';
import { coursePictures } from './pictures/courses';
import { scenePictures } from './pictures/scenes';
import { signPictures } from './pictures/signs';
import { tilePictures } from './pictures/tiles';
import { encodePng, encodeTinted } from './png';
import { render, shownView } from './render';

const ICON_SIDE = 96;
const JPEG_QUALITY = 80;
/** Where pictures are named. */
const SOURCES = ['app', 'contract', 'server'];
/**
 * Resolved from the place of this module, two folders up, so the working directory does not matter
 * for the output.
 */
const publicFolder = fileURLToPath(new URL('../../public/', import.meta.url));

/**
 * Written in this order; if two entries shared a path, the later one would replace the earlier.
 */
const pictures: Picture[] = [
  ...tabBar,
  ...brandPictures,
  ...illustrationPictures,
  ...mascotPictures,
  ...coverPictures,
  ...framePictures,
  ...contactCodes,
  ...heroPictures,
  ...bannerPictures,
  ...tilePictures,
  ...scenePictures,
  ...coursePictures,
  ...goodsPictures,
  ...articleCovers,
  ...listenCovers,
  ...notePictures,
  ...questPictures,
  ...signPictures,
];

function save(path: string, content: Buffer): void {
  const file = join(publicFolder, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, content);
}

function makeIcons(): void {
  for (const [name, glyph] of Object.entries(glyphs)) {
    const { data } = render(glyph.shapes, shownView(glyph), ICON_SIDE, ICON_SIDE);
    // Of the four bytes of a pixel only the fourth, its opacity, is kept: 96 × 96 pixels give 9216
    // values. The colours in the glyph's shapes are dropped, so one rendering serves for several
    // tints.
    const alpha = data.filter((_, at) => at % 4 === 3);
    // A name without fixed colours spreads `undefined`, which adds nothing. `folder` gets eight
    // more files, such as `folder_16a34a.png`.
    const colours = { ...iconColours, ...fixedColours[name] };
    for (const [suffix, colour] of Object.entries(colours)) {
      save(`static/icons/${name}${suffix}.png`, encodeTinted(alpha, ICON_SIDE, ICON_SIDE, rgb(colour)));
    }
  }
}

function makePictures(): void {
  for (const picture of pictures) {
    const pixels = render(picture.shapes, shownView(picture), picture.width, picture.height);
    // The ending of the path alone picks the format; anything but `.jpg` becomes a PNG.
    save(picture.path, picture.path.endsWith('.jpg') ? encodeJpeg(pixels, JPEG_QUALITY).data : encodePng(pixels));
  }
}

if (process.argv.includes('--check')) {
  const missing = SOURCES.flatMap((folder) => missingPictures(folder, publicFolder));
  missing.forEach((line) => console.error(line));
  // Setting the code instead of exiting at once lets the messages above be written out first.
  process.exitCode = missing.length ? 1 : 0;
} else {
  makeIcons();
  makePictures();
}
