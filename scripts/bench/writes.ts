import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openHouse } from '../../server/house';
import { readSettings } from '../../server/settings';
import { median, row } from './figures';

const WRITES = 500;

/** What it costs that a confirmed write outlasts a power cut. */
export function benchWrites(): void {
  const dataFolder = mkdtempSync(join(tmpdir(), 'varnelo-bench-'));
  const { db, accounts, studyEvents } = openHouse(readSettings({ VARNELO_DATA: dataFolder }));
  try {
    const learner = accounts.create('13900000001');
    const write = (): number => {
      const startedAt = performance.now();
      studyEvents.add(learner, { kind: 'seconds', amount: 1 });
      return performance.now() - startedAt;
    };
    row('a write that waits for the disk, as ours do', median(Array.from({ length: WRITES }, write)), 'ms');
    db.pragma('synchronous = NORMAL');
    row('a write that would not', median(Array.from({ length: WRITES }, write)), 'ms');
  } finally {
    // Closed before its folder is deleted, and both also when a write throws.
    db.close();
    rmSync(dataFolder, { recursive: true });
  }
}
