/*
 * Sends files through packing and unpacking: a path and a text beyond ASCII, a file without bytes,
 * and bytes that are no text.
 */
import { expect, it } from 'vitest';
import { type PackedFile, pack, unpack } from './parcel';

it('gives back each file as it was put in', () => {
  const files: PackedFile[] = [
    { path: '/assets/絵.js', type: 'text/javascript', bytes: new TextEncoder().encode('export default "食べる"') },
    { path: '/static/empty.png', type: 'image/png', bytes: new Uint8Array() },
    { path: '/static/icon.png', type: 'image/png', bytes: new Uint8Array([0, 255, 10]) },
  ];
  expect(unpack(pack(files).buffer)).toEqual(files);
});
