import { clamp } from '../../../../contract/arithmetic';
import type { Verdict } from './judging';

/** A finger that moves less has not chosen a direction yet. */
const AXIS_PX = 6;
const HINT_PX = 20;
const VERDICT_PX = 64;
const FURTHEST_PX = 150;

interface Position {
  clientX: number;
  clientY: number;
}

/** A finger or the mouse on one row. */
export interface RowSwipe {
  index: number;
  start: Position;
  /** Chosen once: who began to scroll judges nothing. */
  axis: 'x' | 'y' | null;
  /** How far the row stands to the right. */
  offset: number;
}

export const beginSwipe = (index: number, start: Position): RowSwipe => ({ index, start, axis: null, offset: 0 });

export function moveSwipe(swipe: RowSwipe, { clientX, clientY }: Position): RowSwipe {
  const right = clientX - swipe.start.clientX;
  const [across, down] = [Math.abs(right), Math.abs(clientY - swipe.start.clientY)];
  if (!swipe.axis && Math.max(across, down) <= AXIS_PX) return swipe;
  const axis = swipe.axis ?? (across > down ? 'x' : 'y');
  return { ...swipe, axis, offset: axis === 'x' ? clamp(right, -FURTHEST_PX, FURTHEST_PX) : 0 };
}

const sideOf = (offset: number): Verdict => (offset > 0 ? 'known' : 'unknown');

/** What shows behind a row that stands so far aside. */
export const swipeHint = (offset: number): Verdict | null => (Math.abs(offset) > HINT_PX ? sideOf(offset) : null);

/** What letting go of it there means. */
export const swipeVerdict = (offset: number): Verdict | null =>
  Math.abs(offset) >= VERDICT_PX ? sideOf(offset) : null;
