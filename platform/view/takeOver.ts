import type { Directive } from 'vue';

/** `v-take-over`: the keyboard goes on at this element if it was on something that went as this came. */
export const takeOver: Directive<HTMLElement> = {
  mounted(element) {
    if (document.activeElement !== document.body) return;
    element.tabIndex = -1;
    // It is no control.
    element.style.outline = 'none';
    element.focus({ preventScroll: true });
  },
};
