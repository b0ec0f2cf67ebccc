/*
 * Freezes the place that a video's container reports, by laying a reader of its own over the
 * container's `getBoundingClientRect`. `lock` finds the video, measures the container once and
 * keeps the result in `held`, of which there is one at most. From then on the lock is checked at
 * every reading and at every `validate`, and the first flaw is told through `onInvalidated`. An
 * invalidated lock stays in place until `release` or `dispose` takes it away. Request ids put the
 * calls in order, so that one arriving late cannot undo a newer one.
 */
import type { WindowStyle } from '../../platform';

export interface IosFrameGuardState {
  active: boolean;
  /** Of the request that armed the guard last; it never goes back. */
  requestId: number;
  /** "#" and the id of the video, while active. */
  selector?: string;
}

/** "absolute": within something that is fixed to the window. */
type PositionMode = 'absolute' | 'static';

interface FrozenFrame {
  width: number;
  height: number;
  left: number;
  /** In the document for "static", else in the window. */
  top: number;
  position: PositionMode;
}

/**
 * A reason reaches the caller in two ways: as the answer of `lock`, or through `onInvalidated`
 * when a lock that was granted no longer holds.
 */
type FrameFailureReason =
  | 'invalid_request_id'
  | 'native_titlebar_unsupported'
  | 'invalid_selector'
  | 'ambiguous_video_node'
  | 'video_node_missing'
  | 'ambiguous_video_container'
  | 'video_container_missing'
  | 'video_node_disconnected'
  | 'video_node_replaced'
  | 'rect_reader_replaced'
  | 'position_mode_changed'
  | 'frame_validation_failed'
  | 'invalid_video_rect'
  | 'frame_lock_failed';

export interface FrameFailure {
  requestId: number;
  locked: false;
  reason: FrameFailureReason;
}

export type IosFrameGuardResult = ({ requestId: number; locked: true } & FrozenFrame) | FrameFailure;

interface FrameGuardSurroundings {
  /** The page: ids repeat from one to the next. */
  root: Element;
  styleOf(element: Element): Pick<CSSStyleDeclaration, 'position' | 'transform' | 'webkitTransform'>;
  /** `null` where the system does not tell. */
  getCurrentWindowStyle(): WindowStyle | null;
  onInvalidated(failure: FrameFailure): void;
}

interface VideoNodes {
  node: Element;
  container: Element;
}

/**
 * The nodes, the selector and the frame stay the same for the life of a lock. Only `requestId`
 * moves on, when a later request takes the lock over, and `invalidated` is set once and never
 * cleared.
 */
interface FrameLock extends VideoNodes {
  selector: string;
  requestId: number;
  frame: FrozenFrame;
  /**
   * Undefined when the container had no reader of its own and used the inherited one.
   */
  formerReader: PropertyDescriptor | undefined;
  reader(): DOMRect;
  invalidated?: FrameFailureReason;
}

const READER = 'getBoundingClientRect';

/** The element and all around it, from the inside out. */
export const withAncestors = (element: Element): Element[] =>
  element.parentElement ? [element, ...withAncestors(element.parentElement)] : [element];

/**
 * iOS moves its native video to wherever the video's container says it is, also while the screen turns. A locked container keeps saying
 * where it was.
 */
export function createFrameGuardCore({ root, styleOf, getCurrentWindowStyle, onInvalidated }: FrameGuardSurroundings) {
  // The highest id that `lock` or `release` has accepted. `releasedId` never exceeds it.
  let latestId = 0;
  let releasedId = 0;
  let held: FrameLock | undefined;

  // How far the document is scrolled, for a frame kept in the document. What is fixed to the
  // window does not move with scrolling, hence 0. Either the root element or the body may be the
  // one that scrolls.
  function scrollOffset(position: PositionMode): number {
    const { documentElement, body } = root.ownerDocument;
    return position === 'static' ? documentElement.scrollTop || body.scrollTop || 0 : 0;
  }

  function hasOwnTitleBar(): boolean {
    const style = getCurrentWindowStyle();
    // An unknown style counts as the system's own title bar, so nothing is locked then.
    return style !== null && style.titleBar !== 'default';
  }

  /** What is fixed inside something transformed moves with that. */
  function positionOf(container: Element): PositionMode {
    let isFixed = false;
    // Goes from the inside out, so the outermost finding decides: a fixed box inside a transformed
    // one ends as "static". Within one element the transform is looked at first, so a box that is
    // itself both fixed and transformed counts as fixed.
    for (const element of withAncestors(container)) {
      const { position, transform, webkitTransform } = styleOf(element);
      if ([transform, webkitTransform].some((value) => value && value !== 'none')) isFixed = false;
      if (position === 'fixed') isFixed = true;
    }
    return isFixed ? 'absolute' : 'static';
  }

  function resolve(selector: string): VideoNodes | FrameFailureReason {
    // Lets plain ids through only; a quote or bracket would break the attribute selector below.
    if (!/^#[A-Za-z][\w:-]*$/.test(selector)) return 'invalid_selector';
    // Searching by attribute finds every element with the id, so that a duplicate is noticed
    // instead of the first being taken.
    const [node, ...otherNodes] = root.querySelectorAll(`[id="${selector.slice(1)}"]`);
    if (!node) return 'video_node_missing';
    if (otherNodes.length > 0) return 'ambiguous_video_node';
    const [container, ...others] = node.querySelectorAll('[data-video-container]');
    if (!container) return 'video_container_missing';
    if (others.length > 0) return 'ambiguous_video_container';
    // A page that has left the document can still be searched, so being found does not prove that
    // the container is attached.
    return container.isConnected ? { node, container } : 'video_node_disconnected';
  }

  function invalidate(lock: FrameLock, reason: FrameFailureReason): void {
    // The first reason stands, and the listener hears of each lock once.
    if (lock.invalidated) return;
    lock.invalidated = reason;
    onInvalidated({ requestId: lock.requestId, locked: false, reason });
  }

  function flawOf(lock: FrameLock): FrameFailureReason | undefined {
    try {
      const found = resolve(lock.selector);
      if (typeof found === 'string') return found;
      if (found.node !== lock.node || found.container !== lock.container) return 'video_node_replaced';
      // Somebody has put another reader over ours, so the container no longer answers with the
      // frozen frame.
      if (lock.container[READER] !== lock.reader) return 'rect_reader_replaced';
      if (!hasOwnTitleBar()) return 'native_titlebar_unsupported';
      return positionOf(lock.container) === lock.frame.position ? undefined : 'position_mode_changed';
    } catch {
      return 'frame_validation_failed';
    }
  }

  function validate(): boolean {
    if (!held || held.invalidated) return false;
    const flaw = flawOf(held);
    if (flaw) invalidate(held, flaw);
    return !flaw;
  }

  function readFrozen(lock: FrameLock): DOMRect {
    const { left, top, width, height } = lock.frame;
    let { position } = lock.frame;
    // Called for its notice alone: a flaw is reported, yet the reading is answered all the same.
    validate();
    try {
      position = positionOf(lock.container);
    } catch {
      invalidate(lock, 'frame_validation_failed');
    }
    // For a container measured at 120 with the document scrolled by 300, 420 was kept. Scrolled by
    // 400, it reports 20, as an unmoved element would.
    return new DOMRect(left, top - scrollOffset(position), width, height);
  }

  function freeze(nodes: VideoNodes, selector: string, requestId: number): FrameLock | FrameFailureReason {
    const { container } = nodes;
    // Has to come before the reader is replaced, or the container would be asked for a frame that
    // is not there yet.
    const { width, height, left, top } = container[READER]();
    // A container that is not laid out measures 0 by 0, and freezing that would pin the video to
    // nothing.
    if (![width, height, left, top].every(Number.isFinite) || width <= 0 || height <= 0) return 'invalid_video_rect';
    const position = positionOf(container);
    const lock: FrameLock = {
      ...nodes,
      selector,
      requestId,
      frame: { width, height, left, top: top + scrollOffset(position), position },
      formerReader: Object.getOwnPropertyDescriptor(container, READER),
      reader: () => readFrozen(lock),
    };
    // Configurable, so that `unlock` can remove or restore it; writable, so that others can still
    // assign a reader of their own.
    Object.defineProperty(container, READER, { value: lock.reader, configurable: true, writable: true });
    held = lock;
    return lock;
  }

  function lockFor(selector: string, requestId: number): FrameLock | FrameFailureReason {
    if (!hasOwnTitleBar()) return 'native_titlebar_unsupported';
    const found = resolve(selector);
    if (typeof found === 'string') return found;
    if (!held) return freeze(found, selector, requestId);
    // Another video does not take over the lock. The held one is invalidated and stays, so further
    // requests fail too until it is released.
    if (held.node !== found.node || held.container !== found.container || held.selector !== selector) {
      invalidate(held, 'video_node_replaced');
      return 'video_node_replaced';
    }
    if (!validate()) return held.invalidated ?? 'frame_validation_failed';
    // The frame is not measured again. A later invalidation is reported under the newest id.
    held.requestId = requestId;
    return held;
  }

  function unlock(): void {
    const lock = held;
    held = undefined;
    // Whoever has put a reader over ours keeps it.
    if (!lock || lock.container[READER] !== lock.reader) return;
    // Putting back an own reader or deleting ours both lead to what the container answered before.
    if (lock.formerReader) Object.defineProperty(lock.container, READER, lock.formerReader);
    else Reflect.deleteProperty(lock.container, READER);
  }

  return {
    /** Nothing for a request that was overtaken or released. */
    lock({ requestId, selector = '' }: IosFrameGuardState): IosFrameGuardResult | undefined {
      const failure = (reason: FrameFailureReason): FrameFailure => ({ requestId, locked: false, reason });
      if (!Number.isSafeInteger(requestId) || requestId < 1) return failure('invalid_request_id');
      // An id equal to the latest may ask again unless it was released. After `release` of 5, a
      // `lock` with 5 is passed over and one with 6 goes ahead.
      if (requestId < latestId || requestId <= releasedId) return undefined;
      // Set before the attempt, so a request that fails still overtakes the older ones.
      latestId = requestId;
      try {
        const lock = lockFor(selector, requestId);
        return typeof lock === 'string' ? failure(lock) : { requestId, locked: true, ...lock.frame };
      } catch {
        return failure('frame_lock_failed');
      }
    },
    release({ requestId }: IosFrameGuardState): boolean {
      if (!Number.isSafeInteger(requestId) || requestId < latestId) return false;
      // The id may be higher than any locked so far. If `release` of 7 comes before `lock` of 7,
      // that lock arrives too late and does nothing.
      latestId = releasedId = requestId;
      unlock();
      return true;
    },
    validate,
    // Still answers the container when its lock has been invalidated, until that lock is taken
    // away.
    container: (): Element | undefined => held?.container,
    dispose: unlock,
  };
}
