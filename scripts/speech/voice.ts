import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { toKatakana } from '../../contract/japanese/kana';
import { readJtalkSettings } from '../../server/speech/openJtalk';
import { runOpenJtalk } from './openJtalk';
import { readToken, traceText, type Trace } from '../content/analyser';
import { endsBeat, readSounds, wordLabels } from './labels';
import { FRAME_S, intone, intoneBeat, readSpans } from './melody';
import { sameKana, type Utterance } from './plan';
import { readWav, trimAndLevel, type Sound } from './sound';

const jtalk = readJtalkSettings();

/** Learners need a little more time than a native speaker takes, most of all for a single kana. */
const RATES = { sentence: 0.92, word: 0.85 };
const KANA_S = 0.35;

/** For each second. The rate is constant, which makes seeks exact. */
export const MP3_KILOBITS = 32;

const INTONE_SOURCE = 'scripts/speech/intone.c';
const INTONE = 'node_modules/.cache/varnelo/intone';

/** Builds the small program that speaks with a given melody. */
export async function prepareVoice(): Promise<void> {
  if (existsSync(INTONE) && statSync(INTONE).mtimeMs > statSync(INTONE_SOURCE).mtimeMs) return;
  mkdirSync(dirname(INTONE), { recursive: true });
  await run('cc', ['-O2', '-o', INTONE, INTONE_SOURCE, '-lHTSEngine', '-lm']);
}

/** Speaks an utterance; `folder` takes the files on the way. */
export async function speak({ text, kana, pitch = '' }: Utterance, folder: string): Promise<Sound> {
  const trace = kana === undefined ? null : await traceWord(text, kana, folder);
  if (trace !== null && pitch !== '') return speakWord(readSounds(trace.labels), Number.parseInt(pitch, 10), folder);
  const file = join(folder, 'text.wav');
  await runOpenJtalk(jtalk, trace?.writing ?? text, { speech: file, rate: RATES.sentence });
  return trimAndLevel(readWav(readFileSync(file)));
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

async function speakWord(sounds: string[], accent: number, folder: string): Promise<Sound> {
  const file = (name: string): string => join(folder, name);
  const [labels, pitches, durations] = [file('labels'), file('pitches'), file('durations')];
  const isKana = sounds.filter(endsBeat).length === 1;
  // ン alone is over before it is heard, however slowly it is spoken.
  const said = isKana && sounds[0] === 'N' ? ['N', 'N', 'N', 'N'] : sounds;
  writeFileSync(labels, `${wordLabels(said, accent).join('\n')}\n`);
  const engine = ['-m', jtalk.voice, '-of', pitches, '-od', durations];
  let rate = String(RATES.word);
  await run('hts_engine', [...engine, '-r', rate, labels]);
  if (isKana) {
    // Kana differ in length: said alone, all get the same time.
    rate = String((RATES.word * secondsOf(readFileSync(durations, 'utf8'))) / KANA_S);
    await run('hts_engine', [...engine, '-r', rate, labels]);
  }
  const voice = readFloats(readFileSync(pitches));
  const melody = isKana ? intoneBeat(voice, accent) : intone(voice, readFileSync(durations, 'utf8'), said, accent);
  writeFileSync(file('melody'), Float32Array.from(melody));
  await run(INTONE, [jtalk.voice, labels, rate, file('melody'), file('word.wav')]);
  return trimAndLevel(readWav(readFileSync(file('word.wav'))));
}

function secondsOf(durations: string): number {
  const spans = readSpans(durations);
  return ((spans.at(-1)?.end ?? 0) - (spans[0]?.start ?? 0)) * FRAME_S;
}

function readFloats(file: Buffer): number[] {
  return Array.from({ length: file.length / 4 }, (_, index) => file.readFloatLE(index * 4));
}

/** At a constant rate, so that a place in the file tells its time. */
export const encodeMp3 = (sound: Sound, kilobits = MP3_KILOBITS): Promise<Buffer> =>
  runLame(sound, ['--resample', '24', '-b', String(kilobits), '-t'], '-');

/**
 * There are thousands of clips, so each is as small as clear speech allows: a word takes about 2 kB, a sentence 6 kB.
 * With a varying rate players learn the length from the first frame, which `lame` fills in only when it writes to a file.
 */
export async function encodeClip(sound: Sound, folder: string): Promise<Buffer> {
  const file = join(folder, 'clip.mp3');
  await runLame(sound, ['--resample', '16', '--lowpass', '7', '--abr', '18'], file);
  return readFileSync(file);
}

function runLame({ samples, rate }: Sound, settings: string[], output: string): Promise<Buffer> {
  const pcm = Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength);
  const input = ['-r', '-s', String(rate / 1000), '--bitwidth', '16', '--signed', '--little-endian', '-m', 'm'];
  return run('lame', ['--quiet', ...input, ...settings, '-q', '2', '-', output], pcm);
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
