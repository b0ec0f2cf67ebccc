import type { PageChannel } from '../platform';

/**
 * The two ends of the line between a page and the one it opened. The opener sends as soon as the page is ready, which may be before the
 * page listens: what arrives early waits.
 */
export function createPageChannel(): { opener: PageChannel; opened: PageChannel } {
  const toOpened = createLine();
  const toOpener = createLine();
  return {
    opener: { emit: toOpened.emit, on: toOpener.on },
    opened: { emit: toOpener.emit, on: toOpened.on },
  };
}

function createLine(): PageChannel {
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const waiting = new Map<string, unknown[]>();
  return {
    emit(event, payload) {
      const known = listeners.get(event);
      if (known) for (const listener of [...known]) listener(payload);
      else waiting.set(event, [...(waiting.get(event) ?? []), payload]);
    },
    on(event, listener) {
      listeners.set(event, (listeners.get(event) ?? new Set()).add(listener));
      for (const payload of waiting.get(event) ?? []) listener(payload);
      waiting.delete(event);
    },
  };
}
