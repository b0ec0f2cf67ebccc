import type { Directive } from 'vue';

/** So long after something new has come up, a tap on it was meant for what stood there before. */
export const UNSEEN_MS = 350;

/** Whether a tap can have been meant for what stands there since then. A click that no pointer made goes by the name of its button. */
export const isAimed = ({ detail, timeStamp }: MouseEvent, since: number): boolean =>
  detail === 0 || timeStamp - since >= UNSEEN_MS;

const cameUpAt = new WeakMap<Element, number>();

/** It is in sight only when its frame is drawn, which takes a slow phone a while. */
function comeUp(element: Element): void {
  const stamp = () => cameUpAt.set(element, performance.now());
  stamp();
  requestAnimationFrame(() => setTimeout(stamp));
}

/** `v-fresh="key"` drops the taps that reach the element right after it has come up, or after what it shows has changed with its key. */
export const fresh: Directive<HTMLElement, unknown> = {
  mounted(element) {
    comeUp(element);
    let wasDropped = false;
    const dropUnaimed = (event: MouseEvent): void => {
      // Whose first tap was meant for what stood there before, means the same with the second.
      const isSecondHalf = wasDropped && event.detail === 2;
      wasDropped = isSecondHalf || !isAimed(event, cameUpAt.get(element)!);
      if (wasDropped) event.stopImmediatePropagation();
    };
    element.addEventListener('click', dropUnaimed, { capture: true });
    // A key that is still held presses what has come up meanwhile, too.
    element.addEventListener('keydown', (event) => {
      if (event.key === 'Enter' && event.repeat) event.preventDefault();
    });
  },
  updated(element, { value, oldValue }) {
    if (value !== oldValue) comeUp(element);
  },
};
