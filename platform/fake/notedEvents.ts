import { createEvents } from '../browser/events';
import { Emitter } from '../emitter';

/** Notes who listens to it, and where that was asked for. */
class NotedEmitter<Events> extends Emitter<Events> {
  constructor(private readonly listeners: Map<unknown, string>) {
    super();
  }

  override on<E extends keyof Events>(event: E, listener: (payload: Events[E]) => void): void {
    // Behind this method and the one that calls it stands the line of the app.
    const line = new Error().stack?.split('\n')[3]?.trim();
    this.listeners.set(listener, `${String(event)} ${line}`);
    super.on(event, listener);
  }

  override off<E extends keyof Events>(event: E, listener?: (payload: Events[E]) => void): void {
    this.listeners.delete(listener);
    super.off(event, listener);
  }
}

/** The events of a phone in memory, and all who listen to them just now. */
export function createNotedEvents() {
  const listeners = new Map<unknown, string>();
  return {
    ...createEvents(new NotedEmitter<Record<string, unknown>>(listeners), new NotedEmitter(listeners)),
    listeners,
  };
}
