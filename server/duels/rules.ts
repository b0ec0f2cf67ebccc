import { sum } from '../../contract/arithmetic';
import type { Random } from '../questions/random';

export const QUESTIONS = 10;
export const LIMIT_MS = 10_000;

const QUICK_MS = 3000;
const gains = { right: 10, inARow: 20, quick: 5 } as const;

export interface Answer {
  /** "skipped": the time ran out. */
  verdict: 'right' | 'wrong' | 'skipped';
  ms: number;
}

const isRight = (answer?: Answer): boolean => answer?.verdict === 'right';

/** What each of a player's answers has earned. */
export const gainsOf = (answers: readonly Answer[]): number[] =>
  answers.map((answer, at) => {
    if (!isRight(answer)) return 0;
    return (isRight(answers[at - 1]) ? gains.inARow : gains.right) + (answer.ms <= QUICK_MS ? gains.quick : 0);
  });

export const scoreOf = (answers: readonly Answer[]): number => sum(gainsOf(answers));

export const hasPlayed = (answers: readonly Answer[]): boolean => answers.some(({ verdict }) => verdict !== 'skipped');

/** Above 0 when the first player is ahead: by score, then by right answers, then by time. What was forfeited took all its time. */
export function lead(one: readonly Answer[], other: readonly Answer[]): number {
  const time = (answers: readonly Answer[]): number =>
    sum(answers.map(({ ms }) => ms)) + (QUESTIONS - answers.length) * LIMIT_MS;
  return (
    scoreOf(one) - scoreOf(other) ||
    one.filter(isRight).length - other.filter(isRight).length ||
    time(other) - time(one)
  );
}

/** About two in three are right, and each takes 2 to 8 s. */
export const trainerAnswers = (random: Random): Answer[] =>
  Array.from({ length: QUESTIONS }, () => ({
    verdict: random() < 2 / 3 ? 'right' : 'wrong',
    ms: Math.round(2000 + random() * 6000),
  }));

const tiers = [
  [1000, '钻石'],
  [600, '铂金'],
  [300, '黄金'],
  [100, '白银'],
  [0, '青铜'],
] as const;

export const tierOf = (rating: number): string => tiers.find(([from]) => rating >= from)![1];

export const ratingAfter = (rating: number, won: boolean): number => Math.max(0, rating + (won ? 20 : -12));
