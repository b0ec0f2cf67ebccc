import { stat } from 'node:fs/promises';

/** Speech as browsers record it, for the few that leave the length out of their files. */
const BYTES_A_SECOND = 8000;

/** Seconds of sound in a file; nothing when it only begins like a sound. */
export async function soundLength(file: string): Promise<number | undefined> {
  // Loaded with the first recording: the server starts without it.
  const { parseFile } = await import('music-metadata');
  const format = await parseFile(file, { duration: true, skipCovers: true }).then(
    (found) => found.format,
    () => undefined,
  );
  if (!format?.codec || !format.sampleRate || format.hasVideo) return undefined;
  return format.duration ?? (await stat(file)).size / BYTES_A_SECOND;
}
