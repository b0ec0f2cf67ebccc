/*
 * Writes a Brotli and a gzip copy of a file beside it, and offers a Vite plugin that does so for
 * built scripts and styles.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import type { Plugin } from 'vite';

/**
 * The keys are the endings of the copies: `index.js` gets `index.js.br` and `index.js.gz`.
 */
const encodings = { br: promisify(brotliCompress), gz: (text: Uint8Array) => promisify(gzip)(text, { level: 9 }) };

/** Lays compressed copies beside a file; the server prefers them where the browser can read them. */
export async function writeCompressed(file: string, content: Uint8Array): Promise<void> {
  for (const [ending, compress] of Object.entries(encodings)) {
    await writeFile(`${file}.${ending}`, await compress(content));
  }
}

export function compressAssets(): Plugin {
  return {
    name: 'compress-assets',
    apply: 'build',
    // Runs once the bundle is on disk, so the copies are made from the very bytes that were
    // written.
    async writeBundle({ dir = '' }, bundle) {
      const files = Object.keys(bundle).filter((name) => /\.(?:js|css)$/.test(name));
      await Promise.all(files.map(async (name) => writeCompressed(join(dir, name), await readFile(join(dir, name)))));
    },
  };
}
