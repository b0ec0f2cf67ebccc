import { createHash } from 'node:crypto';

/**
 * What is spoken for a text where that isn't the text itself (`content/speech/index.json`): for headwords, for the
 * kana of a word, and for sentences that would be misread as they are written.
 */
export type SpeechIndex = Record<string, string>;

/** Key of a text that sounds otherwise in one entry: はし in that of 橋. */
export function entryText(text: string, entryId: number): string {
  return `${text}#${entryId}`;
}

/** A word sounds by its kana and its accent: 箸 はし@1, 橋 はし@2. */
export function spokenWord(kana: string, pitch: string): string {
  return pitch === '' ? kana : `${kana}@${pitch}`;
}

/** Name of a clip, without its ending, below the folder of clips. */
export function clipName(spoken: string): string {
  const hash = createHash('sha256').update(spoken).digest('hex').slice(0, 20);
  return `${hash.slice(0, 2)}/${hash}`;
}
