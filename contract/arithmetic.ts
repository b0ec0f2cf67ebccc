/** Where the bounds cross, `most` holds. */
export const clamp = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value));

export const sum = (numbers: readonly number[]): number => numbers.reduce((all, one) => all + one, 0);

/** In whole percent; 0 of nothing. */
export const percentOf = (part: number, whole: number): number => (whole > 0 ? Math.round((100 * part) / whole) : 0);
