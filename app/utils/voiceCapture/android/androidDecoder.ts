/*
 * Turns the first audio track of a file into blocks of 16-bit PCM, using Android's extractor and
 * codec. Opening picks the track, reads its format and starts the codec; from then on the caller
 * drives everything by calling `next` until it reports `done`. Each call moves at most one
 * compressed sample in and one decoded block out, without waiting for either. `close` must follow,
 * since extractor and codec hold system resources.
 */
import type { BufferInfo, MediaCodec, MediaExtractor, MediaFormat } from '../../../../platform/androidSystem';
import { quietly } from '../../audio/quietly';
import type { AndroidBytes } from './androidBytes';
import type { AndroidMedia } from './androidMedia';
import type { PcmFormat } from '../levelAnalyser';
import { LevelFailure } from '../levelFailure';
import type { LevelDecoder } from '../levelBackend';

/** What the codec answers in the place of a buffer's number. */
const FORMAT_CHANGED = -2;
/** Marks of a buffer. */
const CODEC_CONFIG = 2;
const END_OF_STREAM = 4;

const PCM_16_BIT = 2;
const MAX_CHUNK_BYTES = 262_144;

type BufferedCodec = Required<MediaCodec>;

/** Lets the system decode the sound of a file. */
export function openAndroidDecoder(media: AndroidMedia, path: string, bytes: AndroidBytes): LevelDecoder {
  const extractor = new media.MediaExtractor();
  let codec: MediaCodec | undefined;
  try {
    extractor.setDataSource(path);
    const track = selectSound(extractor);
    const format = readFormat(track);
    codec = media.MediaCodec.createDecoderByType(track.getString('mime'));
    if (!codec.getInputBuffer || !codec.getOutputBuffer) throw new LevelFailure('unsupported_codec');
    codec.configure(track, null, null, 0);
    codec.start();
    return new AndroidDecoder(format, extractor, codec as BufferedCodec, new media.BufferInfo(), bytes);
  } catch (failure) {
    // The caller gets no decoder to close when opening fails, so whatever exists by now is
    // released here.
    close(extractor, codec);
    throw failure;
  }
}

class AndroidDecoder implements LevelDecoder {
  #inputEnded = false;

  constructor(
    public format: PcmFormat,
    private readonly extractor: MediaExtractor,
    private readonly codec: BufferedCodec,
    private readonly info: BufferInfo,
    private readonly bytes: AndroidBytes,
  ) {}

  /**
   * An answer without `pcm` is normal: the codec may have nothing ready yet, so only `done` ends
   * the loop.
   */
  next(): { done: boolean; pcm?: Uint8Array } {
    const { codec, info } = this;
    this.#feed();
    const index = codec.dequeueOutputBuffer(info, 0);
    // The codec may announce its real output format only after decoding has begun, so `format` can
    // change between calls. Its answer is negative too, so this call ends without sound.
    if (index === FORMAT_CHANGED) this.format = readFormat(codec.getOutputFormat(), this.format.durationSec);
    if (index < 0) return { done: false };
    try {
      const { offset, size, flags } = info;
      if (offset < 0 || size < 0 || size > MAX_CHUNK_BYTES) throw new LevelFailure('invalid_pcm');
      // Configuration data is not sound and must not reach the PCM.
      const isSound = size > 0 && (flags & CODEC_CONFIG) === 0;
      const pcm = isSound ? this.bytes.read(codec.getOutputBuffer(index), offset, size) : undefined;
      // The last buffer can carry sound along with the end mark, so both are handed over together.
      return { done: (flags & END_OF_STREAM) !== 0, pcm };
    } finally {
      // Runs after a refused block too; a codec whose buffers are not given back runs out of them
      // and stalls.
      codec.releaseOutputBuffer(index, false);
    }
  }

  close(): void {
    close(this.extractor, this.codec);
  }

  #feed(): void {
    const { codec, extractor } = this;
    const index = this.#inputEnded ? -1 : codec.dequeueInputBuffer(0);
    if (index < 0) return;
    const buffer = codec.getInputBuffer(index);
    buffer.clear();
    const size = extractor.readSampleData(buffer, 0);
    // A negative size means that the file has no more samples. An empty buffer with the end mark
    // tells the codec so, once; after that no input buffer is asked for.
    if (size < 0) {
      this.#inputEnded = true;
      codec.queueInputBuffer(index, 0, 0, 0, END_OF_STREAM);
    } else {
      codec.queueInputBuffer(index, 0, size, Math.max(0, extractor.getSampleTime()), 0);
      extractor.advance();
    }
  }
}

function close(extractor: MediaExtractor, codec?: MediaCodec): void {
  // Separate steps, so that a codec that cannot be stopped is still released, and the extractor
  // after it.
  quietly(() => codec?.stop());
  quietly(() => codec?.release());
  quietly(() => extractor.release());
}

function selectSound(extractor: MediaExtractor): MediaFormat {
  for (let track = 0; track < extractor.getTrackCount(); track++) {
    const format = extractor.getTrackFormat(track);
    if (!format.getString('mime').startsWith('audio/')) continue;
    extractor.selectTrack(track);
    return format;
  }
  throw new LevelFailure('no_audio');
}

/** A codec that says no duration leaves the one of the file standing. */
function readFormat(format: MediaFormat, knownDurationSec?: number): PcmFormat {
  // A format that does not name its encoding counts as 16-bit.
  const encoding = format.containsKey('pcm-encoding') ? format.getInteger('pcm-encoding') : PCM_16_BIT;
  if (encoding !== PCM_16_BIT) throw new LevelFailure('unsupported_pcm');
  return {
    sampleRate: format.getInteger('sample-rate'),
    channels: format.getInteger('channel-count'),
    durationSec: format.containsKey('durationUs') ? format.getLong('durationUs') / 1_000_000 : knownDurationSec,
  };
}
