/*
 * Takes `beginFresh` through its three cases in turn: no database from the build, a new install,
 * and an install that already has its file.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { beginFresh } from './freshDatabase';

it('begins a new install with the database of the build, and leaves an install that is there alone', () => {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-fresh-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [fresh, file] = [join(folder, 'fresh.db'), join(folder, 'data/varnelo.db')];

  beginFresh(file, fresh);
  // Not even the data folder is made when there is nothing to copy.
  expect(readdirSync(folder)).toEqual([]);
  writeFileSync(fresh, 'dictionary');
  beginFresh(file, fresh);
  expect(readFileSync(file, 'utf8')).toBe('dictionary');
  writeFileSync(file, 'with learners');
  beginFresh(file, fresh);
  expect(readFileSync(file, 'utf8')).toBe('with learners');
  // The copy named after the process is gone again.
  expect(readdirSync(join(folder, 'data'))).toEqual(['varnelo.db']);
});
