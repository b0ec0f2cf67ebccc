import { networkQuiet, whenIdle } from './keepApp';

/** The browser forgets a picture that nothing holds. */
const kept = new Map<string, HTMLImageElement>();

function keep(address: string): HTMLImageElement {
  const picture = kept.get(address) ?? new Image();
  if (!kept.has(address)) {
    picture.src = address;
    kept.set(address, picture);
  }
  return picture;
}

/** WebKit shows nothing in the place of a picture that it does not hold, even if it was there a moment ago. */
export function keepPicture(address: string): Promise<void> | undefined {
  const picture = keep(address);
  if (picture.complete && picture.naturalWidth > 0) return undefined;
  return picture.decode().catch(() => void kept.delete(address));
}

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
    keep(address);
  }
}
