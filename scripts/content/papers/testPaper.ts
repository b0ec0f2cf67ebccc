import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { projectFolder } from '../../../server/settings';
import { digestScript, type Script } from '../../speech/recording';
import { type Compilation, compilePaper } from './compile';
import type { RecordedScript } from './recordingShelf';

export const testPaperText = readFileSync(join(projectFolder, 'scripts/content/papers/testPaper.txt'), 'utf8');

const LINE_MS = 5000;

/** No sound, only its times: every line takes five seconds. */
export function madeUpRecording(script: Script): RecordedScript {
  let durationMs = script.leadMs;
  const times = script.lines.map(({ pauseMs }) => {
    const startMs = durationMs;
    durationMs += LINE_MS + pauseMs;
    return { startMs, endMs: startMs + LINE_MS };
  });
  return { file: 'none.mp3', sha256: digestScript(script).padEnd(64, '0'), durationMs, times };
}

/** Compiles a text without drawings and sound. An edited one that is given the same `ids` keeps its items. */
export const compileTestPaper = (text = testPaperText, ids: Record<string, number> = {}): Compilation =>
  compilePaper({ file: 'test.txt', text, ids, picture: () => undefined, recording: madeUpRecording });
