/** Where the bounds cross, `most` holds. */
export const clamp = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value));

export const sum = (numbers: readonly number[]): number => numbers.reduce((all, one) => all + one, 0);

/** In whole percent; 0 of nothing. Only the whole is 100: 722 of 725 is not. */
export function percentOf(part: number, whole: number): number {
  if (whole <= 0) return 0;
  const percent = Math.round((100 * part) / whole);
  return part < whole ? Math.min(percent, 99) : percent;
}
