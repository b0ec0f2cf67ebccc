const LOOK_MS = 1000;
const MOST_WAKES = 3;
const HAVE_ENOUGH_DATA = 4;

/**
 * WebKit's film or sound may stand still after a seek, with all of it loaded, while it says that it plays. A pause and a play wake it; if
 * they don't, it stays paused, and says so.
 */
export function keepMoving(element: HTMLMediaElement): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let place = 0;
  let wakes = 0;

  // Headphones without a wire take their time to begin: each look leaves more than the one before.
  const lookLater = (): void => {
    clearTimeout(timer);
    place = element.currentTime;
    timer = setTimeout(look, LOOK_MS * (wakes + 1));
  };

  function look(): void {
    const { paused, seeking, readyState, currentTime } = element;
    if (paused) return;
    const standsStill = currentTime === place && !seeking && readyState === HAVE_ENOUGH_DATA;
    if (standsStill) element.pause();
    const mayWake = standsStill && wakes < MOST_WAKES;
    wakes = mayWake ? wakes + 1 : 0;
    if (mayWake) element.play().catch(() => {});
    if (!element.paused) lookLater();
  }

  element.addEventListener('play', lookLater);
}
