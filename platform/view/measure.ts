import { nextTick } from 'vue';
import type { Drawn } from '../platform';

export interface Rect {
  left: number;
  top: number;
  right: number;
  bottom: number;
  width: number;
  height: number;
}

/** Ids repeat from page to page, and covered pages stay in the document: only the given page or component is searched. */
export function elementWithin(scope: Drawn, id: string): HTMLElement | undefined {
  const node = scope.$el as Node;
  // A component with several roots is known by the text node before them.
  const root = node instanceof HTMLElement ? node : node.parentElement;
  if (root?.id === id) return root;
  return root?.querySelector<HTMLElement>(`#${CSS.escape(id)}`) ?? undefined;
}

function rectOf(element: Element | null | undefined): Rect | null {
  if (!element) return null;
  const { left, top, right, bottom, width, height } = element.getBoundingClientRect();
  return { left, top, right, bottom, width, height };
}

/** Where the elements with these ids stand in the window, after the next drawing; `null` for one that is not there. */
export async function measure(scope: Drawn, ids: readonly string[]): Promise<(Rect | null)[]> {
  await nextTick();
  return ids.map((id) => rectOf(elementWithin(scope, id)));
}

/** As `measure`, for the first element of each class on the page that `part` stands on. */
export async function measureOnPage(part: Drawn, classes: readonly string[]): Promise<(Rect | null)[]> {
  await nextTick();
  const page = (part.$el as Node).parentElement?.closest('[data-route]');
  return classes.map((name) => rectOf(page?.querySelector(`.${CSS.escape(name)}`)));
}
