import { haptics } from '../../haptics';
import { type TrainingWord, wordKey } from '../trainingWord';

/** The words that are ticked, by their keys: another page may hand back some that this one doesn't list. */
export class Ticks {
  checkedSet = new Set<string>();

  get checkedCount(): number {
    return this.checkedSet.size;
  }

  has(word: TrainingWord): boolean {
    return this.checkedSet.has(wordKey(word));
  }

  tickOnly(words: readonly TrainingWord[]): void {
    this.checkedSet = new Set(words.map(wordKey));
  }

  selectAll(words: readonly TrainingWord[]): void {
    haptics.light();
    this.tickOnly(words);
  }

  toggleWord(word: TrainingWord): void {
    haptics.light();
    if (!this.checkedSet.delete(wordKey(word))) this.checkedSet.add(wordKey(word));
  }
}
