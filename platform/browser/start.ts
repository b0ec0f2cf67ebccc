import { type App, type Component, createApp, h } from 'vue';
import type { Platform } from '../platform';
import { mergePageHooks } from '../runtime/pageHooks';
import { PageStack, type RouteRecord } from '../runtime/pageStack';
import { type PageLoader, VueStage } from '../runtime/vueStage';
import { isComposing } from '../view/composing';
import { createAudio } from './audio';
import { createCanvas } from './canvas';
import { askBeforeClosing, startAnew } from './closing';
import { createDevice } from './device';
import { createEvents } from './events';
import { createFiles } from './files';
import { createHttp } from './http';
import { keepApp } from './keepApp';
import { keepPicture, keepPictures } from './keepPictures';
import { patiently, watchLostCode } from './lostCode';
import { createMessages } from './messages';
import { wantsRestart } from './newBuild';
import PhoneFrame from './PhoneFrame.vue';
import { createRecorder } from './recorder';
import { readyElementsAtTaps } from './soundElements';
import { createStorage } from './storage';
import { bindToLogin } from './tabLogin';
import { createVideo } from './video';
import { turnRowsByWheel } from './wheelRows';

/** What happens to the app as a whole. */
export interface AppLifecycle {
  onLaunch(): void;
  onShow(): void;
  onHide(): void;
  onError(error: unknown): void;
  onUnhandledRejection(reason: unknown): void;
  onPageNotFound(path: string): void;
}

interface PhoneSettings {
  routes: readonly RouteRecord[];
  loaderOf(record: RouteRecord): PageLoader;
  version: { name: string; code: string };
  /** Mixins of every page, in order. */
  pageMixins: readonly Component[];
  /** Where the storage keeps the login, which all open tabs share. */
  loginKey: string;
}

interface BrowserPhone {
  platform: Platform;
  /** Draws the phone, runs the launch, opens the entry page and shows the app. */
  start(lifecycle: AppLifecycle, install: (app: App) => void): Promise<void>;
}

/** Marks the entry in the browser's history, which outlives a reload. */
const SPARE_ENTRY = 'spare';

const restartQuestion = {
  title: '需要重新启动',
  content: '重新启动应用后才能打开这个页面。还没有保存的内容会丢失。',
  confirmText: '重新启动',
};

export function createBrowserPhone({ routes, loaderOf, version, pageMixins, loginKey }: PhoneSettings): BrowserPhone {
  let lifecycle: AppLifecycle | undefined;
  const report = (error: unknown): void => {
    console.error(error);
    lifecycle?.onError(error);
  };
  /** A failure there is told, and does not keep the phone from going on. */
  const tell = (event: 'onLaunch' | 'onShow' | 'onHide'): void => {
    try {
      lifecycle?.[event]();
    } catch (error) {
      report(error);
    }
  };
  const frame = (): HTMLElement => document.querySelector<HTMLElement>('[data-phone]') ?? document.documentElement;

  /** The login is stored, so the learner stays who they are. What is written stands on pages over the first one, and goes only with a word. */
  const restartForPage = async (): Promise<void> => {
    if (!(await wantsRestart())) return;
    if (nav.pages().length > 1 && !(await ui.modal(restartQuestion)).confirm) return;
    startAnew();
    // Nothing is to be said of a page that the next start will open.
    await new Promise(() => {});
  };

  const { events, signals } = createEvents();
  const { ui, shown } = createMessages();
  const stage = new VueStage(patiently(loaderOf), report, pageMixins, restartForPage);
  const nav = new PageStack(routes, stage, (path) => lifecycle?.onPageNotFound(path));
  const stored = { storage: createStorage(() => localStorage), http: createHttp() };
  const { storage, http, check } = bindToLogin(stored, loginKey, startAnew);
  const platform: Platform = {
    storage,
    http,
    nav,
    events,
    ui,
    media: {
      createAudio,
      recorder: createRecorder(),
      video: createVideo,
      canvas: createCanvas,
      keepPictures,
      keepPicture,
    },
    files: createFiles(),
    device: createDevice(frame, version, ui),
  };

  async function start(handlers: AppLifecycle, install: (app: App) => void): Promise<void> {
    lifecycle = handlers;
    addEventListener('error', (event) => handlers.onError(event.error ?? event.message));
    addEventListener('unhandledrejection', (event) => handlers.onUnhandledRejection(event.reason ?? event));

    addEventListener('storage', check);
    readyElementsAtTaps();
    turnRowsByWheel();
    watchLostCode();
    const app = createApp({
      render: () => h(PhoneFrame, { pages: stage.pages, fetching: stage.fetching.value, shown }),
    });
    app.config.errorHandler = report;
    mergePageHooks(app);
    install(app);
    app.mount('#app');
    // While the app is worked on: a page whose script was edited must load anew, which a new start alone makes it do.
    if (import.meta.hot) Object.assign(app._context, { reload: () => location.reload() });

    const entry = routes.find((record) => record.isEntry);
    const opened = nav.relaunch(`/${entry?.path}`);
    // Its own calls of the navigation wait until the entry page is open.
    tell('onLaunch');
    await opened;
    tell('onShow');

    watchForeground();
    watchSize();
    watchBackButton();
    askBeforeClosing(() => nav.wouldLose());
    void keepApp();
  }

  function watchForeground(): void {
    let foreground = true;
    const change = (next: boolean): void => {
      if (foreground === next) return;
      foreground = next;
      if (next) {
        tell('onShow');
        signals.emit('show', undefined);
      }
      nav.setForeground(next);
      if (!next) {
        tell('onHide');
        signals.emit('hide', undefined);
      }
    };
    // Not the window's focus: the browser asks for the microphone in a window of its own, which must not end a take.
    document.addEventListener('visibilitychange', () => change(document.visibilityState === 'visible'));
    addEventListener('pagehide', () => change(false));
    addEventListener('pageshow', () => change(true));
  }

  function watchSize(): void {
    const size = () => ({ windowWidth: frame().clientWidth, windowHeight: frame().clientHeight });
    let last = size();
    new ResizeObserver(() => {
      const now = size();
      if (now.windowWidth === last.windowWidth && now.windowHeight === last.windowHeight) return;
      last = now;
      nav.resize(now);
      signals.emit('resize', now);
    }).observe(frame());
    visualViewport?.addEventListener('resize', () => {
      const hidden = innerHeight - (visualViewport?.height ?? innerHeight);
      signals.emit('keyboard', hidden > 80 ? Math.round(hidden) : 0);
    });
  }

  /**
   * One spare entry of the browser's history catches the back button; the page stack itself is not mirrored there. Browsers pass over an
   * entry that came without a tap: it is made at the first one, and always the same one is gone back to.
   */
  function watchBackButton(): void {
    const makeSpareEntry = (): void => {
      if (history.state !== SPARE_ENTRY) history.pushState(SPARE_ENTRY, '');
    };
    addEventListener('click', makeSpareEntry, { capture: true });
    addEventListener('popstate', () => {
      // The button forward leads to the spare entry, too.
      if (history.state === SPARE_ENTRY) return;
      // Where nothing lies before the app, the learner is still here after that.
      if (nav.pressBack() === 'leave') history.back();
      else history.forward();
    });

    // On a computer this key is the phone's way back; a field is left first.
    addEventListener('keydown', (event) => {
      if (event.key !== 'Escape' || isComposing(event)) return;
      const field = document.activeElement?.closest<HTMLElement>('input, textarea');
      if (field && !field.closest('[aria-modal="true"]')) field.blur();
      else nav.pressBack();
    });
  }

  return { platform, start };
}
