import { PlatformFailure } from '../failure';
import type { Navigation, NavigationOptions, PageChannel, PageQuery, PageRef, WindowSize } from '../platform';
import { createPageChannel } from './pageChannel';

export interface RouteRecord {
  /** `pages/<area>/<page>`, without a leading slash. */
  path: string;
  /** The first page of every cold start. */
  isEntry?: true;
  /** Going back from it leaves the app. */
  isQuit?: true;
  isTabBar?: true;
  tabBarIndex?: number;
  /** The page scrolls inside its own areas only. */
  disableScroll?: boolean;
  /** The page beneath stays visible around this one. */
  backgroundColor?: 'transparent';
  /** The window shrinks when the keyboard opens. */
  softinputMode?: 'adjustResize';
}

export interface PageEvents {
  onLoad: PageQuery;
  onShow: undefined;
  onReady: undefined;
  onHide: undefined;
  onUnload: undefined;
  onBackPress: { from: 'backbutton' };
  onTabClose: undefined;
  onResize: { size: WindowSize };
}

/** A page that was drawn: its state, and the way to tell it what happens. */
export interface PageView {
  state: Record<string, unknown>;
  /** Answers what the page's handlers answered. */
  tell<E extends keyof PageEvents>(event: E, payload?: PageEvents[E]): unknown[];
}

export interface LivePage {
  readonly key: number;
  readonly record: RouteRecord;
  readonly query: PageQuery;
  readonly animated: boolean;
  readonly channel: ReturnType<typeof createPageChannel>;
  view?: PageView;
  shown: boolean;
}

/** Where pages are drawn. */
export interface Stage {
  /** Brings the page's code; rejects when it cannot be had. */
  prepare(record: RouteRecord): Promise<void>;
  /** Does the same ahead of time and in silence. */
  preload(record: RouteRecord): void;
  /** Calls `created` when the page has its state and before it is drawn; resolves when it is drawn. */
  open(page: LivePage, created: (view: PageView) => void): Promise<void>;
  close(page: LivePage): void;
  /** The pages to be seen, of all that are open. */
  see(pages: ReadonlySet<LivePage>): void;
  /** Closes what lies over the page on top, such as a dialog; `false` when nothing does. */
  dismissLayer(): boolean;
}

/**
 * The rules of the page stack: what stays alive, which events come in which order, what each call answers. Calls run one after the other,
 * so that a page is never opened over one that is still being drawn.
 */
export class PageStack implements Navigation {
  /** Bottom to top; the bottom one is a tab page or a page that was relaunched. */
  private stack: LivePage[] = [];
  /** Tab pages stay alive once visited. */
  private readonly tabs = new Map<string, LivePage>();
  private readonly routes: ReadonlyMap<string, RouteRecord>;
  private running: Promise<unknown> = Promise.resolve();
  private pushing: { url: string; result: Promise<PageChannel> } | undefined;
  private lastKey = 0;
  private foreground = true;

  constructor(
    routes: readonly RouteRecord[],
    private readonly stage: Stage,
    private readonly pageNotFound: (path: string) => void = () => {},
  ) {
    this.routes = new Map(routes.map((record) => [record.path, record]));
  }

  push(url: string, options: NavigationOptions = {}): Promise<PageChannel> {
    // A second tap, while the page is still on its way, asks for no second page.
    if (this.pushing?.url === url) return this.pushing.result;
    const result = this.inTurn(async () => {
      const page = await this.pageFor('navigateTo', url, options);
      this.hide(this.top);
      this.stack.push(page);
      try {
        await this.open(page);
      } catch (failure) {
        this.uncover(1);
        throw failure;
      }
      return page.channel.opener;
    });
    this.pushing = { url, result };
    const settle = () => {
      if (this.pushing?.result === result) this.pushing = undefined;
    };
    result.then(settle, settle);
    return result;
  }

  redirect(url: string, options: NavigationOptions = {}): Promise<void> {
    return this.inTurn(async () => {
      const page = await this.pageFor('redirectTo', url, { animated: false, ...options });
      const replaced = this.stack.pop();
      if (replaced) this.unload(replaced);
      this.stack.push(page);
      await this.open(page);
      if (replaced) this.stage.close(replaced);
    });
  }

  relaunch(url: string): Promise<void> {
    return this.inTurn(async () => {
      const page = await this.pageFor('reLaunch', url, { animated: false });
      const closed = new Set([...this.stack].reverse().concat([...this.tabs.values()]));
      for (const old of closed) this.unload(old);
      this.stack = [page];
      await this.open(page);
      for (const old of closed) this.stage.close(old);
    });
  }

  switchTab(url: string): Promise<void> {
    return this.inTurn(async () => {
      const record = this.find('switchTab', url);
      if (!record.isTabBar) throw new PlatformFailure(`switchTab:fail ${record.path} is no tab page`);
      const kept = this.tabs.get(record.path);
      const page = kept ?? (await this.prepared(record, {}, false));
      const closed = this.stack.slice(1).reverse();
      for (const old of closed) this.unload(old);
      const root = this.stack[0];
      if (root && root !== page) {
        if (root.record.isTabBar) this.hide(root);
        else {
          this.unload(root);
          closed.push(root);
        }
      }
      this.stack = [page];
      if (kept) {
        this.look();
        this.show(page);
      } else {
        await this.open(page);
      }
      for (const old of closed) this.stage.close(old);
    });
  }

  back(delta = 1): Promise<void> {
    return this.inTurn(async () => {
      const below = this.stack.length - 1;
      if (below < 1) throw new PlatformFailure('navigateBack:fail no page below');
      this.uncover(Math.min(Math.max(1, Math.trunc(delta)), below));
    });
  }

  preload(urls: readonly string[]): void {
    for (const url of urls) {
      const record = this.routes.get(url.replace(/^\/|\?.*$/gs, ''));
      if (record) this.stage.preload(record);
    }
  }

  pages(): readonly PageRef[] {
    return this.stack.map(({ record, query, view }) => ({ route: record.path, query, state: view?.state ?? {} }));
  }

  opener(page: object): PageChannel {
    const found = this.stack.find((live) => live.view?.state === page);
    return (found?.channel ?? createPageChannel()).opened;
  }

  /**
   * The person went back by key, gesture or the browser's button. That closes what lies over the page; else the page is asked, and at once. The
   * app's own calls of `back` never ask. "leave" means that nothing of the app is left to go back to.
   */
  pressBack(): 'consumed' | 'back' | 'leave' {
    const top = this.top;
    if (this.stage.dismissLayer()) return 'consumed';
    if (top?.view?.tell('onBackPress', { from: 'backbutton' }).includes(true)) return 'consumed';
    if (!top || top.record.isQuit || this.stack.length < 2) return 'leave';
    this.back().catch(() => {});
    return 'back';
  }

  /** Whether a page holds what would be gone with the app. */
  wouldLose(): boolean {
    return this.stack.some(({ view }) => view?.tell('onTabClose').includes(true));
  }

  /** Hiding the app hides the page on top, showing it shows that page. */
  setForeground(foreground: boolean): void {
    this.foreground = foreground;
    if (foreground) this.show(this.top);
    else this.hide(this.top);
  }

  resize(size: WindowSize): void {
    this.top?.view?.tell('onResize', { size });
  }

  private get top(): LivePage | undefined {
    return this.stack.at(-1);
  }

  private inTurn<Result>(operation: () => Promise<Result>): Promise<Result> {
    const result = this.running.then(operation);
    this.running = result.catch(() => {});
    return result;
  }

  private find(call: string, url: string): RouteRecord {
    const path = url.replace(/^\//, '').replace(/\?.*$/s, '');
    const record = this.routes.get(path);
    if (record) return record;
    this.pageNotFound(path);
    throw new PlatformFailure(`${call}:fail page "${path}" is not found`);
  }

  private async pageFor(call: string, url: string, options: NavigationOptions): Promise<LivePage> {
    const record = this.find(call, url);
    if (record.isTabBar && call !== 'reLaunch') {
      throw new PlatformFailure(`${call}:fail can not open the tab page ${record.path}`);
    }
    return this.prepared(record, readQuery(url), options.animated ?? true);
  }

  private async prepared(record: RouteRecord, query: PageQuery, animated: boolean): Promise<LivePage> {
    await this.stage.prepare(record);
    return { key: ++this.lastKey, record, query, animated, channel: createPageChannel(), shown: false };
  }

  private async open(page: LivePage): Promise<void> {
    if (page.record.isTabBar) this.tabs.set(page.record.path, page);
    this.look();
    await this.stage.open(page, (view) => {
      page.view = view;
      view.tell('onLoad', page.query);
      if (page === this.top) this.show(page);
    });
    page.view?.tell('onReady');
  }

  /** Closes the uppermost pages. */
  private uncover(count: number): void {
    const closed = this.stack.splice(-count).reverse();
    for (const old of closed) this.unload(old);
    this.look();
    for (const old of closed) this.stage.close(old);
    this.show(this.top);
  }

  private show(page: LivePage | undefined): void {
    if (!page || page.shown || !this.foreground) return;
    page.shown = true;
    page.view?.tell('onShow');
  }

  private hide(page: LivePage | undefined): void {
    if (!page?.shown) return;
    page.shown = false;
    page.view?.tell('onHide');
  }

  private unload(page: LivePage): void {
    page.shown = false;
    if (this.tabs.get(page.record.path) === page) this.tabs.delete(page.record.path);
    page.view?.tell('onUnload');
  }

  /** The top page is seen, and the one beneath each transparent page. */
  private look(): void {
    const seen = new Set<LivePage>();
    for (const page of [...this.stack].reverse()) {
      seen.add(page);
      if (page.record.backgroundColor !== 'transparent') break;
    }
    this.stage.see(seen);
  }
}

/** Splits the query and decodes nothing: openers encode, pages decode once. */
function readQuery(url: string): PageQuery {
  const text = url.includes('?') ? url.slice(url.indexOf('?') + 1) : '';
  const pairs = text.split('&').filter(Boolean);
  return Object.fromEntries(
    pairs.map((pair) => {
      const at = pair.indexOf('=');
      return at < 0 ? [pair, ''] : [pair.slice(0, at), pair.slice(at + 1)];
    }),
  );
}
