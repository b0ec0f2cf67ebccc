import { type Card, createEmptyCard, fsrs, Rating, State } from 'ts-fsrs';

/** What the model of spaced repetition, FSRS, holds of one word. */
export interface Memory {
  stability: number;
  difficulty: number;
  /** The business day on which the word was last judged. */
  day: string;
}

const LONGEST_INTERVAL_DAYS = 365;

/** No steps within a day and no chance: the same answers always give the same dates. */
const model = fsrs({ request_retention: 0.9, enable_fuzz: false, enable_short_term: false });

/** The model counts UTC days. */
const midnight = (day: string): Date => new Date(`${day}T00:00:00Z`);

const rated = (card: Card, day: string, known: boolean): Card =>
  model.next(card, midnight(day), known ? Rating.Good : Rating.Again).card;

/** Of a word that was learned on this day. */
export function firstMemory(day: string, known: boolean): Memory {
  const { stability, difficulty } = rated(createEmptyCard(midnight(day)), day, known);
  return { stability, difficulty, day };
}

/** A word that was not known comes back on the next day, whatever the model still thinks of it. */
export function afterReview(before: Memory, day: string, known: boolean): { memory: Memory; intervalDays: number } {
  const card = {
    ...createEmptyCard(midnight(before.day)),
    state: State.Review,
    stability: before.stability,
    difficulty: before.difficulty,
    last_review: midnight(before.day),
  };
  const { stability, difficulty, scheduled_days: days } = rated(card, day, known);
  return { memory: { stability, difficulty, day }, intervalDays: known ? Math.min(days, LONGEST_INTERVAL_DAYS) : 1 };
}

export const MASTERED = 5;

export function familiarityAfter(known: boolean, intervalDays: number): number {
  if (!known) return 0;
  if (intervalDays < 7) return 3;
  return intervalDays < 21 ? 4 : MASTERED;
}
