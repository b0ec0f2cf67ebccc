import type { Directive } from 'vue';

const HOLD_MS = 500;
/** A finger that moves further is scrolling. */
const SLACK_PX = 10;

const pressOf = new WeakMap<HTMLElement, { tell: () => void; timer?: ReturnType<typeof setTimeout> }>();

/** `v-long-press="handler"` hears a finger or the mouse that rests on the element. The tap that ends it still arrives. */
export const longPress: Directive<HTMLElement, () => void> = {
  mounted(element, { value }) {
    pressOf.set(element, { tell: value });
    const press = pressOf.get(element)!;
    let start = { clientX: 0, clientY: 0 };
    const end = (): void => clearTimeout(press.timer);
    element.addEventListener('pointerdown', (event) => {
      end();
      start = event;
      if (event.button === 0) press.timer = setTimeout(() => press.tell(), HOLD_MS);
    });
    element.addEventListener('pointermove', ({ clientX, clientY }) => {
      if (Math.hypot(clientX - start.clientX, clientY - start.clientY) > SLACK_PX) end();
    });
    for (const event of ['pointerup', 'pointercancel', 'pointerleave']) element.addEventListener(event, end);
    // Phones open a menu of their own on a long press.
    element.addEventListener('contextmenu', (event) => event.preventDefault());
  },
  updated(element, { value }) {
    pressOf.get(element)!.tell = value;
  },
  beforeUnmount(element) {
    clearTimeout(pressOf.get(element)?.timer);
  },
};
