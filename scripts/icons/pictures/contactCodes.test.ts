/*
 * Reads the generated sample codes back from the image files under public, turns them into RGBA
 * pixels and lets jsQR scan them.
 */
import { decode } from 'fast-png';
import { decode as decodeJpeg } from 'jpeg-js';
import jsQR from 'jsqr';
import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { contactCodes } from './contactCodes';

function pixelsOf(path: string) {
  const file = readFileSync(`public/${path}`);
  if (path.endsWith('.jpg')) return decodeJpeg(file);
  const { width, height, data, channels, palette } = decode(file);
  // A palette image holds an index per pixel, so the value is looked up there; otherwise it is the
  // pixel's first channel.
  const red = (pixel: number): number => palette?.[data[pixel]!]?.[0] ?? data[pixel * channels]!;
  return { width, height, data: Uint8Array.from({ length: width * height * 4 }, (_, at) => red(at >> 2)) };
}

it('ships seven codes that a scanner reads as samples', () => {
  const texts = contactCodes.map(({ path }) => {
    const { data, width, height } = pixelsOf(path);
    return jsQR(new Uint8ClampedArray(data), width, height)?.data;
  });
  // A repeated text would shrink the set.
  expect(new Set(texts).size).toBe(7);
  for (const text of texts) expect(text).toMatch(/示例.*没有微信群.*在线客服/);
});
