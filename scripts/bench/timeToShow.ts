import type { Page } from '@playwright/test';

/** From the next click, as the browser dates it, to the first frame in which an element is there and holds the text. */
export function timeToShow(phone: Page, { selector = 'body', text = '' }): Promise<number> {
  return phone.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        addEventListener(
          'click',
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
    { selector, text },
  );
}
