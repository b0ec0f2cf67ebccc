/**
 * Does the arithmetic of handwriting: it clamps points to the canvas, cuts strokes to fixed limits
 * and splits them where they are erased. The functions return new lists and leave the given
 * strokes as they are, but the points themselves are shared between old and new.
 */
export interface CanvasPoint {
  x: number;
  y: number;
}

export interface Stroke {
  points: CanvasPoint[];
}

const handwriteLimits = Object.freeze({ maxStrokes: 40, maxPointsPerStroke: 1200, maxTotalPoints: 6000 });

const ERASER_RADIUS_PX = 18;

export function clampCanvasPoint(x: number, y: number, width: number, height: number): CanvasPoint {
  // A value that is not finite becomes 0, and a canvas of unknown size counts as 1 px. The far
  // edge is allowed: 700 on a height of 640 gives 640.
  const within = (value: number, size: number) =>
    Math.min(Math.max(1, size || 0), Math.max(0, Number.isFinite(value) ? value : 0));
  return { x: within(x, width), y: within(y, height) };
}

export const countStrokePoints = (strokes: readonly Stroke[]): number =>
  strokes.reduce((sum, { points }) => sum + points.length, 0);

export const pointDistance = (point: CanvasPoint, x: number, y: number): number => Math.hypot(point.x - x, point.y - y);

/** Long strokes lose their end, and the oldest strokes give way. */
export function withinLimits(strokes: readonly Stroke[]): Stroke[] {
  const { maxStrokes, maxPointsPerStroke, maxTotalPoints } = handwriteLimits;
  const kept = strokes.slice(-maxStrokes).map(({ points }) => ({ points: points.slice(0, maxPointsPerStroke) }));
  // Five strokes of at most 1200 points fit into 6000, so the newest five never go here.
  while (countStrokePoints(kept) > maxTotalPoints) kept.shift();
  return kept;
}

/** A stroke that is erased in its middle becomes two. */
export function erasedAt(strokes: readonly Stroke[], { x, y }: CanvasPoint): Stroke[] {
  return strokes.flatMap(({ points }) => {
    const runs: Stroke[] = [{ points: [] }];
    for (const point of points) {
      // Each erased point opens a new run. Neighbouring ones leave empty runs, which the filter
      // removes, along with a stroke that is erased entirely.
      if (pointDistance(point, x, y) <= ERASER_RADIUS_PX) runs.push({ points: [] });
      else runs.at(-1)!.points.push(point);
    }
    return runs.filter((run) => run.points.length > 0);
  });
}
