import { platform } from '../../platform/current';

interface PageSafeAreaPlugin {
  showPageSafeAreaByJs(owner: string): void;
  hidePageSafeAreaByJs(owner: string): void;
}

const plugin = () => platform.native?.plugin?.('varnPageSafeArea') as PageSafeAreaPlugin | undefined;

let pageSafeAreaOwnerSeq = 0;

/**
 * On iOS, has the strip of the home indicator painted like the page. Answers with the owner to release when the page is out of sight;
 * empty where nothing is painted.
 */
export function acquirePageSafeArea(page: string): string {
  try {
    const painter = plugin();
    if (!painter || platform.device.systemInfo().platform.toLowerCase() !== 'ios') return '';
    pageSafeAreaOwnerSeq += 1;
    const owner = `${page}-${Date.now()}-${pageSafeAreaOwnerSeq}`;
    painter.showPageSafeAreaByJs(owner);
    return owner;
  } catch {
    return '';
  }
}

export function releasePageSafeArea(owner: string): void {
  try {
    if (owner) plugin()?.hidePageSafeAreaByJs(owner);
  } catch {
    // The strip keeps its colour: no reason to keep a page from closing.
  }
}
