/*
 * Gives the levelling its access to a recorded take: a decoder for the source and a writer for a
 * new WAV file beside it. The writer fills a `.part` file, which `commit` renames only when it is
 * complete and the source has not changed meanwhile. `abort` clears away what was made, and the
 * source itself is never written.
 */
import type { JavaFile } from '../../../../platform/androidSystem';
import type { NativeRuntime } from '../../../../platform/platform';
import { WAV_HEADER_BYTES, wavHeader } from '../../../../platform/wavHeader';
import { quietly } from '../../audio/quietly';
import { type AndroidBytes, createAndroidBytes } from './androidBytes';
import { openAndroidDecoder } from './androidDecoder';
import { type AndroidMedia, loadAndroidMedia } from './androidMedia';
import { LevelFailure } from '../levelFailure';
import type { LevelBackend } from '../levelBackend';

const DOCUMENTS = '_doc/';
/** Only the app's own takes are read, never a file that somebody else has named. */
const OWN_TAKE = /^_doc\/voice-capture-[a-z0-9-]+\.m4a$/;
/**
 * 64 MiB, or 67,108,864 bytes; an empty file is turned away as well.
 */
const MAX_SOURCE_BYTES = 64 * 1024 * 1024;

/** Works on a take that Android recorded; `undefined` for any other file. Throws where Android lacks what it needs. */
export function createAndroidLevelBackend(filePath: string, native?: NativeRuntime): LevelBackend | undefined {
  const { android: system, resolvePath } = native ?? {};
  if (!system || !resolvePath || !OWN_TAKE.test(filePath)) return undefined;
  const media = loadAndroidMedia(system);
  const { File } = media;
  const bytes = createAndroidBytes(media);
  const source = new File(resolvePath(filePath));
  const path = source.getCanonicalPath();
  const folder = new File(resolvePath(DOCUMENTS)).getCanonicalPath();
  // A link could lead out of the folder.
  if (path !== source.getAbsolutePath() || !path.startsWith(`${folder}/`) || !source.isFile()) return undefined;
  const size = source.length();
  const changedAt = source.lastModified();
  if (size < 1 || size > MAX_SOURCE_BYTES) return undefined;

  // Length and time of change stand in for the content; they are compared before decoding and
  // again at the commit.
  const isUnchanged = (): boolean => source.length() === size && source.lastModified() === changedAt;
  // Random digits can be few: 0.5 is "0.i" in base 36, which gives "i" and is padded to "i0000".
  const suffix = `-level-${Date.now()}-${Math.random().toString(36).slice(2, 7).padEnd(5, '0')}.wav`;
  const outputPath = filePath.replace(/\.m4a$/, suffix);
  const output = new File(resolvePath(outputPath));
  const part = new File(resolvePath(`${outputPath}.part`));
  let writer: AndroidWriter | undefined;
  let isPartOurs = false;
  let isCommitted = false;

  return {
    openDecoder() {
      if (!isUnchanged()) throw new LevelFailure('source_changed');
      return openAndroidDecoder(media, path, bytes);
    },
    openWriter(format, dataBytes) {
      // `createNewFile` answers false when the file exists. `isPartOurs` then stays false, so
      // `abort` does not delete somebody else's file.
      if (output.exists() || !part.createNewFile()) throw new LevelFailure('output_exists');
      isPartOurs = true;
      writer = openAndroidWriter(media, part, bytes);
      // The header states the size before any sound is written, so `commit` must be given the same
      // `dataBytes`.
      writer.write(wavHeader(format, dataBytes));
      return writer;
    },
    commit(dataBytes) {
      // Closed first, so that the length checked below is the final one. The rename comes last
      // because it is the only check that changes anything.
      writer?.close();
      isCommitted =
        isUnchanged() && part.length() === dataBytes + WAV_HEADER_BYTES && !output.exists() && part.renameTo(output);
      if (!isCommitted) throw new LevelFailure('output_failed');
      return outputPath;
    },
    // May be called at any stage, even after a commit, when it removes the finished output too.
    abort() {
      quietly(() => writer?.close());
      if (isPartOurs) quietly(() => part.delete());
      if (isCommitted) quietly(() => output.delete());
    },
  };
}

interface AndroidWriter {
  write(block: Uint8Array): void;
  close(): void;
}

function openAndroidWriter(media: AndroidMedia, file: JavaFile, bytes: AndroidBytes): AndroidWriter {
  const stream = new media.FileOutputStream(file);
  const channel = stream.getChannel();
  return {
    write(block) {
      const buffer = bytes.write(block);
      // A channel may take only part of a buffer. One that takes nothing would keep this loop
      // running forever, so it counts as a failure.
      while (buffer.hasRemaining()) {
        if (channel.write(buffer) <= 0) throw new LevelFailure('write_stall');
      }
    },
    close() {
      channel.force(true);
      stream.close();
    },
  };
}
