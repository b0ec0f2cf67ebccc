import type { Db } from '../database/database';
import type { MarkTable } from '../database/marks';
import { readPeople } from './sampleLearners';

/** The sample learners, who must be settled, by the ids that they have in `content/people.json`. */
export function sampleCrowd(db: Db) {
  const rows = db.prepare<[], { person_id: number; user_id: number }>('SELECT person_id, user_id FROM sample_learner');
  const users = new Map(rows.all().map((row) => [row.person_id, row.user_id]));
  const editors = new Set(readPeople().flatMap(({ id, official }) => (official ? [id] : [])));
  /** So many of the others set their mark on what `by` has said. */
  const like = (table: MarkTable, id: number, { by, likes = 0 }: { by: number; likes?: number }): void => {
    const others = [...users].filter(([person]) => person !== by && !editors.has(person));
    // Another one begins each time, or the same few would like everything.
    const first = id % others.length;
    for (const [, user] of [...others.slice(first), ...others.slice(0, first)].slice(0, likes)) {
      db.prepare(`INSERT INTO ${table} (target_id, user_id) VALUES (?, ?)`).run(id, user);
    }
  };
  return { users, editors, like };
}
