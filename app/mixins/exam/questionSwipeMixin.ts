import { defineComponent, markRaw } from 'vue';
import type { PointsEvent, PointsListeners } from '../../../platform/view/pointer';
import { whileLocked } from '../../utils/async/whileLocked';
import { SwipeTracker } from '../../utils/exam/display/swipe';
import { leftToPage } from '../leftToPage';

/** The phone's own way back begins at the left edge. */
const EDGE_PX = 24;
const LONGEST_SWIPE_MS = 900;
const REST_MS = 300;

/** What the mixin asks of its page: the computed `questionSwipeTarget`. */
export interface QuestionSwipeTarget {
  /** The questions in their order; a swipe never leads past the first or the last. */
  numbers: readonly number[];
  current: number;
  /** While the page loads or saves, or something lies over it. */
  blocked: boolean;
  previous(): unknown;
  next(): unknown;
}

/** Turns a swipe to the side into the next or previous question: `v-points="questionSwipe"` on an area as wide as the page. */
export const questionSwipeMixin = defineComponent({
  data: () => ({
    questionSwipeTracker: markRaw(
      new SwipeTracker<{ current: number; at: number }>({ flatness: 1.6, isScrolling: (dx, dy) => dy > Math.abs(dx) }),
    ),
    questionSwipeMoving: false,
    questionSwipeRestUntil: 0,
  }),
  computed: {
    questionSwipeTarget: (): QuestionSwipeTarget => leftToPage('questionSwipeTarget'),
    questionSwipe(): Required<PointsListeners> {
      return {
        start: this.questionSwipeStart,
        move: (event) => this.questionSwipeTracker.move(event),
        end: (event) => void this.questionSwipeEnd(event),
        cancel: this.questionSwipeCancel,
      };
    },
  },
  onHide() {
    this.questionSwipeCancel();
  },
  methods: {
    questionSwipeStart(event: PointsEvent) {
      const { current, blocked } = this.questionSwipeTarget;
      // When the finger came down, not when a slow phone got to it.
      const at = event.timeStamp;
      const resting = this.questionSwipeMoving || at < this.questionSwipeRestUntil;
      if (blocked || resting || event.changedTouches[0]!.x < EDGE_PX) this.questionSwipeCancel();
      else this.questionSwipeTracker.start(event, { current, at });
    },
    questionSwipeCancel() {
      this.questionSwipeTracker.cancel();
    },
    async questionSwipeEnd(event: PointsEvent): Promise<void> {
      const swipe = this.questionSwipeTracker.end(event);
      const { numbers, current, blocked, previous, next } = this.questionSwipeTarget;
      if (blocked || swipe?.mark.current !== current || event.timeStamp - swipe.mark.at > LONGEST_SWIPE_MS) return;
      const forward = swipe.direction === 'left';
      if (!numbers.includes(current) || current === numbers.at(forward ? -1 : 0)) return;

      this.questionSwipeRestUntil = performance.now() + REST_MS;
      await whileLocked(this, 'questionSwipeMoving', async () => void (await (forward ? next() : previous())));
    },
  },
});
