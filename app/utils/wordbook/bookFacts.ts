import type { Fields } from '../records/fields';

export const isUserMade = (book: Fields): boolean => book['source'] === 'user' || book['source'] === 'custom';
