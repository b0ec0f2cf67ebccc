import { existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type Database from 'better-sqlite3';
import { projectFolder } from '../settings';
import { StartFailure } from '../startFailure';
import { nameFile } from './diskFailure';
import { DatabaseWithKeptStatements } from './keptStatements';

export type Db = Database.Database;

const migrationFolder = join(projectFolder, 'server/database/migrations');

/** The usual 16 MB would not even hold the dictionary, and a search through all posts would read each of them from the file. */
const CACHE_KILOBYTES = 65_536;

/** Whoever makes the log longer than this takes it over into the database, and everybody waits: with the usual 1000 pages, three times as long. */
const LOG_PAGES = 250;

/** Opens the database and brings it up to date. `:memory:` gives every test its own, and so do the bytes of another one. */
export function openDatabase(file: string | Buffer): Db {
  // Other accounts of this machine have no business with what learners write, nor with their numbers.
  if (typeof file === 'string' && file !== ':memory:') mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  return open(file, migrate);
}

/** For a command beside the server, which may run: that of another version would fail on tables that were changed under it. */
export function openInstalledDatabase(file: string): Db {
  if (!existsSync(file))
    throw new Error(`There is no install in ${dirname(file)}. VARNELO_DATA must name the data folder of the server.`);
  return open(file, (db) => {
    if (missingMigrations(db).length > 0)
      throw new StartFailure('It is of an earlier version. The next start of the server brings it up to date.');
  });
}

function open(file: string | Buffer, prepare: (db: Db) => void): Db {
  let db: Db | undefined;
  try {
    db = new DatabaseWithKeptStatements(file);
    db.pragma('journal_mode = WAL');
    // The app drops its draft of whatever was confirmed, so a confirmed write must outlast a power cut.
    db.pragma('synchronous = FULL');
    db.pragma('foreign_keys = ON');
    // What learners delete is promised to be gone, not only out of sight.
    db.pragma('secure_delete = ON');
    db.pragma(`cache_size = -${CACHE_KILOBYTES}`);
    db.pragma(`wal_autocheckpoint = ${LOG_PAGES}`);
    prepare(db);
    return db;
  } catch (error) {
    db?.close();
    if (typeof file === 'string') {
      nameFile(file, error);
      if (error instanceof Error && !error.message.startsWith(file)) error.message = `${file}: ${error.message}`;
    }
    throw error;
  }
}

/**
 * Makes one change, whole or not at all. It locks out other writers from its first step on: what it reads still holds when it writes, also while an
 * operator's command works beside the server.
 */
export function inTransaction<Result>(db: Db, change: () => Result): Result {
  try {
    return db.transaction(change).immediate();
  } catch (error) {
    nameFile(db.name, error);
    throw error;
  }
}

/**
 * As `inTransaction`, for thousands of writes. Within another change they can fail only together with that one: to undo them alone,
 * SQLite would keep a copy of every page for every statement.
 */
export const inBulk = (db: Db, change: () => void): void => (db.inTransaction ? change() : inTransaction(db, change));

/** Runs each numbered file once, in order. A file that has run anywhere is never edited: changes come as a new one. */
function migrate(db: Db): void {
  inTransaction(db, () => {
    db.exec('CREATE TABLE IF NOT EXISTS migration (name TEXT PRIMARY KEY) WITHOUT ROWID');
    for (const name of missingMigrations(db)) {
      db.exec(readFileSync(join(migrationFolder, name), 'utf8'));
      db.prepare('INSERT INTO migration (name) VALUES (?)').run(name);
    }
  });
}

/** In order. Tables that a later version has changed are not touched: this one would fail on them, or spoil them. */
function missingMigrations(db: Db): string[] {
  const known = readdirSync(migrationFolder)
    .filter((name) => name.endsWith('.sql'))
    .sort();
  const done = db.prepare<[], string>('SELECT name FROM migration ORDER BY name').pluck().all();
  const unknown = done.filter((name) => !known.includes(name));
  if (unknown.length > 0)
    throw new StartFailure(
      `It belongs to a later version of Varnelo, one with ${unknown.at(-1)}. Start that one, or a backup from before.`,
    );
  return known.filter((name) => !done.includes(name));
}
