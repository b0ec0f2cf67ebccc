/*
 * Checks the files on disk against each other without compiling anything. Paths are relative, so
 * the tests must run from the project's root.
 */
import { existsSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import type { CompiledEntry, CompiledWordbook } from '../../contract/content';
import { clipName } from '../../contract/speech';
import { planSpeech } from '../speech/plan';
import { digestSources, SOURCES_FILE } from './sources';

const readJson = (file: string): unknown => JSON.parse(readFileSync(file, 'utf8'));

// Compares only the digest of the sources with the stored one, not the compiled files themselves.
it('ships what people last wrote (else run "npm run content" and "npm run speech")', () => {
  expect(readJson(SOURCES_FILE)).toEqual({ digest: digestSources() });
});

// Collects the missing clips in a list, so that a failure names each of them.
it('lets every kana, word, example and phrase be heard on a fresh install', () => {
  const entries = readJson('content/compiled/dictionary.json') as CompiledEntry[];
  const { utterances } = planSpeech(entries, readJson('content/compiled/spoken.json') as Record<string, string>);
  const silent = [...utterances.keys()].filter((spoken) => !existsSync(`content/speech/${clipName(spoken)}.mp3`));
  expect(silent).toEqual([]);
});

// Books of level 0 may lack a cover or share one. Covers start with a slash, as they are appended
// straight to "public".
it('gives each level a cover of its own, and ships every cover it names', () => {
  const books = readJson('content/compiled/wordbooks.json') as CompiledWordbook[];
  const levels = books.filter(({ level }) => level > 0).map(({ cover }) => cover);
  expect(new Set(levels).size).toBe(5);
  const missing = books.filter(({ cover }) => cover && !existsSync(`public${cover}`));
  expect([levels.filter((cover) => !cover), missing]).toEqual([[], []]);
});
