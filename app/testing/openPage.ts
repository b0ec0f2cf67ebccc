import { type App, type Component, type ComponentPublicInstance, createApp, defineComponent, h, nextTick } from 'vue';
import { usePlatform } from '../../platform/current';
import { createFakePhone, type FakePhone } from '../../platform/fake/fakePlatform';
import { mergePageHooks } from '../../platform/runtime/pageHooks';
import { PageStack } from '../../platform/runtime/pageStack';
import PageStage from '../../platform/runtime/PageStage.vue';
import { VueStage } from '../../platform/runtime/vueStage';
import { installGlobals, pageMixins } from '../globals';
import { routes } from '../routes';
import { privacyConsentVersion } from '../utils/privacyConsent';

const emptyPage = defineComponent({ render: () => null });

let opened: App | undefined;

/** A new phone in memory, with consent given and, unless told otherwise, somebody logged in. Every test takes its own. */
export function newPhone({ token = 'token-1', id = 7 } = {}): FakePhone {
  const phone = createFakePhone();
  phone.platform.storage.set('app_privacy_consent_version', privacyConsentVersion);
  if (token) {
    phone.platform.storage.set('token', token);
    phone.platform.storage.set('userInfo', { id, token, nickname: '小林' });
  }
  usePlatform(phone.platform);
  return phone;
}

/**
 * Opens a page on the phone, with the real page stack: pages that it goes to are empty ones. `state` is the page itself; `root` its
 * element; `address` what is on top.
 */
export async function openPage<Page extends Component>(phone: FakePhone, page: Page, url: string) {
  opened?.unmount();
  const path = url.replace(/^\//, '').replace(/\?.*$/, '');
  const errors: unknown[] = [];
  const report = (error: unknown) => void errors.push(error);
  const stage = new VueStage((record) => async () => (record.path === path ? page : emptyPage), report, pageMixins);
  const stack = new PageStack(routes, stage);
  phone.platform.nav = stack;

  const app = createApp({ render: () => h(PageStage, { pages: stage.pages }) });
  app.config.errorHandler = report;
  mergePageHooks(app);
  installGlobals(app);
  const root = document.createElement('div');
  document.body.replaceChildren(root);
  app.mount(root);
  opened = app;

  // A page that is no tab has one beneath it, as when a learner opens it.
  const isTab = routes.some((record) => record.path === path && record.isTabBar);
  if (!isTab) await stack.relaunch('/pages/index/index');
  await (isTab ? stack.relaunch(url) : stack.push(url));
  await settle();

  type State = Page extends abstract new (...args: never) => infer Instance ? Instance : ComponentPublicInstance;
  const view = () => root.querySelector<HTMLElement>(`[data-route="${path}"]`);
  return {
    state: stack.pages().at(-1)?.state as unknown as State,
    stack,
    errors,
    root: view,
    text: () => view()?.textContent?.replace(/\s+/g, ' ').trim() ?? '',
    /** Taps the first control that reads, or is labelled, so. */
    async tap(name: string) {
      const controls = [
        ...(view()?.querySelectorAll<HTMLElement>('button, a, [role="button"], [role="tab"], [role="checkbox"]') ?? []),
      ];
      const named = (control: HTMLElement) => control.getAttribute('aria-label') ?? control.textContent?.trim();
      const control = controls.find((one) => named(one) === name) ?? controls.find((one) => named(one)?.includes(name));
      if (!control) throw new Error(`There is no "${name}" to tap on ${path}`);
      control.click();
      await settle();
    },
    address: () => {
      const top = stack.pages().at(-1);
      const query = Object.entries(top?.query ?? {}).map(([key, value]) => `${key}=${value}`);
      return `/${top?.route}${query.length ? `?${query.join('&')}` : ''}`;
    },
  };
}

/** Lets answers arrive and pages draw. With fake timers, advance those first. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 12; turn += 1) await Promise.resolve();
  await nextTick();
}
