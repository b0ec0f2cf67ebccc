import { MOST_FAMILIAR } from './familiarity';

/** A spot is one part of speech of an entry, or something said with it. Spots of better known entries are lower. */
const SPOTS_PER_ENTRY = 64;

/** The spots of an entry from here on are its phrases, and behind them its senses. */
export const FIRST_PHRASE = 8;
export const FIRST_SENSE = 32;

/** Entries of one familiarity stand together, so that a spot tells how well its word is known. */
const ENTRIES_PER_STEP = 2 ** 20;
const STEPS_PER_LEVEL = 2;

/** The place of the first entry that is known so well. */
export const firstPlaceOf = (familiarity: number): number =>
  (MOST_FAMILIAR - familiarity) * STEPS_PER_LEVEL * ENTRIES_PER_STEP;

export const spotOf = (entryPlace: number, place: number): number => entryPlace * SPOTS_PER_ENTRY + place;
export const entryAt = (spot: number): number => Math.floor(spot / SPOTS_PER_ENTRY);
export const isSaying = (spot: number): boolean => spot % SPOTS_PER_ENTRY >= FIRST_PHRASE;
export const familiarityAt = (spot: number): number =>
  MOST_FAMILIAR - Math.floor(entryAt(spot) / ENTRIES_PER_STEP) / STEPS_PER_LEVEL;
