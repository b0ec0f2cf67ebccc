import type { Point, PointsEvent } from '../../../../platform/view/pointer';

/** A finger has shown where it is going after this way. */
const AXIS_DISTANCE_PX = 12;
const SWIPE_DISTANCE_PX = 64;

interface SwipeRules {
  /** Whether a finger that has come this far is scrolling. That holds for the rest of its way. */
  isScrolling(dx: number, dy: number): boolean;
  /** How much further than up or down a swipe must go to the side. */
  flatness: number;
}

/** Follows one finger, and tells at its end whether it swiped. A second finger ends the gesture. */
export class SwipeTracker<Mark> {
  private gesture: { from: Point; mark: Mark; isSideways?: boolean } | null = null;

  constructor(private readonly rules: SwipeRules) {}

  /** `mark` is given back at the end: what the swipe was begun on. */
  start({ touches }: PointsEvent, mark: Mark): void {
    this.gesture = touches.length === 1 ? { from: touches[0]!, mark } : null;
  }

  move({ touches }: PointsEvent): void {
    const way = touches.length === 1 ? this.wayTo(touches[0]) : null;
    const hasDirection = way && Math.max(Math.abs(way.dx), way.dy) >= AXIS_DISTANCE_PX;
    if (!way || (hasDirection && this.rules.isScrolling(way.dx, way.dy))) this.cancel();
    else if (hasDirection) this.gesture!.isSideways = true;
  }

  /** For `touchmove`. Left to the browser, a brisk swipe flings on unseen, and the next tap only stops it. */
  keep(event: TouchEvent): void {
    if (this.gesture?.isSideways && event.cancelable) event.preventDefault();
  }

  end({ touches, changedTouches }: PointsEvent): { direction: 'left' | 'right'; mark: Mark } | null {
    const { gesture } = this;
    const way = this.wayTo(changedTouches[0]);
    this.cancel();
    if (!gesture || !way || touches.length > 0) return null;
    if (Math.abs(way.dx) < Math.max(SWIPE_DISTANCE_PX, this.rules.flatness * way.dy)) return null;
    return { direction: way.dx < 0 ? 'left' : 'right', mark: gesture.mark };
  }

  cancel(): void {
    this.gesture = null;
  }

  /** `dy` is without a sign. */
  private wayTo(point: Point | undefined): { dx: number; dy: number } | null {
    const from = this.gesture?.from;
    return from && point ? { dx: point.clientX - from.clientX, dy: Math.abs(point.clientY - from.clientY) } : null;
  }
}
