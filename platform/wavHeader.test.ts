/*
 * Reads a header for 1000 bytes of samples back field by field at its fixed offsets, through
 * little-endian readers, so that a shifted field or a swapped byte order fails.
 */
import { expect, it } from 'vitest';
import { wavHeader } from './wavHeader';

it('describes two channels of 16-bit samples as players expect it', () => {
  const header = Buffer.from(wavHeader({ sampleRate: 16_000, channels: 2 }, 1000));
  // A frame is 2 channels × 2 bytes = 4, a second 16,000 × 4 = 64,000 bytes.
  const numbers = {
    size: 1036,
    rest: 16,
    kind: 1,
    channels: 2,
    rate: 16_000,
    bytesPerSecond: 64_000,
    frame: 4,
    bits: 16,
  };
  expect([
    header.toString('latin1', 0, 4),
    header.toString('latin1', 8, 16),
    header.toString('latin1', 36, 40),
  ]).toEqual(['RIFF', 'WAVEfmt ', 'data']);
  expect({
    size: header.readUInt32LE(4),
    rest: header.readUInt32LE(16),
    kind: header.readUInt16LE(20),
    channels: header.readUInt16LE(22),
    rate: header.readUInt32LE(24),
    bytesPerSecond: header.readUInt32LE(28),
    frame: header.readUInt16LE(32),
    bits: header.readUInt16LE(34),
  }).toEqual(numbers);
  expect([header.readUInt32LE(40), header.length]).toEqual([1000, 44]);
});
