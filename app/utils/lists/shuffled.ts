/*
 * Shuffles a copy of the list from the end down, so the caller's array keeps its order.
 */
import { clamp } from '../../../contract/arithmetic';

/** All orders are equally likely. */
export function shuffled<Item>(items: readonly Item[], random: () => number = Math.random): Item[] {
  const mixed = [...items];
  for (let last = mixed.length - 1; last > 0; last -= 1) {
    const drawn = Math.floor(random() * (last + 1));
    // With `last` 3, a `random()` of 1 draws 4, which is clamped to 3.
    const other = Number.isFinite(drawn) ? clamp(drawn, 0, last) : 0;
    [mixed[last], mixed[other]] = [mixed[other]!, mixed[last]!];
  }
  return mixed;
}
