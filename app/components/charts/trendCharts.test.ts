// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { learningChart, practiceChart, practiceTicks, shareChart } from './trendCharts';

/**
 * The labels are d0, d1 and so on, which tells days of equal value apart.
 */
const trendOf = (...values: number[]) => values.map((value, at) => ({ label: `d${at}`, value }));

/**
 * The drawing is encoded, so its own commas are written as %2C and the first comma ends the head
 * of the address.
 */
function drawn(address: string) {
  const svg = new DOMParser().parseFromString(decodeURIComponent(address.split(',')[1]!), 'image/svg+xml');
  const all = (selector: string) => [...svg.querySelectorAll(selector)];
  return {
    all,
    texts: all('text').map(({ textContent }) => textContent),
    places: (selector: string, ...names: string[]) =>
      all(selector).map((element) => names.map((name) => Number(element.getAttribute(name)))),
  };
}

// 41 lies above 40, so the axis ends at 80 and the point at 144 - 120 * 41 / 80 = 82.5. The peak
// d2 has its figure in the note instead of above its ring.
it('ends the axis of words at a multiple of 40, and notes the last of the highest days', () => {
  const chart = drawn(learningChart(trendOf(41, 0, 41, 20)));
  expect(chart.texts).toEqual(['80', '60', '40', '20', '0', '41', '0', '20', 'd2', '完成学习: 41']);
  expect(chart.places('circle', 'cx', 'cy').slice(0, 2)).toEqual([
    [30, 82.5],
    [134, 144],
  ]);
  // At the left edge and the top of the axis, the note is pushed back inside the picture.
  expect(drawn(learningChart(trendOf(40, 0))).places('rect', 'x', 'y')).toEqual([[30, 0]]);
});

// Every third of 30 points gives 10 rings; the peak at 1 and the last at 29 make 12. The peak of 5
// stands at 144 - 120 * 5 / 8 = 69.
it('draws questions at the height of their ticks, and marks only some of many points', () => {
  const trend = trendOf(0, 5, ...Array<number>(28).fill(0));
  expect(practiceTicks(trend)).toEqual([8, 6, 4, 2, 0]);
  const rings = drawn(practiceChart(trend)).places('circle[r="3"]', 'cy');
  expect(rings).toHaveLength(12);
  expect(rings[1]).toEqual([69]);
});

it('draws a trend without points as one of 0 in the middle', () => {
  expect(drawn(shareChart([])).places('circle', 'cx', 'cy')).toEqual([[150, 134]]);
});

// The parser turns the entities back, so the label must come out unchanged and must not have
// become an element.
it('takes a label for text, whatever it holds', () => {
  const label = '</text><script>&"';
  const chart = drawn(practiceChart([{ label, value: 3 }]));
  expect(chart.texts).toContain(label);
  expect(chart.all('script')).toEqual([]);
});
