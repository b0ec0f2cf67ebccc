import { constants, copyFileSync, existsSync, linkSync, mkdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { projectFolder } from '../settings';

/** Made by the build: a database that has the dictionary and nothing else. To take that in is most of the work of a first start. */
export const FRESH_DATABASE = join(projectFolder, 'dist/fresh.db');

/** Lets a new install begin with it. Another start may begin at the same moment, so the file appears whole, and never in place of one that is there. */
export function beginFresh(file: string, fresh = FRESH_DATABASE): void {
  if (existsSync(file) || !existsSync(fresh)) return;
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const copy = `${file}.${process.pid}`;
  try {
    copyFileSync(fresh, copy, constants.COPYFILE_FICLONE);
    linkSync(copy, file);
  } catch {
    // The other start was quicker, or the disk knows no links: then this one takes the dictionary in itself.
  } finally {
    rmSync(copy, { force: true });
  }
}
