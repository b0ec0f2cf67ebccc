import type { KeyValueStore } from '../../../platform/platform';
import { recordsOf } from '../records/fields';
import { safeGetStorage, safeSetStorage } from '../storage/safeStorage';
import type { AnalyticsEvent } from './analyticsEvent';

export type SendBatch = (events: AnalyticsEvent[]) => Promise<unknown>;

const MAX_QUEUED = 200;
const BATCH_SIZE = 50;

interface Flushed {
  /** How many events left the queue. */
  sent: number;
}

/** The events of each user, under a key of their own, until the server has accepted them. */
export class AnalyticsQueue {
  #sending: Promise<Flushed> | null = null;
  /** What everybody waits for who asks while a batch is on its way: one that failed is followed by one more try, not by many. */
  #next: Promise<Flushed> | null = null;

  constructor(
    private readonly storage: Pick<KeyValueStore, 'get' | 'set'>,
    private readonly sendBatch: SendBatch | undefined,
    private readonly activeUser: () => string,
  ) {}

  of(user: string): AnalyticsEvent[] {
    const stored = user && safeGetStorage(this.storage, keyOf(user));
    return recordsOf(stored) as unknown as AnalyticsEvent[];
  }

  /** Answers how many events wait. */
  add(user: string, event: AnalyticsEvent): number {
    const events = [...this.of(user), event].slice(-MAX_QUEUED);
    safeSetStorage(this.storage, keyOf(user), events);
    return events.length;
  }

  /** Never rejects. */
  flush(): Promise<Flushed> {
    if (this.#sending) {
      this.#next ??= this.#sending.then((earlier) => {
        this.#next = null;
        return this.of(this.activeUser()).length > 0 ? this.flush() : earlier;
      });
      return this.#next;
    }
    const user = this.activeUser();
    const batch = this.of(user).slice(0, BATCH_SIZE);
    if (!this.sendBatch || batch.length === 0) return Promise.resolve({ sent: 0 });
    this.#sending = this.#send(user, batch, this.sendBatch).then((flushed) => {
      this.#sending = null;
      return flushed;
    });
    return this.#sending;
  }

  async #send(user: string, batch: AnalyticsEvent[], sendBatch: SendBatch): Promise<Flushed> {
    try {
      await sendBatch(batch);
    } catch {
      return { sent: 0 };
    }
    // Of the user whose batch it was, whoever is logged in by now; and only these, since others may have come meanwhile.
    const sent = new Set(batch.map((event) => event.event_id));
    const left = this.of(user).filter((event) => !sent.has(event.event_id));
    safeSetStorage(this.storage, keyOf(user), left);
    return { sent: batch.length };
  }
}

const keyOf = (user: string): string => `analytics_queue_v1_u${user}`;
