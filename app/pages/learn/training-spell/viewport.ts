import { clamp } from '../../../../contract/arithmetic';
import type { WindowSize } from '../../../../platform/platform';
import type { Rect } from '../../../../platform/view/measure';

const ANSWER_MARGIN_PX = 8;

/** How much room the keyboard leaves. Some phones shrink the window for it and some cover it: its height must be taken off only once. */
export class SpellViewportTracker {
  hasFocus = false;
  private keyboardHeight = 0;
  /** Of the window without a keyboard. */
  private baseHeight: number;

  constructor(private size: WindowSize) {
    this.baseHeight = size.windowHeight;
  }

  get keyboardOpen(): boolean {
    return this.keyboardHeight > 0;
  }

  get height(): number {
    const { windowHeight } = this.size;
    return this.keyboardOpen ? clamp(this.baseHeight - this.keyboardHeight, 1, windowHeight) : windowHeight;
  }

  keyboard(height: number): void {
    if (Number.isFinite(height) && height >= 0) this.keyboardHeight = height;
  }

  resize(size: WindowSize): void {
    if (!(size.windowHeight > 0)) return;
    const isTurned = size.windowWidth !== this.size.windowWidth;
    this.baseHeight = isTurned ? size.windowHeight + this.keyboardHeight : Math.max(this.baseHeight, size.windowHeight);
    this.size = size;
  }

  /** A window that is smaller without any keyboard has really become so. */
  refresh(size: WindowSize): void {
    this.resize(size);
    if (!this.hasFocus && !this.keyboardOpen) this.baseHeight = this.size.windowHeight;
  }
}

/** Where the area must be scrolled to for the answer to stand in it. */
export function scrollTopShowing(answer: Rect, area: Rect, scrollTop: number): number {
  const below = answer.bottom - area.bottom + ANSWER_MARGIN_PX;
  const above = area.top + ANSWER_MARGIN_PX - answer.top;
  const target = Math.max(0, scrollTop + (below > 0 ? below : -Math.max(0, above)));
  return area.height > 0 && Math.abs(target - scrollTop) > 1 ? target : scrollTop;
}
