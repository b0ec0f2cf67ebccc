import { readdir } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { basename } from 'node:path';
import type { Browser } from 'playwright-core';
import { launchBrowser, type Roads, Walk } from './browser';

/** Walks all roads, or those of the files that are named: `tsx e2e/run.ts platform`. A few browsers share them, one road each at a time. */
const ENDING = '.e2e.ts';
const ROAD_TIMEOUT_MS = 90_000;
const BROWSERS = Math.min(4, Math.ceil(availableParallelism() / 2));
/** They record: on a busy machine a browser drops parts of a take. These roads are walked last, and one by one. */
const ALONE = ['platform', 'voice'];

const wanted = process.argv.slice(2).map((name) => basename(name, ENDING));
const files = (await readdir(import.meta.dirname))
  .filter((file) => file.endsWith(ENDING))
  .map((file) => basename(file, ENDING))
  .filter((name) => wanted.length === 0 || wanted.includes(name))
  .sort();
const unknown = wanted.filter((name) => !files.includes(name));
if (unknown.length > 0) throw new Error(`No such roads: ${unknown.join(', ')}`);

type Road = [name: string, road: Roads[string]];

const together: Road[] = [];
const alone: Road[] = [];
for (const file of files) {
  const { default: found } = (await import(`./${file}${ENDING}`)) as { default: Roads };
  for (const [name, road] of Object.entries(found)) {
    (ALONE.includes(file) ? alone : together).push([`${file}: ${name}`, road]);
  }
}

async function walk(browser: Browser, name: string, road: Roads[string]): Promise<boolean> {
  const startedAt = performance.now();
  const walker = new Walk(browser);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error('The road took too long')), ROAD_TIMEOUT_MS);
  });
  try {
    await Promise.race([road(walker), late]);
    console.log(`✓ ${name} (${Math.round(performance.now() - startedAt)} ms)`);
    return true;
  } catch (error) {
    console.log(`✗ ${name}`);
    console.error(error);
    await walker.screenshot(name);
    return false;
  } finally {
    clearTimeout(timer);
    await walker.end();
  }
}

let passed = 0;
async function walkAll(roads: Road[], browsers: number): Promise<void> {
  const ahead = roads.values();
  await Promise.all(
    Array.from({ length: Math.min(browsers, roads.length) }, async () => {
      const { browser, close } = await launchBrowser();
      for (const [name, road] of ahead) if (await walk(browser, name, road)) passed += 1;
      await close();
    }),
  );
}
await walkAll(together, BROWSERS);
await walkAll(alone, 1);

const failed = together.length + alone.length - passed;
console.log(`${passed} passed, ${failed} failed`);
process.exit(failed === 0 && passed > 0 ? 0 : 1);
