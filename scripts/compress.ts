import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import type { Plugin } from 'vite';

const encodings = { br: promisify(brotliCompress), gz: (text: Buffer) => promisify(gzip)(text, { level: 9 }) };

/** Lays a compressed copy beside each script and style; the server prefers it where the browser can read it. */
export function compressAssets(): Plugin {
  return {
    name: 'compress-assets',
    apply: 'build',
    async writeBundle({ dir = '' }, bundle) {
      const files = Object.keys(bundle).filter((name) => /\.(?:js|css)$/.test(name));
      await Promise.all(
        files.map(async (name) => {
          const text = await readFile(join(dir, name));
          for (const [ending, compress] of Object.entries(encodings)) {
            await writeFile(join(dir, `${name}.${ending}`), await compress(text));
          }
        }),
      );
    },
  };
}
