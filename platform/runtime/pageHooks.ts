import type { App, ComponentPublicInstance } from 'vue';
import type { PageQuery, WindowSize } from '../platform';
import type { PageEvents, PageView } from './pageStack';

declare module 'vue' {
  /** What a page hears, in its options. Handlers of mixins run first, each in its turn; none of them takes the others' place. */
  interface ComponentCustomOptions {
    onLoad?(query: PageQuery): unknown;
    onShow?(): unknown;
    onReady?(): unknown;
    onHide?(): unknown;
    onUnload?(): unknown;
    /** `true` keeps the page open. Asked only when the person goes back, never for the app's own calls. */
    onBackPress?(event: { from: string }): boolean | undefined;
    /** `true` where the page holds what would be lost with the browser's tab: the browser then asks before it closes it or loads it anew. */
    onTabClose?(): boolean | undefined;
    onResize?(event: { size: WindowSize }): unknown;
    /** A host with a share menu of its own asks what to send: to a chat with a path, to a timeline with the query alone. A browser never asks. */
    onShareRequest?(event: { to: 'chat' | 'timeline' }): { title: string; path?: string; query?: string };
  }
}

const pageEvents = [
  'onLoad',
  'onShow',
  'onReady',
  'onHide',
  'onUnload',
  'onBackPress',
  'onTabClose',
  'onResize',
] as const satisfies readonly (keyof PageEvents)[];

type Handler = (payload: unknown) => unknown;

/** Without this, Vue keeps only the page's own handler of an option that it does not know. */
export function mergePageHooks(app: App): void {
  for (const event of pageEvents) {
    app.config.optionMergeStrategies[event] = (earlier: unknown, later: unknown) => [
      ...listed(earlier),
      ...listed(later),
    ];
  }
}

const listed = (handlers: unknown): Handler[] =>
  (Array.isArray(handlers) ? handlers : [handlers]).filter((handler) => typeof handler === 'function');

/** A failing handler is reported and does not keep the others, or the page stack, from going on. */
export function viewOf(page: ComponentPublicInstance, report: (error: unknown) => void): PageView {
  const options = page.$options as Partial<Record<keyof PageEvents, unknown>>;
  const call = (handler: Handler, payload: unknown): unknown => {
    try {
      const answer = handler.call(page, payload);
      if (answer instanceof Promise) answer.catch(report);
      return answer;
    } catch (error) {
      report(error);
      return undefined;
    }
  };
  return {
    state: page as unknown as Record<string, unknown>,
    tell: (event, payload) => listed(options[event]).map((handler) => call(handler, payload)),
  };
}
