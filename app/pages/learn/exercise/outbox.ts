/** An answer that was judged on the phone and is on its way to the server. */
export interface ClassicOutboxItem {
  /** Of the question. */
  readonly key: string;
  readonly selectedKey: string;
  /** From showing the question to the choice. */
  readonly costMs: number;
}

interface OutboxSteps<Sent> {
  isCurrent(): boolean;
  send(item: ClassicOutboxItem): Promise<Sent>;
  acknowledged(item: ClassicOutboxItem, sent: Sent): void;
  /** The item stays at the head of the queue. */
  failed(failure: unknown): void;
}

const MAX_ITEMS = 64;

/** Sends answers one at a time and in their order. An answer leaves it only when the server's word on it has been taken in. */
export class ClassicAnswerOutbox<Sent = unknown> {
  readonly #steps: OutboxSteps<Sent>;
  #items: ClassicOutboxItem[] = [];
  #state: 'idle' | 'sending' | 'paused' | 'stopped' = 'idle';

  constructor(steps: OutboxSteps<Sent>) {
    this.#steps = steps;
  }

  get pending(): number {
    return this.#items.length;
  }

  get active(): boolean {
    return this.#state === 'sending';
  }

  /** After a failure, until `retry`. */
  get paused(): boolean {
    return this.#state === 'paused';
  }

  get #isOpen(): boolean {
    return this.#state !== 'stopped' && this.#state !== 'paused' && this.#steps.isCurrent();
  }

  enqueue(item: ClassicOutboxItem): boolean {
    if (!this.#isOpen || this.pending >= MAX_ITEMS || this.#items.some(({ key }) => key === item.key)) return false;
    this.#items.push(Object.freeze({ ...item }));
    return true;
  }

  snapshot(): ClassicOutboxItem[] {
    return this.#items.map((item) => ({ ...item }));
  }

  async drain(): Promise<void> {
    if (this.active || !this.#isOpen) return;
    this.#state = 'sending';
    try {
      while (this.#isOpen && this.#items[0]) {
        const item = this.#items[0];
        const sent = await this.#steps.send(item);
        if (this.#isOpen) this.#steps.acknowledged(item, sent);
        if (this.#isOpen) this.#items.shift();
      }
    } catch (failure) {
      if (!this.#isOpen) return;
      this.#state = 'paused';
      this.#steps.failed(failure);
    } finally {
      if (this.active) this.#state = 'idle';
    }
  }

  retry(): Promise<void> {
    if (this.paused) this.#state = 'idle';
    return this.drain();
  }

  /** For good: what was not sent is dropped. */
  stop(): void {
    this.#state = 'stopped';
    this.#items = [];
  }
}
