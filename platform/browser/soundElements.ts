import { keepMoving } from './keepMoving';

/**
 * WebKit lets an element sound by itself only if a tap has once loaded it. Elements are therefore used again and again, and some wait that
 * were loaded by the last tap: a sound that begins long after it, such as the next word of a list, takes one of these.
 */
const waiting: HTMLAudioElement[] = [];
/** As many as may sound at the same time, and those that have just fallen silent. */
const WAITING_AT_LEAST = 4;

function newElement(): HTMLAudioElement {
  const element = new Audio();
  keepMoving(element);
  return element;
}

export const takeElement = (): HTMLAudioElement => waiting.pop() ?? newElement();

/** An empty `src` would raise an error event. */
export function unload(element: HTMLAudioElement): void {
  element.pause();
  element.removeAttribute('src');
  element.load();
}

export function returnElement(element: HTMLAudioElement): void {
  unload(element);
  Object.assign(element, { loop: false, volume: 1, muted: false, defaultPlaybackRate: 1, playbackRate: 1 });
  // What it still has to tell is not the business of its next sound.
  setTimeout(() => waiting.push(element));
}

export function readyElementsAtTaps(): void {
  const ready = (): void => {
    while (waiting.length < WAITING_AT_LEAST) waiting.push(newElement());
    for (const element of waiting) element.load();
  };
  addEventListener('click', ready, { capture: true });
}
