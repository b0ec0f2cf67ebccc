import { clamp, percentOf } from '../../../contract/arithmetic';
import { finite } from '../records/numbers';

export const withinPercent = (value: unknown): number => clamp(finite(value), 0, 100);

/** A whole number as it is, any other with one decimal. */
export const decimalText = (value: number): string => (Number.isInteger(value) ? String(value) : value.toFixed(1));

/** Whole percent, from 0 to 100. */
export const progressPercent = (done: number, goal: number): number => withinPercent(percentOf(done, goal));
