import { inflateSync } from 'node:zlib';
import { convertIndexedToRgb, decode, type DecodedPng } from 'fast-png';
import { blankInk, type Ink } from './ink';

/** Larger pictures are read at a fraction of their size. */
const READ_SIDE_PX = 720;

const SIGNATURE_BYTES = 8;
/** Length, name and check sum around the data of a chunk. */
const CHUNK_FRAME_BYTES = 12;
const MOST_BYTES_A_PIXEL = 4;

/** The dark pixels of a PNG file, laid on white; nothing for a broken file. */
export function inkOfPng(file: Buffer, readSidePx = READ_SIDE_PX): Ink | undefined {
  try {
    return darkPixels(decode(pixelChunksOf(file)), readSidePx);
  } catch {
    return undefined;
  }
}

/**
 * The decoder unpacks whatever a file holds, and a megabyte may unpack to a gigabyte. It gets only the first header and the pixels, and
 * those only when they are no more than that header says.
 */
function pixelChunksOf(file: Buffer): Buffer {
  const chunks: { name: string; whole: Buffer }[] = [];
  for (let at = SIGNATURE_BYTES; at < file.length;) {
    const end = at + CHUNK_FRAME_BYTES + file.readUInt32BE(at);
    const name = file.toString('latin1', at + 4, at + 8);
    const isWanted = at === SIGNATURE_BYTES ? name === 'IHDR' : ['PLTE', 'tRNS', 'IDAT', 'IEND'].includes(name);
    if (isWanted) chunks.push({ name, whole: file.subarray(at, end) });
    at = end;
  }
  const [width, height, depth] = [file.readUInt32BE(16), file.readUInt32BE(20), file.readUInt8(24)];
  if (depth > 8) throw new Error('No pad draws so many shades, and they take twice the time to read');
  const packed = chunks.filter(({ name }) => name === 'IDAT').map(({ whole }) => whole.subarray(8, -4));
  inflateSync(Buffer.concat(packed), { maxOutputLength: (width + 1) * height * MOST_BYTES_A_PIXEL });
  return Buffer.concat([file.subarray(0, SIGNATURE_BYTES), ...chunks.map(({ whole }) => whole)]);
}

function darkPixels(picture: DecodedPng, readSidePx: number): Ink | undefined {
  const { width, height, palette, depth } = picture;
  if (!palette && depth < 8) return undefined;
  const data = palette ? convertIndexedToRgb(picture) : picture.data;
  const channels = data.length / (width * height);
  const hasOpacity = channels % 2 === 0;
  const colours = hasOpacity ? channels - 1 : channels;

  const step = Math.ceil(Math.max(width, height) / readSidePx);
  const ink = blankInk(Math.ceil(width / step), Math.ceil(height / step));
  for (let y = 0, at = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1, at += channels) {
      let light = 0;
      for (let colour = 0; colour < colours; colour += 1) light += data[at + colour]!;
      const darkness = (1 - light / colours / 0xff) * (hasOpacity ? data[at + colours]! / 0xff : 1);
      if (darkness > 0.5) ink.cells[Math.floor(y / step) * ink.width + Math.floor(x / step)] = 1;
    }
  }
  return ink;
}
