/** A count from outside, as a number or as its text; `null` for anything that is no whole number from 0 up. */
export function countOf(value: unknown): number | null {
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  const count = isNumeric ? Number(value) : NaN;
  return Number.isSafeInteger(count) && count >= 0 ? count : null;
}
