/*
 * Keeps two streams of events apart behind one object: what the app tells itself travels over the
 * bus, while show, hide, resize and keyboard travel over the signals. The signals are handed back
 * beside the events, so that their holder can emit what the app hears.
 */
import { Emitter } from '../emitter';
import type { AppEvents, WindowSize } from '../platform';

interface PhoneEvents {
  show: void;
  hide: void;
  resize: WindowSize;
  keyboard: number;
}

/** The app's bus, and the end at which the phone reports what happens to it. */
export function createEvents(
  bus = new Emitter<Record<string, unknown>>(),
  signals = new Emitter<PhoneEvents>(),
): { events: AppEvents; signals: Emitter<PhoneEvents> } {
  const listen =
    <E extends keyof PhoneEvents>(event: E) =>
    (listener: (payload: PhoneEvents[E]) => void) => {
      signals.on(event, listener);
      // Ends just this listener's subscription, so a caller need not keep the listener itself.
      return () => signals.off(event, listener);
    };
  return {
    events: {
      on: (event, listener) => bus.on(event, listener),
      off: (event, listener) => bus.off(event, listener),
      emit: (event, payload) => bus.emit(event, payload),
      onShow: listen('show'),
      onHide: listen('hide'),
      onResize: listen('resize'),
      onKeyboard: listen('keyboard'),
    },
    signals,
  };
}
