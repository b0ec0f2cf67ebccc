import type { Page } from '@playwright/test';

/**
 * From the next tap or input, as the browser dates it, to the first frame in which an element is there and holds the text. The click itself tells
 * another time (`letClicksBeMeant`).
 */
export function timeToShow(phone: Page, { event = 'pointerup', selector = 'body', text = '' }): Promise<number> {
  return phone.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        addEventListener(
          wanted.event,
          ({ timeStamp }) => {
            const observer = new MutationObserver(() => {
              if (!document.querySelector(wanted.selector)?.textContent.includes(wanted.text)) return;
              observer.disconnect();
              requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - timeStamp)));
            });
            observer.observe(document.body, { attributes: true, childList: true, subtree: true });
          },
          { capture: true, once: true },
        );
      }),
    { event, selector, text },
  );
}
