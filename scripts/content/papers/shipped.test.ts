/*
 * Compiles the bank anew and compares it with each paper.json as parsed values, so the layout of
 * the file doesn't matter.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { compileBank } from './build';

it('ships the papers as people last wrote them, without a fault (else run "npm run papers")', () => {
  for (const { folder, paper, findings } of compileBank()) {
    expect(findings).toEqual([]);
    expect(JSON.parse(readFileSync(join(folder, 'paper.json'), 'utf8'))).toEqual(paper);
  }
});
