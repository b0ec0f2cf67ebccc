import { closeSync, constants, fdatasyncSync, openSync, rmSync, writeFileSync } from 'node:fs';
import { access, copyFile, mkdir, mkdtemp, readdir, rename, rm, stat } from 'node:fs/promises';
import { dirname, join, relative, resolve } from 'node:path';
import { DAY_MS } from '../contract/businessDate';
import type { Commands } from './command';
import { carryOver } from './database/carryOver';
import { openInstalledDatabase } from './database/database';
import { databaseFile, type House } from './house';

const signals = ['SIGINT', 'SIGTERM', 'SIGHUP'] as const;

/** 8 MB. More would keep the server's own changes from the disk for a noticeable while. */
const PAGES_AT_ONCE = 2000;

/** Copies database and uploads into a new folder, from which a server can start, while learners go on. */
async function backUp({ settings, db, uploads }: House, folder: string): Promise<void> {
  if (await exists(folder)) throw new Error(`${folder} is there already. A backup goes into a new folder.`);
  await mkdir(dirname(folder), { recursive: true });
  await removeBrokenOff(dirname(folder));
  // Only a whole backup gets the name.
  const draft = await mkdtemp(`${folder}.unfinished-`);
  const breakOff = (): void => {
    rmSync(draft, { recursive: true, force: true });
    process.exit(1);
  };
  for (const signal of signals) process.once(signal, breakOff);
  try {
    const copies = join(draft, relative(settings.dataFolder, uploads.folder));
    // What is deleted during the copy may still stand in the database's, and what has come may do so already.
    await copyNewFiles(uploads.folder, copies);
    await copyDatabase(databaseFile(settings), databaseFile({ dataFolder: draft }));
    // While it was copied, no change could be.
    carryOver(db);
    await copyNewFiles(uploads.folder, copies);
    await rename(draft, folder);
  } catch (error) {
    await rm(draft, { recursive: true, force: true });
    throw error;
  } finally {
    for (const signal of signals) process.off(signal, breakOff);
  }
}

/** As it is now. Every step is on the disk before the next. */
async function copyDatabase(file: string, copy: string): Promise<void> {
  const source = openInstalledDatabase(file);
  const written = openSync(copy, 'w');
  try {
    // It goes on reading what it has begun to read. Otherwise the copy would begin anew with every change that the server makes meanwhile.
    source.exec('BEGIN');
    source.prepare('SELECT 1 FROM user').get();
    await source.backup(copy, {
      progress: () => {
        fdatasyncSync(written);
        return PAGES_AT_ONCE;
      },
    });
    // A server that was killed leaves its log behind. Where the backup is copied over its folder, this one takes the place of that: SQLite would
    // lay the old changes over the copy.
    writeFileSync(`${copy}-wal`, '');
  } finally {
    closeSync(written);
    source.close();
  }
}

/** A backup that was killed could not clear up. Another one may be under way, but none takes a day. */
async function removeBrokenOff(folder: string): Promise<void> {
  for (const name of await readdir(folder)) {
    const draft = join(folder, name);
    if (!/\.unfinished-\w{6}$/.test(name) || Date.now() - (await stat(draft)).mtimeMs < DAY_MS) continue;
    await rm(draft, { recursive: true, force: true });
    console.log(`Removed ${draft}, which had been broken off.`);
  }
}

const exists = (path: string): Promise<boolean> =>
  access(path).then(
    () => true,
    () => false,
  );

/** Uploaded files never change. Those without an extension are still coming in. */
async function copyNewFiles(from: string, to: string): Promise<void> {
  await mkdir(to, { recursive: true });
  for (const entry of await readdir(from, { withFileTypes: true })) {
    const [source, copy] = [join(from, entry.name), join(to, entry.name)];
    if (entry.isDirectory()) await copyNewFiles(source, copy);
    else if (entry.name.includes('.')) {
      await copyFile(source, copy, constants.COPYFILE_EXCL | constants.COPYFILE_FICLONE).catch(unlessGoneOrCopied);
    }
  }
}

function unlessGoneOrCopied(error: NodeJS.ErrnoException): void {
  if (error.code !== 'ENOENT' && error.code !== 'EEXIST') throw error;
}

export const backupCommands: Commands = {
  backup: {
    words: '<new folder>',
    does: 'copies database and uploads while the server runs; with VARNELO_DATA set to the copy, a server starts from it',
    async run(house, name) {
      if (!name) throw new Error('The backup has no folder.');
      const folder = resolve(name);
      await backUp(house, folder);
      console.log(`Saved in ${folder}.`);
    },
  },
};
