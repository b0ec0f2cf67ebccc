import type { TimedLine } from '../../../utils/listen/video/timedLine';

/** A line that can be chosen. `index` is its place among all lines. */
export interface AbSentenceRange {
  index: number;
  start: number;
  end: number;
}

/** From the start of one sentence to the end of the same or a later one, in seconds. */
export interface AbRange {
  a: number;
  b: number;
  aIndex: number;
  bIndex: number;
}

export type Endpoint = 'a' | 'b';

type Ranges = readonly AbSentenceRange[];

const DEFAULT_SENTENCES = 3;

/** The lines whose times make sense: starts rise and ends never fall. `duration` is 0 while unknown. */
export function sentenceRangesOf(
  lines: readonly Pick<TimedLine, 'start' | 'end'>[],
  duration: number,
): AbSentenceRange[] {
  const limit = duration > 0 ? duration : Infinity;
  const ranges: AbSentenceRange[] = [];
  lines.forEach(({ start, end: own }, index) => {
    const last = ranges.at(-1) ?? { start: -Infinity, end: -Infinity };
    if (start === null || start <= last.start) return;
    const given =
      own ??
      lines.slice(index + 1).find((later) => later.start !== null && later.start > start && later.start < limit)?.start;
    const end = Math.min(given ?? limit, limit);
    if (Number.isFinite(end) && end > start && end >= last.end) ranges.push({ index, start, end });
  });
  return ranges;
}

const makeAbRange = (first: AbSentenceRange, last: AbSentenceRange): AbRange => ({
  a: first.start,
  b: last.end,
  aIndex: first.index,
  bIndex: last.index,
});

/** Of two that are as near, the earlier. */
const nearestSentenceRange = (list: Ranges, key: 'start' | 'end', time: number): AbSentenceRange =>
  list.reduce((best, one) => (Math.abs(one[key] - time) < Math.abs(best[key] - time) ? one : best));

/** The sentences nearest to these times; without times, the first three. */
export function snapAbRange(list: Ranges, times?: Pick<AbRange, 'a' | 'b'>): AbRange | undefined {
  if (list.length === 0) return undefined;
  if (!times) return makeAbRange(list[0]!, list.slice(0, DEFAULT_SENTENCES).at(-1)!);
  const first = nearestSentenceRange(list, 'start', times.a);
  return makeAbRange(first, nearestSentenceRange(list.slice(list.indexOf(first)), 'end', times.b));
}

/** The selection as it is, while its sentences still have those times. */
export function reconcileAbRange(list: Ranges, selection?: AbRange): AbRange | undefined {
  const holds =
    list.some(({ index, start }) => index === selection?.aIndex && start === selection.a) &&
    list.some(({ index, end }) => index === selection?.bIndex && end === selection.b);
  return holds ? selection : snapAbRange(list, selection);
}

const rangeOf = (list: Ranges, sentence: number): AbSentenceRange => list.find(({ index }) => index === sentence)!;

/** A tap moves one end. Beyond the other end it leaves the tapped sentence alone. */
export function withTapped(list: Ranges, { aIndex, bIndex }: AbRange, endpoint: Endpoint, index: number): AbRange {
  const [first, last] = endpoint === 'a' ? [index, Math.max(index, bIndex)] : [Math.min(index, aIndex), index];
  return makeAbRange(rangeOf(list, first), rangeOf(list, last));
}

/** A handle snaps to the nearest sentence, and stops at that of the other. */
export function withDragged(list: Ranges, range: AbRange, endpoint: Endpoint, time: number): AbRange {
  const reachable = list.filter(({ index }) => (endpoint === 'a' ? index <= range.bIndex : index >= range.aIndex));
  return withTapped(
    list,
    range,
    endpoint,
    nearestSentenceRange(reachable, endpoint === 'a' ? 'start' : 'end', time).index,
  );
}

export function selectedSentenceLabel(range?: AbRange): string {
  if (!range) return '请选择台词';
  const [first, last] = [range.aIndex + 1, range.bIndex + 1];
  return `已选第 ${first === last ? first : `${first}–${last}`} 句`;
}
