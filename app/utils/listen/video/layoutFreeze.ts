import { reactive } from 'vue';
import { platform } from '../../../../platform/current';
import type { IosFrameGuardResult, IosFrameGuardState } from '../../../../platform/view/frameGuard/core';
import type { Rect } from '../../../../platform/view/measure';
import type { Visibility } from './visibility';

type Style = Record<string, string | number>;

export interface FreezeHost {
  visibility: Visibility;
  videoId: string;
  /** The root of the page, and its video. */
  measure(): Promise<(Rect | null)[]>;
  isFullscreen(): boolean;
  /** The lock has broken in full screen. */
  onBroken(): void;
  onReleased(): void;
}

interface Request {
  id: number;
  enter(): void;
  /** As the page measured it. */
  video?: Rect;
}

const PREPARE_LIMIT_MS = 2000;
/** The screen takes this long to turn back. */
const RELEASE_AFTER_MS = 450;
const TOLERANCE_PX = 1;

export const fullscreenFailed = (): void => platform.ui.toast({ title: '暂时无法进入全屏，请重试' });

const hasSize = (box: { width: number; height: number } | null | undefined): box is Rect =>
  [box?.width, box?.height].every((side) => Number.isFinite(side) && Number(side) > 0);

const pinned = ({ width, height }: Rect): Style => ({ width: `${width}px`, height: `${height}px`, flexShrink: 0 });

/**
 * iOS lays the page out anew while the screen turns, and its native video follows. So page and video are pinned to their sizes before
 * full screen, and let go only when the window is upright again.
 */
export class LayoutFreeze {
  readonly state = reactive({
    layout: null as { page: Style; video: Style } | null,
    guard: { active: false, requestId: 0 } as IosFrameGuardState,
  });
  #lastId = 0;
  #request: Request | undefined;
  #prepareTimer: ReturnType<typeof setTimeout> | undefined;
  #releaseTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly host: FreezeHost) {}

  get isPending(): boolean {
    return this.#request !== undefined;
  }

  /** `enter` runs once the frame guard has confirmed the size that the page measured. */
  async request(enter: () => void): Promise<void> {
    this.clearRequest();
    clearTimeout(this.#releaseTimer);
    const request: Request = { id: ++this.#lastId, enter };
    this.#request = request;
    this.#prepareTimer = setTimeout(() => this.#fail(), PREPARE_LIMIT_MS);
    const [page, video] = await this.host.measure().catch(() => []);
    if (this.#request !== request || !this.host.visibility.isVisible) return;
    if (!hasSize(page) || !hasSize(video)) return this.#fail();
    request.video = video;
    this.state.layout = { page: pinned(page), video: pinned(video) };
    this.state.guard = { active: true, requestId: request.id, selector: `#${this.host.videoId}` };
  }

  onFrameReady(result: IosFrameGuardResult): void {
    const request = this.#request;
    if (!request?.video || request.id !== result.requestId) return;
    const { video } = request;
    const fits =
      result.locked &&
      (['width', 'height'] as const).every((side) => Math.abs(result[side] - video[side]) <= TOLERANCE_PX);
    if (!fits || !this.host.visibility.isVisible) return this.#fail();
    this.clearRequest();
    request.enter();
  }

  onFrameFailed({ requestId }: IosFrameGuardResult): void {
    const { guard } = this.state;
    if (!guard.active || guard.requestId !== requestId) return;
    if (this.isPending) this.#fail();
    else if (this.host.isFullscreen()) this.host.onBroken();
  }

  clearRequest(): void {
    this.#request = undefined;
    clearTimeout(this.#prepareTimer);
  }

  /** For everything after which the window may be upright again: while it is not, the freeze stays. */
  release(): void {
    const isInUse = (): boolean => this.host.isFullscreen() || this.isPending;
    if (!this.state.layout || isInUse()) return;
    clearTimeout(this.#releaseTimer);
    this.#releaseTimer = setTimeout(() => {
      const { disposed, appHidden } = this.host.visibility;
      const { windowWidth, windowHeight } = platform.device.systemInfo();
      const isUpright = windowWidth > 0 && windowHeight >= windowWidth;
      if (isInUse() || !(disposed || (isUpright && !appHidden))) return;
      this.state.guard = { active: false, requestId: this.state.guard.requestId };
      this.state.layout = null;
      this.host.onReleased();
    }, RELEASE_AFTER_MS);
  }

  #fail(): void {
    this.clearRequest();
    this.release();
    if (this.host.visibility.isVisible) fullscreenFailed();
  }
}
