/*
 * Gives a loosely filled subtitle record one fixed shape, in which a time that is absent,
 * unreadable or negative becomes null instead of a number.
 */
import type { SubtitleRow } from '../../../../contract/listeningAnswers';
import { type FieldsOf, isGiven } from '../../records/fields';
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

type LineFields = FieldsOf<SubtitleRow, 'line_id' | 'text' | 'start' | 'end'>;

/**
 * A given `_ms` field wins and is divided by 1000, so `start_ms` 1500 gives 1.5; without it,
 * `start` 1.5 stays 1.5. If the given `_ms` value is unusable the result is null, and the plain
 * field is not tried.
 */
function secondsIn(line: LineFields, name: 'start' | 'end'): number | null {
  const nameMs = `${name}_ms` as const;
  const isMs = isGiven(line[nameMs]);
  const value = finiteNumber(line[isMs ? nameMs : name]);
  return value === null || value < 0 ? null : value / (isMs ? 1000 : 1);
}

export function readTimedLine(line: LineFields): TimedLine {
  // Read before the rest, because the tokens are normalised against this same text.
  const jp = decodedIn(line, 'jp', 'text');
  return {
    id: positiveId(line.id) || positiveId(line.line_id),
    jp,
    cn: decodedIn(line, 'cn'),
    words: normalizeListenTokens(line.words, jp),
    start: secondsIn(line, 'start'),
    end: secondsIn(line, 'end'),
  };
}
