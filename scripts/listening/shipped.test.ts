/*
 * Holds the compiled listening material against what lies on disk: the texts it was compiled from,
 * the covers, sounds and films it names, and the compiled dictionary. The compiled file is read
 * once, while the module loads, so if it is absent or no JSON, none of these tests runs. Nothing
 * is built or repaired here.
 */
import { existsSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { BufferSource, Input, MP4 } from 'mediabunny';
import { expect, it } from 'vitest';
import type { CompiledEntry } from '../../contract/content';
import type { CompiledListening } from '../../contract/listening';
import { clipName, type SpeechIndex } from '../../contract/speech';
import { COMPILED_FILE, digestListening, MEDIA } from './sources';

const readJson = (file: string): unknown => JSON.parse(readFileSync(file, 'utf8'));
const shipped = readJson(COMPILED_FILE) as CompiledListening & { digest: string };
const materials = [...shipped.dialogues, ...shipped.articles, ...shipped.videos];

it('ships what people last wrote (else run "npm run listening" and "npm run speech")', () => {
  expect(shipped.digest).toBe(digestListening());
});

it('has every cover and sound that it names, and a clip for each sentence of an article', () => {
  const index = readJson('content/speech/index.json') as SpeechIndex;
  // Materials and their lines may both name a sound; an empty or absent one turns into `[]`, which
  // `flatMap` drops.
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
  // Four bytes make a millisecond, which is a constant 32 kbit/s: 48,000 bytes must be noted as
  // exactly 12,000 ms.
  for (const { sound, duration_ms } of shipped.dialogues)
    expect(statSync(join(MEDIA, sound)).size / 4).toBe(duration_ms);
});

it('has films that are small, can start before they have loaded, and last as long as it says', async () => {
  // Without this, an empty list would pass, as the loop would check nothing.
  expect(shipped.videos.length).toBeGreaterThan(0);
  for (const { sound, duration_ms, lines } of shipped.videos) {
    const file = readFileSync(join(MEDIA, sound));
    expect(file.length).toBeLessThan(2_000_000);
    // A player needs the `moov` index before it can decode the samples in `mdat`.
    expect(file.indexOf('moov')).toBeLessThan(file.indexOf('mdat'));
    const lengthMs = (await new Input({ source: new BufferSource(file), formats: [MP4] }).computeDuration()) * 1000;
    expect(lengthMs).toBeGreaterThan(lines.at(-1)!.end_ms);
    expect(Math.abs(lengthMs - duration_ms)).toBeLessThan(100);
  }
});

it('points to entries that the dictionary still has (else run "npm run listening")', () => {
  const entries = readJson('content/compiled/dictionary.json') as CompiledEntry[];
  const headwords = new Map(entries.map(({ id, headword }) => [id, headword]));
  const words = materials.flatMap(({ lines }) => lines.flatMap((line) => line.words));
  // An `entry_id` of 0 marks a word without an entry, so it is passed over.
  expect(words.filter(({ entry_id }) => entry_id && !headwords.has(entry_id))).toEqual([]);
  const keyWords = materials.flatMap(({ vocab }) => vocab);
  expect(keyWords.filter(({ entry_id, text }) => headwords.get(entry_id) !== text)).toEqual([]);
});
