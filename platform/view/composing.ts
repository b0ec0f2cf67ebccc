/** What the keyboard's own editor answers to a key that belongs to a word being composed. */
const TAKEN_BY_THE_EDITOR = 229;

/** Whether the key only ends or changes a word that is being composed. Safari tells the end of the word first, and then the key. */
export const isComposing = (event: KeyboardEvent): boolean =>
  event.isComposing || event.keyCode === TAKEN_BY_THE_EDITOR;
