import type { TrainingWord } from '../trainingWord';

/** A list of words, and how its loading stands. */
export interface Pool {
  state: 'loading' | 'ready' | 'error';
  /** Empty unless it is ready. */
  words: TrainingWord[];
  error: string;
}

export const loading = (): Pool => ({ state: 'loading', words: [], error: '' });
export const ready = (words: TrainingWord[]): Pool => ({ state: 'ready', words, error: '' });
export const failed = (error: string): Pool => ({ state: 'error', words: [], error });
