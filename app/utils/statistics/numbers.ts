/** 0 for what is no finite number. */
export const finite = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0);

export const withinPercent = (value: unknown): number => Math.min(100, Math.max(0, finite(value)));

/** A whole number as it is, any other with one decimal. */
export const decimalText = (value: number): string => (Number.isInteger(value) ? String(value) : value.toFixed(1));

/** Whole percent, from 0 to 100. */
export const progressPercent = (done: number, goal: number): number =>
  goal > 0 ? withinPercent(Math.round((done * 100) / goal)) : 0;
