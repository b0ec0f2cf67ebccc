/*
 * Turns counts over time into SVG pictures, returned as image addresses. Each chart sets its plot,
 * finds the top of its axis, and has `spotsOf` turn values into coordinates. Grid, shade and line
 * come from one shared function, and rings, figures and the note on the peak are laid over them.
 * Nothing is kept between calls, so the same trend gives the same picture.
 */
import { escapeXml, svgDataUrl, svgTag } from './svgImage';

/* The three line charts of counts over time: words a day, exam questions, and either of them on a poster. */

export interface TrendPoint {
  label: string;
  value: number;
}

/**
 * Keeps label and value beside the coordinates, so that a note can be written from the spot alone.
 */
interface Spot extends TrendPoint {
  x: number;
  y: number;
}

/** Where the line may run. */
interface Plot {
  width: number;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

const GREEN = '#16a34a';

/** More than this would not find room between the points. */
const LARGEST_TYPE = 1.5;

/**
 * Shortens the coordinates in the markup; 82.46 becomes 82.5.
 */
const tenths = (value: number): number => Math.round(value * 10) / 10;

/**
 * At least 1, also for an empty trend or one of zeros, since the result serves as a divisor.
 */
export const highest = (trend: readonly TrendPoint[]): number => Math.max(1, ...trend.map(({ value }) => value));

/** From the top of an axis that ends at a multiple of `step`, down to 0. */
function axisTicks(trend: readonly TrendPoint[], step: number): number[] {
  // Rounds up to a full step: with a step of 40, 40 stays 40 and 41 becomes 80. Both steps in use
  // are multiples of 4, so the quarters are whole numbers.
  const top = step * Math.ceil(highest(trend) / step);
  return [4, 3, 2, 1, 0].map((quarters) => (top * quarters) / 4);
}

/** Evenly from left to right; a single point stands in the middle, and none at all counts as one of 0. */
export function spotsOf(trend: readonly TrendPoint[], { width, left, right, top, bottom }: Plot, max: number): Spot[] {
  const points = trend.length > 0 ? trend : [{ label: '', value: 0 }];
  return points.map((point, at) => ({
    ...point,
    x: tenths(points.length === 1 ? width / 2 : left + ((right - left) * at) / (points.length - 1)),
    y: tenths(bottom - ((bottom - top) * point.value) / max),
  }));
}

/**
 * From `top` to `bottom`, both included, in the order of the ticks. It needs at least 2 lines, or
 * it would divide by 0.
 */
export const gridHeights = ({ top, bottom }: Plot, lines: number): number[] =>
  Array.from({ length: lines }, (_, at) => top + ((bottom - top) * at) / (lines - 1));

/** The last of the highest. */
const peakOf = (spots: Spot[]): Spot => spots.reduce((peak, spot) => (spot.value >= peak.value ? spot : peak));

/**
 * `look` is spread last and may replace the defaults, as the axis does with its anchor. The
 * content is escaped here because `svgTag` takes it as markup.
 */
const text = (content: string | number, x: number, y: number, size: number, look: object): string =>
  svgTag('text', { x, y, 'font-size': size, 'text-anchor': 'middle', ...look }, escapeXml(content));

const ring = ({ x, y }: Spot, r: number): string =>
  svgTag('circle', { cx: x, cy: y, r, fill: '#fff', stroke: GREEN, 'stroke-width': 2 });

/** Keeps a figure readable where the line runs through it. */
const HALO = { stroke: '#fff', 'stroke-width': 3, 'stroke-linejoin': 'round', 'paint-order': 'stroke' };

const valueAbove = ({ x, y, value }: Spot, gap: number, size: number): string =>
  text(value, x, y - gap, size, { fill: GREEN, 'font-weight': 'bold', ...HALO });

/**
 * The parts are painted in the order of the list: grid, shade, then the line on top. What a caller
 * adds behind them covers the line.
 */
function gridAndLine(spots: Spot[], plot: Plot, lines: number, shade = { color: GREEN, opacity: 0.28 }): string[] {
  // Two spots give a path such as `M30 82.5L134 144`. The shade continues it down to the bottom,
  // back below the first spot, and closes it.
  const line = `M${spots.map(({ x, y }) => `${x} ${y}`).join('L')}`;
  const stop = (offset: number, opacity: number) =>
    svgTag('stop', { offset, 'stop-color': shade.color, 'stop-opacity': opacity });
  const round = { 'stroke-linejoin': 'round', 'stroke-linecap': 'round' };
  return [
    svgTag('linearGradient', { id: 'shade', x2: 0, y2: 1 }, stop(0, shade.opacity) + stop(1, 0)),
    ...gridHeights(plot, lines).map((y) =>
      svgTag('path', { d: `M${plot.left} ${y}H${plot.right}`, stroke: '#f1f5f9' }),
    ),
    svgTag('path', { d: `${line}V${plot.bottom}H${spots[0]!.x}Z`, fill: 'url(#shade)' }),
    svgTag('path', { d: line, fill: 'none', stroke: GREEN, 'stroke-width': 2.4, ...round }),
  ];
}

/**
 * Draws a dashed line down from the peak, a dot on it, and a dark box above with label and figure.
 * It must come after the rings, so that they do not cover it.
 */
function peakNote({ x, y, label, value }: Spot, plot: Plot, usualWidth: number, name: string, scale: number): string[] {
  const [width, height] = [usualWidth * scale, 30 * scale];
  // Centred on the peak but kept within the plot. With a width of 96 and edges at 30 and 342, a
  // peak at 30 would begin at -18 and is moved to 30; one at 342 begins at 246.
  const left = Math.min(plot.right - width, Math.max(plot.left, x - width / 2));
  // Leaves 10 units between box and dot, of which the small pointer takes 6. A high peak does not
  // push the box beyond the upper edge.
  const top = Math.max(0, y - height - 10);
  return [
    svgTag('path', { d: `M${x} ${y}V${plot.bottom}`, stroke: GREEN, 'stroke-dasharray': '3 3' }),
    svgTag('circle', { cx: x, cy: y, r: 4, fill: GREEN }),
    svgTag('rect', { x: left, y: top, width, height, rx: 7, fill: '#1f2937' }),
    svgTag('path', { d: `M${x - 4} ${top + height}h8l-4 6Z`, fill: '#1f2937' }),
    text(label, left + width / 2, top + 12 * scale, 8 * scale, { fill: '#d1d5db' }),
    text(`${name}: ${value}`, left + width / 2, top + 23 * scale, 9 * scale, { fill: '#fff', 'font-weight': 'bold' }),
  ];
}

/** The type of a chart grows with that of the page around it: `typeScale` is that of the phone. */
export function learningChart(trend: readonly TrendPoint[], typeScale = 1): string {
  const plot = { width: 350, left: 30, right: 342, top: 24, bottom: 144 };
  const ticks = axisTicks(trend, 40);
  // The top tick is the maximum, so a value equal to it lies on the highest grid line.
  const spots = spotsOf(trend, plot, ticks[0]!);
  const peak = peakOf(spots);
  const scale = Math.min(LARGEST_TYPE, typeScale);
  // The peak gets no figure of its own, as the note shows it. An empty trend has a spot but no
  // note, while a trend of zeros has one. As many grid lines as ticks are asked for, so each tick
  // stands beside its line, 3 units lower to centre the type.
  return svgDataUrl(plot.width, 150, [
    ...gridAndLine(spots, plot, ticks.length),
    ...gridHeights(plot, ticks.length).map((y, at) =>
      text(ticks[at]!, 20, y + 3, 8 * scale, { fill: '#6b7280', 'text-anchor': 'end' }),
    ),
    ...spots.map((spot) => ring(spot, 3.2) + (spot === peak ? '' : valueAbove(spot, 7, 9 * scale))),
    ...(trend.length > 0 ? peakNote(peak, plot, 96, '完成学习', scale) : []),
  ]);
}

const MOST_MARKERS = 12;

/**
 * Exported so that the page can write the same ticks that `practiceChart` uses for its scale.
 */
export const practiceTicks = (trend: readonly TrendPoint[]): number[] => axisTicks(trend, 4);

/** Its ticks stand beside it. */
export function practiceChart(trend: readonly TrendPoint[], typeScale = 1): string {
  const plot = { width: 320, left: 8, right: 312, top: 24, bottom: 144 };
  const ticks = practiceTicks(trend);
  const spots = spotsOf(trend, plot, ticks[0]!);
  const peak = peakOf(spots);
  // The distance between rings: 1 for up to 12 spots, 3 for 30.
  const every = Math.ceil(spots.length / MOST_MARKERS);
  // One filter for all three reasons, so a spot that meets several is marked once and the order
  // stays. Peak and last spot may come on top of the 12.
  const marked = spots.filter((spot, at) => spot === peak || at % every === 0 || at === spots.length - 1);
  return svgDataUrl(plot.width, 150, [
    ...gridAndLine(spots, plot, ticks.length),
    ...marked.map((spot) => ring(spot, 3)),
    ...(peak.value > 0 ? peakNote(peak, plot, 92, '做题', Math.min(LARGEST_TYPE, typeScale)) : []),
  ]);
}

/**
 * Has no axis and no note; each spot carries its figure. The highest value itself is the scale, so
 * the peak touches the top of the plot unless all are 0.
 */
export function shareChart(trend: readonly TrendPoint[]): string {
  const plot = { width: 300, left: 12, right: 288, top: 26, bottom: 134 };
  const spots = spotsOf(trend, plot, highest(trend));
  return svgDataUrl(plot.width, 140, [
    ...gridAndLine(spots, plot, 4, { color: '#22c55e', opacity: 0.26 }),
    ...spots.map((spot) => ring(spot, 3.2) + valueAbove(spot, 8, 11)),
  ]);
}
