/** A spot is one part of speech of an entry, or something said with it. Spots of better known entries are lower. */
const SPOTS_PER_ENTRY = 64;

/** The spots of an entry from here on are its phrases, and behind them its senses. */
export const FIRST_PHRASE = 8;
export const FIRST_SENSE = 32;

export const spotOf = (entryPlace: number, place: number): number => entryPlace * SPOTS_PER_ENTRY + place;
export const entryAt = (spot: number): number => Math.floor(spot / SPOTS_PER_ENTRY);
export const isSaying = (spot: number): boolean => spot % SPOTS_PER_ENTRY >= FIRST_PHRASE;
