import type { AndroidSystem } from '../../../../platform/androidSystem';

/** The classes that read, decode and write a recording. Throws when one is missing. */
export const loadAndroidMedia = (system: AndroidSystem) => ({
  MediaExtractor: system.load('android.media.MediaExtractor'),
  MediaCodec: system.load('android.media.MediaCodec'),
  BufferInfo: system.load('android.media.MediaCodec$BufferInfo'),
  File: system.load('java.io.File'),
  FileOutputStream: system.load('java.io.FileOutputStream'),
  Base64: system.load('java.util.Base64'),
  StandardCharsets: system.load('java.nio.charset.StandardCharsets'),
});

export type AndroidMedia = ReturnType<typeof loadAndroidMedia>;
