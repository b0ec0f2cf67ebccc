import { platform } from '../../../../platform/current';
import { isTerminalSessionError } from '../examErrors';

export interface QueueDrainResult {
  /** Nothing of the session is left to send. */
  ok: boolean;
  pending: number;
  error?: unknown;
  /** The session is over, and takes no more of some records, which were dropped. */
  terminal?: boolean;
  /** Their slots. */
  late?: ReadonlySet<number>;
  /** Something is left that waits for the learner to choose, not for the network. */
  disputed?: boolean;
  /** The queue could not be read or written; records may be held in memory. */
  storage_unavailable?: boolean;
  /** Of a position: the server has no such question, and the record was dropped. */
  invalid?: boolean;
  /** Of a position: the last number that the server accepted. */
  confirmed_question_no?: number;
}

export const nothingPending: QueueDrainResult = Object.freeze({ ok: true, pending: 0 });

export const storageUnavailableResult = (pending: number): QueueDrainResult => ({
  ok: false,
  pending,
  error: Object.assign(new Error('storage_unavailable'), { code: 'storage_unavailable' }),
  storage_unavailable: true,
});

/** Whether the learner may leave after this result: waiting longer would save nothing more. */
export const mayGoOn = ({ ok, terminal, invalid }: QueueDrainResult): boolean => Boolean(ok || terminal || invalid);

export interface Queued {
  session_id: number;
  /** Tells a record from the one that replaced it while it was on its way. */
  version: string;
  queued_at: number;
}

export function stampOf(given: { version?: unknown; queued_at?: unknown }): Omit<Queued, 'session_id'> {
  const version = String(given.version ?? '').trim();
  const time = Number(given.queued_at);
  return {
    version: version || `${Date.now()}_${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`,
    queued_at: Number.isFinite(time) && time > 0 ? time : Date.now(),
  };
}

interface QueueForm<Item extends Queued> {
  keyPrefix: string;
  /** `null` for what cannot be sent. */
  normalize(stored: unknown): Item | null;
  /** A record replaces the one of the same slot. Without slots there is one record a session, stored by itself and not in a list. */
  slotOf?(item: Item): number;
  /** Whether the server will never take the record that it refused so. */
  isVoid?(error: unknown): boolean;
  /** Whether a session that is over takes no such record, whenever it was made: it need not be sent to learn that. */
  isLateOnceOver?(item: Item): boolean;
  /** Whether a record waits for the learner to choose: it stays, and those behind it go on. */
  isDisputed?(item: Item): boolean;
  /** What a drain reports of the last record that was accepted. */
  confirmation?(item: Item): Partial<QueueDrainResult>;
}

const MAX_SENDS = 500;

/**
 * What a session still has to tell the server. A record is stored before it is sent, and leaves only when the server has taken it, so it
 * outlives a lost connection and a restart. Where the storage fails it is held in memory.
 */
export class SessionQueue<Item extends Queued> {
  private readonly memory = new Map<number, Item[]>();
  private readonly drains = new Map<number, Promise<QueueDrainResult>>();

  constructor(private readonly form: QueueForm<Item>) {}

  /** The stored records, oldest first. What is stored in a broken form is mended or dropped. */
  read(sessionId: number): { ok: boolean; records: Item[] } {
    try {
      const value = platform.storage.get(this.form.keyPrefix + sessionId);
      const stored: unknown[] = value === undefined ? [] : [value].flat();
      const records = stored.flatMap((entry) => this.form.normalize(entry) ?? []);
      const ok = JSON.stringify(records) === JSON.stringify(stored) || this.write(sessionId, records);
      return { ok, records: records.sort((a, b) => a.queued_at - b.queued_at) };
    } catch {
      return { ok: false, records: [] };
    }
  }

  /** All that waits. A record in memory is newer than the stored one of its slot. */
  list(sessionId: number, stored = this.read(sessionId).records): Item[] {
    const held = this.held(sessionId);
    return [...held, ...this.outside(stored, held)];
  }

  /** Whether the record is in the storage; if not, it is in memory. */
  enqueue(item: Item): boolean {
    const sessionId = item.session_id;
    const { ok, records } = this.read(sessionId);
    const stored = ok && this.write(sessionId, [...this.outside(records, [item]), item]);
    this.hold(sessionId, [...this.outside(this.held(sessionId), [item]), ...(stored ? [] : [item])]);
    return stored;
  }

  /** Puts these in the place of all that waits; nothing changes when they cannot be stored. */
  replace(sessionId: number, records: Item[]): boolean {
    const stored = this.write(sessionId, records);
    if (stored) this.hold(sessionId, []);
    return stored;
  }

  /**
   * One drain a session at a time: it also sends what is queued while it runs. Whoever has joined one that fails tries once more, since the network
   * may be back by then. Never rejects.
   */
  drain(sessionId: number, send: (item: Item) => Promise<unknown>): Promise<QueueDrainResult> {
    if (!(sessionId > 0)) return Promise.resolve(nothingPending);
    const begin = (): Promise<QueueDrainResult> => {
      const drain = this.drains.get(sessionId) ?? Promise.resolve().then(() => this.sendAll(sessionId, send));
      this.drains.set(sessionId, drain);
      return drain;
    };
    const joined = this.drains.get(sessionId);
    return joined ? joined.then((result) => (result.pending > 0 ? begin() : result)) : begin();
  }

  async whenIdle(sessionId: number): Promise<void> {
    while (this.drains.has(sessionId)) await this.drains.get(sessionId);
  }

  private async sendAll(sessionId: number, send: (item: Item) => Promise<unknown>): Promise<QueueDrainResult> {
    // A record that cannot be removed from a failing storage must not keep the others from being sent.
    const settled = new Set<string>();
    let confirmation: Partial<QueueDrainResult> | undefined;
    let refusal: Partial<QueueDrainResult> | undefined;
    /** Of a session that is over only some records are refused: a text that was written in time is still taken. */
    let ending: Partial<QueueDrainResult> | undefined;
    try {
      while (settled.size < MAX_SENDS) {
        const next = this.list(sessionId).find((item) => !settled.has(item.version) && !this.form.isDisputed?.(item));
        if (!next) break;
        try {
          await send(next);
          confirmation = this.form.confirmation?.(next);
          refusal = undefined;
        } catch (error) {
          const isOver = isTerminalSessionError(error);
          // What has taken its place meanwhile has not been tried yet.
          const isReplaced = this.list(sessionId).every(({ version }) => version !== next.version);
          if ((isReplaced && !isOver) || this.form.isDisputed?.(next)) continue;
          if (isOver) {
            const refused = [next, ...this.list(sessionId).filter((item) => this.form.isLateOnceOver?.(item))];
            const late = new Set([...(ending?.late ?? []), ...refused.map((item) => this.form.slotOf?.(item) ?? 0)]);
            ending = { ok: false, error, terminal: true, late };
            for (const { version } of refused) settled.add(version);
          } else if (this.form.isVoid?.(error)) refusal = { ok: false, error, invalid: true };
          else return { ...this.failure(sessionId, error), ...confirmation, ...ending };
        }
        this.remove(sessionId, settled.add(next.version));
      }
      const { ok, records } = this.read(sessionId);
      const left = this.list(sessionId, records);
      const stuck = !ok || left.some(({ version }) => settled.has(version));
      const disputed = left.some((item) => this.form.isDisputed?.(item));
      const result = stuck
        ? storageUnavailableResult(left.length)
        : { ok: left.length === 0, pending: left.length, ...(disputed && { disputed }), ...refusal };
      return { ...result, ...confirmation, ...ending };
    } finally {
      // At once, so that no record slips in between the last look at the queue and the end of the drain.
      this.drains.delete(sessionId);
    }
  }

  private failure(sessionId: number, error: unknown): QueueDrainResult {
    const { ok, records } = this.read(sessionId);
    return { ok: false, pending: this.list(sessionId, records).length, error, storage_unavailable: !ok };
  }

  /** A record in memory goes only with the older one that it hides in the storage, or that would be sent after it. */
  private remove(sessionId: number, versions: ReadonlySet<string>): void {
    const { ok, records } = this.read(sessionId);
    const waits = ({ version }: Item) => !versions.has(version);
    const held = this.held(sessionId);
    const kept = this.outside(
      records,
      held.filter((item) => !waits(item)),
    ).filter(waits);
    if (ok && (kept.length === records.length || this.write(sessionId, kept))) this.hold(sessionId, held.filter(waits));
  }

  /** The items whose slots none of `others` takes. */
  private outside(items: readonly Item[], others: readonly Item[]): Item[] {
    const taken = new Set(others.map((other) => this.form.slotOf?.(other)));
    return items.filter((item) => !taken.has(this.form.slotOf?.(item)));
  }

  private held(sessionId: number): Item[] {
    return this.memory.get(sessionId) ?? [];
  }

  private hold(sessionId: number, items: Item[]): void {
    if (items.length > 0) this.memory.set(sessionId, items);
    else this.memory.delete(sessionId);
  }

  private write(sessionId: number, records: readonly Item[]): boolean {
    const key = this.form.keyPrefix + sessionId;
    try {
      if (records.length === 0) platform.storage.remove(key);
      else platform.storage.set(key, this.form.slotOf ? records : records[0]);
      return true;
    } catch {
      return false;
    }
  }
}
