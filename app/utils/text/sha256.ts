/*
 * Computes SHA-256 synchronously, for a text or for bytes that arrive in pieces. Each hash keeps
 * its state, one block and a byte count in a closure; bytes fill the block, and a full one is
 * mixed into the state at once, so the message is never held whole. The digest sends its padding
 * down the same path, then keeps its text, which also closes the hash to updates.
 */
import { utf8Bytes } from './utf8';

interface Sha256 {
  update(bytes: Uint8Array): void;
  /** 64 hexadecimal digits. Nothing can be added afterwards. */
  digest(): string;
}

const BLOCK_BYTES = 64;
/** The last block ends with the length of the message. */
const LENGTH_BYTES = 8;

/** Fractions of the square roots of the first 8 primes, and of the cube roots of the first 64. */
const INITIAL = [0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a, 0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19];
const ROUND = [
  0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5, 0xd807aa98,
  0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174, 0xe49b69c1, 0xefbe4786,
  0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da, 0x983e5152, 0xa831c66d, 0xb00327c8,
  0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967, 0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13,
  0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85, 0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819,
  0xd6990624, 0xf40e3585, 0x106aa070, 0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a,
  0x5b9cca4f, 0x682e6ff3, 0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7,
  0xc67178f2,
];

const rotate = (word: number, bits: number): number => (word >>> bits) | (word << (32 - bits));

/** Mixes one block into the state. */
function compress(state: Uint32Array, block: DataView): void {
  const words = new Uint32Array(ROUND.length);
  for (let at = 0; at < words.length; at += 1) {
    if (at < 16) {
      // `getUint32` reads big-endian unless told otherwise, as the standard asks, whatever the
      // byte order of the device.
      words[at] = block.getUint32(at * 4);
      continue;
    }
    const [early, late] = [words[at - 15]!, words[at - 2]!];
    const first = rotate(early, 7) ^ rotate(early, 18) ^ (early >>> 3);
    const second = rotate(late, 17) ^ rotate(late, 19) ^ (late >>> 10);
    // The sum may pass 32 bits; storing it in a `Uint32Array` keeps it modulo 2^32.
    words[at] = words[at - 16]! + first + words[at - 7]! + second;
  }

  let [a, b, c, d, e, f, g, h] = state as unknown as [number, number, number, number, number, number, number, number];
  for (let at = 0; at < words.length; at += 1) {
    const choice = (e & f) ^ (~e & g);
    const majority = (a & b) ^ (a & c) ^ (b & c);
    const first = h + (rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25)) + choice + ROUND[at]! + words[at]!;
    const second = (rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22)) + majority;
    // The right side is read whole before any variable changes. `| 0` cuts the sums to 32 bits, or
    // they would grow from round to round.
    [h, g, f, e, d, c, b, a] = [g, f, e, (d + first) | 0, c, b, a, (first + second) | 0];
  }
  for (const [at, word] of [a, b, c, d, e, f, g, h].entries()) state[at]! += word;
}

/** The browser's own digest only comes later, by a promise: here the answer is needed at once. */
export function createSha256(): Sha256 {
  const state = Uint32Array.from(INITIAL);
  const block = new Uint8Array(BLOCK_BYTES);
  const view = new DataView(block.buffer);
  let length = 0;
  let result = '';

  const add = (bytes: Uint8Array): void => {
    for (const byte of bytes) {
      // The block is never cleared: all 64 bytes are overwritten before it is mixed again.
      block[length % BLOCK_BYTES] = byte;
      length += 1;
      if (length % BLOCK_BYTES === 0) compress(state, view);
    }
  };

  return {
    update(bytes) {
      if (result) throw new Error('sha256 already finalized');
      add(bytes);
    },
    digest() {
      if (result) return result;
      const ending = new DataView(new ArrayBuffer(LENGTH_BYTES));
      // The length is in bits, and is taken before the padding, since `add` counts those bytes
      // too.
      ending.setBigUint64(0, BigInt(length) * 8n);
      // Zeros that let 0x80 and the length end exactly on a block: after 3 bytes (119 - 3) % 64 =
      // 52, and 3 + 1 + 52 + 8 = 64. After 56 bytes it is 63, which fills a second block.
      const gap = (2 * BLOCK_BYTES - LENGTH_BYTES - 1 - (length % BLOCK_BYTES)) % BLOCK_BYTES;
      add(Uint8Array.of(0x80, ...new Uint8Array(gap), ...new Uint8Array(ending.buffer)));
      result = [...state].map((word) => word.toString(16).padStart(8, '0')).join('');
      return result;
    },
  };
}

/** Empty for a text that cannot be written as bytes. */
export function sha256Text(text: string): string {
  const bytes = utf8Bytes(text);
  if (!bytes) return '';
  const hash = createSha256();
  hash.update(bytes);
  return hash.digest();
}
