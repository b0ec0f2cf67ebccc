import { blankInk } from '../../../server/handwriting/ink';
import { pngOf } from '../../../server/handwriting/pen';

/** Files that cost whoever reads them as much as they can. No phone makes any of these. */

const MEGABYTE = 1_048_576;

/** The most that the server takes of each kind. */
const MOST_BYTES = { picture: 10 * MEGABYTE, table: MEGABYTE };

/** Each may hold so many frames of sound, here of a byte each. */
const FRAMES_A_BLOCK = 256;
const BLOCKS_A_CLUSTER = 1000;

/** Where a block tells its time: behind its id, its size and its track. */
const TIME_OF_BLOCK = 10;

function element(id: string, ...content: Buffer[]): Buffer {
  const data = Buffer.concat(content);
  const size = Buffer.alloc(8);
  size.writeBigUInt64BE(2n ** 56n + BigInt(data.length));
  return Buffer.concat([Buffer.from(id, 'hex'), size, data]);
}

function whole(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}

/** A WebM of millions of tiny frames. */
export function worstRecording(megabytes: number): Buffer {
  const track = element(
    'ae',
    element('d7', whole(1)),
    element('73c5', whole(1)),
    element('83', whole(2)),
    element('86', Buffer.from('A_OPUS')),
    element('63a2', Buffer.from('4f707573486561640101000080bb0000000000', 'hex')),
    element('e1', element('b5', Buffer.from('473b8000', 'hex')), element('9f', whole(1))),
  );
  const head = [
    element('1a45dfa3', element('4282', Buffer.from('webm'))),
    // The segment, of a length that is not told.
    Buffer.from('1853806701ffffffffffffff', 'hex'),
    element('1549a966', element('2ad7b1', whole(1_000_000))),
    element('1654ae6b', track),
  ];
  const block = element('a3', Buffer.from('81000084ff', 'hex'), Buffer.alloc(FRAMES_A_BLOCK));
  const blocks = Buffer.alloc(BLOCKS_A_CLUSTER * block.length, block);
  for (let no = 0; no < BLOCKS_A_CLUSTER; no += 1) blocks.writeInt16BE(no, no * block.length + TIME_OF_BLOCK);
  const bytes = megabytes * MEGABYTE;
  const clusters = Array.from({ length: Math.floor(bytes / blocks.length) }, (_, at) =>
    element('1f43b675', element('e7', whole(at * BLOCKS_A_CLUSTER)), blocks),
  );
  return Buffer.concat([...head, ...clusters]).subarray(0, bytes);
}

export const worstTables = (): Buffer[] => ['\n', ',', 'a', ',\n'].map((text) => Buffer.alloc(MOST_BYTES.table, text));

/** A JPEG of nothing but the headers of tiny frames. */
export const worstPicture = (): Buffer =>
  Buffer.concat([
    Buffer.from('ffd8', 'hex'),
    Buffer.alloc(MOST_BYTES.picture - 2, Buffer.from('ffc0000b080001000101', 'hex')),
  ]);

/** A fine net: one piece of ink that is large and full of holes. */
export function worstWriting(): Buffer {
  const ink = blankInk(720, 720);
  ink.cells = ink.cells.map((_, at) => Number(at % 8 === 0 || Math.floor(at / ink.width) % 8 === 0));
  return pngOf(ink);
}
