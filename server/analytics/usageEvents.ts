import { inTransaction, type Db } from '../database/database';

/** Whatever else the phone has sent with it is unchecked. */
export interface UsageEvent extends Record<string, unknown> {
  event_id: string;
  event_name: string;
  /** Unix seconds. */
  occurred_at: number;
}

const MAX_DETAILS_LENGTH = 8000;

export class UsageEvents {
  readonly #listeners: ((userId: number, event: UsageEvent) => void)[] = [];

  constructor(private readonly db: Db) {}

  /** Hears each event once, in the order of its batch and inside its transaction. */
  onAdded(listener: (userId: number, event: UsageEvent) => void): void {
    this.#listeners.push(listener);
  }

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
        if (details.length > MAX_DETAILS_LENGTH) continue;
        const { changes } = insert.run(userId, event_id, event_name, occurred_at, details);
        if (changes > 0) for (const listener of this.#listeners) listener(userId, event);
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
