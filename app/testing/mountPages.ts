import { type ComponentPublicInstance, createApp, defineComponent, h } from 'vue';
import type { FakePhone } from '../../platform/fake/fakePlatform';
import { mergePageHooks, viewOf } from '../../platform/runtime/pageHooks';
import { PageStack, type RouteRecord } from '../../platform/runtime/pageStack';
import PageStage from '../../platform/runtime/PageStage.vue';
import { type PageLoader, VueStage } from '../../platform/runtime/vueStage';
import { installGlobals, pageMixins } from '../globals';
import { routes } from '../routes';

/** Gives the phone the real page stack, drawn into the document. What pages throw goes to `report`. */
export function mountPages(
  phone: FakePhone,
  loaderOf: (record: RouteRecord) => PageLoader,
  report: (error: unknown) => void,
) {
  const live = new Set<ComponentPublicInstance>();
  const countPages = defineComponent({
    onLoad() {
      live.add(this);
    },
    onUnload() {
      live.delete(this);
    },
  });
  const stage = new VueStage(loaderOf, report, [countPages, ...pageMixins]);
  // Code that is fetched for later would still be compiled when the test has ended.
  stage.preload = () => {};
  const stack = new PageStack(routes, stage, (path) => report(new Error(`There is no route ${path}`)));
  phone.platform.nav = stack;

  const app = createApp({ render: () => h(PageStage, { pages: stage.pages }) });
  app.config.errorHandler = report;
  mergePageHooks(app);
  installGlobals(app);
  const root = document.createElement('div');
  document.body.replaceChildren(root);
  app.mount(root);

  return {
    stack,
    root,
    unmount: () => app.unmount(),
    /** The newest first. Tabs that were left are still there. */
    unloadPages(): void {
      for (const page of [...live].reverse()) viewOf(page, report).tell('onUnload');
    },
    /** Of the page on top. */
    address(): string {
      const top = stack.pages().at(-1);
      const query = Object.entries(top?.query ?? {}).map(([key, value]) => `${key}=${value}`);
      return `/${top?.route}${query.length ? `?${query.join('&')}` : ''}`;
    },
  };
}

const CONTROLS = 'button, a, [role="button"], [role="tab"], [role="checkbox"], [role="radio"], [role="switch"]';

export const textOn = (view: Element | null | undefined): string =>
  view?.textContent?.replace(/\s+/g, ' ').trim() ?? '';

/** The controls that read, or are labelled, so; failing that, those whose name holds the text. */
export function controlsNamed(view: Element | null | undefined, name: string | RegExp): HTMLElement[] {
  const controls = [...(view?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])];
  const named = (control: HTMLElement): string => control.getAttribute('aria-label') ?? textOn(control);
  if (typeof name !== 'string') return controls.filter((control) => name.test(named(control)));
  const exact = controls.filter((control) => named(control) === name);
  return exact.length > 0 ? exact : controls.filter((control) => named(control).includes(name));
}
