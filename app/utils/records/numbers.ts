/** A number from outside, also as its text; `null` for anything else. */
export function finiteNumber(value: unknown): number | null {
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return isNumeric && Number.isFinite(Number(value)) ? Number(value) : null;
}

export const isWholeFrom = (value: unknown, least: number): value is number =>
  Number.isSafeInteger(value) && Number(value) >= least;

/** As `finiteNumber`; `null` for anything that is no whole number from 0 up. */
export function countOf(value: unknown): number | null {
  const count = finiteNumber(value);
  return isWholeFrom(count, 0) ? count : null;
}

/** 0 for what is no finite number. */
export const finite = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0);

/** As `finite`; what is below 0 reads as 0. */
export const nonNegative = (value: unknown): number => Math.max(0, finite(value));

/** As `nonNegative`, without its fraction. */
export const wholePart = (value: unknown): number => Math.floor(nonNegative(value));
