/*
 * Passes the samples of a WAV file through the extractor and decoder interfaces unchanged. The
 * extractor puts a chunk into the codec's single buffer, `queueInputBuffer` marks it as filled,
 * and `dequeueOutputBuffer` offers the same buffer as output. Until `releaseOutputBuffer` removes
 * the mark, no further input is accepted, which keeps a chunk from being overwritten before it is
 * read.
 */
import type {
  AndroidClasses,
  BufferInfo,
  ByteBuffer,
  MediaCodec,
  MediaExtractor,
  MediaFormat,
} from '../../androidSystem';
import { WAV_HEADER_BYTES } from '../../wavHeader';
import { Buffer } from './bytes';
import type { AndroidFiles } from './files';

const BUFFER_BYTES = 65_536;
const FORMAT_CHANGED = -2;
const NOTHING_READY = -1;

/** Recordings are WAV files here, whatever their name: "decoding" one is reading it. */
export function createCodecClasses(
  files: Pick<AndroidFiles, 'read'>,
): Pick<
  AndroidClasses,
  'android.media.MediaExtractor' | 'android.media.MediaCodec' | 'android.media.MediaCodec$BufferInfo'
> {
  class Extractor implements MediaExtractor {
    #file = new Uint8Array();
    /**
     * Reading starts behind the header, so that only samples reach the codec.
     */
    #at = WAV_HEADER_BYTES;

    setDataSource(path: string): void {
      // The copy owns its memory from byte 0 on. `formatOf` reads the header from `file.buffer`,
      // and a view into a larger array would make it read the wrong bytes.
      this.#file = new Uint8Array(files.read(path));
    }
    getTrackCount = () => (this.#file.length > WAV_HEADER_BYTES ? 1 : 0);
    getTrackFormat = () => formatOf(this.#file);
    selectTrack = () => {};
    readSampleData(into: ByteBuffer): number {
      const chunk = this.#file.subarray(this.#at, this.#at + BUFFER_BYTES);
      (into as Buffer).put(chunk);
      // The last chunk may be shorter than the buffer. Past the end the chunk is empty, and its
      // length 0 is turned into -1.
      return chunk.length || -1;
    }
    getSampleTime = () => 0;
    advance(): boolean {
      this.#at += BUFFER_BYTES;
      return this.#at < this.#file.length;
    }
    release = () => {};
  }

  class Codec implements MediaCodec {
    readonly #buffer = new Buffer(new Uint8Array(BUFFER_BYTES));
    #filled: { size: number; flags: number } | undefined;
    #format: MediaFormat | undefined;
    #toldFormat = false;

    configure(format: MediaFormat): void {
      this.#format = format;
    }
    start = () => {};
    stop = () => {};
    release = () => {};
    dequeueInputBuffer = () => (this.#filled ? NOTHING_READY : 0);
    getInputBuffer = () => this.#buffer;
    queueInputBuffer(_buffer: number, _offset: number, size: number, _timeUs: number, flags: number): void {
      this.#filled = { size, flags };
    }
    dequeueOutputBuffer(info: BufferInfo): number {
      // The format is announced once, before any data, even if input is already waiting; that
      // input is answered by the next call.
      if (!this.#toldFormat) {
        this.#toldFormat = true;
        return FORMAT_CHANGED;
      }
      if (!this.#filled) return NOTHING_READY;
      // The caller's own object is filled in. Its size matters because the last chunk can leave
      // older bytes behind it in the buffer.
      Object.assign(info, { offset: 0, ...this.#filled });
      return 0;
    }
    getOutputBuffer = () => this.#buffer;
    getOutputFormat = () => this.#format!;
    releaseOutputBuffer(): void {
      this.#filled = undefined;
    }
  }

  return {
    'android.media.MediaExtractor': Extractor,
    'android.media.MediaCodec': { createDecoderByType: () => new Codec() },
    'android.media.MediaCodec$BufferInfo': class {
      offset = 0;
      size = 0;
      flags = 0;
    },
  };
}

function formatOf(file: Uint8Array): MediaFormat {
  const header = new DataView(file.buffer);
  // Data length divided by this rate gives the duration: 64,000 bytes at 32,000 per second are 2
  // seconds, or 2,000,000 microseconds. On an empty file this read throws, so `getTrackCount` has
  // to be asked first.
  const bytesPerSecond = header.getUint32(28, true);
  const numbers: Record<string, number> = {
    'channel-count': header.getUint16(22, true),
    'sample-rate': header.getUint32(24, true),
    durationUs: ((file.length - WAV_HEADER_BYTES) / bytesPerSecond) * 1_000_000,
  };
  return {
    containsKey: (key) => key in numbers,
    getString: () => 'audio/raw',
    getInteger: (key) => numbers[key] ?? 0,
    getLong: (key) => numbers[key] ?? 0,
  };
}
