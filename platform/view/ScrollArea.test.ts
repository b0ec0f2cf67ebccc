// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import { mountView } from './mountView';
import ScrollArea from './ScrollArea.vue';

/** An area 500 px high; the tests lay out its content, which happy-dom does not. */
async function openArea(props: Record<string, unknown>, bound?: string) {
  // Sizes are put on the element as own properties. `scrollHeight` is configurable because each
  // `scroll` sets it again, while the height of 500 stays.
  const view = await mountView(ScrollArea, props, bound);
  const { element } = view;
  Object.defineProperty(element, 'clientHeight', { value: 500 });
  const scroll = (scrollTop: number, scrollHeight: number) => {
    Object.defineProperty(element, 'scrollHeight', { value: scrollHeight, configurable: true });
    element.scrollTop = scrollTop;
    element.dispatchEvent(new Event('scroll'));
  };
  return { ...view, scroll };
}

it('tells once that the end is near, and again for more content or a new approach', async () => {
  const onEndReached = vi.fn();
  const { scroll } = await openArea({ endThreshold: 80, onEndReached });
  // What is left below is the content less the position less 500. Here that is 100, more than the
  // threshold of 80; at 430 it is 70 and the end is told, and at 500 it is not told again.
  scroll(400, 1000);
  expect(onEndReached).toHaveBeenCalledTimes(0);
  scroll(430, 1000);
  scroll(500, 1000);
  expect(onEndReached).toHaveBeenCalledTimes(1);
  // The content has grown to 1500 and 70 px are left, so the end is told anew. Scrolling up to 300
  // leaves 700, which makes the last step a new approach.
  scroll(930, 1500);
  expect(onEndReached).toHaveBeenCalledTimes(2);
  scroll(300, 1500);
  scroll(1000, 1500);
  expect(onEndReached).toHaveBeenCalledTimes(3);
});

it('returns to a bound position after the learner has scrolled away from it', async () => {
  const { props, element, scroll } = await openArea({ scrollTop: 0 }, 'scrollTop');
  props['scrollTop'] = 200;
  await nextTick();
  expect(element.scrollTop).toBe(200);
  scroll(350, 1000);
  await nextTick();
  expect(element.scrollTop).toBe(350);
  // Setting 200 again is a change only if the bound value has followed the scrolling to 350 in the
  // meantime.
  props['scrollTop'] = 200;
  await nextTick();
  expect(element.scrollTop).toBe(200);
});

// The distance is how far the finger moves down in all, from 100 to 240 or to 160. The pull that
// suffices lies between the two.
it.each([
  ['far enough', 140, 1],
  ['a little', 60, 0],
])('refreshes when it was pulled %s', async (_how, distance, refreshes) => {
  const onRefresh = vi.fn();
  const { element } = await openArea({ refreshable: true, refreshing: false, onRefresh }, 'refreshing');
  // A plain event with `touches` added stands in for a touch event; at `touchend` the list is
  // empty, as no finger is left.
  const touch = (event: string, clientY?: number) =>
    element.dispatchEvent(
      Object.assign(new Event(event, { cancelable: true }), {
        touches: clientY === undefined ? [] : [{ clientX: 100, clientY }],
      }),
    );
  touch('touchstart', 100);
  touch('touchmove', 110);
  touch('touchmove', 100 + distance);
  touch('touchend');
  expect(onRefresh).toHaveBeenCalledTimes(refreshes);
});
