import { spawn } from 'node:child_process';
import type { JtalkSettings } from '../../server/speech/openJtalk';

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
