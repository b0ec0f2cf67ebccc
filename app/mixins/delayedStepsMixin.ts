import { defineComponent, markRaw } from 'vue';
import { platform } from '../../platform/current';

export interface DelayedSteps {
  /** A step that ends with its page. This and the next answer with the way to call the step off. */
  later(step: () => unknown, delayMs: number): () => void;
  /** A step that moves the page, such as going back after a toast: dropped when another page lies on top by then. */
  laterOnTop(step: () => unknown, delayMs: number): () => void;
  /** When the page is closed; at once if it has been. */
  atEnd(step: () => unknown): void;
}

export const delayedStepsMixin = defineComponent({
  data: () => ({
    delayedSteps: markRaw({
      timers: new Set<ReturnType<typeof setTimeout>>(),
      lastSteps: [] as (() => unknown)[],
      ended: false,
    }),
  }),
  onUnload() {
    this.delayedSteps.ended = true;
    this.delayedSteps.timers.forEach(clearTimeout);
    for (const step of this.delayedSteps.lastSteps) step();
  },
  methods: {
    atEnd(step: () => unknown): void {
      if (this.delayedSteps.ended) step();
      else this.delayedSteps.lastSteps.push(step);
    },
    later(step: () => unknown, delayMs: number): () => void {
      const { timers, ended } = this.delayedSteps;
      // An answer may arrive after the page was left.
      if (ended) return () => {};
      const callOff = (): void => {
        clearTimeout(timer);
        timers.delete(timer);
      };
      const timer = setTimeout(() => {
        callOff();
        step();
      }, delayMs);
      timers.add(timer);
      return callOff;
    },
    laterOnTop(step: () => unknown, delayMs: number): () => void {
      const isOnTop = (): boolean => platform.nav.pages().at(-1)?.state['delayedSteps'] === this.delayedSteps;
      return this.later(() => isOnTop() && step(), delayMs);
    },
  },
});
