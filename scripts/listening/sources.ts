/*
 * Says where the listening texts, their media and their compiled form lie, and digests the texts
 * so that a stale compiled form can be noticed.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { textFilesIn } from '../content/sources';

const LISTENING = 'content/listening';
export const MEDIA = join(LISTENING, 'media');
export const COMPILED_FILE = 'content/compiled/listening.json';

export const listeningFiles = (): string[] => textFilesIn(LISTENING);

/** Changes with any text that people write to be listened to. */
export function digestListening(): string {
  const hash = createHash('sha256');
  // Contents alone are hashed, in list order, without file names.
  for (const file of listeningFiles()) hash.update(readFileSync(file));
  return hash.digest('hex');
}
