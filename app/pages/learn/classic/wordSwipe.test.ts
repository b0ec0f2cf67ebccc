/*
 * Feeds made-up touches to the swipe listeners and checks which way the host was sent, with a
 * second case for a card that changes before the finger lifts.
 */
import { expect, it } from 'vitest';
import { createWordSwipe } from './wordSwipe';

type Place = [x: number, y: number];

function swipe([from, ...way]: Place[], meanwhile: (host: { card: string }) => void = () => {}): string {
  const host = { card: 'first', went: 'nowhere' };
  const listeners = createWordSwipe({
    swipeableCard: () => host.card,
    next: () => (host.went = 'on'),
    previous: () => (host.went = 'back'),
  });
  const at = ([x, y]: Place, isDown = true) => {
    // The two coordinates differ by 500 because the edge is judged by x and the distance by
    // clientX.
    const point = { identifier: 1, x, y, clientX: x + 500, clientY: y };
    return { touches: isDown ? [point] : [], changedTouches: [point], timeStamp: 0 };
  };
  listeners.start(at(from!));
  for (const place of way) listeners.move(at(place));
  meanwhile(host);
  listeners.end(at(way.at(-1)!, false));
  return host.went;
}

// Row by row: 70 across against 30 down passes, as 70 > 45; 60 is short of 64; 70 against 50 is
// too steep, as 75 is needed; 20 lies within the edge; 14 down at first means scrolling.
it.each<[string, Place, Place, Place]>([
  ['on', [200, 0], [180, 2], [130, 30]],
  ['back', [24, 0], [40, 0], [88, 0]],
  ['nowhere', [200, 0], [180, 0], [140, 0]],
  ['nowhere', [200, 0], [180, 0], [130, 50]],
  ['nowhere', [20, 0], [40, 0], [200, 0]],
  ['nowhere', [200, 0], [198, 14], [50, 14]],
])('goes %s with a finger from %j over %j to %j', (went, ...way) => expect(swipe(way)).toBe(went));

it('does nothing when the card has changed under the finger', () => {
  expect(
    swipe(
      [
        [200, 0],
        [100, 0],
      ],
      (host) => (host.card = 'second'),
    ),
  ).toBe('nowhere');
});
