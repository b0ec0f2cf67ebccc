/*
 * Carries sound data between Java buffers and typed arrays as Base64 text: reading encodes on the
 * Java side and decodes here, writing goes the other way round.
 */
import type { ByteBuffer } from '../../../../platform/androidSystem';
import { latin1Bytes, latin1Text } from '../../../../platform/latin1';
import type { AndroidMedia } from './androidMedia';
import { LevelFailure } from '../levelFailure';

/** Takes bytes over the bridge, which lets only texts pass. */
export interface AndroidBytes {
  read(buffer: ByteBuffer, offset: number, size: number): Uint8Array;
  write(bytes: Uint8Array): ByteBuffer;
}

export function createAndroidBytes({ Base64, StandardCharsets }: AndroidMedia): AndroidBytes {
  const encoder = Base64.getEncoder();
  const decoder = Base64.getDecoder();
  const ascii = StandardCharsets.US_ASCII;
  return {
    read(buffer, offset, size) {
      buffer.position(offset);
      buffer.limit(offset + size);
      const text = ascii.decode(encoder.encode(buffer)).toString();
      // Padded Base64 has four characters for every three bytes begun, so 5 bytes must give 8. A
      // text of another length is refused before it is decoded.
      const bytes = text.length === Math.ceil(size / 3) * 4 ? decoded(text) : undefined;
      if (bytes?.byteLength !== size) throw new LevelFailure('invalid_pcm');
      return bytes;
    },
    write: (bytes) => decoder.decode(ascii.encode(btoa(latin1Text(bytes)))),
  };
}

function decoded(text: string): Uint8Array | undefined {
  try {
    return latin1Bytes(atob(text));
  } catch {
    // Text that atob rejects ends as `invalid_pcm` in `read`, like a wrong length.
    return undefined;
  }
}
