import type { Fields } from '../records/fields';

export const isUserMade = (book: Fields): boolean => book['source'] === 'user' || book['source'] === 'custom';

export const percentOf = (learned: number, total: number): number =>
  total > 0 ? Math.round((learned / total) * 100) : 0;
