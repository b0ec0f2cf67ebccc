import { platform } from '../../../platform/current';
import type { AppEvents } from '../../../platform/platform';

let watched: AppEvents | null = null;
let hiddenMs = 0;
let hiddenSince: number | null = null;

function watch({ events }: typeof platform): void {
  watched = events;
  hiddenSince = null;
  events.onHide(() => (hiddenSince ??= Date.now()));
  events.onShow(() => {
    if (hiddenSince !== null) hiddenMs += Date.now() - hiddenSince;
    hiddenSince = null;
  });
}

/** A clock in milliseconds that stands still while the app is in the background: hours in the pocket are no study. */
export function timeInFront(): number {
  if (platform.events !== watched) watch(platform);
  return (hiddenSince ?? Date.now()) - hiddenMs;
}

export const secondsInFront = (since: number): number => Math.max(0, Math.round((timeInFront() - since) / 1000));
