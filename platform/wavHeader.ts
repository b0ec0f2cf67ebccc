/**
 * Builds the fixed header as a RIFF chunk that holds a format chunk and the head of the data
 * chunk, which the samples must follow directly. Numbers are written little-endian, for which each
 * DataView call needs its last argument.
 */
export const WAV_HEADER_BYTES = 44;

/** What stands before 16-bit samples in a WAV file. */
export function wavHeader(
  { sampleRate, channels }: { sampleRate: number; channels: number },
  dataBytes: number,
): Uint8Array<ArrayBuffer> {
  const frameBytes = channels * 2;
  const header = new DataView(new ArrayBuffer(WAV_HEADER_BYTES));
  const text = (at: number, letters: string): void =>
    [...letters].forEach((letter, i) => header.setUint8(at + i, letter.charCodeAt(0)));
  text(0, 'RIFF');
  // Counts what follows this field: 1000 bytes of samples give 1036.
  header.setUint32(4, dataBytes + WAV_HEADER_BYTES - 8, true);
  text(8, 'WAVEfmt ');
  header.setUint32(16, 16, true);
  header.setUint16(20, 1, true); // PCM
  header.setUint16(22, channels, true);
  header.setUint32(24, sampleRate, true);
  header.setUint32(28, sampleRate * frameBytes, true);
  header.setUint16(32, frameBytes, true);
  header.setUint16(34, 16, true);
  text(36, 'data');
  header.setUint32(40, dataBytes, true);
  return new Uint8Array(header.buffer);
}
