/*
 * Encodes pixels as PNG files in two ways: a single colour in sixteen strengths at four bits a
 * pixel, or full colour at eight bits a channel. Both build rows that start with a filter byte and
 * hand them to `file`, which compresses them and wraps everything in chunks. Full colour first
 * passes through `filterRows`, which makes the rows easier to compress.
 */
import { deflateSync, crc32 } from 'node:zlib';

/** Straight (not premultiplied) RGBA, row by row. */
export interface Pixels {
  width: number;
  height: number;
  /**
   * Four bytes a pixel: the one at x, y starts at (y * width + x) * 4.
   */
  data: Uint8Array;
}

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
const COLOUR_TYPE = { rgb: 2, indexed: 3, rgba: 6 } as const;

/**
 * A chunk is the length, the type, the body and a checksum. The length counts the body alone,
 * while the checksum covers type and body, which is why those two are joined first.
 */
function chunk(type: string, body: Uint8Array): Buffer {
  const content = Buffer.concat([Buffer.from(type, 'latin1'), body]);
  // Eight more bytes for length and checksum; an empty body gives 12 in all.
  const out = Buffer.alloc(content.length + 8);
  out.writeUInt32BE(body.length, 0);
  content.copy(out, 4);
  out.writeUInt32BE(crc32(content), content.length + 4);
  return out;
}

function file(
  width: number,
  height: number,
  depth: number,
  colourType: number,
  extra: Buffer[],
  rows: Uint8Array,
): Buffer {
  // The last three bytes stay 0: deflate, the standard set of row filters, and no interlacing.
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([depth, colourType], 8);
  // The order matters to readers: the header first, the palette and then its transparency in
  // `extra` before the image data, and the end mark last.
  return Buffer.concat([
    SIGNATURE,
    chunk('IHDR', header),
    ...extra,
    chunk('IDAT', deflateSync(rows, { level: 9, memLevel: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

/**
 * One colour in sixteen strengths, which is all that an icon of a single colour needs: half a kilobyte a file, and a
 * new colour only changes the palette.
 */
export function encodeTinted(alpha: Uint8Array, width: number, height: number, rgb: readonly number[]): Buffer {
  // Two pixels share a byte, and an odd width leaves the last half byte unused: 5 pixels take 3
  // bytes.
  const stride = Math.ceil(width / 2);
  const rows = new Uint8Array((stride + 1) * height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      // Maps 0 to 255 onto 0 to 15, since 15 * 17 = 255. An alpha of 128 gives level 8, which is
      // shown as 136.
      const level = Math.round((alpha[y * width + x] ?? 0) / 17);
      // The 1 skips the filter byte of the row, which stays 0 for no filter.
      const at = y * (stride + 1) + 1 + (x >> 1);
      // The left pixel of a pair goes in the high half. The byte is combined, not overwritten, so
      // the right one keeps its neighbour.
      rows[at] = (rows[at] ?? 0) | (x % 2 ? level : level << 4);
    }
  }
  // All sixteen entries are the same colour; only the strengths in the next chunk tell them apart.
  // `rgb` has to hold exactly three values.
  const palette = Buffer.from(Array.from({ length: 16 }, () => rgb).flat());
  const strengths = Buffer.from(Array.from({ length: 16 }, (_, level) => level * 17));
  return file(width, height, 4, COLOUR_TYPE.indexed, [chunk('PLTE', palette), chunk('tRNS', strengths)], rows);
}

/** Full colour; an opaque picture is written without its alpha channel. */
export function encodePng({ width, height, data }: Pixels): Buffer {
  let opaque = true;
  // Stops at the first pixel that is not fully opaque.
  for (let i = 3; i < data.length && opaque; i += 4) opaque = data[i] === 255;
  const channels = opaque ? 3 : 4;
  const stride = width * channels;
  const raw = new Uint8Array(stride * height);
  for (let pixel = 0; pixel < width * height; pixel++) {
    for (let c = 0; c < channels; c++) raw[pixel * channels + c] = data[pixel * 4 + c] ?? 0;
  }
  return file(
    width,
    height,
    8,
    opaque ? COLOUR_TYPE.rgb : COLOUR_TYPE.rgba,
    [],
    filterRows(raw, stride, height, channels),
  );
}

/** Writes each row as differences to its neighbours, with the PNG filter that leaves the smallest numbers. */
function filterRows(raw: Uint8Array, stride: number, height: number, bytesPerPixel: number): Uint8Array {
  const out = new Uint8Array((stride + 1) * height);
  // Reused for each row, which works because the best one is copied into `out` before the next row
  // starts.
  const candidates = Array.from({ length: 5 }, () => new Uint8Array(stride));
  for (let y = 0; y < height; y++) {
    const sums = [0, 0, 0, 0, 0];
    for (let i = 0; i < stride; i++) {
      const at = y * stride + i;
      const value = raw[at] ?? 0;
      // The same channel of the pixel before, hence the step of a whole pixel. Neighbours outside
      // the picture count as 0, as a decoder assumes, and all are read from `raw`, not from
      // filtered rows.
      const left = i >= bytesPerPixel ? (raw[at - bytesPerPixel] ?? 0) : 0;
      const up = y > 0 ? (raw[at - stride] ?? 0) : 0;
      const corner = y > 0 && i >= bytesPerPixel ? (raw[at - stride - bytesPerPixel] ?? 0) : 0;
      // The position in this list is the filter number of the PNG standard and is written to the
      // file, so the order is fixed.
      const predictions = [0, left, up, (left + up) >> 1, paeth(left, up, corner)];
      predictions.forEach((prediction, filter) => {
        const rest = (value - prediction) & 255;
        candidates[filter]![i] = rest;
        // Differences wrap at 256, so a large byte is a small negative step: 3 - 5 is stored as
        // 254 and counts as 2.
        sums[filter]! += rest < 128 ? rest : 256 - rest;
      });
    }
    // On a tie the lowest filter number wins.
    const best = sums.indexOf(Math.min(...sums));
    out[y * (stride + 1)] = best;
    out.set(candidates[best]!, y * (stride + 1) + 1);
  }
  return out;
}

/**
 * Returns whichever neighbour is nearest to left + up - corner. Ties go to left, then up, and a
 * decoder relies on that same order. With left 50, up 80 and corner 60 the estimate is 70, the
 * distances are 20, 10 and 10, and up is chosen.
 */
function paeth(left: number, up: number, corner: number): number {
  const estimate = left + up - corner;
  const [toLeft, toUp, toCorner] = [left, up, corner].map((value) => Math.abs(estimate - value)) as [
    number,
    number,
    number,
  ];
  if (toLeft <= toUp && toLeft <= toCorner) return left;
  return toUp <= toCorner ? up : corner;
}
