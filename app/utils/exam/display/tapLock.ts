/** Answers whether a tap counts: one that follows an accepted tap within `lockMs` does not. */
export function createTapLock(lockMs: number): () => boolean {
  let acceptedAt = -Infinity;
  return () => {
    const now = performance.now();
    if (now - acceptedAt < lockMs) return false;
    acceptedAt = now;
    return true;
  };
}
