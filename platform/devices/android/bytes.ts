/*
 * Wraps byte arrays in a buffer with a position and a limit, and builds the Base64 and ASCII
 * conversions on it. Encoding returns a fresh buffer, while decoding takes what remains in its
 * input. The same buffer therefore yields nothing more until its position is moved back.
 */
import type { AndroidClasses, ByteBuffer } from '../../androidSystem';
import { latin1Bytes, latin1Text } from '../../latin1';

/** Bytes on the system's side, of which the part between position and limit counts. */
export class Buffer implements ByteBuffer {
  #position = 0;
  #limit: number;

  constructor(private readonly bytes: Uint8Array) {
    this.#limit = bytes.length;
  }

  clear(): void {
    this.#position = 0;
    this.#limit = this.bytes.length;
  }
  position(at: number): void {
    this.#position = at;
  }
  limit(end: number): void {
    this.#limit = end;
  }
  hasRemaining(): boolean {
    return this.#position < this.#limit;
  }

  /** What remains; nothing does afterwards. */
  take(): Uint8Array {
    // This is a view of the same memory and not a copy, so a later `put` over the range changes
    // what was taken.
    const rest = this.bytes.subarray(this.#position, this.#limit);
    this.#position = this.#limit;
    return rest;
  }
  put(bytes: Uint8Array): void {
    // Position and limit stay where they are, so the bytes just written still count as remaining.
    this.bytes.set(bytes, this.#position);
  }
}

export function joinBytes(...parts: Uint8Array[]): Uint8Array {
  const whole = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

/** Every buffer that comes back from the app was made here. */
export const takeBytes = (buffer: ByteBuffer): Uint8Array => (buffer as Buffer).take();

const ascii = {
  encode: (text: string) => new Buffer(new TextEncoder().encode(text)),
  decode: (bytes: ByteBuffer) => new TextDecoder().decode(takeBytes(bytes)),
};

export const byteClasses: Pick<AndroidClasses, 'java.util.Base64' | 'java.nio.charset.StandardCharsets'> = {
  'java.util.Base64': {
    // `btoa` wants one character per byte, hence the Latin-1 text in between: the bytes 1, 2, 3
    // become "AQID".
    getEncoder: () => ({ encode: (bytes) => ascii.encode(btoa(latin1Text(takeBytes(bytes)))) }),
    getDecoder: () => ({ decode: (text) => new Buffer(latin1Bytes(atob(ascii.decode(text)))) }),
  },
  'java.nio.charset.StandardCharsets': {
    US_ASCII: ascii,
  },
};
