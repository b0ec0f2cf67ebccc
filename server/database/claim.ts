import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { StartFailure } from '../startFailure';
import { nameFile } from './diskFailure';

/** Lets one server at a time work on a data folder. The claim ends with its process, however that ends, or when it is closed. */
export function claim(dataFolder: string): Database.Database {
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  const file = join(dataFolder, 'server.lock');
  try {
    const lock = new Database(file, { timeout: 0 });
    lock.exec('BEGIN EXCLUSIVE');
    return lock;
  } catch (error) {
    if (error instanceof Database.SqliteError && error.code === 'SQLITE_BUSY')
      throw new StartFailure(
        `Another server works on ${dataFolder}. Stop it first, or set VARNELO_DATA to another folder.`,
      );
    nameFile(file, error);
    throw error;
  }
}
