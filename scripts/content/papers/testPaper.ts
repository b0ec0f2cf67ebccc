import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { CompiledPaper, PaperItem } from '../../../contract/exam/paper';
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

/** The paper as a correction may leave it: the printed options of each question stand the other way round. */
export function withOptionsReversed(paper: CompiledPaper): CompiledPaper {
  const reversed = (item: PaperItem): PaperItem => {
    if (item.heard || item.options.length === 0) return item;
    const keys = item.options.map(({ key }) => key);
    const options = item.options.toReversed().map((option, at) => ({ ...option, key: keys[at]! }));
    return { ...item, options, answers: item.answers.map((key) => keys.toReversed()[keys.indexOf(key)]!) };
  };
  const sections = paper.sections.map((section) => ({
    ...section,
    sets: section.sets.map((set) => ({ ...set, items: set.items.map(reversed) })),
  }));
  return { ...paper, sections };
}

/** Compiles a text without drawings and sound. An edited one that is given the same `ids` keeps its items. */
export const compileTestPaper = (text = testPaperText, ids: Record<string, number> = {}): Compilation =>
  compilePaper({ file: 'test.txt', text, ids, picture: () => undefined, recording: madeUpRecording });
