import { businessDay, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';

/** Whatever else the phone has sent with it is unchecked. */
export interface UsageEvent extends Record<string, unknown> {
  event_id: string;
  event_name: string;
  /** Unix seconds. */
  occurred_at: number;
}

type Listener = (userId: number, event: UsageEvent) => void;

/** Of one learner: far more than a day of listening brings. */
const MOST_A_DAY = 3000;

/** What a phone tells of its use. Only events from which a figure of the app follows are looked at, and of these only that they came is kept. */
export class UsageEvents {
  readonly #listeners = new Map<string, Listener[]>();

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  /** Hears each event of these names once, in the order of its batch and inside its transaction. */
  onAdded(names: readonly string[], listener: Listener): void {
    for (const name of names) this.#listeners.set(name, [...(this.#listeners.get(name) ?? []), listener]);
  }

  /**
   * Takes the events that are new. A phone sends its oldest events again until they are accepted, so one that is malformed or too many is dropped
   * here: refused, it would hold up all later ones for good.
   */
  add(userId: number, events: unknown[]): void {
    const day = businessDay(this.clock);
    const insert = this.db.prepare('INSERT OR IGNORE INTO usage_event (user_id, event_id, day) VALUES (?, ?, ?)');
    inTransaction(this.db, () => {
      let left = MOST_A_DAY - this.#count(userId, day);
      for (const event of events) {
        const listeners = isUsageEvent(event) && this.#listeners.get(event.event_name);
        if (!listeners || left <= 0) continue;
        const { changes } = insert.run(userId, event.event_id, day);
        left -= changes;
        if (changes > 0) for (const listener of listeners) listener(userId, event);
      }
    });
  }

  #count(userId: number, day: string): number {
    const count = this.db.prepare<[string, number], number>(
      'SELECT COUNT(*) FROM usage_event WHERE day = ? AND user_id = ?',
    );
    return count.pluck().get(day, userId)!;
  }
}

function isUsageEvent(event: unknown): event is UsageEvent {
  if (typeof event !== 'object' || event === null) return false;
  const { event_id: id, event_name: name, occurred_at: time } = event as Partial<Record<keyof UsageEvent, unknown>>;
  return isText(id, 36) && isText(name, 64) && Number.isSafeInteger(time);
}

const isText = (value: unknown, length: number): boolean =>
  typeof value === 'string' && value !== '' && value.length <= length;
