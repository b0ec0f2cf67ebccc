import { mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type Database from 'better-sqlite3';
import { projectFolder } from '../settings';
import { DatabaseWithKeptStatements } from './keptStatements';

export type Db = Database.Database;

const migrationFolder = join(projectFolder, 'server/database/migrations');

/** The usual 16 MB would not even hold the dictionary, and a search through all posts would read each of them from the file. */
const CACHE_KILOBYTES = 65_536;

/** Opens the database and brings it up to date. `:memory:` gives every test its own, and so do the bytes of another one. */
export function openDatabase(file: string | Buffer): Db {
  // Other accounts of this machine have no business with what learners write, nor with their numbers.
  if (typeof file === 'string' && file !== ':memory:') mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  try {
    const db = new DatabaseWithKeptStatements(file);
    db.pragma('journal_mode = WAL');
    // The app drops its draft of whatever was confirmed, so a confirmed write must outlast a power cut.
    db.pragma('synchronous = FULL');
    db.pragma('foreign_keys = ON');
    // What learners delete is promised to be gone, not only out of sight.
    db.pragma('secure_delete = ON');
    db.pragma(`cache_size = -${CACHE_KILOBYTES}`);
    migrate(db);
    return db;
  } catch (error) {
    if (error instanceof Error && typeof file === 'string') error.message = `${file}: ${error.message}`;
    throw error;
  }
}

/**
 * Makes one change, whole or not at all. It locks out other writers from its first step on: what it reads still holds when it writes, also while an
 * operator's command works beside the server.
 */
export const inTransaction = <Result>(db: Db, change: () => Result): Result => db.transaction(change).immediate();

/**
 * As `inTransaction`, for thousands of writes. Within another change they can fail only together with that one: to undo them alone,
 * SQLite would keep a copy of every page for every statement.
 */
export const inBulk = (db: Db, change: () => void): void => (db.inTransaction ? change() : inTransaction(db, change));

/** Runs each numbered file once, in order. A file that has run anywhere is never edited: changes come as a new one. */
function migrate(db: Db): void {
  inTransaction(db, () => {
    db.exec('CREATE TABLE IF NOT EXISTS migration (name TEXT PRIMARY KEY) WITHOUT ROWID');
    const done = new Set(db.prepare('SELECT name FROM migration').pluck().all());
    for (const name of readdirSync(migrationFolder).sort()) {
      if (!name.endsWith('.sql') || done.has(name)) continue;
      db.exec(readFileSync(join(migrationFolder, name), 'utf8'));
      db.prepare('INSERT INTO migration (name) VALUES (?)').run(name);
    }
  });
}
