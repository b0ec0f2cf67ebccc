/*
 * Watches `forMany` from a timer that can fire only while it sleeps between steps, then breaks it
 * off by an error and by closing the database.
 */
import { expect, it } from 'vitest';
import { openDatabase } from './database';
import { forMany } from './forMany';

const STEP_MS = 5;

it('lets others have their turn between the few of each step, and keeps what is done when it breaks off', async () => {
  const db = openDatabase(':memory:');
  db.exec('CREATE TABLE done (id INTEGER PRIMARY KEY)');
  const done = () => db.prepare('SELECT COUNT(*) FROM done').pluck().get();
  const change = (id: number): void => {
    db.prepare('INSERT INTO done VALUES (?)').run(id);
    // Busy for a whole `STEP_MS`, so each step holds one item, and the failing fourth undoes
    // nothing but itself.
    for (const until = performance.now() + STEP_MS; performance.now() < until;);
    if (id === 4) throw new Error('the disk is full');
  };
  const seen: unknown[] = [];
  const other = setInterval(() => seen.push(done()), 1);
  await expect(forMany(db, [1, 2, 3, 4, 5], change)).rejects.toThrow('full');
  clearInterval(other);
  expect([...new Set(seen)]).toEqual([1, 2, 3]);
  expect(done()).toBe(3);

  const rest = forMany(db, [5, 6], change);
  // Item 5 is done before the first sleep; 6 is never tried.
  db.close();
  await rest;
});
