import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Where it stands which texts the compiled files were made from. */
export const SOURCES_FILE = 'content/compiled/sources.json';

/** Changes with any text that people write for the dictionary and the wordbooks. */
export function digestSources(content = 'content'): string {
  const files = ['dictionary', 'wordbooks'].flatMap((folder) =>
    readdirSync(join(content, folder)).map((name) => join(folder, name)),
  );
  const hash = createHash('sha256');
  for (const file of ['kanji.txt', ...files.sort()]) hash.update(`${file}\n`).update(readFileSync(join(content, file)));
  return hash.digest('hex');
}
