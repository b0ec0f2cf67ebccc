import { type Component, defineComponent } from 'vue';
import type { FakePhone } from '../../platform/fake/fakePlatform';
import { appLifecycle } from '../lifecycle';
import { appHideHooks, appShowHooks } from '../utils/appHooks';
import { supportUnreadListeners } from '../utils/support/supportUnread';
import { timeInFront } from '../utils/time/timeInFront';
import { mountPages } from './mountPages';

const pages = import.meta.glob<{ default: Component }>('../pages/*/*.vue');

const moduleListeners = [appHideHooks, appShowHooks, supportUnreadListeners];

const emptyPage = defineComponent({ render: () => null });

/** One run of the app, from its start to its end, with all its real pages. */
export function startProcess(phone: FakePhone, report: (error: unknown) => void) {
  const mounted = mountPages(
    phone,
    ({ path }) =>
      async () =>
        (await pages[`../${path}.vue`]?.())?.default ?? emptyPage,
    report,
  );
  // This clock listens for as long as the app runs, whoever asks it first.
  timeInFront();
  for (const listeners of [phone.listeners, ...moduleListeners]) listeners.clear();
  return {
    ...mounted,
    lifecycle: appLifecycle,
    /** Whom pages have let listen since then, to the phone, to the app or to modules. */
    listeners: (): string[] => [
      ...phone.listeners.values(),
      ...moduleListeners.flatMap((listeners) => [...listeners].map(String)),
    ],
  };
}

export type AppProcess = ReturnType<typeof startProcess>;
