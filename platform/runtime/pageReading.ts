/** They scroll a page, from the part on which the keyboard stands. */
const scrollKeys: ReadonlySet<string> = new Set([' ', 'ArrowDown', 'ArrowUp', 'PageDown', 'PageUp', 'Home', 'End']);

/**
 * Names a page, and the document, after the page's heading: a screen reader says it as the page comes up. Headings may come late and change.
 * Answers with the way to end it.
 */
export function followHeading(page: HTMLElement, appName: string): () => void {
  let known: string | undefined;
  const read = (): void => {
    const heading = page.querySelector('h1')?.cloneNode(true) as Element | undefined;
    for (const remark of heading?.querySelectorAll('sup, rt, [aria-hidden="true"]') ?? []) remark.remove();
    const name = heading?.textContent.replace(/\s+/g, ' ').trim() ?? '';
    if (name === known) return;
    known = name;
    // Of a page whose heading is still to come, the last name would be that of another state.
    if (name) page.setAttribute('aria-label', name);
    else page.removeAttribute('aria-label');
    const title = [name, appName].filter(Boolean).join(' · ');
    if (document.title !== title) document.title = title;
  };
  read();
  const observer = new MutationObserver(read);
  observer.observe(page, { subtree: true, childList: true, characterData: true });
  return () => observer.disconnect();
}

/** Of this size a step by PageDown leaves some lines in sight. */
const STEP_SHARE = 0.85;

const pageSteps: Readonly<Record<string, number>> = { PageUp: -STEP_SHARE, PageDown: STEP_SHARE };

/** Of a page, a part scrolls. With the keyboard on it the browser does the rest; from the bars around it, whole steps are taken here. */
export function scrollByKey(page: HTMLElement, { key, target, defaultPrevented }: KeyboardEvent): void {
  if (!scrollKeys.has(key) || defaultPrevented) return;
  if (target === page || target === document.body) return scrolledPart(page)?.focus({ preventScroll: true });
  const steps = pageSteps[key];
  // A layer over the page scrolls by itself.
  if (!steps || !(target instanceof Element) || !page.contains(target) || target.closest('[aria-modal="true"]')) return;
  const part = scrolledPart(page);
  if (part && !part.contains(target)) part.scrollBy({ top: steps * part.clientHeight });
}

/** The largest part that scrolls, made ready to take the keyboard. */
function scrolledPart(page: HTMLElement): HTMLElement | undefined {
  const parts = [...page.querySelectorAll<HTMLElement>('*')].filter(
    (part) => part.scrollHeight > part.clientHeight && /auto|scroll/.test(getComputedStyle(part).overflowY),
  );
  const largest = parts.sort((a, b) => b.clientHeight - a.clientHeight)[0];
  if (largest && !largest.hasAttribute('tabindex')) {
    largest.tabIndex = -1;
    // As on the page itself: it is no control.
    largest.style.outline = 'none';
  }
  return largest;
}
