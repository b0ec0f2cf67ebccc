import type { Directive } from 'vue';

interface Layer {
  element: Element;
  dismiss(): void;
}

/** What lies over the pages, the newest last. */
const layers: Layer[] = [];

/** From here on a step back of the person is for this layer. Answers with the way to end that. */
export function addLayer(layer: Layer): () => void {
  layers.push(layer);
  return () => {
    const at = layers.indexOf(layer);
    if (at >= 0) layers.splice(at, 1);
  };
}

/** `false` when there is none. The layer may stay, where it must be answered. */
export function dismissTopLayer(): boolean {
  const top = layers.findLast(({ element }) => element.isConnected && !element.closest('[inert]'));
  top?.dismiss();
  return top !== undefined;
}

const ends = new WeakMap<Element, () => void>();

/** `v-layer="close"` stands on a menu or sheet that is no `ModalLayer`: a step back closes it before it leaves the page. */
export const layer: Directive<Element, () => void> = {
  mounted(element, { value: dismiss }) {
    ends.set(element, addLayer({ element, dismiss }));
  },
  beforeUnmount(element) {
    ends.get(element)?.();
  },
};
