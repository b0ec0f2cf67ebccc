import type { Db } from './database';

/**
 * Takes all changes over from their log into the database. What a command has left there at once would otherwise hold up the server, which takes the
 * log over when it next writes; only the last few changes have to be waited for.
 */
export function carryOver(db: Db): void {
  for (const way of ['PASSIVE', 'TRUNCATE']) db.pragma(`wal_checkpoint(${way})`);
}
