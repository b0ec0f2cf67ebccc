/*
 * Runs the opening, locking, migrating and error paths against real SQLite files. Two connections
 * in one process stand for the server and an operator's command; as both run on one thread, no
 * wait for a lock can be ended by its holder. Some tests first write with the plain driver, to lay
 * down a state that `openDatabase` would not leave, and then open the file through it.
 */
import { createHash } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, it, onTestFinished } from 'vitest';
import { carryOver } from './carryOver';
import { claim } from './claim';
import { inTransaction, openDatabase, openInstalledDatabase, type Db } from './database';

function emptyFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-database-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

it('lets nobody write between what a change reads and what it writes', () => {
  const file = join(emptyFolder(), 'shared.db');
  const [server, operator] = [openDatabase(file), openDatabase(file)];
  // The holder of the lock runs on this same thread, so waiting could not help: with 0 the refused
  // write throws at once.
  operator.pragma('busy_timeout = 0');
  server.exec('CREATE TABLE scratch (text TEXT)');
  const add = (db: Db) => db.exec("INSERT INTO scratch VALUES ('')");
  const count = () => server.prepare('SELECT COUNT(*) FROM scratch').pluck().get();

  inTransaction(server, () => {
    expect(count()).toBe(0);
    // Nothing has been written yet: the lock comes from `immediate()`. A plain BEGIN would let the
    // operator write after the count of 0.
    expect(() => add(operator)).toThrow('database is locked');
    add(server);
  });
  add(operator);
  expect(count()).toBe(2);
  server.close();
  operator.close();
});

it('does not hold up every change to empty the log while a backup reads it', () => {
  const file = join(emptyFolder(), 'shared.db');
  const [backup, operator] = [openDatabase(file), openDatabase(file)];
  const logSize = () => statSync(`${file}-wal`).size;
  backup.exec('BEGIN');
  // BEGIN alone holds no snapshot; this first read does. The table made next lies in the log
  // behind what the backup sees, so the log cannot be emptied.
  backup.prepare('SELECT 1 FROM user').get();
  operator.exec('CREATE TABLE scratch (text TEXT)');

  const startedAt = performance.now();
  carryOver(operator);
  // The attempt gives up after 100 ms; the driver's usual patience of 5000 ms would break this
  // bound.
  expect(performance.now() - startedAt).toBeLessThan(1000);
  expect(logSize()).toBeGreaterThan(0);
  backup.exec('COMMIT');
  carryOver(operator);
  expect(logSize()).toBe(0);
  backup.close();
  operator.close();
});

it('gives each user of one text of SQL the rows in the shape that they asked for', () => {
  const db = openDatabase(':memory:');
  const prepare = () => db.prepare('SELECT 1 AS one, 2 AS two');
  // All four are made before one is run, so a `pluck` or `raw` that changed the shared statement
  // would show in the first and last result.
  const statements = [prepare(), prepare().pluck(), prepare().raw(), prepare()];
  expect(statements.map((statement) => statement.get())).toEqual([{ one: 1, two: 2 }, 1, [1, 2], { one: 1, two: 2 }]);
  db.close();
});

it('says which file it cannot read', () => {
  const file = join(emptyFolder(), 'damaged.db');
  writeFileSync(file, 'no database at all');
  expect(() => openDatabase(file)).toThrow(`${file}: file is not a database`);
});

it('keeps other accounts of the machine out of the data folder', () => {
  // One level below the temporary folder, which `mkdtemp` makes private by itself and which would
  // prove nothing.
  const folder = join(emptyFolder(), 'data');
  openDatabase(join(folder, 'private.db')).close();
  expect(statSync(folder).mode & 0o077).toBe(0);
});

it('names the file whose disk takes no more', () => {
  const file = join(emptyFolder(), 'full.db');
  const db = openDatabase(file);
  // Without what migrations have left free, which would take some more.
  db.exec('VACUUM');
  // SQLite raises a limit below the present size to that size, so the file stays usable but cannot
  // grow by the page that a new table needs.
  db.pragma('max_page_count = 1');
  const write = () => inTransaction(db, () => db.exec('CREATE TABLE one_more (text TEXT)'));
  expect(write).toThrow(`${file}: database or disk is full`);
  db.close();
});

it('leaves the data of a later version as they are, and lets a command change none of an earlier one', () => {
  const file = join(emptyFolder(), 'other.db');
  // Goes round `openDatabase`, which would migrate. Closing the last connection takes the log into
  // the file, so the bytes read hold the change.
  const withMigrations = (change: string): Buffer => {
    new Database(file).exec(change).close();
    return readFileSync(file);
  };
  openDatabase(file).close();
  const later = withMigrations("INSERT INTO migration VALUES ('999_of_tomorrow.sql')");
  for (const open of [openDatabase, openInstalledDatabase])
    expect(() => open(file)).toThrow(/other\.db: .* later version .* 999_of_tomorrow\.sql/);
  expect(readFileSync(file).equals(later)).toBe(true);

  // Names are compared as text, so the row of 999 goes too, and the file no longer counts as
  // later.
  const earlier = withMigrations("DELETE FROM migration WHERE name > '160'");
  expect(() => openInstalledDatabase(file)).toThrow('earlier version');
  expect(readFileSync(file).equals(earlier)).toBe(true);
});

it('leads a new install through the same steps as those of the last release', () => {
  const read = (name: string) => readFileSync(join(import.meta.dirname, name));
  const released = read('lastRelease.txt').toString().trimEnd().split('\n').slice(1);
  const names = readdirSync(join(import.meta.dirname, 'migrations')).sort();
  // Cut to as many as were released: with 3 lines a fourth file is free, while one that sorts in
  // among the first 3 shifts the rest and fails.
  const steps = names.map((name) => `migrations/${name}`).slice(0, released.length);
  expect(steps.map((step) => `${createHash('sha256').update(read(step)).digest('hex')}  ${step}`)).toEqual(released);
});

it('lets go of private notes from before there was an index of them', () => {
  const file = join(emptyFolder(), 'old.db');
  const folder = join(import.meta.dirname, 'migrations');
  const old = new Database(file).exec('CREATE TABLE migration (name TEXT PRIMARY KEY)');
  // A name that begins with 177 and goes on sorts after '177', so such steps are left to
  // `openDatabase`, which skips those recorded here.
  for (const name of readdirSync(folder).filter((one) => one < '177')) {
    old.exec(readFileSync(join(folder, name), 'utf8'));
    old.prepare('INSERT INTO migration VALUES (?)').run(name);
  }
  old.exec(`INSERT INTO user (id, nickname, createtime, updatetime) VALUES (1, '小林', 0, 0);
    INSERT INTO note (user_id, is_public, createtime, tags, images, title, content) VALUES (1, 0, 0, '[]', '[]', '', '助词')`);
  old.close();

  const db = openDatabase(file);
  expect(db.prepare("UPDATE note SET content = 'は和が'").run().changes).toBe(1);
  expect(db.prepare('DELETE FROM note').run().changes).toBe(1);
  db.close();
});

it('lets one server at a time work on a data folder', () => {
  const folder = emptyFolder();
  const first = claim(folder);
  expect(() => claim(folder)).toThrow(`Another server works on ${folder}`);
  first.close();
  claim(folder).close();
});
