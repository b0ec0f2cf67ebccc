import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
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

/**
 * Takes a number, a file and a text, a line each, and tells of the number when the file is written. The more memory a program has, the longer it takes
 * to start another: the server would keep everybody waiting for some hundredths of a second. A shell has next to none.
 */
const SPEAKER = `
while read -r no && IFS= read -r file && IFS= read -r text; do
  (ulimit -t 15; printf '%s\\n' "$text" | open_jtalk -x "$0" -m "$1" -ow "$file" >&2; echo "$no $?") &
done`;

/** Speaks texts where Open JTalk is installed. It reads one line of up to 1023 bytes. */
export function installedVoice({ voice, dictionary } = readJtalkSettings()): Synthesise {
  let speaker: ChildProcess | undefined;
  let count = 0;

  const start = (): ChildProcess => {
    const shell = spawn('/bin/sh', ['-c', SPEAKER, dictionary, voice], { stdio: ['pipe', 'pipe', 'ignore'] });
    createInterface(shell.stdout).on('line', (line) => {
      const [no, code] = line.split(' ') as [string, string];
      shell.emit(no, code);
    });
    // What is written to one that has ended is answered by its end.
    shell.stdin.on('error', () => {});
    shell.on('error', () => {});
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
    const [code] = (await once(speaker, no, { signal: AbortSignal.timeout(TIME_LIMIT_MS) })) as [string];
    if (code !== '0') throw new Error(`open_jtalk ended with ${code}`);
  };
}
