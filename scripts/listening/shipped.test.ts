import { existsSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { CompiledEntry } from '../../contract/content';
import type { CompiledListening } from '../../contract/listening';
import { clipName, type SpeechIndex } from '../../contract/speech';
import { COMPILED_FILE, digestListening, MEDIA } from './sources';

const readJson = (file: string): unknown => JSON.parse(readFileSync(file, 'utf8'));
const shipped = readJson(COMPILED_FILE) as CompiledListening & { digest: string };
const materials = [...shipped.dialogues, ...shipped.articles];

it('ships what people last wrote (else run "npm run listening" and "npm run speech")', () => {
  expect(shipped.digest).toBe(digestListening());
});

it('has every cover and sound that it names, and a clip for each sentence of an article', () => {
  const index = readJson('content/speech/index.json') as SpeechIndex;
  const sounds = materials.flatMap((material) => [material, ...material.lines].flatMap(({ sound }) => sound || []));
  const files = [
    ...[...shipped.groups, ...shipped.scenes, ...materials].map(({ cover }) => join('public', cover)),
    ...sounds.map((sound) => join(MEDIA, sound)),
    ...shipped.articles.flatMap(({ lines }) =>
      lines.map(({ jp }) => `content/speech/${clipName(index[jp] ?? jp)}.mp3`),
    ),
  ];
  expect(files.filter((file) => !existsSync(file))).toEqual([]);
});

it('knows the length of each sound', () => {
  for (const { sound, duration_ms } of shipped.dialogues)
    expect(statSync(join(MEDIA, sound)).size / 4).toBe(duration_ms);
});

it('points to entries that the dictionary still has (else run "npm run listening")', () => {
  const entries = readJson('content/compiled/dictionary.json') as CompiledEntry[];
  const headwords = new Map(entries.map(({ id, headword }) => [id, headword]));
  const words = materials.flatMap(({ lines }) => lines.flatMap((line) => line.words));
  expect(words.filter(({ entry_id }) => entry_id && !headwords.has(entry_id))).toEqual([]);
  const keyWords = materials.flatMap(({ vocab }) => vocab);
  expect(keyWords.filter(({ entry_id, text }) => headwords.get(entry_id) !== text)).toEqual([]);
});
