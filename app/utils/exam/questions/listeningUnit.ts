/*
 * Decides whether a question may play its stretch of a recording and which questions are heard
 * with it. Raw fields go through `normalizeListeningUnit`, which gives either a complete unit or
 * `null`. `sharedUnitQuestionNumbers` runs it on the current question and on each candidate, and
 * keeps the candidates whose stretch is the same. `listeningUnitPrompt` words the numbers found.
 */
import { isAbsent, listOf, recordOf, trimmedText } from '../../records/fields';
import type { QuestionFields, UnitFields } from './questionFields';

/** The stretch of an audio file that belongs to one or several questions. */
export interface ListeningUnit {
  id: string;
  url: string;
  startMs: number;
  endMs: number;
  durationMs: number;
  questionNumbers: number[];
}

/**
 * Other types must not reach `Number`: it turns `false`, `null` and `[]` into 0, which would pass
 * for a start at the very beginning.
 */
const toIdNumber = (value: unknown): number =>
  typeof value === 'number' || typeof value === 'string' ? Number(value) : NaN;

/** -1 for anything that is no whole number. */
const wholeNumber = (value: unknown): number =>
  value !== '' && Number.isSafeInteger(toIdNumber(value)) ? Number(value) : -1;

/** `null` unless the question has a unit that is ready and names this very question. */
export function normalizeListeningUnit(question: unknown, number = 0): ListeningUnit | null {
  const item = recordOf<QuestionFields>(question);
  const unit = recordOf<UnitFields>(item.listening_unit);
  const id = trimmedText(unit.id);
  const url = trimmedText(unit.audio_url);
  const startMs = wholeNumber(unit.start_ms);
  const endMs = wholeNumber(unit.end_ms);
  // The own number has to be positive, because unreadable entries become -1 and would otherwise
  // match an unreadable own number.
  const names = (list: unknown, own: unknown) =>
    wholeNumber(own) > 0 && listOf(list).map(wholeNumber).includes(wholeNumber(own));

  // A start of 0 is fine. An end equal to the start is not, so `durationMs` is at least 1.
  if (unit.status !== 'ready' || !id || !url || startMs < 0 || endMs <= startMs) return null;
  if (!names(unit.question_nos, number || item.question_no)) return null;
  if (!names(unit.item_ids, item.question_item_id || item.id)) return null;
  const questionNumbers = listOf(unit.question_nos).map(wholeNumber);
  return { id, url, startMs, endMs, durationMs: endMs - startMs, questionNumbers };
}

export const isSameListeningUnit = (a: ListeningUnit, b: ListeningUnit): boolean =>
  a.id === b.id && a.url === b.url && a.startMs === b.startMs && a.endMs === b.endMs;

/** Those of `numbers` that are heard together with question `current`. */
export function sharedUnitQuestionNumbers(
  itemsByNo: Readonly<Record<number, unknown>>,
  numbers: readonly number[],
  current: number,
): number[] {
  // With no unit at all the question stands alone; with one that is refused, the result below is
  // empty.
  if (isAbsent(recordOf<QuestionFields>(itemsByNo[current]).listening_unit))
    return numbers.includes(current) ? [current] : [];
  const unit = normalizeListeningUnit(itemsByNo[current], current);
  if (!unit) return [];
  return numbers.filter((number) => {
    const other = normalizeListeningUnit(itemsByNo[number], number);
    return other && unit.questionNumbers.includes(number) && isSameListeningUnit(unit, other);
  });
}

export const listeningUnitPrompt = (numbers: readonly number[], current: number): string =>
  numbers.length > 1
    ? `听下面一段录音，回答第 ${numbers[0]} 至第 ${numbers.at(-1)} 题。`
    : `听下面一段录音，回答第 ${numbers[0] ?? current} 题。`;
