import type { CompiledEntry } from '../../contract/content';

/** A common word is known before those of the next easier level, but not before those of the one after. */
const COMMON = 1.5;

/** As far as use goes, words outside the levels are among those of N2: イベント, 会長. */
const OUTSIDE_LEVELS = 2;

export const MOST_FAMILIAR = 5 + COMMON;

/** How well learners know a word. One in several parts of speech is known from its easiest. */
export const familiarityOf = ({ common, pos_list: parts }: Pick<CompiledEntry, 'common' | 'pos_list'>): number =>
  (Math.max(...parts.map((part) => part.jlpt_level)) || OUTSIDE_LEVELS) + (common ? COMMON : 0);
