import { markRaw } from 'vue';
import { wantsTapFirst } from '../../../platform/failure';
import type { AudioContext } from '../../../platform/platform';
import { tellSoundFailed } from '../audio/tellSoundFailed';
import { createWordAudioContext, releaseWordAudioContext } from '../audio/wordAudioContext';
import { wordAudioUrl } from '../audio/wordAudioUrl';
import type { TrainingWord } from './trainingWord';

/** A sound that never loads never ends either. */
const LONGEST_PLAYING_LOOK_MS = 3000;

/** Speaks a page's words, each in the place of the one before. It may lie in `data`. */
export class WordVoice {
  isPlaying = false;
  /** What has become of the last word. */
  sound: 'coming' | 'heard' | 'failed' = 'coming';
  onHeard = (): void => {};
  onFailed = (): void => tellSoundFailed();
  /** Hears of a word that stayed silent because nobody has tapped yet. */
  onRefused = (): void => {};
  private audioCtx: AudioContext | null = null;
  private lookTimer: ReturnType<typeof setTimeout> | undefined;

  playAudio(word: TrainingWord | undefined, rate = 1): void {
    this.killAudio();
    this.sound = 'failed';
    if (!word?.jp) return;
    const endLook = () => (this.isPlaying = false);
    this.isPlaying = true;
    this.sound = 'coming';
    this.lookTimer = setTimeout(endLook, LONGEST_PLAYING_LOOK_MS);
    const fail = (failure: unknown): void => {
      endLook();
      this.sound = 'failed';
      if (wantsTapFirst(failure)) this.onRefused();
      else this.onFailed();
    };
    try {
      const audio = (this.audioCtx = markRaw(createWordAudioContext()));
      audio.on('play', () => {
        this.sound = 'heard';
        this.onHeard();
      });
      audio.on('ended', endLook);
      audio.on('error', fail);
      audio.src = wordAudioUrl(word, word.kana || word.jp);
      audio.playbackRate = rate;
      audio.play();
    } catch (failure) {
      fail(failure);
    }
  }

  killAudio(): void {
    clearTimeout(this.lookTimer);
    releaseWordAudioContext(this.audioCtx);
    this.audioCtx = null;
    this.isPlaying = false;
  }
}
