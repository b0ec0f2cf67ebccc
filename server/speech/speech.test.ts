import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { utimes, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import Fastify, { type InjectOptions } from 'fastify';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { clipName } from '../../contract/speech';
import { installedVoice } from './openJtalk';
import { speechRoutes } from './routes';
import { Speech, type Synthesise } from './speech';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'varnelo-speech-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** Ships a clip for each spoken text; the sound is the text itself, so that a test hears which one came. */
function open(synthesise: Synthesise = () => Promise.reject(new Error('not installed')), cacheBytes?: number) {
  const clips = join(folder, 'clips');
  for (const spoken of ['はし@1', 'はし@2', 'わ', 'ハ', 'ほんをよみます。', '猫がいます。']) {
    const file = join(clips, `${clipName(spoken)}.mp3`);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, spoken);
  }
  // The cat sentence has a clip but no line here: it is found by its own text, the last name that
  // the service tries.
  const index = {
    はし: 'はし@1',
    'はし#7': 'はし@2',
    箸: 'はし@1',
    橋: 'はし@2',
    は: 'ハ',
    'は#8': 'わ',
    '本を読みます。': 'ほんをよみます。',
  };
  writeFileSync(join(clips, 'index.json'), JSON.stringify(index));
  const app = Fastify();
  speechRoutes(app, new Speech({ clips, cache: join(folder, 'cache'), cacheBytes, synthesise }));
  return (query: Record<string, string>, more: InjectOptions = {}) =>
    app.inject({ url: '/speech/word', query, ...more });
}

describe('GET /speech/word', () => {
  it.each([
    ['kana', { text: 'はし' }, 'はし@1'],
    ['a headword', { text: '橋' }, 'はし@2'],
    ['kana with the accent of a homophone', { text: 'はし', pitch: '2' }, 'はし@2'],
    ['kana with the entry of a homophone', { text: 'はし', entry_id: '7' }, 'はし@2'],
    ['a kana of the chart', { text: 'は' }, 'ハ'],
    ['a particle', { text: 'は', entry_id: '8' }, 'わ'],
    ['an accent that no clip has', { text: 'はし', pitch: '0' }, 'はし@1'],
    ['a sentence', { text: '猫がいます。' }, '猫がいます。'],
    ['a sentence that would be misread', { text: '本を読みます。' }, 'ほんをよみます。'],
    ['a sentence with the entry of a word', { text: '猫がいます。', entry_id: '7' }, '猫がいます。'],
  ])('answers %s with its shipped clip', async (_name, query, spoken) => {
    const answer = await open()(query);
    expect(answer.statusCode).toBe(200);
    expect(answer.headers['content-type']).toBe('audio/mpeg');
    expect(answer.headers['access-control-allow-origin']).toBe('*');
    expect(answer.body).toBe(spoken);
  });

  it('sends the part of a clip that a player asks for', async () => {
    const answer = await open()({ text: 'はし' }, { headers: { range: 'bytes=6-7' } });
    expect(answer.statusCode).toBe(206);
    expect(answer.headers['content-range']).toBe('bytes 6-7/8');
    expect(answer.body).toBe('@1');
  });

  it('speaks any other text once and keeps the sound', async () => {
    const spoken: string[] = [];
    const ask = open(async (text, file) => {
      spoken.push(text);
      await writeFile(file, `sound of ${text}`);
    });
    // The spaces are trimmed off, so both requests are for one text and share the running work.
    // The third comes after that has ended and is answered from the cache.
    const answers = await Promise.all([ask({ text: '推し' }), ask({ text: ' 推し ' })]);
    answers.push(await ask({ text: '推し' }));
    expect(answers.map((answer) => answer.body)).toEqual(Array(3).fill('sound of 推し'));
    expect(answers[0]?.headers['content-type']).toMatch(/^audio\/(x-)?wav$/);
    expect(spoken).toEqual(['推し']);
  });

  it('forgets the oldest sounds when there are too many', async () => {
    const spoken: string[] = [];
    const ask = open(async (text, file) => {
      spoken.push(text);
      await writeFile(file, '0123456789');
      // Times of 1, 2 and 3 seconds make the order of age certain, however fast the files are
      // written. The rename into the cache keeps them.
      await utimes(file, spoken.length, spoken.length);
    }, 20);
    // Two sounds of 10 bytes fit into 20. The third makes 30, so 一 goes as the oldest; 三 and 二
    // still come from the cache, and 一 has to be spoken again.
    for (const text of ['一', '二', '三', '三', '二', '一']) expect((await ask({ text })).statusCode).toBe(200);
    expect(spoken).toEqual(['一', '二', '三', '一']);
  });

  it('speaks few texts at a time, and all of them', async () => {
    let speaking = 0;
    let most = 0;
    const ask = open(async (text, file) => {
      speaking += 1;
      most = Math.max(most, speaking);
      await new Promise((done) => setTimeout(done, 5));
      speaking -= 1;
      await writeFile(file, text);
    });
    const answers = await Promise.all(Array.from({ length: 9 }, (_, index) => ask({ text: `文${index}` })));
    expect(answers.map((answer) => answer.body)).toEqual(Array.from({ length: 9 }, (_, index) => `文${index}`));
    expect(most).toBeLessThanOrEqual(2);
  });

  it('speaks for others while somebody wants more than it can speak', async () => {
    let begin!: () => void;
    // A promise runs its function at once, so begin is set before anybody can call it.
    const allHaveAsked = new Promise<void>((done) => (begin = done));
    const ask = open(async (text, file) => {
      await allHaveAsked;
      await writeFile(file, text);
    });
    let refused = 0;
    const askFrom = async (remoteAddress: string, text: string): Promise<string> => {
      const { statusCode, body } = await ask({ text }, { remoteAddress });
      if (statusCode === 404) refused += 1;
      return body;
    };
    const flood = Array.from({ length: 40 }, (_, index) => askFrom('10.6.6.6', `文${index}`));
    // Nothing ends before begin is called: 2 of the 40 are being spoken, 30 wait in line, and 8
    // find no place.
    await expect.poll(() => refused).toBe(8);
    const other = askFrom('10.1.1.1', '推し');
    // The line is full, yet the newcomer from another network gets in and one of the flood gives
    // way, which makes 9. Calling begin any sooner would free places and spoil the count.
    await expect.poll(() => refused).toBe(9);
    begin();
    expect(await other).toBe('推し');
    await Promise.all(flood);
  });

  it('says so when a text cannot be spoken, and keeps nothing of it', async () => {
    const ask = open(async (_text, file) => {
      await writeFile(file, 'half a sound');
      throw new Error('broke off');
    });
    // The second 推し fails like the first, not by finding half a sound in the cache. 301 characters
    // are one too many and never reach the synthesiser. The word constructor is a property that
    // every plain object inherits, and must not be taken for a line of the index.
    for (const text of ['推し', '推し', 'あ'.repeat(301), 'constructor']) {
      const answer = await ask({ text });
      expect(answer.statusCode).toBe(404);
      expect(answer.json()).toEqual({ code: 0, msg: 'speech_unavailable', data: null });
    }
    // Folders may stay, since they are made before the synthesiser is called; only files count,
    // the .part ones included.
    const left = readdirSync(join(folder, 'cache'), { recursive: true, withFileTypes: true });
    expect(left.filter((entry) => entry.isFile())).toEqual([]);
  });

  it('refuses an empty text', async () => {
    expect((await open()({ text: ' ' })).statusCode).toBe(400);
    expect((await open()({})).statusCode).toBe(400);
  });
});

it('speaks whatever a text says with the program that is installed, also after its shell has died', async () => {
  // Programs are now looked up in the test's folder alone, which has no open_jtalk yet: the first
  // call finds no sound file and fails with ENOENT. /bin/sh is started by its full path and is not
  // affected.
  vi.stubEnv('PATH', folder);
  onTestFinished(() => void vi.unstubAllEnvs());
  const speak = installedVoice({ voice: 'a voice', dictionary: 'a dictionary' });
  // A space, and a backslash before an n, must reach the program as they are, which needs `read
  // -r` and the quotes in the shell's script.
  const file = join(folder, 'speech\\n of 1.wav');
  await expect(speak('推し', file)).rejects.toThrow('ENOENT');

  // Takes the place of open_jtalk: $2 is the dictionary, $4 the voice and $6 the file. Its parent
  // is the subshell for one text, and the fourth field of that one's stat is the shell that reads
  // the lines, which 死 kills. The size goes into the head as one octal byte; for 満 it is measured
  // before the sound is cut short, so the head promises more than follows.
  const lines = [
    '#!/bin/sh',
    'read -r text',
    'read -r _ _ _ shell _ < /proc/$PPID/stat',
    'if [ "$text" = 死 ]; then kill $shell; fi',
    'sound="$2, $4: $text"',
    'size=$(printf %s "$sound" | /usr/bin/wc -c)',
    'if [ "$text" = 満 ]; then sound=half; fi',
    'printf "RIFF\\\\$(printf %o $size)\\0\\0\\0%s" "$sound" > "$6"',
  ];
  writeFileSync(join(folder, 'open_jtalk'), lines.join('\n'), { mode: 0o755 });
  // Quotes, $( ) and backticks must be spoken, not run, and a line break becomes a space, or the
  // rest would be read as the next number. 死 still gets its sound, because the subshell outlives
  // the shell that was killed.
  for (const text of ['推し', '$(exit 3) %s"\' `exit 3`;exit 3', '一\n二', '死']) {
    await speak(text, file);
    expect(readFileSync(file, 'utf8').slice(8)).toBe(`a dictionary, a voice: ${text.replace('\n', ' ')}`);
  }
  // Until the end of the old shell is noticed, a call may still go to it and fail. String turns
  // that failure into a text without 生, so the poll asks again until a new shell answers.
  await expect.poll(() => speak('生', file).then(() => readFileSync(file, 'utf8'), String)).toContain(': 生');
  await expect(speak('満', file)).rejects.toThrow('is not whole');
  // Both run at the same time in one shell, and each call waits for its own number.
  const others = ['三', '四'].map((name) => join(folder, name));
  await Promise.all(others.map((other) => speak('五', other)));
  expect(others.every(existsSync)).toBe(true);
});

it('ends no server where too many files are open', () => {
  // The shell is started by the first call to speak, not by installedVoice, so by then no file can
  // be opened any more. An error event that nobody listens to would end this process before it
  // prints.
  const server = `
    import { openSync } from 'node:fs';
    import { installedVoice } from './server/speech/openJtalk.ts';
    const speak = installedVoice();
    try { for (;;) openSync('/dev/null'); } catch {}
    await speak('推し', 'nowhere').catch(() => {});
    setImmediate(() => console.log('goes on'));`;
  // The limit is set in a shell that exec then replaces with node, so it holds for that process
  // and not for the test runner.
  const start = 'ulimit -n 200; exec "$0" --import tsx --input-type=module -e "$1"';
  expect(execFileSync('/bin/sh', ['-c', start, process.execPath, server], { encoding: 'utf8' })).toBe('goes on\n');
});
