import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Walk } from './browser';

/** Runs before all roads: the first start of the server takes the content in, and each road gets a copy of what it leaves. */
export default async function makeFreshInstall(): Promise<() => Promise<void>> {
  const folder = await mkdtemp(join(tmpdir(), 'varnelo-fresh-'));
  const walk = new Walk();
  await walk.startServer(folder);
  await walk.end();
  process.env['VARNELO_FRESH_INSTALL'] = folder;
  return () => rm(folder, { recursive: true });
}
