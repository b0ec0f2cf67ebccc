/*
 * Holds the digest against Node's own, and checks feeding in pieces, the lock after the digest and
 * text without bytes.
 */
import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { createSha256, sha256Text } from './sha256';

it('agrees with the standard at every length around a block', () => {
  for (let length = 0; length <= 130; length += 1) {
    // 語 takes three bytes and "a" one, so 27 and 28 characters make 55 and 56 bytes: the last
    // length whose padding fits its block, and the first that needs another.
    const text = '語a'.repeat(length).slice(0, length);
    expect(sha256Text(text)).toBe(createHash('sha256').update(text).digest('hex'));
  }
});

it('takes a message in pieces, and none after its digest', () => {
  const hash = createSha256();
  for (const piece of ['an ', '', 'x'.repeat(100), ' end']) hash.update(new TextEncoder().encode(piece));
  expect(hash.digest()).toBe(sha256Text(`an ${'x'.repeat(100)} end`));
  expect(hash.digest()).toBe(hash.digest());
  expect(() => hash.update(new Uint8Array(1))).toThrow('sha256 already finalized');
});

it('gives nothing for half a character', () => {
  expect(sha256Text('a\ud83d')).toBe('');
});
