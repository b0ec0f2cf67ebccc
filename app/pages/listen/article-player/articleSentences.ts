import type { ArticleSentenceRow } from '../../../../contract/listeningAnswers';
import { type ListenSubtitleLine, readSubtitleLine } from '../../../utils/listen/text/subtitleLine';
import { type FieldsOf, isGiven } from '../../../utils/records/fields';

/** Times are seconds on the time line of the article; an end of 0 is unknown. */
export interface ArticleSentence extends Pick<ListenSubtitleLine, 'id' | 'jp' | 'cn' | 'audioUrl' | 'words'> {
  timeS: number;
  endS: number;
}

type SentenceFields = FieldsOf<ArticleSentenceRow, 'timeS' | 'endS'>;

const secondsIn = (row: SentenceFields, milliseconds: 'time_ms' | 'end_ms', seconds: 'timeS' | 'endS'): number =>
  (isGiven(row[milliseconds]) ? Number(row[milliseconds]) / 1000 : Number(row[seconds])) || 0;

export function readArticleSentence(row: SentenceFields): ArticleSentence {
  const { id, jp, cn, audioUrl, words } = readSubtitleLine(row);
  const [timeS, endS] = [secondsIn(row, 'time_ms', 'timeS'), secondsIn(row, 'end_ms', 'endS')];
  return { id, jp, cn, audioUrl, words, timeS, endS };
}

/** A sentence without an end lasts until the next, the last one until `totalS`, and where nothing is known three seconds. */
export function spanOf(
  subs: readonly ArticleSentence[],
  index: number,
  totalS: number,
): { start: number; end: number } {
  const { timeS: start = 0, endS = 0 } = subs[index] ?? {};
  const end = [endS, subs[index + 1]?.timeS ?? 0].find((time) => time > start) ?? (totalS || start + 3);
  return { start, end };
}

/** The last sentence that has begun by this time; the first before any has. */
export function sentenceAt(subs: readonly ArticleSentence[], seconds: number): number {
  const later = subs.findIndex(({ timeS }) => timeS > seconds);
  return Math.max(0, (later === -1 ? subs.length : later) - 1);
}
