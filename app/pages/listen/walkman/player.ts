import { analytics } from '../../../utils/analytics/analytics';
import { nextStep } from '../../../utils/lists/nextStep';
import { shuffled } from '../../../utils/lists/shuffled';
import type { CardWord } from '../../../utils/training/trainingWord';
import { WordVoice } from '../../../utils/training/wordVoice';

export const PLAYLIST_SIZE = 15;

export const walkmanSpeeds = [0.75, 1, 1.25, 1.5] as const;

export const WALKMAN_PAGE = { pageKey: 'listen_walkman', pageRole: 'learn' } as const;

/** At the speed 1: the time that a word is given before the pause, and the length of the bar. */
const WORD_SECONDS = 3;
const BAR_SECONDS = 8;

type Timer = ReturnType<typeof setInterval> | undefined;

/** So many turns a word may take whose sound is still on its way. */
const MOST_TURNS_OF_WAITING = 3;

/** Speaks a playlist word by word, by the clock. It goes on past words that nobody could hear, and does not count them as played. */
export class WalkmanPlayer {
  words: CardWord[] = [];
  workbookId = '';
  currentIdx = 0;
  isPlaying = false;
  /** The last turn passed in silence. */
  isSilent = false;
  doneSet = new Set<number>();
  readonly voice = new WordVoice();

  loopPlay = true;
  playOrder: 'seq' | 'rand' = 'seq';
  /** These two set the pace when playing starts, and not before the next start. */
  speed = 1;
  interval = 1;
  /** How often each word is heard. */
  loopCount = 1;

  /** In seconds. */
  bar = { position: 0, length: BAR_SECONDS };

  /** Hears of the end of a pass that is not followed by another. */
  onPassEnded = (): void => {};

  private playSeq: number[] = [];
  private seqPos = 0;
  private repeatLeft = 1;
  private turnsWaited = 0;
  /** At least once in its turn. */
  private isWordHeard = false;
  private turnMs = 0;
  private timer: Timer;
  private audioTimer: Timer;

  get w(): CardWord | undefined {
    return this.words[this.currentIdx];
  }

  startPlay(): void {
    if (!this.w) return;
    this.stopPlay();
    this.voice.onHeard = () => this.hearWord();
    this.isPlaying = true;
    this.turnMs = Math.round(((WORD_SECONDS + this.interval) * 1000) / this.speed);
    this.buildPlaySeq();
    this.beginTurn(this.seqPos);
    analytics.startListenPlay('walkman', this.workbookId, WALKMAN_PAGE.pageKey);
    this.startClock();
  }

  /** The word that is being spoken is not cut off. */
  stopPlay(): void {
    if (this.isPlaying) analytics.pauseListenPlay();
    this.isPlaying = false;
    this.isSilent = false;
    clearInterval(this.timer);
    clearInterval(this.audioTimer);
  }

  playAudio(): void {
    this.voice.playAudio(this.w, this.speed);
  }

  /** Every move by hand ends the playing. */
  jumpTo(index: number): void {
    if (!this.words[index]) return;
    this.stopPlay();
    this.show(index);
  }

  prevWord(): void {
    if (this.currentIdx > 0) return this.jumpTo(this.currentIdx - 1);
    this.stopPlay();
    this.playAudio();
  }

  nextWord(): void {
    const hasNext = this.currentIdx < this.words.length - 1;
    if (hasNext) this.doneSet.add(this.currentIdx);
    this.jumpTo(this.currentIdx + Number(hasNext));
  }

  cycleOrder(): void {
    this.playOrder = this.playOrder === 'seq' ? 'rand' : 'seq';
    if (this.isPlaying) this.buildPlaySeq();
  }

  cycleSpeed(): void {
    this.speed = nextStep(walkmanSpeeds, this.speed);
  }

  cycleLoop(): void {
    this.loopCount = nextStep([1, 2, 3], this.loopCount);
  }

  cycleInterval(): void {
    this.interval = nextStep([0, 1, 2, 3], this.interval);
  }

  /** The word on the screen keeps its turn. */
  private buildPlaySeq(): void {
    const places = [...this.words.keys()];
    this.playSeq = this.playOrder === 'rand' ? shuffled(places) : places;
    this.seqPos = this.playSeq.indexOf(this.currentIdx);
  }

  private startClock(): void {
    clearInterval(this.timer);
    this.timer = setInterval(() => this.tick(), this.turnMs);
  }

  private tick(): void {
    const { sound } = this.voice;
    if (sound === 'coming' && ++this.turnsWaited < MOST_TURNS_OF_WAITING) return;
    this.isSilent = sound !== 'heard';
    if (this.repeatLeft > 1) {
      this.repeatLeft -= 1;
      analytics.trackListenRepeat('walkman', this.workbookId, WALKMAN_PAGE);
      return this.show(this.currentIdx);
    }
    if (this.isWordHeard) this.doneSet.add(this.currentIdx);
    if (this.seqPos < this.playSeq.length - 1) return this.beginTurn(this.seqPos + 1);
    if (this.loopPlay) {
      this.buildPlaySeq();
      return this.beginTurn(0);
    }
    this.stopPlay();
    this.onPassEnded();
  }

  private hearWord(): void {
    this.isWordHeard = true;
    this.isSilent = false;
    // It came late, on a slow network: from here on it has its whole turn.
    if (this.isPlaying && this.turnsWaited > 0) this.startClock();
  }

  private beginTurn(seqPos: number): void {
    this.seqPos = seqPos;
    this.repeatLeft = this.loopCount;
    this.isWordHeard = false;
    this.show(this.playSeq[seqPos]!);
  }

  private show(index: number): void {
    this.currentIdx = index;
    this.turnsWaited = 0;
    this.playAudio();
    clearInterval(this.audioTimer);
    this.bar = { position: 0, length: Math.max(1, Math.round(BAR_SECONDS / this.speed)) };
    this.audioTimer = setInterval(() => {
      this.bar.position += 1;
      if (this.bar.position >= this.bar.length) clearInterval(this.audioTimer);
    }, 1000);
  }
}
