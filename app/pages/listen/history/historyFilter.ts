import type { ListenHistoryCard } from '../../../utils/listen/catalogue/history';

/** A year or month of 0 means any. Both are those of the phone's own time zone. */
export interface HistoryFilter {
  type: string;
  year: number;
  month: number;
}

export const noFilter = (): HistoryFilter => ({ type: 'all', year: 0, month: 0 });

const dateOf = ({ lastTime }: ListenHistoryCard): Date | undefined =>
  lastTime ? new Date(lastTime * 1000) : undefined;

export function passes(card: ListenHistoryCard, { type, year, month }: HistoryFilter): boolean {
  const date = dateOf(card);
  return (
    (type === 'all' || type === card.mode) &&
    (!year || date?.getFullYear() === year) &&
    (!month || date?.getMonth() === month - 1)
  );
}

/** Newest first. */
export const yearsOf = (cards: ListenHistoryCard[]): number[] =>
  [...new Set(cards.flatMap((card) => dateOf(card)?.getFullYear() ?? []))].sort((one, other) => other - one);
