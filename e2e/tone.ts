const SAMPLE_RATE = 16_000;

/** A 440 Hz tone as a WAV file: what the microphone hears, and what a page plays. */
export function toneWav(seconds: number): Uint8Array<ArrayBuffer> {
  const samples = Math.round(seconds * SAMPLE_RATE);
  const file = new DataView(new ArrayBuffer(44 + samples * 2));
  const text = (at: number, letters: string): void =>
    [...letters].forEach((letter, i) => file.setUint8(at + i, letter.charCodeAt(0)));
  text(0, 'RIFF');
  file.setUint32(4, 36 + samples * 2, true);
  text(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  file.setUint16(20, 1, true); // PCM
  file.setUint16(22, 1, true); // one channel
  file.setUint32(24, SAMPLE_RATE, true);
  file.setUint32(28, SAMPLE_RATE * 2, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  text(36, 'data');
  file.setUint32(40, samples * 2, true);
  for (let i = 0; i < samples; i++) {
    file.setInt16(44 + i * 2, Math.sin((2 * Math.PI * 440 * i) / SAMPLE_RATE) * 16_000, true);
  }
  return new Uint8Array(file.buffer);
}
