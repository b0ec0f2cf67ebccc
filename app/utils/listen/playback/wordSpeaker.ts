/*
 * Speaks words through one audio context, made at the first word with text and reused until
 * `release`. The handlers are attached once, with the context; each later word only changes its
 * source.
 */
import type { AudioContext } from '../../../../platform/platform';
import { quietly } from '../../audio/quietly';
import { tellSoundFailed } from '../../audio/tellSoundFailed';
import { createWordAudioContext, releaseWordAudioContext } from '../../audio/wordAudioContext';
import { wordAudioUrl } from '../../audio/wordAudioUrl';
import { haptics } from '../../haptics';

/** Speaks the words of a list, each in the place of the one before. */
export class WordSpeaker {
  #audio: AudioContext | undefined;

  constructor(private readonly onSound = () => {}) {}

  get isSpeaking(): boolean {
    // Without a context this compares `undefined` with `false`, so nothing counts as speaking.
    return this.#audio?.paused === false;
  }

  speak(word: { text: string; furi: string; entryId: number }): void {
    haptics.light();
    const text = word.text.trim();
    if (!text) return;
    if (!this.#audio) {
      this.#audio = createWordAudioContext();
      this.#audio.on('play', this.onSound);
      this.#audio.on('error', tellSoundFailed);
    }
    const audio = this.#audio;
    audio.src = wordAudioUrl(word, word.furi || text);
    // The same word again must start from its beginning, not from where it was.
    quietly(() => audio.seek(0));
    quietly(() => audio.play());
  }

  release(): void {
    releaseWordAudioContext(this.#audio);
    this.#audio = undefined;
  }
}
