import { businessDay, type Clock } from '../clock';

/** How many of these business days lie in a row up to today, or up to yesterday while today is not among them. */
export function runOfDays(days: ReadonlySet<string>, clock: Clock): number {
  const last = days.has(businessDay(clock)) ? 0 : -1;
  let run = 0;
  while (days.has(businessDay(clock, last - run))) run += 1;
  return run;
}
