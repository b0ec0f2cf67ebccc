import type { Platform } from './platform';

/** The phone that the app runs on. Set once at start-up, before any page exists, and by tests. */
export let platform: Platform;

export function usePlatform(phone: Platform): void {
  platform = phone;
}
