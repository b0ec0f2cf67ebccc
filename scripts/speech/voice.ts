import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { toKatakana } from '../../contract/japanese/kana';
import { readJtalkSettings, runOpenJtalk } from '../../server/speech/openJtalk';
import { readToken, traceText, type Trace } from '../content/analyser';
import { endsBeat, readSounds, wordLabels, type Surroundings } from './labels';
import { accentError, readMelody } from './melody';
import { sameKana, type Utterance } from './plan';
import { readWav, trimAndLevel, type Sound } from './sound';

const jtalk = readJtalkSettings();

/** Learners need a little more time than a native speaker takes, most of all for a single kana. */
const RATES = { sentence: 0.92, word: 0.85, kana: 0.7 };

/**
 * The voice learned from whole sentences: it hits the accent of a short word best when its labels speak of more to come.
 * The first that is good enough is taken.
 */
const surroundings: readonly Surroundings[] = [
  { total: '4+12-50', opens: true },
  { total: '2+6-25', opens: true },
  { total: '2+6-25', opens: false },
  { total: '1+3-13', opens: true },
  { total: '1+1-4', opens: false },
];
const GOOD_ENOUGH = 0.5;

export interface Rendition {
  sound: Sound;
  /** Distance from the accent in semitones; 0 where none was asked for. */
  error: number;
}

/** Speaks an utterance; `folder` takes the files on the way. */
export async function speak(utterance: Utterance, folder: string): Promise<Rendition> {
  const { text, kana, pitch = '' } = utterance;
  const trace = kana === undefined ? null : await traceWord(text, kana, folder);
  if (trace !== null && pitch !== '') return speakWord(readSounds(trace.labels), Number.parseInt(pitch, 10), folder);
  const file = join(folder, randomUUID());
  await runOpenJtalk(jtalk, trace?.writing ?? text, { speech: file, rate: RATES.sentence });
  return { sound: trimAndLevel(readWav(readFileSync(file))), error: 0 };
}

/** Finds a writing of the word that the analysis reads as its entry does. */
async function traceWord(text: string, kana: string, folder: string): Promise<Trace & { writing: string }> {
  for (const writing of [text, kana]) {
    const trace = await traceText(writing, folder);
    const reading = trace.words.map((word) => readToken(word).reading).join('');
    if (sameKana(reading, kana)) return { ...trace, writing };
  }
  return { ...(await traceText(toKatakana(kana), folder)), writing: toKatakana(kana) };
}

async function speakWord(sounds: string[], accent: number, folder: string): Promise<Rendition> {
  const beats = sounds.filter(endsBeat).length;
  let best: Rendition | null = null;
  for (const around of surroundings) {
    const file = join(folder, randomUUID());
    const [labels, speech, pitches, durations] = ['lab', 'wav', 'f0', 'dur'].map((ending) => `${file}.${ending}`) as [
      string,
      string,
      string,
      string,
    ];
    writeFileSync(labels, `${wordLabels(sounds, accent, around).join('\n')}\n`);
    const rate = String(beats === 1 ? RATES.kana : RATES.word);
    await run('hts_engine', ['-m', jtalk.voice, '-r', rate, '-ow', speech, '-of', pitches, '-od', durations, labels]);
    const melody = readMelody(readFileSync(pitches), readFileSync(durations, 'utf8'), sounds);
    const error = accentError(melody, accent);
    if (best === null || error < best.error) best = { sound: trimAndLevel(readWav(readFileSync(speech))), error };
    if (error <= GOOD_ENOUGH) break;
  }
  if (best === null) throw new Error('nothing was said');
  return best;
}

/** Small files that any browser plays: a word takes about 3 kB, a sentence 10 kB. */
export async function encodeMp3({ samples, rate }: Sound): Promise<Buffer> {
  const pcm = Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength);
  const input = ['-r', '-s', String(rate / 1000), '--bitwidth', '16', '--signed', '--little-endian', '-m', 'm'];
  return run('lame', ['--quiet', ...input, '--resample', '24', '-b', '32', '-q', '2', '-t', '-', '-'], pcm);
}

function run(program: string, args: string[], input?: Buffer): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const child = spawn(program, args, { stdio: ['pipe', 'pipe', 'ignore'] });
    const chunks: Buffer[] = [];
    child.stdout.on('data', (chunk: Buffer) => chunks.push(chunk));
    child.on('error', (error) => reject(new Error(`${program} is needed to make speech: ${error.message}`)));
    child.on('close', (code) => {
      if (code === 0) resolve(Buffer.concat(chunks));
      else reject(new Error(`${program} ended with ${code}`));
    });
    child.stdin.on('error', () => {});
    child.stdin.end(input);
  });
}
