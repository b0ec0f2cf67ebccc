/*
 * Runs the operator's command line as a child process, each time on a temporary data folder of its
 * own, and judges it by exit status and stderr. One run has no database to open, the other a
 * reader who leaves early.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it, onTestFinished } from 'vitest';
import { openDatabase } from './database/database';
import { databaseFile } from './house';

function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-operator-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

const openShop = (dataFolder: string) =>
  spawn(process.execPath, ['--import', 'tsx', 'server/operator.ts', 'shop', 'open'], {
    env: { ...process.env, VARNELO_DATA: dataFolder },
  });

it('founds no install where there is none', async () => {
  const folder = newFolder();
  const operator = openShop(folder);
  // Both waits begin together: an `exit` that came while stderr was still being read would
  // otherwise be missed, and the test would hang.
  const [[status], complaints] = await Promise.all([once(operator, 'exit'), text(operator.stderr)]);
  expect([status, complaints]).toEqual([1, expect.stringMatching(`^There is no install in ${folder}.*\n$`)]);
  expect(readdirSync(folder)).toEqual([]);
});

it('ends quietly when whoever reads its list has read enough', async () => {
  const folder = newFolder();
  openDatabase(databaseFile({ dataFolder: folder })).close();
  const operator = openShop(folder);
  // With this end of the pipe closed, writing the list fails in the child with EPIPE, which must
  // count as success.
  operator.stdout.destroy();
  const [[status], complaints] = await Promise.all([once(operator, 'exit'), text(operator.stderr)]);
  expect([status, complaints]).toEqual([0, '']);
});
