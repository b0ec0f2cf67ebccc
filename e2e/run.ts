import { readdir } from 'node:fs/promises';
import { basename } from 'node:path';
import { launchBrowser, type Roads, Walk } from './browser';

/** Walks all roads, or those of the files that are named: `tsx e2e/run.ts platform`. */
const ENDING = '.e2e.ts';
const ROAD_TIMEOUT_MS = 90_000;

const wanted = process.argv.slice(2).map((name) => basename(name, ENDING));
const files = (await readdir(import.meta.dirname))
  .filter((file) => file.endsWith(ENDING))
  .map((file) => basename(file, ENDING))
  .filter((name) => wanted.length === 0 || wanted.includes(name))
  .sort();
const unknown = wanted.filter((name) => !files.includes(name));
if (unknown.length > 0) throw new Error(`No such roads: ${unknown.join(', ')}`);

let passed = 0;
let failed = 0;
const { browser, close } = await launchBrowser();

for (const file of files) {
  const { default: roads } = (await import(`./${file}${ENDING}`)) as { default: Roads };
  for (const [name, road] of Object.entries(roads)) {
    const startedAt = performance.now();
    const walk = new Walk(browser);
    let timer: ReturnType<typeof setTimeout> | undefined;
    const late = new Promise<never>((_resolve, reject) => {
      timer = setTimeout(() => reject(new Error('The road took too long')), ROAD_TIMEOUT_MS);
    });
    try {
      await Promise.race([road(walk), late]);
      passed++;
      console.log(`✓ ${file}: ${name} (${Math.round(performance.now() - startedAt)} ms)`);
    } catch (error) {
      failed++;
      console.log(`✗ ${file}: ${name}`);
      console.error(error);
      await walk.screenshot(`${file} ${name}`);
    } finally {
      clearTimeout(timer);
      await walk.end();
    }
  }
}

await close();
console.log(`${passed} passed, ${failed} failed`);
process.exit(failed > 0 || passed === 0 ? 1 : 0);
