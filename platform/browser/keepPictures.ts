import { networkQuiet, whenIdle } from './keepApp';

/** The browser forgets a picture that nothing holds. */
const kept = new Map<string, HTMLImageElement>();

/**
 * Has pictures in memory before a page shows them. Each one that must be asked for, even from the phone's own storage, holds a cheap phone up by some
 * milliseconds before it draws the page.
 */
export async function keepPictures(addresses: readonly string[]): Promise<void> {
  const missing = addresses.filter((address) => !kept.has(address));
  // Later starts have them on the phone.
  if (missing.length > 0 && !navigator.serviceWorker?.controller) await networkQuiet();
  for (const address of missing) {
    await new Promise<void>((resolve) => whenIdle(() => resolve()));
    if (kept.has(address)) continue;
    const picture = new Image();
    picture.src = address;
    kept.set(address, picture);
  }
}
