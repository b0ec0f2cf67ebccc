import { sum } from '../../../../contract/arithmetic';
import type { TimedLine } from '../../../utils/listen/video/timedLine';

type Line = Pick<TimedLine, 'start' | 'end'> & { words: readonly { text: string }[] };

const ASSUMED_LINE_S = 3;
const JUST_PAST_S = 0.000_001;

/** When each word of a line ends: each takes as long as it is written. Empty outside of the line's time. */
function tokenEnds({ start, end, words }: Line, time: number): number[] {
  if (start === null || time < start) return [];
  const length = end !== null && end > start ? end - start : ASSUMED_LINE_S;
  if (time >= start + length) return [];
  const weights = words.map(({ text }) => Math.max(1, text.length));
  const total = sum(weights);
  let passed = 0;
  return weights.map((weight) => start + (length * (passed += weight)) / total);
}

/** The word that is being said; −1 for none. */
export const tokenAtTime = (line: Line, time: number): number => tokenEnds(line, time).findIndex((end) => time < end);

/** A step from `shown` towards `target` that halts at each new line and word, so that none of them is skipped. It never goes back. */
export function nextDisplayTime(lines: readonly Line[], shown: number, target: number): number {
  if (target <= shown) return shown;
  for (const line of lines) {
    if (line.start !== null && line.start > shown && line.start < target) return line.start;
    const boundary = tokenEnds(line, shown)
      .slice(0, -1)
      .find((end) => end > shown);
    if (boundary !== undefined && boundary < target) return Math.min(target, boundary + JUST_PAST_S);
  }
  return target;
}
