import { DAY_MS } from '../../contract/businessDate';
import { businessDay, type Clock } from '../clock';
import type { Db } from './database';
import { forMany } from './forMany';

/** A phone that got no answer repeats its request when it is next used. Four weeks later nobody waits for one. */
const KEPT_DAYS = 28;

interface Leftover {
  table: string;
  key: string;
  /** Each has an index. */
  isOld: string;
  /** In one step. With all steps of a day that is more than ten thousand of them leave. */
  most: number;
}

/** Old rows lie far apart: to remove all of a minute in one go would hold up everybody for a tenth of a second. */
const STEPS = 20;

const leftovers: readonly Leftover[] = [
  { table: 'usage_event', key: 'user_id, event_id', isOld: 'day < @day', most: 50 },
  {
    table: 'receipt',
    key: 'user_id, kind, client_token',
    // Those of orders and restarts are few, and stay: neither may ever happen twice.
    isOld: "kind IN ('review', 'speed', 'training') AND createtime < @ms / 1000",
    most: 50,
  },
  // With its questions, some thirty.
  { table: 'exercise_session', key: 'id', isOld: 'started_at < @ms', most: 5 },
  { table: 'prepared_group', key: 'rowid', isOld: 'expires_at < @ms / 1000', most: 5 },
  { table: 'task_preparation', key: 'id', isOld: 'day < @day', most: 5 },
  // With its battle, once both players are gone.
  { table: 'pk_player', key: 'battle_id, user_id', isOld: 'called_ms < @ms', most: 5 },
];

/** Removes some of what nobody will read any more. */
export function removeLeftovers(db: Db, clock: Clock): Promise<void> {
  const time = { day: businessDay(clock, -KEPT_DAYS), ms: clock.now() - KEPT_DAYS * DAY_MS };
  const steps = leftovers.flatMap((leftover) => Array<Leftover>(STEPS).fill(leftover));
  return forMany(db, steps, ({ table, key, isOld, most }) => {
    const old = `SELECT ${key} FROM ${table} WHERE ${isOld} LIMIT ${most}`;
    db.prepare(`DELETE FROM ${table} WHERE (${key}) IN (${old})`).run(time);
  });
}

/** No phone has more exercises open, or goes back further. */
const KEPT_OF_ONE = 20;

/** A learner may come with thousands from before there was a limit. They go over a while. */
const MOST_AT_ONCE = 100;

/** Which of a learner's rows are kept only while they are the newest. Of a duel with another learner, neither may make away with it. */
const passing = {
  exercise_session: "status <> 'finished'",
  prepared_group: 'TRUE',
  pk_match: 'TRUE',
  pk_player: 'EXISTS (SELECT 1 FROM pk_battle WHERE id = battle_id AND trainer IS NOT NULL)',
} as const;

/** Keeps the newest of what one learner has begun, so that no phone can fill the disk with beginnings. */
export function keepNewest(db: Db, table: keyof typeof passing, userId: number): void {
  db.prepare(
    `DELETE FROM ${table} WHERE rowid IN (SELECT rowid FROM ${table} WHERE user_id = ? AND ${passing[table]}
       ORDER BY rowid DESC LIMIT ${MOST_AT_ONCE} OFFSET ${KEPT_OF_ONE})`,
  ).run(userId);
}
