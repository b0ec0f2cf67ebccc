import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it, onTestFinished } from 'vitest';

it('ends quietly when whoever reads its list has read enough', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-operator-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const operator = spawn(process.execPath, ['--import', 'tsx', 'server/operator.ts', 'shop', 'open'], {
    env: { ...process.env, VARNELO_DATA: folder },
  });
  operator.stdout.destroy();
  const [[status], complaints] = await Promise.all([once(operator, 'exit'), text(operator.stderr)]);
  expect([status, complaints]).toEqual([0, '']);
});
