import type { Component } from 'vue';
import type { RouteRecord } from '../runtime/pageStack';
import type { PageLoader } from '../runtime/vueStage';

/** Addresses of scripts that could not be fetched. The build announces each to the browser before a page imports it. */
const lost = new Set<string>();
let isRefused = false;

/** Firefox refuses a script that could not be fetched once, whatever is done, until the app starts anew. */
export const isCodeRefused = (): boolean => isRefused;

export function watchLostCode(): void {
  const note = ({ target }: Event): void => {
    if (target instanceof HTMLLinkElement && target.rel === 'modulepreload') lost.add(target.href);
  };
  addEventListener('error', note, { capture: true });
}

/**
 * WebKit remembers that a script could not be fetched, and would refuse its page for good, also when the network is back: it takes note of one that
 * was fetched by other means.
 */
const fetchAgain = (): Promise<unknown> =>
  Promise.all(
    [...lost].map((address) =>
      fetch(address).then(
        () => lost.delete(address),
        () => {},
      ),
    ),
  );

/** Loads pages, also those that could not be had before. */
export const patiently =
  (loaderOf: (record: RouteRecord) => PageLoader) =>
  (record: RouteRecord): PageLoader =>
  async (): Promise<Component> => {
    const wasLost = lost.size > 0;
    if (wasLost) await fetchAgain();
    try {
      return await loaderOf(record)();
    } catch (failure) {
      isRefused ||= wasLost && lost.size === 0;
      throw failure;
    }
  };
