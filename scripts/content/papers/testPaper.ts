import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { projectFolder } from '../../../server/settings';
import { type Compilation, compilePaper } from './compile';

export const testPaperText = readFileSync(join(projectFolder, 'scripts/content/papers/testPaper.txt'), 'utf8');

/** Compiles a text without drawings. An edited one that is given the same `ids` keeps its items. */
export const compileTestPaper = (text = testPaperText, ids: Record<string, number> = {}): Compilation =>
  compilePaper({ file: 'test.txt', text, ids, picture: () => undefined });
