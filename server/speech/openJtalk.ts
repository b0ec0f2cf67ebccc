import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import type { Socket } from 'node:net';
import { resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { projectFolder } from '../settings';
import type { Synthesise } from './speech';

export interface JtalkSettings {
  voice: string;
  dictionary: string;
}

export function readJtalkSettings(env: NodeJS.ProcessEnv = process.env): JtalkSettings {
  return {
    voice: resolve(projectFolder, env['VARNELO_VOICE'] ?? 'content/speech/voice/mei_normal.htsvoice'),
    dictionary: env['VARNELO_JTALK_DICTIONARY'] ?? '/var/lib/mecab/dic/open-jtalk/naist-jdic',
  };
}

const TIME_LIMIT_MS = 15_000;

/** Of a WAV, whose head tells how much follows. */
const HEAD_BYTES = 8;

/**
 * Takes a number, a file and a text, a line each, and tells the number when the program has ended. The more memory a program has, the longer it takes
 * to start another: the server would keep everybody waiting for some hundredths of a second. A shell has next to none.
 */
const SPEAKER = `
while read -r no && IFS= read -r file && IFS= read -r text; do
  (ulimit -t 15; printf '%s\\n' "$text" | open_jtalk -x "$0" -m "$1" -ow "$file" >&2; echo "$no") &
done`;

/** Speaks texts where Open JTalk is installed. It reads one line of up to 1023 bytes. */
export function installedVoice({ voice, dictionary } = readJtalkSettings()): Synthesise {
  let speaker: ChildProcess | undefined;
  let count = 0;

  const start = (): ChildProcess => {
    const shell = spawn('/bin/sh', ['-c', SPEAKER, dictionary, voice], { stdio: ['pipe', 'pipe', 'ignore'] });
    // First of all: while too many files are open it has no streams either, and what follows breaks off.
    shell.on('error', () => {});
    createInterface(shell.stdout).on('line', (no) => shell.emit(no));
    // What is written to one that has ended is answered by its end.
    shell.stdin.on('error', () => {});
    shell.on('close', () => {
      speaker = undefined;
      shell.emit('error', new Error('The shell has ended'));
    });
    // It ends when the server does, which need not wait for that.
    for (const part of [shell, shell.stdin as Socket, shell.stdout as Socket]) part.unref();
    return shell;
  };

  return async (text, file) => {
    speaker ??= start();
    const no = `${(count += 1)}`;
    speaker.stdin!.write(`${no}\n${file}\n${text.replace(/\s+/g, ' ')}\n`);
    await once(speaker, no, { signal: AbortSignal.timeout(TIME_LIMIT_MS) });
    // Where it can't speak there is no sound, or an empty one. It doesn't notice that the disk is full.
    const sound = await readFile(file);
    if (sound.length !== HEAD_BYTES + sound.readUInt32LE(4)) throw new Error(`${file} is not whole`);
  };
}
