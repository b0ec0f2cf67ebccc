import type { Directive } from 'vue';

/** A finger, pen or pressed mouse, in the window (`clientX`) and on the element (`x`). */
export interface Point {
  identifier: number;
  clientX: number;
  clientY: number;
  x: number;
  y: number;
}

export interface PointsEvent {
  /** All that are down now. */
  touches: Point[];
  /** The one that this event is about. */
  changedTouches: Point[];
  timeStamp: number;
}

export interface PointsListeners {
  start?(event: PointsEvent): void;
  move?(event: PointsEvent): void;
  end?(event: PointsEvent): void;
  /** The browser took the gesture over, for instance to scroll. */
  cancel?(event: PointsEvent): void;
}

/** A mouse that moved less is a tap, which must reach the button under it. */
const CAPTURE_DISTANCE_PX = 4;

/**
 * `v-points="{ start, move, end, cancel }"` follows fingers and the mouse in one way, also beyond the element's edge. The page below still
 * scrolls up and down; with `v-points.draw` it doesn't.
 */
export const points: Directive<HTMLElement, PointsListeners, 'draw'> = {
  mounted(element, binding) {
    element.style.touchAction = binding.modifiers.draw ? 'none' : 'pan-y pinch-zoom';
    listenersOf.set(element, binding.value);
    follow(element, binding.modifiers.draw ? wayOf : (event) => [event]);
  },
  updated(element, { value }) {
    listenersOf.set(element, value);
  },
};

const listenersOf = new WeakMap<HTMLElement, PointsListeners>();

/** A slow phone tells of several places in one event: a pen that took only the last would draw corners. */
function wayOf(event: PointerEvent): PointerEvent[] {
  const places = event.getCoalescedEvents?.() ?? [];
  return places.length > 0 ? places : [event];
}

function follow(element: HTMLElement, stepsOf: (event: PointerEvent) => PointerEvent[]): void {
  const down = new Map<number, Point>();

  const tell = (kind: keyof PointsListeners, { pointerId, clientX, clientY, timeStamp }: PointerEvent): void => {
    const { left, top } = element.getBoundingClientRect();
    const point = { identifier: pointerId, clientX, clientY, x: clientX - left, y: clientY - top };
    if (kind === 'start' || kind === 'move') down.set(pointerId, point);
    else {
      down.delete(pointerId);
      element.classList.remove('select-none');
    }
    listenersOf.get(element)?.[kind]?.({ touches: [...down.values()], changedTouches: [point], timeStamp });
  };

  element.addEventListener('pointerdown', (event) => {
    if (event.button === 0) tell('start', event);
  });
  element.addEventListener('pointermove', (event) => {
    const last = down.get(event.pointerId);
    if (!last) return;
    // Let go beyond the edge before it was captured.
    if (event.buttons === 0) return tell('end', event);
    // A finger stays with the element where it went down by itself.
    if (event.pointerType === 'mouse' && !element.hasPointerCapture(event.pointerId)) {
      if (Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY) < CAPTURE_DISTANCE_PX) return;
      element.setPointerCapture(event.pointerId);
      // What it selects on its way would be dragged by the next one, instead of being passed over.
      getSelection()?.removeAllRanges();
      element.classList.add('select-none');
    }
    for (const step of stepsOf(event)) tell('move', step);
  });
  element.addEventListener('dragstart', (event) => event.preventDefault());
  for (const [event, kind] of [
    ['pointerup', 'end'],
    ['pointercancel', 'cancel'],
  ] as const) {
    element.addEventListener(event, (pointer) => {
      if (down.has(pointer.pointerId)) tell(kind, pointer);
    });
  }
}
