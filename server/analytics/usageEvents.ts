import { inTransaction, type Db } from '../database/database';

interface UsageEvent {
  event_id: string;
  event_name: string;
  /** Unix seconds. */
  occurred_at: number;
}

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
    inTransaction(this.db, () => {
      for (const event of events) {
        if (!isUsageEvent(event)) continue;
        const { event_id, event_name, occurred_at, ...others } = event;
        const details = JSON.stringify(others);
        if (details.length <= MAX_DETAILS_LENGTH) insert.run(userId, event_id, event_name, occurred_at, details);
      }
    });
  }
}

function isUsageEvent(event: unknown): event is UsageEvent {
  if (typeof event !== 'object' || event === null) return false;
  const { event_id: id, event_name: name, occurred_at: time } = event as Partial<Record<keyof UsageEvent, unknown>>;
  return isText(id, 36) && isText(name, 64) && Number.isSafeInteger(time);
}

const isText = (value: unknown, length: number): boolean =>
  typeof value === 'string' && value !== '' && value.length <= length;
