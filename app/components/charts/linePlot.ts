import { clamp } from '../../../contract/arithmetic';
import { svgDataUrl } from './svgImage';

export interface TrendPoint {
  accuracy?: unknown;
  /** The answers behind it: a period without any has no accuracy, nor has one in which none is judged yet. */
  count?: unknown;
  date?: unknown;
}

export interface PlotPoint {
  x: number;
  y: number;
  accuracy: number;
}

/** The space in which the plot is drawn; it is stretched over its place. */
export const PLOT = { width: 300, height: 120 } as const;

const GRID_LINES = [2, 30.5, 60, 89.5, 118];
const [FEWEST_LABELS, MOST_LABELS] = [4, 6];

const hundredths = (value: number): number => Math.round(value * 100) / 100;

/** From 0 to 1. A single point stands in the middle. */
const shareOf = (index: number, count: number): number => (count === 1 ? 0.5 : index / (count - 1));

/** An empty period leaves a gap in the spacing. */
export const plotPoints = (points: readonly TrendPoint[], max: number): PlotPoint[] =>
  points.flatMap((point, index) => {
    if (!(Number(point.count ?? 1) > 0) || point.accuracy === null) return [];
    const accuracy = Number(point.accuracy) || 0;
    const x = hundredths(shareOf(index, points.length) * PLOT.width);
    return [{ x, y: hundredths(2 + 116 * (1 - clamp(accuracy, 0, max) / max)), accuracy }];
  });

/** Which of so many points are named: equally far from each other, the last among them, and the first as near as can be. */
export function labelledPoints(count: number): number[] {
  const all = [...Array(count).keys()];
  if (count <= MOST_LABELS) return all;
  const labelsAt = (step: number): number => Math.floor((count - 1) / step) + 1;
  const steps = all.slice(1).filter((step) => labelsAt(step) >= FEWEST_LABELS && labelsAt(step) <= MOST_LABELS);
  const unnamed = (step: number): number => (count - 1) % step;
  const best = steps.reduce((one, other) => (unnamed(other) < unnamed(one) ? other : one));
  return all.filter((index) => index % best === unnamed(best));
}

/** `left` is in per cent of the plot. */
export function dateTicks(points: readonly TrendPoint[]): { text: string; left: number }[] {
  return labelledPoints(points.length).map((index) => ({
    text: String(points[index]!.date ?? ''),
    left: shareOf(index, points.length) * 100,
  }));
}

/** The address of a picture of grid, line and dots. It reaches 6 units beyond the plot on each side, so that dots on its edge are whole. */
export function plotPicture(coords: readonly PlotPoint[], wantedColor: string): string {
  const color = /^#[0-9a-f]{3,8}$/i.test(wantedColor) ? wantedColor : '#16a34a';
  const line = coords.map(({ x, y }) => `${x},${y}`).join(' ');
  const shapes = GRID_LINES.map((y) => `<line x1="0" y1="${y}" x2="${PLOT.width}" y2="${y}" stroke="#f3f4f6"/>`);
  if (coords.length > 1) {
    const area = `${line} ${coords.at(-1)!.x},${PLOT.height} ${coords[0]!.x},${PLOT.height}`;
    shapes.push(
      `<polygon points="${area}" fill="${color}" fill-opacity="0.1"/>`,
      `<polyline points="${line}" fill="none" stroke="${color}" stroke-width="2.5" stroke-linejoin="round"/>`,
    );
  }
  shapes.push(
    ...coords.map(
      ({ x, y }) => `<circle cx="${x}" cy="${y}" r="3.5" fill="${color}" stroke="#fff" stroke-width="1.5"/>`,
    ),
  );
  return svgDataUrl(PLOT.width + 12, PLOT.height + 12, ['<g transform="translate(6 6)">', ...shapes, '</g>']);
}
