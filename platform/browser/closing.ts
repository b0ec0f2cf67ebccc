let asks = true;

/** Before its tab closes or loads anew, the browser asks a learner who would lose something. */
export function askBeforeClosing(wouldLose: () => boolean): void {
  addEventListener('beforeunload', (event) => {
    if (asks && wouldLose()) event.preventDefault();
  });
}

/** The app's own new start, which cannot wait for an answer. */
export function startAnew(): void {
  asks = false;
  location.reload();
}
