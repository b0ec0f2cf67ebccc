// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { usePlatform } from '../../current';
import { createFakePhone } from '../../fake/fakePlatform';
import type { WindowStyle } from '../../platform';
import { frameGuard } from './frameGuard';

const VIDEO = '<div id="video"><div data-video-container></div></div>';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Puts the guarded page beside another one holding the same markup, so a lookup that left `main`
 * would find a second `#video`.
 */
function guarded(html = VIDEO, style: WindowStyle = {}) {
  usePlatform({ ...createFakePhone().platform, native: { os: 'iOS', windowStyle: () => style } });
  // The page beneath has a video of the same id.
  document.body.innerHTML = `<div>${VIDEO}</div><main>${html}</main>`;
  // The document outlives a test, and one of them leaves it scrolled by 40.
  document.documentElement.scrollTop = 0;
  const page = document.querySelector('main')!;
  const real = new DOMRect(16, 90, 358, 200);
  // Each reading is a fresh copy of `real`, so a test moves the elements by changing `real`.
  // Scrolling does not alter it.
  const spy = vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(() => DOMRect.fromRect(real));
  onTestFinished(() => spy.mockRestore());
  const told: unknown[] = [];
  const guard = frameGuard(page, {
    frameReady: (result) => told.push(result),
    frameFailed: (result) => told.push(result),
  });
  const send = async (requestId: number, selector?: string) => {
    guard.onState({ active: selector !== undefined, requestId, selector });
    // Long enough for the frame of the lock, the one retry for a node that is not drawn yet, and
    // the queued news of a failure.
    await vi.advanceTimersByTimeAsync(50);
  };
  return { page, real, told, send, container: () => page.querySelector('[data-video-container]')! };
}

it('keeps the video where it was until the release, and never arms a released id again', async () => {
  const { real, told, send, container } = guarded();
  await send(1, '#video');
  // From here on an unguarded reading gives 844, so the 358 told for request 2 can come only from
  // the lock of request 1.
  real.width = 844;
  await send(2, '#video');
  // The locked top moves with the scrolling: 90 - 40 = 50, and 50 + 200 = 250 for the bottom.
  document.documentElement.scrollTop = 40;
  expect(container().getBoundingClientRect()).toMatchObject({ width: 358, top: 50, bottom: 250 });
  expect(told).toMatchObject([1, 2].map((requestId) => ({ requestId, locked: true, width: 358, position: 'static' })));

  // Without a selector the state is inactive and releases id 2. Arming 2 again is then ignored as
  // released, and 1 as older than the latest, so the real 844 shows through and nothing more is
  // told.
  await send(2);
  await send(2, '#video');
  await send(1, '#video');
  expect([container().getBoundingClientRect().width, told.length]).toEqual([844, 2]);
});

it.each([
  ['video_node_missing', '', '#video', {}],
  ['ambiguous_video_node', VIDEO + VIDEO, '#video', {}],
  ['video_container_missing', '<div id="video"></div>', '#video', {}],
  ['invalid_selector', VIDEO, '.video', {}],
  ['native_titlebar_unsupported', VIDEO, '#video', { titleBar: 'default' }],
])('refuses with %s', async (reason, html, selector, style) => {
  const { told, send } = guarded(html, style);
  await send(1, selector);
  expect(told).toEqual([{ requestId: 1, locked: false, reason }]);
});

// Each change must touch what the observer watches: child nodes, `style` or `class`. Replacing a
// method is no mutation, so the last case also sets `className` to have the lock checked.
it.each<[string, (page: HTMLElement, container: Element) => unknown]>([
  ['video_node_replaced', (page) => (page.innerHTML = VIDEO)],
  ['position_mode_changed', (page) => (page.style.position = 'fixed')],
  [
    'rect_reader_replaced',
    (_page, container) => Object.assign(container, { getBoundingClientRect: () => null, className: 'x' }),
  ],
])('tells once that a lock has broken: %s', async (reason, disturb) => {
  const { page, told, send, container } = guarded();
  await send(1, '#video');
  disturb(page, container());
  await vi.advanceTimersByTimeAsync(50);
  // Another mutation gives the guard a second chance to tell; the same id and reason must not be
  // told twice.
  page.className = 'again';
  await vi.advanceTimersByTimeAsync(50);
  expect(told.slice(1)).toEqual([{ requestId: 1, locked: false, reason }]);
});
