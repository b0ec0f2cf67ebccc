import { platform } from '../../current';
import {
  createFrameGuardCore,
  type FrameFailure,
  type IosFrameGuardResult,
  type IosFrameGuardState,
  withAncestors,
} from './core';

interface FrameGuardOwner {
  frameReady(result: IosFrameGuardResult): void;
  frameFailed(result: IosFrameGuardResult): void;
}

const isNotDrawnYet = ({ reason }: FrameFailure): boolean =>
  reason === 'video_node_missing' || reason === 'video_container_missing';

/** Takes the states of one page in their order, locks in the next frame, and watches the lock for as long as it is held. */
export function frameGuard(page: Element, owner: FrameGuardOwner) {
  let latest: IosFrameGuardState | undefined;
  let attempt = 0;
  let lastFailure = '';

  function failFrame(failure: FrameFailure): void {
    const key = `${failure.requestId}:${failure.reason}`;
    if (key === lastFailure) return;
    lastFailure = key;
    // A failure may be found while the page measures: it hears of it afterwards.
    queueMicrotask(() => owner.frameFailed(failure));
  }

  const core = createFrameGuardCore({
    root: page,
    styleOf: (element) => getComputedStyle(element),
    getCurrentWindowStyle: () => platform.native?.windowStyle?.() ?? null,
    onInvalidated: failFrame,
  });
  const observer = new MutationObserver(core.validate);

  function observeFrameNode(container: Element): void {
    observer.disconnect();
    for (const element of withAncestors(container))
      observer.observe(element, { childList: true, attributes: true, attributeFilter: ['style', 'class'] });
  }

  function lockInNextFrame(state: IosFrameGuardState, mayRetry: boolean): void {
    attempt = requestAnimationFrame(() => {
      const result = core.lock(state);
      if (!result) return;
      if (!result.locked) return mayRetry && isNotDrawnYet(result) ? lockInNextFrame(state, false) : failFrame(result);
      observeFrameNode(core.container()!);
      owner.frameReady(result);
    });
  }

  return {
    onState(state: IosFrameGuardState): void {
      const { active, requestId } = state;
      if (!Number.isSafeInteger(requestId) || requestId < (latest?.requestId ?? 0)) return;
      // An id that was released is never armed again.
      if (active && requestId === latest?.requestId && !latest.active) return;
      latest = { ...state };
      cancelAnimationFrame(attempt);
      if (active) lockInNextFrame(latest, true);
      else if (core.release(latest)) observer.disconnect();
    },
    dispose(): void {
      cancelAnimationFrame(attempt);
      observer.disconnect();
      core.dispose();
    },
  };
}
