interface Place {
  element: HTMLElement;
  /** From the page down to the element: which child it is at each step. */
  steps: readonly number[];
}

function stepsTo(page: Element, element: Element): number[] {
  const steps: number[] = [];
  for (let part = element; part !== page && part.parentElement; part = part.parentElement) {
    steps.unshift([...part.parentElement.children].indexOf(part));
  }
  return steps;
}

/** Drawn anew, a button has the same place and the same look. */
function successorOf({ element, steps }: Place, page: Element): HTMLElement | undefined {
  const found = steps.reduce<Element | undefined>((part, step) => part?.children[step], page);
  const isLike = found?.localName === element.localName && found.className === element.className;
  return isLike ? (found as HTMLElement) : undefined;
}

/** Where the keyboard was last on each page. */
export class PagePlaces {
  private readonly places = new WeakMap<HTMLElement, Place>();
  private stopWaiting = (): void => {};

  keep(page: HTMLElement, element: HTMLElement): void {
    this.places.set(page, { element, steps: stepsTo(page, element) });
  }

  /** The page has been left. */
  leave(): void {
    this.stopWaiting();
  }

  /** Many pages load their lists anew when they come up: the keyboard then waits for the row on which it was. */
  takeUp(page: HTMLElement): void {
    const place = this.places.get(page);
    // A text field would bring up the phone's keyboard.
    const isKept = place && place.element !== page && !place.element.matches('input, textarea');
    if (isKept && page.contains(place.element)) return place.element.focus({ preventScroll: true });
    page.focus({ preventScroll: true });
    if (!isKept) return;
    const seek = (): void => {
      const successor = successorOf(place, page);
      const hasMovedOn = document.activeElement !== page;
      if (!successor && !hasMovedOn) return;
      observer.disconnect();
      if (hasMovedOn) return;
      successor?.focus({ preventScroll: true });
      // Fingers are where they are.
      if (successor?.matches(':focus-visible')) successor.scrollIntoView({ block: 'nearest' });
    };
    const observer = new MutationObserver(seek);
    observer.observe(page, { subtree: true, childList: true });
    this.stopWaiting = () => observer.disconnect();
    seek();
  }
}
