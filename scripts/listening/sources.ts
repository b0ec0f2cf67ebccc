import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const LISTENING = 'content/listening';
export const MEDIA = join(LISTENING, 'media');
export const COMPILED_FILE = 'content/compiled/listening.json';

export const listeningFiles = (): string[] =>
  readdirSync(LISTENING, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.txt'))
    .sort()
    .map((name) => join(LISTENING, name));

/** Changes with any text that people write to be listened to. */
export function digestListening(): string {
  const hash = createHash('sha256');
  for (const file of listeningFiles()) hash.update(readFileSync(file));
  return hash.digest('hex');
}
