import { accessSync, constants, statfsSync } from 'node:fs';
import { dirname } from 'node:path';
import Database from 'better-sqlite3';

/** With less, nothing of use can be written. */
const LEAST_BYTES = 1_048_576;

/** Says in an error about a disk which file it is, and what is wrong: SQLite names no file, and calls a full disk an I/O error, too. */
export function nameFile(file: string, error: unknown): void {
  if (!(error instanceof Database.SqliteError) || !/^SQLITE_(FULL|IOERR|CANTOPEN|READONLY)/.test(error.code)) return;
  if (!error.message.startsWith(file)) error.message = `${file}: ${troubleWith(file) ?? error.message}`;
}

function troubleWith(file: string): string | undefined {
  try {
    const { bavail, bsize } = statfsSync(dirname(file));
    if (bavail * bsize < LEAST_BYTES) return 'its disk is full';
    for (const place of [dirname(file), file]) accessSync(place, constants.W_OK);
    return undefined;
  } catch (error) {
    return (error as Error).message;
  }
}
