import type { ExerciseScope } from '../../../contract/vocabulary/exercise';
import { seconds, type Clock } from '../../clock';
import type { Db } from '../../database/database';
import { keepNewest } from '../../database/leftovers';
import { codedRefusal } from '../../http/refusal';
import type { Queues, Turn } from './queues';

interface PreparedGroup {
  queue: Turn[];
  /** Unix seconds. */
  expiresAt: number;
}

/** So long do prepared questions, and a bundle on the phone, hold. */
export const PREPARED_FOR_SECONDS = 600;

/** One text for one scope, in whichever order its fields came. */
export const scopeText = (scope: ExerciseScope): string => {
  const { workbook_id, entry_ids, source, chapter_id, task_id, restart_generation } = scope;
  return JSON.stringify({ workbook_id, entry_ids, source, chapter_id, task_id, restart_generation });
};

/** Questions that are made while the learner still reads the cards, and kept under a token until the exercise begins. */
export class PreparedGroups {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly queues: Queues,
  ) {}

  /** Makes the questions, unless the token has them already. */
  keep(userId: number, token: string, scope: ExerciseScope): PreparedGroup {
    const now = seconds(this.clock);
    this.db.prepare('DELETE FROM prepared_group WHERE user_id = ? AND expires_at <= ?').run(userId, now);
    const kept = this.find(userId, token, scope);
    if (kept) return kept;

    const queue = this.queues.make(scope.workbook_id, scope.entry_ids, `${userId}:${token}`);
    const expiresAt = now + PREPARED_FOR_SECONDS;
    const { changes } = this.db
      .prepare(
        'INSERT OR IGNORE INTO prepared_group (user_id, token, scope, questions, expires_at) VALUES (?, ?, ?, ?, ?)',
      )
      .run(userId, token, scopeText(scope), JSON.stringify(queue), expiresAt);
    if (changes === 0) throw codedRefusal('classic_preparation_token_conflict');
    keepNewest(this.db, 'prepared_group', userId);
    return { queue, expiresAt };
  }

  find(userId: number, token: string, scope: ExerciseScope): PreparedGroup | undefined {
    const row = this.db
      .prepare<unknown[], { questions: string; expires_at: number }>(
        'SELECT questions, expires_at FROM prepared_group WHERE user_id = ? AND token = ? AND scope = ? AND expires_at > ?',
      )
      .get(userId, token, scopeText(scope), seconds(this.clock));
    return row && { queue: JSON.parse(row.questions) as Turn[], expiresAt: row.expires_at };
  }

  /** Gives questions that were made before their task to that task. False when they are gone. */
  move(userId: number, token: string, from: ExerciseScope, to: ExerciseScope): boolean {
    const { changes } = this.db
      .prepare('UPDATE prepared_group SET scope = ? WHERE user_id = ? AND token = ? AND scope = ? AND expires_at > ?')
      .run(scopeText(to), userId, token, scopeText(from), seconds(this.clock));
    return changes > 0;
  }
}
