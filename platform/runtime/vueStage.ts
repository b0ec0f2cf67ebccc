import {
  type Component,
  type ComponentOptions,
  type ComponentPublicInstance,
  nextTick,
  shallowReactive,
  shallowRef,
} from 'vue';
import { PlatformFailure } from '../failure';
import { dismissTopLayer } from '../view/openLayers';
import { viewOf } from './pageHooks';
import type { LivePage, RouteRecord, Stage } from './pageStack';

export type PageLoader = () => Promise<Component>;

export interface DrawnPage {
  key: number;
  route: string;
  component: Component;
  seen: boolean;
  /** Slides in. */
  animated: boolean;
  scrolls: boolean;
  /** Told when the page cannot be drawn. */
  fail(error: unknown): void;
}

/** A slow or lost connection must not hold up every later tap for good. */
const CODE_TIMEOUT_MS = 15_000;
/** So long a page may take without a sign that it is on its way. */
const UNNOTICED_MS = 300;

/** Draws the pages of the stack with Vue: `PageStage.vue` shows what `pages` lists. */
export class VueStage implements Stage {
  readonly pages = shallowReactive<DrawnPage[]>([]);
  /** Whether a page is on its way. */
  readonly fetching = shallowRef(false);
  readonly dismissLayer = dismissTopLayer;
  private readonly code = new Map<string, Component>();
  private seen: ReadonlySet<LivePage> = new Set();

  constructor(
    private readonly loaderOf: (record: RouteRecord) => PageLoader,
    private readonly report: (error: unknown) => void,
    /** What every page can do and hears, before its own mixins. Unlike Vue's global mixins they cost the other components nothing. */
    private readonly mixins: readonly Component[] = [],
    /** Asked before a page that somebody wants is given up. */
    private readonly whenMissing: () => Promise<void> = async () => {},
  ) {}

  async prepare(record: RouteRecord): Promise<void> {
    if (this.code.has(record.path)) return;
    // Most pages are there before an eye could see a sign of it, which would itself have to be drawn.
    const sign = setTimeout(() => (this.fetching.value = true), UNNOTICED_MS);
    try {
      await this.fetch(record);
    } catch (failure) {
      await this.whenMissing();
      throw failure;
    } finally {
      clearTimeout(sign);
      this.fetching.value = false;
    }
  }

  preload(record: RouteRecord): void {
    if (this.code.has(record.path)) return;
    const whenIdle = globalThis.requestIdleCallback ?? setTimeout;
    whenIdle(() => void this.fetch(record).catch(() => {}));
  }

  private async fetch(record: RouteRecord): Promise<void> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const late = new Promise<never>((_resolve, reject) => {
      timer = setTimeout(() => reject(new PlatformFailure('page:fail timeout')), CODE_TIMEOUT_MS);
    });
    try {
      this.code.set(record.path, await Promise.race([this.loaderOf(record)(), late]));
    } finally {
      clearTimeout(timer);
    }
  }

  async open(page: LivePage, created: Parameters<Stage['open']>[1]): Promise<void> {
    const options = this.code.get(page.record.path) as ComponentOptions;
    const { report } = this;
    let failure: { error: unknown } | undefined;
    const component: ComponentOptions = {
      ...options,
      mixins: [...this.mixins, ...(options.mixins ?? [])] as ComponentOptions[],
      // After `created` and before the first drawing, so that what a page sets at its load is drawn at once.
      beforeMount(this: ComponentPublicInstance) {
        options.beforeMount?.call(this);
        created(viewOf(this, report));
      },
    };
    this.pages.push({
      key: page.key,
      route: page.record.path,
      component,
      seen: this.seen.has(page),
      animated: page.animated,
      scrolls: !page.record.disableScroll,
      fail: (error) => (failure = { error }),
    });
    await nextTick();
    if (!failure) return;
    report(failure.error);
    throw new PlatformFailure(`page "${page.record.path}" could not be drawn`);
  }

  close(page: LivePage): void {
    const at = this.pages.findIndex(({ key }) => key === page.key);
    if (at >= 0) this.pages.splice(at, 1);
  }

  see(seen: ReadonlySet<LivePage>): void {
    this.seen = seen;
    const keys = new Set([...seen].map(({ key }) => key));
    for (const [at, page] of this.pages.entries()) {
      if (page.seen !== keys.has(page.key)) this.pages[at] = { ...page, seen: !page.seen };
    }
  }
}
