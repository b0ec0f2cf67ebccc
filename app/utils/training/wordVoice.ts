import { markRaw } from 'vue';
import { wantsTapFirst } from '../../../platform/failure';
import type { AudioContext } from '../../../platform/platform';
import { createWordAudioContext, releaseWordAudioContext } from '../audio/wordAudioContext';
import { wordAudioUrl } from '../audio/wordAudioUrl';
import type { TrainingWord } from './trainingWord';

/** A sound that never loads never ends either. */
const LONGEST_PLAYING_LOOK_MS = 3000;

/** Speaks a page's words, each in the place of the one before, and says nothing of failures. It may lie in `data`. */
export class WordVoice {
  isPlaying = false;
  /** Hears of a word that stayed silent because nobody has tapped yet. */
  onRefused = (): void => {};
  private audioCtx: AudioContext | null = null;
  private lookTimer: ReturnType<typeof setTimeout> | undefined;

  playAudio(word: TrainingWord | undefined, rate = 1): void {
    this.killAudio();
    if (!word?.jp) return;
    const endLook = () => (this.isPlaying = false);
    this.isPlaying = true;
    this.lookTimer = setTimeout(endLook, LONGEST_PLAYING_LOOK_MS);
    try {
      const audio = (this.audioCtx = markRaw(createWordAudioContext()));
      audio.on('ended', endLook);
      audio.on('error', (failure) => {
        endLook();
        if (wantsTapFirst(failure)) this.onRefused();
      });
      audio.src = wordAudioUrl(word, word.kana || word.jp);
      audio.playbackRate = rate;
      audio.play();
    } catch {
      endLook();
    }
  }

  killAudio(): void {
    clearTimeout(this.lookTimer);
    releaseWordAudioContext(this.audioCtx);
    this.audioCtx = null;
    this.isPlaying = false;
  }
}
