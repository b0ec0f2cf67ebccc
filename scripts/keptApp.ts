/*
 * Adds to a Vite build two parcels, one of code and one of pictures, and a service worker that the
 * page names by the hashes of both. The hooks share their results through variables of the plugin
 * and rely on Vite's order. `buildStart` packs and names the pictures, `transformIndexHtml` names
 * the code and puts both names into the page, and `writeBundle` writes the parcels under these
 * names once the built files lie on the disk.
 */
import { build } from 'esbuild';
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import type { Plugin } from 'vite';
import { pack, type PackedFile } from '../platform/worker/parcel.ts';
import { writeCompressed } from './compress.ts';

/**
 * It also decides what is packed: a file whose ending is missing here stays out of both parcels.
 */
const types: Readonly<Record<string, string>> = {
  '.css': 'text/css',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
};

/** What the content names is no part of the app. */
export const CONTENT = /^(?:articles|frames|listen\/covers|shop\/goods)\//;

/**
 * The parts run into the hash one after another, so their order changes the name. Callers sort
 * first.
 */
const hashOf = (...parts: readonly (string | Uint8Array)[]): string =>
  parts
    .reduce((hash, part) => hash.update(part), createHash('sha256'))
    .digest('hex')
    .slice(0, 12);

function readFiles(folder: string, names: readonly string[], base: string): PackedFile[] {
  return names.flatMap((name) => {
    // Recursive listings hold folders too. They usually have no ending, so they drop out here
    // before `readFileSync` would throw on them. The HTML page of the bundle drops out as well.
    const type = types[extname(name)];
    return type ? [{ path: `${base}${name}`, type, bytes: new Uint8Array(readFileSync(join(folder, name))) }] : [];
  });
}

/**
 * Packs the app's own code and its pictures into a parcel each, and builds the service worker that keeps them on the phone. The page names the
 * worker together with its parcels.
 */
export function keepAppOnPhones(pictureFolder = 'public/static'): Plugin {
  // Empty until the page is transformed; `writeBundle` then takes it for the name of a file.
  let codeName = '';
  let pictures: Uint8Array<ArrayBuffer>;
  let picturesName = '';
  return {
    name: 'keep-app-on-phones',
    apply: 'build',
    buildStart() {
      // The order of a listing may differ between machines. Sorted, the same pictures give the
      // same parcel and the same name.
      const names = readdirSync(pictureFolder, { recursive: true, encoding: 'utf8' }).sort();
      pictures = pack(
        readFiles(
          pictureFolder,
          names.filter((name) => !CONTENT.test(name)),
          '/static/',
        ),
      );
      picturesName = hashOf(pictures);
    },
    transformIndexHtml: {
      order: 'post',
      handler(_page, { bundle = {} }) {
        // Each name holds a hash of what the file holds.
        codeName = hashOf(...Object.keys(bundle).sort());
        // The query changes as soon as either parcel does, while the path of the worker stays the
        // same.
        const content = `/worker.js?${codeName}.${picturesName}`;
        return [{ tag: 'meta', attrs: { name: 'service-worker', content } }];
      },
    },
    async writeBundle({ dir = '' }, bundle) {
      // The bytes are read back from `dir`, where this hook finds them written. Paths begin at the
      // root of the site: `assets/a.js` becomes `/assets/a.js`.
      const code = pack(readFiles(dir, Object.keys(bundle).sort(), '/'));
      await Promise.all([
        ...Object.entries({ [codeName]: code, [picturesName]: pictures }).map(async ([name, parcel]) => {
          // The name must be the one in the page's meta tag, or the page would point to a parcel
          // that does not exist.
          const file = join(dir, 'assets', `${name}.parcel`);
          await writeFile(file, parcel);
          await writeCompressed(file, parcel);
        }),
        build({
          entryPoints: ['platform/worker/main.ts'],
          outfile: join(dir, 'worker.js'),
          bundle: true,
          minify: true,
        }),
      ]);
    },
  };
}
