import type { Point, PointsEvent, PointsListeners } from '../../../../platform/view/pointer';

/** Belongs to the phone's own way back. */
const EDGE_PX = 24;
/** From here on it is clear whether the finger swipes or scrolls. */
const DECIDED_PX = 12;
const SWIPE_PX = 64;
const FLATNESS = 1.5;

interface SwipeHost {
  /** Names the card that may be swiped away now; empty while none may. */
  swipeableCard(): string;
  next(): void;
  previous(): void;
}

interface WordSwipe extends Required<PointsListeners> {
  cancel(): void;
  /** For each move of a finger. Left to the browser, a brisk swipe flings on unseen, and the next tap only stops it. */
  keep(move: Event): void;
}

/** One finger, sideways over one card: to the left for the next word, to the right for the one before. */
export function createWordSwipe(host: SwipeHost): WordSwipe {
  let swipe: { from: Point; card: string; isSideways: boolean } | null = null;

  const wayOf = (from: Point, to: Point) => ({ dx: to.clientX - from.clientX, dy: to.clientY - from.clientY });
  const isFlat = (dx: number, dy: number): boolean => Math.abs(dx) > FLATNESS * Math.abs(dy);
  const goesOnWith = (points: PointsEvent['touches']): boolean =>
    points.length === 1 && points[0]?.identifier === swipe?.from.identifier && host.swipeableCard() === swipe?.card;

  return {
    start({ touches }) {
      const [from] = touches;
      const card = host.swipeableCard();
      swipe = card && from && touches.length === 1 && from.x >= EDGE_PX ? { from, card, isSideways: false } : null;
    },
    move({ touches }) {
      if (!goesOnWith(touches)) swipe = null;
      if (!swipe || swipe.isSideways) return;
      const { dx, dy } = wayOf(swipe.from, touches[0]!);
      if (Math.max(Math.abs(dx), Math.abs(dy)) < DECIDED_PX) return;
      swipe = isFlat(dx, dy) ? { ...swipe, isSideways: true } : null;
    },
    end({ touches, changedTouches }) {
      const from = touches.length === 0 && goesOnWith(changedTouches) && swipe?.from;
      swipe = null;
      if (!from) return;
      const { dx, dy } = wayOf(from, changedTouches[0]!);
      if (Math.abs(dx) < SWIPE_PX || !isFlat(dx, dy)) return;
      if (dx < 0) host.next();
      else host.previous();
    },
    keep(move) {
      if (swipe?.isSideways && move.cancelable) move.preventDefault();
    },
    cancel() {
      swipe = null;
    },
  };
}
