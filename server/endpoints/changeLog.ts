import type { Db } from '../database/database';

/** For tests: one row that was written, as JSON, before and after. */
export interface Change {
  table: string;
  before: string | null;
  after: string | null;
}

/** From now on the database notes every row that changes. The function answers those since its last call. */
export function logChanges(db: Db): () => Change[] {
  db.exec('CREATE TEMP TABLE change_log ("table", "before", "after")');
  db.exec('CREATE TEMP TABLE failing_write AS SELECT 0 AS number');
  // Without the index of the search, which follows from the posts and can have no triggers.
  const tables = db.prepare<[], string>(
    "SELECT name FROM pragma_table_list WHERE schema = 'main' AND type = 'table' AND name NOT LIKE 'sqlite%'",
  );
  // Blobs are hashes, and JSON cannot hold them.
  const columnsOf = db.prepare<[string], string>("SELECT name FROM pragma_table_info(?) WHERE type <> 'BLOB'").pluck();
  for (const table of tables.pluck().all()) {
    const json = (row: string) => `json_object(${columnsOf.all(table).map((name) => `'${name}', ${row}."${name}"`)})`;
    const rows = { INSERT: ['NULL', json('NEW')], UPDATE: [json('OLD'), json('NEW')], DELETE: [json('OLD'), 'NULL'] };
    for (const [event, [before, after]] of Object.entries(rows)) {
      db.exec(`CREATE TEMP TRIGGER log_${event}_${table} AFTER ${event} ON main.${table}
        BEGIN
          INSERT INTO change_log VALUES ('${table}', ${before}, ${after});
          SELECT RAISE(ABORT, 'this write fails') WHERE (SELECT count(*) FROM change_log) = (SELECT number FROM failing_write);
        END`);
    }
  }
  const take = db.prepare<[], Change>('DELETE FROM change_log RETURNING *');
  return () => take.all().filter(({ before, after }) => before !== after);
}

/** The write of this number since changes were last taken fails, as on a full disk; 0 lets all pass. */
export const failWrite = (db: Db, number: number): void =>
  void db.prepare('UPDATE failing_write SET number = ?').run(number);
