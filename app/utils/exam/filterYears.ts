const FIRST_EXAM_YEAR = 1978;

/** What a filter offers, newest first: every year up to this one, and any other that its rows are from. */
export function filterYears(ofRows: readonly number[]): number[] {
  const thisYear = new Date().getFullYear();
  const years = Array.from({ length: thisYear - FIRST_EXAM_YEAR + 1 }, (_, back) => thisYear - back);
  return [...new Set([...years, ...ofRows.filter(Boolean)])].sort((one, other) => other - one);
}
