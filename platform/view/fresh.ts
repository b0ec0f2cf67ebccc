import type { Directive } from 'vue';

/** So long after something new has come up, a tap on it was meant for what stood there before. */
export const UNSEEN_MS = 350;

/** Who has brought it up by a tap expects it. Only the second half of a double tap comes sooner than this after the first. */
const DOUBLE_TAP_MS = 230;

/** Whether a tap can have been meant for what stands there since then. A click that no pointer made goes by the name of its button. */
export const isAimed = ({ detail, timeStamp }: MouseEvent, since: number): boolean =>
  detail === 0 || timeStamp - since >= UNSEEN_MS;

interface Arrival {
  /** When its frame was drawn, which takes a slow phone a while. */
  seenAt: number;
  /** The tap that has brought it up; `null` where it came by itself. */
  tappedAt: number | null;
}

const arrivals = new WeakMap<Element, Arrival>();

/** While the page answers to a tap: what it changes then is in place before the next task begins. */
let answeredTap: number | null = null;

function noteTap({ detail, timeStamp }: MouseEvent): void {
  if (detail === 0) return;
  // A click may tell of a later time than the next touch: those of the browser roads do.
  answeredTap = Math.min(timeStamp, performance.now());
  setTimeout(() => (answeredTap = null));
}

function comeUp(element: Element): void {
  const arrival: Arrival = { seenAt: performance.now(), tappedAt: answeredTap };
  arrivals.set(element, arrival);
  requestAnimationFrame(() => setTimeout(() => (arrival.seenAt = performance.now())));
}

/** `v-fresh="key"` drops the taps that reach the element right after it has come up, or after what it shows has changed with its key. */
export const fresh: Directive<HTMLElement, unknown> = {
  mounted(element) {
    // Once for all, since a listener that is added again is the same one.
    document.addEventListener('click', noteTap, { capture: true });
    comeUp(element);
    let droppedAt = -Infinity;
    const dropUnaimed = (event: MouseEvent): void => {
      const { detail, timeStamp } = event;
      const { seenAt, tappedAt } = arrivals.get(element)!;
      if (tappedAt !== null) {
        const isNext = detail === 0 || (timeStamp >= seenAt && timeStamp - tappedAt >= DOUBLE_TAP_MS);
        if (!isNext) event.stopImmediatePropagation();
        return;
      }
      // Whose first tap was meant for what stood there before, means the same with the second.
      const isSecondHalf = detail === 2 && timeStamp - droppedAt < DOUBLE_TAP_MS;
      if (!isSecondHalf && isAimed(event, seenAt)) return;
      droppedAt = timeStamp;
      event.stopImmediatePropagation();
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
