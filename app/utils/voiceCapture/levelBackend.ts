import type { PcmFormat } from './levelAnalyser';

/** Reads a recording and writes the louder one. Throws a `LevelFailure`. */
export interface LevelBackend {
  openDecoder(): LevelDecoder;
  openWriter(format: PcmFormat, dataBytes: number): { write(bytes: Uint8Array): void };
  /** The path of the finished file. */
  commit(dataBytes: number): string;
  /** Removes all that was written. */
  abort(): void;
}

export interface LevelDecoder {
  readonly format: PcmFormat;
  /** Without bytes when none are ready yet. */
  next(): { done: boolean; pcm?: Uint8Array };
  close(): void;
}
