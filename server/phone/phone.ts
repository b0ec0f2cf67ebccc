import type { Clock } from '../clock';

export interface PhoneMessage {
  from: string;
  /** Absent for a text message. */
  channel?: 'email';
  text: string;
}

type Listener = (message: PhoneMessage) => void;

const WAIT_MS = 5 * 60_000;

/**
 * Messages to the phone frames of this machine, as a network would carry them: to the frame that asked, and to no other. A message is handed
 * over once; while its frame is not connected it waits a few minutes. Nothing of it is stored.
 */
export class Phone {
  readonly #listeners = new Map<string, Set<Listener>>();
  readonly #waiting = new Map<string, { message: PhoneMessage; until: number }[]>();

  constructor(private readonly clock: Clock) {}

  deliver({ to, text, channel }: { to: string; text: string; channel?: 'sms' | 'email' }): void {
    const message = { from: 'Varnelo', text, ...(channel === 'email' && { channel }) };
    const listeners = this.#listeners.get(to);
    if (listeners) {
      for (const listener of listeners) listener(message);
      return;
    }
    this.#forgetOldMessages();
    this.#waiting.set(to, [...(this.#waiting.get(to) ?? []), { message, until: this.clock.now() + WAIT_MS }]);
  }

  /** Gives the waiting messages at once and later ones as they come; returns what ends the connection. */
  connect(frame: string, listener: Listener): () => void {
    const listeners = this.#listeners.get(frame) ?? new Set();
    this.#listeners.set(frame, listeners.add(listener));
    this.#forgetOldMessages();
    for (const { message } of this.#waiting.get(frame) ?? []) listener(message);
    this.#waiting.delete(frame);
    return () => {
      listeners.delete(listener);
      if (listeners.size === 0 && this.#listeners.get(frame) === listeners) this.#listeners.delete(frame);
    };
  }

  #forgetOldMessages(): void {
    for (const [frame, messages] of this.#waiting) {
      const fresh = messages.filter(({ until }) => until > this.clock.now());
      if (fresh.length > 0) this.#waiting.set(frame, fresh);
      else this.#waiting.delete(frame);
    }
  }
}
