import type { Db } from './database';

/** As long as somebody reads what stood there before, such as a backup, the log cannot be emptied, and every change waits for the attempt. */
const PATIENCE_MS = 100;

/**
 * Takes all changes over from their log into the database. What a command has left there at once would otherwise hold up the server, which takes the
 * log over when it next writes; only the last few changes have to be waited for. While a backup is made, the log stays: the backup empties it at its end.
 */
export function carryOver(db: Db): void {
  const patience = db.pragma('busy_timeout', { simple: true });
  db.pragma('wal_checkpoint(PASSIVE)');
  db.pragma(`busy_timeout = ${PATIENCE_MS}`);
  db.pragma('wal_checkpoint(TRUNCATE)');
  db.pragma(`busy_timeout = ${patience}`);
}
