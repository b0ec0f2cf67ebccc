/*
 * Sends guessed and valid requests to the endpoints, notes the SQL that runs meanwhile, and asks
 * SQLite for the plan of each statement. A scan counts when its table gained a row during the
 * test, be it from the belongings, the question or a request. What is found has to match
 * `MAY_BE_READ` exactly, so an exemption that is no longer needed fails the test as well.
 */
import type { Statement } from 'better-sqlite3';
import { expect, it, vi } from 'vitest';
import { answerTo, askQuestion } from '../community/testing';
import type { Db } from '../database/database';
import { install } from './attempts';
import { giveBelongings } from './belongings';
import { ownRequests } from './ownRequests';
import { type Endpoint, type Fields, plausibleFields } from './routeTable';

vi.mock('../http/publishing', () => ({ limitPublishing: () => {} }));

/** Tables that learners fill, or indexes of them, which a request may read from one end to the other, and why nobody has to wait for it. */
const MAY_BE_READ = {
  'user by user_locked': 'It has the few accounts that are locked.',
  'note by note_recommended': 'It ends with the page. What few notes have is looked for by the index of the search.',
  'qa_question by qa_question_latest': 'The same.',
  'report by sqlite_autoindex_report_1': 'Few posts are reported, and this is read only when one is.',
  team: 'A learner is in one at most, and three thousand are read in a millisecond.',
};

type Values = unknown[];

/** Every statement that is run from now on, with the values of its first run. */
function noteStatements(db: Db): Map<string, Values> {
  const statements = new Map<string, Values>();
  // Statements of better-sqlite3 share one prototype, so a patch there also catches those that
  // were prepared before this call.
  const prototype = Object.getPrototypeOf(db.prepare('SELECT 1')) as Record<string, (...values: Values) => unknown>;
  for (const way of ['run', 'get', 'all', 'iterate']) {
    const run = prototype[way]!;
    prototype[way] = function (this: Statement, ...values) {
      // The values are kept because the plan is asked for with the same parameters bound. The text
      // is the key, so a statement that runs often is explained once.
      if (!statements.has(this.source)) statements.set(this.source, values);
      return run.apply(this, values);
    };
  }
  return statements;
}

/** With each choice that the endpoint knows: another order of a list is another statement. */
const plausibleRequests = ({ fields, required }: Endpoint): Fields[] => [
  plausibleFields(fields, required),
  ...Object.entries(fields).flatMap(([name, { enum: choices = [true] }]) =>
    choices.map((choice) => ({ ...plausibleFields(fields), ...(choice !== true && { [name]: choice }) })),
  ),
];

it('reads no table as a whole that grows with the learners', async () => {
  const { house, learner, endpoints, attempt, takeChanges, spelledOut, ground } = await install();
  takeChanges();
  const owner = learner();
  const own = spelledOut(ownRequests(await giveBelongings(house, owner, '甲'), ground));
  await answerTo(owner, await askQuestion(owner));
  const changes = takeChanges();

  const statements = noteStatements(house.db);
  for (const endpoint of endpoints) {
    const valid = own.filter((row) => row.endpoint === endpoint).map(({ fields }) => fields);
    for (const fields of [...plausibleRequests(endpoint), ...valid])
      changes.push(...(await attempt(owner, endpoint, fields)).changes);
  }
  // A change without a `before` is a new row.
  const growing = new Set(changes.flatMap(({ table, before }) => (before === null ? table : [])));

  const reads = new Map<string, string>();
  // Iterates over a copy: the EXPLAIN queries run through the patched `all` too, and would join
  // the map while it is being walked.
  for (const [sql, values] of [...statements]) {
    const plan = house.db.prepare<Values, { detail: string }>(`EXPLAIN QUERY PLAN ${sql}`).all(...values);
    for (const { detail } of plan) {
      // `SCAN n USING INDEX note_recommended` gives `n` and `note_recommended`; a SEARCH line
      // gives no name, and so no table.
      const [, name, index = ''] = /^SCAN (\w+)(?:.* INDEX (\w+))?/.exec(detail) ?? [];
      // The plan may name an alias. For `FROM note AS n` this finds `note` before `n`; other words
      // it catches, such as a keyword, drop out because they are not among the growing tables.
      const named = sql.matchAll(new RegExp(`(\\w+)\\s+(?:AS\\s+)?${name}\\b`, 'g'));
      const table = [name, ...[...named].map(([, before]) => before)].find((one) => growing.has(one!));
      if (table) reads.set(index ? `${table} by ${index}` : table, sql);
    }
  }
  // Deleting checks that the exemption still occurs and takes it out, so that only unexpected
  // reads are left for the next check.
  for (const read of Object.keys(MAY_BE_READ)) expect(reads.delete(read), `${read} is no longer read`).toBe(true);
  expect(Object.fromEntries(reads), 'These want an index, or a line in MAY_BE_READ').toEqual({});
  expect(statements.size).toBeGreaterThan(300);
});
