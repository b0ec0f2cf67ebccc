import { Type } from 'typebox';
import { Compile } from 'typebox/compile';
import type { Db } from '../database/database';

const Text = Type.String({ maxLength: 128 });

const UsageEvent = Type.Object({
  event_id: Type.String({ minLength: 1, maxLength: 36 }),
  event_name: Type.String({ minLength: 1, maxLength: 64 }),
  occurred_at: Type.Integer({ minimum: 0 }),
  app_session_id: Text,
  module: Text,
  page_key: Text,
  page_role: Text,
  mode: Text,
  exam_type: Text,
  target_type: Text,
  target_id: Text,
  duration_ms: Type.Integer({ minimum: 0 }),
  props: Type.Record(Type.String(), Type.Unknown()),
});

const isUsageEvent = Compile(UsageEvent);
const MAX_DETAILS_LENGTH = 8000;

export class UsageEvents {
  constructor(private readonly db: Db) {}

  /**
   * Keeps the events that are new. A phone sends its oldest events again until they are accepted, so one that is malformed is dropped here: refused,
   * it would hold up all later ones for good.
   */
  add(userId: number, events: unknown[]): void {
    const insert = this.db.prepare(
      'INSERT OR IGNORE INTO usage_event (user_id, event_id, event_name, occurred_at, details) VALUES (?, ?, ?, ?, ?)',
    );
    this.db.transaction(() => {
      for (const event of events) {
        if (!isUsageEvent.Check(event)) continue;
        const { event_id, event_name, occurred_at, ...others } = event;
        const details = JSON.stringify(others);
        if (details.length <= MAX_DETAILS_LENGTH) insert.run(userId, event_id, event_name, occurred_at, details);
      }
    })();
  }
}
