/*
 * Walks the imports depth first from each source file in the folders, carrying the way it came by.
 * A file met again on its own way closes a circle.
 */
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Names every circle of imports. Those of types count too, which ESLint's rules pass over. */
const FOLDERS = ['app', 'contract', 'e2e', 'platform', 'scripts', 'server'];

const isFile = (path: string): boolean => existsSync(path) && statSync(path).isFile();

/**
 * Sees only relative paths in single quotes. `./pen` is tried as `pen.ts` first, then as it
 * stands, which finds `.vue` and `.js`; what is neither is dropped.
 */
const importsOf = (file: string): string[] =>
  [...readFileSync(file, 'utf8').matchAll(/^(?:import|export)\b[^;'`]*'(\.[^']*)';/gm)]
    .map(([, target]) => join(dirname(file), target!))
    .flatMap((path) => [`${path}.ts`, path].find(isFile) ?? []);

/**
 * Files whose imports have all been followed. Without it, shared files would be walked again on
 * every way to them.
 */
const done = new Set<string>();

function visit(file: string, way: string[]): void {
  if (way.includes(file)) {
    // If a leads to b, b to c and c back to b, this prints b → c → b, without a. Only the exit
    // code is set, so the search goes on to further circles.
    console.error(`A circle of imports: ${[...way.slice(way.indexOf(file)), file].join(' → ')}`);
    process.exitCode = 1;
  } else if (!done.has(file)) {
    for (const target of new Set(importsOf(file))) visit(target, [...way, file]);
    done.add(file);
  }
}

for (const folder of FOLDERS) {
  for (const name of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    if (/\.(ts|vue)$/.test(name)) visit(join(folder, name), []);
  }
}
