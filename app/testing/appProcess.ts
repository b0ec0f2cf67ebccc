import { type Component, defineComponent } from 'vue';
import type { FakePhone } from '../../platform/fake/fakePlatform';
import { appLifecycle } from '../lifecycle';
import { mountPages } from './mountPages';

const pages = import.meta.glob<{ default: Component }>('../pages/*/*.vue');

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
  return { ...mounted, lifecycle: appLifecycle };
}

export type AppProcess = ReturnType<typeof startProcess>;
