import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { inTransaction, openDatabase, type Db } from './database';

function emptyFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-database-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

it('lets nobody write between what a change reads and what it writes', () => {
  const file = join(emptyFolder(), 'shared.db');
  const [server, operator] = [openDatabase(file), openDatabase(file)];
  operator.pragma('busy_timeout = 0');
  server.exec('CREATE TABLE scratch (text TEXT)');
  const add = (db: Db) => db.exec("INSERT INTO scratch VALUES ('')");
  const count = () => server.prepare('SELECT COUNT(*) FROM scratch').pluck().get();

  inTransaction(server, () => {
    expect(count()).toBe(0);
    expect(() => add(operator)).toThrow('database is locked');
    add(server);
  });
  add(operator);
  expect(count()).toBe(2);
  server.close();
  operator.close();
});

it('gives each user of one text of SQL the rows in the shape that they asked for', () => {
  const db = openDatabase(':memory:');
  const prepare = () => db.prepare('SELECT 1 AS one, 2 AS two');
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
  const folder = join(emptyFolder(), 'data');
  openDatabase(join(folder, 'private.db')).close();
  expect(statSync(folder).mode & 0o077).toBe(0);
});
