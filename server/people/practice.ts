import { hash } from 'node:crypto';
import { sum } from '../../contract/arithmetic';
import { DAY_MS } from '../../contract/businessDate';

/** Study figures of a sample learner on the day that the install begins. */
export interface StudyFigures {
  joinedDaysAgo: number;
  /** Days with practice in all, and of these the last ones without a gap. */
  days: number;
  streak: number;
  words: number;
  minutes: number;
  points: number;
}

export interface DayOfPractice {
  /** 1 is the day before the install begins. */
  daysAgo: number;
  words: number;
  minutes: number;
  points: number;
}

/** A number from 0 up to 1 that is always the same for the same texts. */
export const chance = (...texts: (string | number)[]): number =>
  hash('sha256', texts.join(':'), 'buffer').readUInt32BE() / 2 ** 32;

const BOOK_DAYS = 40;

/**
 * How keen someone is on a day, from 0 to 1. They take up a new book with all their strength, which wears off, and after some books comes a long
 * pause: a real learner who goes on every day overtakes them.
 */
export function zealOn(person: number, day: string): number {
  const books = Date.parse(day) / DAY_MS / BOOK_DAYS + chance(person, 'first book');
  return chance(person, 'book', Math.floor(books)) < 0.25 ? 0 : 1 - 0.6 * (books % 1);
}

/** Spreads the figures over the days since the person joined; the sums come out exactly. */
export function pastPractice(person: number, figures: StudyFigures): DayOfPractice[] {
  const { joinedDaysAgo, days, streak } = figures;
  const recent = Array.from({ length: streak }, (_, index) => index + 1);
  // The day before the streak was a day off.
  const earlier = Array.from({ length: Math.max(0, joinedDaysAgo - streak - 1) }, (_, index) => streak + 2 + index)
    .map((daysAgo) => ({ daysAgo, lot: chance(person, daysAgo) }))
    .sort((a, b) => a.lot - b.lot)
    .slice(0, days - streak)
    .map(({ daysAgo }) => daysAgo);
  const active = [...earlier, ...recent].sort((a, b) => b - a);

  const weights = active.map((daysAgo) => 0.5 + chance(person, 'effort', daysAgo));
  const whole = sum(weights);
  let done = 0;
  return active.map((daysAgo, index) => {
    const before = done / whole;
    done += weights[index]!;
    const after = index === active.length - 1 ? 1 : done / whole;
    const share = (total: number): number => Math.round(total * after) - Math.round(total * before);
    return { daysAgo, words: share(figures.words), minutes: share(figures.minutes), points: share(figures.points) };
  });
}
