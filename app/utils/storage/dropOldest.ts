/** Keeps a cache small: maps remember their order, and what was put in first goes first. */
export function dropOldest(cache: Map<unknown, unknown>, most: number): void {
  for (const key of cache.keys()) {
    if (cache.size <= most) return;
    cache.delete(key);
  }
}
