/** Paints the strip of the home indicator in the ground colour of the pages, for as long as anybody holds it. */
export function createPageSafeArea() {
  const owners = new Set<string>();
  const strip = document.createElement('div');
  strip.style.cssText =
    'position:absolute;inset:auto 0 0;z-index:800;height:env(safe-area-inset-bottom);background:var(--color-ground);pointer-events:none';
  return {
    showPageSafeAreaByJs(owner: string): void {
      owners.add(owner);
      (document.querySelector('[data-phone]') ?? document.body).append(strip);
    },
    hidePageSafeAreaByJs(owner: string): void {
      owners.delete(owner);
      if (owners.size === 0) strip.remove();
    },
  };
}
