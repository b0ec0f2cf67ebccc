import type { Directive } from 'vue';

const steps: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1 };

const partsOf = (group: HTMLElement): HTMLElement[] => [...group.querySelectorAll<HTMLElement>('[data-arrows]')];

/** The Tab key stops at this one alone. */
function stopAt(group: HTMLElement, stop: HTMLElement | undefined): void {
  for (const part of partsOf(group)) part.tabIndex = part === stop ? 0 : -1;
}

/**
 * `v-one-stop` makes the buttons with `data-arrows` in it one stop of the Tab key: the arrows lead from one to the next. A sentence of
 * twenty words is passed with one key.
 */
export const oneStop: Directive<HTMLElement> = {
  mounted(group) {
    stopAt(group, partsOf(group)[0]);
    group.addEventListener('focusin', ({ target }) => {
      const part = partsOf(group).find((one) => one === target);
      if (part) stopAt(group, part);
    });
    group.addEventListener('keydown', (event) => {
      const parts = partsOf(group);
      const at = parts.indexOf(event.target as HTMLElement);
      const next = at < 0 ? undefined : parts[at + (steps[event.key] ?? NaN)];
      if (!next) return;
      event.preventDefault();
      next.focus();
    });
  },
  updated(group) {
    const parts = partsOf(group);
    const stops = parts.filter(({ tabIndex }) => tabIndex === 0);
    if (stops.length !== 1) stopAt(group, parts[0]);
  },
};
