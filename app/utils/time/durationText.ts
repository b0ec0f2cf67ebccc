/**
 * Writes seconds as clock texts that build on one another: the padded form extends the short one,
 * and the forms with hundredths and hours extend the padded one.
 */
export const twoDigits = (part: number): string => String(part).padStart(2, '0');

/**
 * `|| 0` catches NaN, which `Math.max` would otherwise pass on.
 */
const wholeSeconds = (seconds: number): number => Math.max(0, Math.floor(seconds) || 0);

/** As "1:15". */
export function shortPlayTime(seconds: number): string {
  const whole = wholeSeconds(seconds);
  return `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`;
}

/** As "01:15". */
export const playTime = (seconds: number): string => shortPlayTime(seconds).padStart(5, '0');

/** With hundredths, as "01:05.46". */
export function exactPlayTime(seconds = 0): string {
  const hundredths = Math.round(seconds * 100);
  return `${playTime(hundredths / 100)}.${twoDigits(hundredths % 100)}`;
}

/** As "01:30:00"; the hours do not wrap. */
export function hoursTime(seconds: number): string {
  const whole = wholeSeconds(seconds);
  return `${twoDigits(Math.floor(whole / 3600))}:${playTime(whole % 3600)}`;
}
