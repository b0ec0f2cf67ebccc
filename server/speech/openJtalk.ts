import { type ChildProcess, spawn } from 'node:child_process';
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

/**
 * Takes a file and a text, a line each, and tells of the file when it is written. The more memory a program has, the longer it takes to start another:
 * the server would keep everybody waiting for some hundredths of a second. A shell has next to none.
 */
const SPEAKER = `
while IFS= read -r file && IFS= read -r text; do
  (ulimit -t 15; printf '%s\\n' "$text" | open_jtalk -x "$0" -m "$1" -ow "$file" >&2; echo "$? $file") &
done`;

/** Speaks texts where Open JTalk is installed. It reads one line of up to 1023 bytes. */
export function installedVoice({ voice, dictionary } = readJtalkSettings()): Synthesise {
  const speaking = new Map<string, (code: string) => void>();
  let speaker: ChildProcess | undefined;

  const start = (): ChildProcess => {
    const shell = spawn('/bin/sh', ['-c', SPEAKER, dictionary, voice], { stdio: ['pipe', 'pipe', 'ignore'] });
    shell.on('error', () => {});
    createInterface(shell.stdout).on('line', (line) => {
      const [code, file] = line.split(/ (.*)/) as [string, string];
      speaking.get(file)!(code);
    });
    // What is written to one that has ended is answered by its end.
    shell.stdin.on('error', () => {});
    shell.on('close', () => {
      speaker = undefined;
      for (const end of speaking.values()) end('its shell');
    });
    // It ends when the server does, which need not wait for that.
    for (const part of [shell, shell.stdin as Socket, shell.stdout as Socket]) part.unref();
    return shell;
  };

  return async (text, file) => {
    speaker ??= start();
    speaker.stdin!.write(`${file}\n${text.replace(/\s+/g, ' ')}\n`);
    const code = await new Promise<string>((end) => speaking.set(file, end));
    speaking.delete(file);
    if (code !== '0') throw new Error(`open_jtalk ended with ${code}`);
  };
}
