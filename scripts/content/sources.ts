import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Where it stands which texts the compiled files were made from. */
export const SOURCES_FILE = 'content/compiled/sources.json';

/** The text files in a folder and below it, by name. */
export const textFilesIn = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.txt'))
    .sort()
    .map((name) => join(folder, name));

/** Changes with any text that people write for the dictionary and the wordbooks. */
export function digestSources(): string {
  const files = ['content/kanji.txt', ...textFilesIn('content/dictionary'), ...textFilesIn('content/wordbooks')];
  const hash = createHash('sha256');
  for (const file of files) hash.update(`${file}\n`).update(readFileSync(file));
  return hash.digest('hex');
}
