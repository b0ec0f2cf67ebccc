import { wordIndexAt } from '../../../utils/listen/text/tokens';
import type { TimedLine } from '../../../utils/listen/video/timedLine';

/** Seconds; the end is not within it. */
export interface TimeRange {
  start: number;
  end: number;
}

type Timed = Pick<TimedLine, 'start' | 'end'>;

export const isWithin = ({ start, end }: TimeRange, time: number): boolean => time >= start && time < end;

/** The line that has begun and whose next has not; −1 for none. */
export const lineAt = (lines: readonly Timed[], time: number): number =>
  lines.findIndex(({ start }, index) => {
    const next = lines[index + 1];
    return start !== null && time >= start && (!next || (next.start !== null && time < next.start));
  });

/** What is heard of a line: never more than up to the next one, or to the end of the media. `duration` is 0 while unknown. */
export function sentenceRange(lines: readonly Timed[], index: number, duration: number): TimeRange | undefined {
  const line = lines[index];
  if (!line || line.start === null) return undefined;
  const { start } = line;
  const next = lines[index + 1]?.start ?? null;
  const own = line.end !== null && line.end > start ? line.end : next;
  const given = own ?? (index === lines.length - 1 ? duration : 0);
  const end = Math.min(given, next ?? Infinity, duration || Infinity);
  return end > start ? { start, end } : undefined;
}

const SHORTEST_LINE_S = 0.1;

export const wordAt = ({ words }: Pick<TimedLine, 'words'>, { start, end }: TimeRange, time: number): number =>
  wordIndexAt(words, (time - start) / Math.max(SHORTEST_LINE_S, end - start));
