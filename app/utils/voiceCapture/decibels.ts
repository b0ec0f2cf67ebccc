export const SILENCE_DB = -120;
/** The largest 16-bit sample. */
export const FULL_SCALE = 32_768;

/** Of a linear value, where 1 is the loudest there can be. */
export const toDecibels = (value: number): number => (value > 0 ? 20 * Math.log10(value) : SILENCE_DB);

export const roundDecibels = (decibels: number): number => Math.round(decibels * 100) / 100;
