/** For steps around a sound whose failure troubles nobody, and must not keep the next step from being taken. */
export function quietly(step: () => void): void {
  try {
    step();
  } catch {
    // Nothing is left to do for it.
  }
}
