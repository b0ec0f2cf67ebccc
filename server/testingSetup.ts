import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { Content } from './content';
import { openDatabase } from './database/database';
import { furnish } from './furnish';
import { openHouse } from './house';
import { readSettings } from './settings';

declare module 'vitest' {
  interface ProvidedContext {
    shipped: { file: string; read: [content: string, state: string][] };
  }
}

/** Four in the morning in UTC+8, and still the day before in UTC: tests fail where a business day is taken from the wrong clock. */
export const TEST_START_MS = Date.parse('2026-11-30T20:00:00Z');

/** Large, and wholly in the database: a copy of it need not read their files again. */
const READ_ONCE = ['wordbooks', 'papers'];

/** Runs before all tests: takes the shipped content into one database, of which each test that wants it gets a copy. */
export default function fillShippedDatabase(project: TestProject): () => void {
  const dataFolder = mkdtempSync(join(tmpdir(), 'varnelo-shipped-'));
  const settings = { ...readSettings({}), dataFolder, samples: false };
  const house = openHouse(settings, { now: () => TEST_START_MS }, openDatabase(':memory:'));
  const content = new Content(house);
  furnish(house, content);
  const file = join(dataFolder, 'shipped.db');
  writeFileSync(file, house.db.serialize());
  house.db.close();
  project.provide('shipped', { file, read: [...content.read].filter(([name]) => READ_ONCE.includes(name)) });
  return () => rmSync(dataFolder, { recursive: true });
}
