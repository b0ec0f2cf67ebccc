/** `takeWake` is handed the way to end the wait early. */
export function sleep(milliseconds: number, takeWake?: (wake: () => void) => void): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, milliseconds);
    takeWake?.(() => {
      clearTimeout(timer);
      resolve();
    });
  });
}
