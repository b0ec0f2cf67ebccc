import type { Directive } from 'vue';

function takeOverBy(element: HTMLElement): void {
  if (document.activeElement !== document.body) return;
  if (element.tabIndex < 0) {
    element.tabIndex = -1;
    // It is no control.
    element.style.outline = 'none';
  }
  element.focus({ preventScroll: true });
}

/**
 * `v-take-over`: the keyboard goes on at this element if it was on something that went as this came. `v-take-over="key"`: if it went as the key
 * changed.
 */
export const takeOver: Directive<HTMLElement, unknown> = {
  mounted(element, { value }) {
    if (value === undefined) takeOverBy(element);
  },
  updated(element, { value, oldValue }) {
    if (value !== oldValue) takeOverBy(element);
  },
};
