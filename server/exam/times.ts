/**
 * Milliseconds become whole seconds, rounded down, so 1999 gives 1.
 */
export const secondsOf = (timeMs: number): number => Math.floor(timeMs / 1000);
