/*
 * Brings the folder of spoken clips in line with the compiled content. `planSpeech` yields the
 * utterances, `wanted` maps each target file to its utterance, and only files that don't exist yet
 * are spoken, several at a time. Afterwards clips that are no longer wanted are deleted and the
 * index is written.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, relative } from 'node:path';
import type { CompiledEntry } from '../../contract/content';
import type { CompiledListening } from '../../contract/listening';
import { clipName } from '../../contract/speech';
import { runPool } from '../pool';
import { needPrograms } from '../programs';
import { planSpeech } from './plan';
import { encodeClip, prepareVoice, speak } from './voice';

const CLIPS = 'content/speech';
const COMPILED = 'content/compiled';

/** Two kana of the chart have files of their own, named by the app. */
const kanaFiles = { ト: 'public/static/audio/kana/to-883a2373.mp3', ル: 'public/static/audio/kana/ru-02cffc84.mp3' };

const readJson = <Value>(name: string): Value => JSON.parse(readFileSync(join(COMPILED, name), 'utf8')) as Value;
const entries = [...readJson<CompiledEntry[]>('dictionary.json'), ...readJson<CompiledEntry[]>('reserve.json')];
const { articles } = readJson<CompiledListening>('listening.json');
const { utterances, index } = planSpeech(entries, readJson<Record<string, string>>('spoken.json'), articles);

const wanted = new Map(
  [...utterances].map(([spoken, utterance]) => [join(CLIPS, `${clipName(spoken)}.mp3`), utterance]),
);
for (const [kana, file] of Object.entries(kanaFiles)) wanted.set(file, { text: kana, kana, pitch: '0' });
/**
 * Existence is the whole test: a clip already there is kept, so delete it to have it spoken anew.
 */
const missing = [...wanted].filter(([file]) => !existsSync(file));

const MOST_FAILURES = 10;
let failures = 0;
let done = 0;
// With nothing to make, the run needs none of the programs.
if (missing.length > 0) {
  needPrograms('open_jtalk', 'hts_engine', 'lame', 'cc');
  await prepareVoice();
}
await runPool(missing, async ([file, utterance]) => {
  // Several texts are in work at once, so each gets a folder of its own.
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-speech-'));
  try {
    const clip = await encodeClip(await speak(utterance, folder), folder);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, clip);
  } catch (error) {
    // Up to ten failures are reported and passed over; the eleventh throws, which ends the script
    // before anything is removed or the index written.
    failures += 1;
    console.error(`${utterance.text}: ${error instanceof Error ? error.message : String(error)}`);
    // A program that isn't installed fails for every text.
    if (failures > MOST_FAILURES) throw error;
  } finally {
    rmSync(folder, { recursive: true });
  }
  done += 1;
  if (done % 500 === 0) console.log(`${done} of ${missing.length}`);
});

const clips = readdirSync(CLIPS, { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.mp3'));
/**
 * Only names under `CLIPS` are looked at, so the two kana files, which lie elsewhere, are never
 * removed.
 */
const unused = clips.filter((name) => !wanted.has(join(CLIPS, name)));
for (const name of unused) rmSync(join(CLIPS, name));
writeFileSync(join(CLIPS, 'index.json'), `${JSON.stringify(index, null, 1)}\n`);
console.log(
  `${wanted.size} clips in ${relative('.', CLIPS)}: ${missing.length - failures} made, ${unused.length} removed, ${failures} failed`,
);
// The index is written by now even if some clips failed; the next run finds those still missing
// and tries them again.
if (failures > 0) process.exitCode = 1;
