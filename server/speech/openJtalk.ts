import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { projectFolder } from '../settings';
import type { Synthesise } from './speech';

interface JtalkSettings {
  voice: string;
  dictionary: string;
}

export function readJtalkSettings(env: NodeJS.ProcessEnv = process.env): JtalkSettings {
  return {
    voice: resolve(projectFolder, env['VARNELO_VOICE'] ?? 'content/speech/voice/mei_normal.htsvoice'),
    dictionary: env['VARNELO_JTALK_DICTIONARY'] ?? '/var/lib/mecab/dic/open-jtalk/naist-jdic',
  };
}

interface JtalkOutput {
  /** File for the speech, as WAV. */
  speech?: string;
  /** File for the text analysis and the labels it leads to. */
  trace?: string;
  /** 1 is the usual speed. */
  rate?: number;
  /** Semitones above the voice's own height. */
  pitch?: number;
  /** The all-pass constant, from 0 to 1: the larger it is, the larger the speaker seems. */
  timbre?: number;
}

const TIME_LIMIT_MS = 15_000;

/** Runs Open JTalk once. The text goes to its standard input: it reads one line of up to 1023 bytes. */
export function runOpenJtalk(settings: JtalkSettings, text: string, output: JtalkOutput): Promise<void> {
  const args = ['-x', settings.dictionary, '-m', settings.voice];
  if (output.speech !== undefined) args.push('-ow', output.speech);
  if (output.trace !== undefined) args.push('-ot', output.trace);
  if (output.rate !== undefined) args.push('-r', String(output.rate));
  if (output.pitch !== undefined) args.push('-fm', String(output.pitch));
  if (output.timbre !== undefined) args.push('-a', String(output.timbre));
  return new Promise((done, fail) => {
    const jtalk = spawn('open_jtalk', args, { stdio: ['pipe', 'ignore', 'ignore'], timeout: TIME_LIMIT_MS });
    jtalk.on('error', fail);
    jtalk.on('close', (code) => (code === 0 ? done() : fail(new Error(`open_jtalk ended with ${code}`))));
    // A program that ends at once closes its input; the exit code tells what happened.
    jtalk.stdin.on('error', () => {});
    jtalk.stdin.end(`${text.replace(/\s+/g, ' ')}\n`);
  });
}

/**
 * Speaks texts with what is installed when the server starts. Where something is missing it stays silent without another try: to start a program
 * keeps everybody waiting, even one that is not there.
 */
export function installedVoice(settings = readJtalkSettings()): Synthesise {
  let missing = [settings.voice, settings.dictionary].find((path) => !existsSync(path));
  return async (text, file) => {
    if (missing) throw new Error(`${missing} is not installed`);
    await runOpenJtalk(settings, text, { speech: file }).catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') missing = 'open_jtalk';
      throw error;
    });
  };
}
