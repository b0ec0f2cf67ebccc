import { type Component, type ComponentPublicInstance, defineComponent, nextTick } from 'vue';
import { usePlatform } from '../../platform/current';
import { createFakePhone, type FakePhone } from '../../platform/fake/fakePlatform';
import { routes } from '../routes';
import { privacyConsentVersion } from '../utils/privacyConsent';
import { controlsNamed, mountPages, textOn } from './mountPages';

const emptyPage = defineComponent({ render: () => null });

let opened: { unmount(): void } | undefined;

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
 * Opens one page whose answers are scripted (`openApp` asks the real server), with the real page stack: pages that it goes to are empty ones. `state` is the page itself; `root` its
 * element; `address` what is on top.
 */
export async function openPage<Page extends Component>(phone: FakePhone, page: Page, url: string) {
  opened?.unmount();
  const path = url.replace(/^\//, '').replace(/\?.*$/, '');
  const errors: unknown[] = [];
  const mounted = mountPages(
    phone,
    (record) => async () => (record.path === path ? page : emptyPage),
    (error) => errors.push(error),
  );
  const { stack, root, address } = mounted;
  opened = mounted;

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
    text: () => textOn(view()),
    /** Taps the first control that reads, or is labelled, so. */
    async tap(name: string) {
      const [control] = controlsNamed(view(), name);
      if (!control) throw new Error(`There is no "${name}" to tap on ${path}`);
      control.click();
      await settle();
    },
    address,
  };
}

/** Lets answers arrive and pages draw. With fake timers, advance those first. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 50; turn += 1) await Promise.resolve();
  await nextTick();
}
