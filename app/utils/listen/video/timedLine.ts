import { type Fields, isGiven } from '../../records/fields';
import { finiteNumber } from '../../records/numbers';
import { positiveId } from '../../records/positiveId';
import { decodedIn } from '../text/subtitleLine';
import { type ListenToken, normalizeListenTokens } from '../text/tokens';

/** A subtitle line whose times may be missing. */
export interface TimedLine {
  /** 0 where the server gave none. */
  id: number;
  jp: string;
  cn: string;
  words: ListenToken[];
  /** Seconds. */
  start: number | null;
  end: number | null;
}

function secondsIn(line: Fields, name: 'start' | 'end'): number | null {
  const isMs = isGiven(line[`${name}_ms`]);
  const value = finiteNumber(line[isMs ? `${name}_ms` : name]);
  return value === null || value < 0 ? null : value / (isMs ? 1000 : 1);
}

export function readTimedLine(line: Fields): TimedLine {
  const jp = decodedIn(line, 'jp', 'text');
  return {
    id: positiveId(line['id']) || positiveId(line['line_id']),
    jp,
    cn: decodedIn(line, 'cn'),
    words: normalizeListenTokens(line['words'], jp),
    start: secondsIn(line, 'start'),
    end: secondsIn(line, 'end'),
  };
}
