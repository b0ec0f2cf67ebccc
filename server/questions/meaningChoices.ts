import { drawn, type Random, shuffled } from './random';
import type { WordBank } from './wordBank';
import { WrongOptions } from './wrongOptions';

export interface MeaningChoice {
  entryId: number;
  headword: string;
  kana: string;
  /** Four meanings, of which one is the word's. */
  options: string[];
  rightIndex: number;
}

/** Questions on up to `count` of these words, drawn by chance. Their wrong meanings come from `book` first. */
export function meaningChoices(
  bank: WordBank,
  random: Random,
  { words, book, count }: { words: readonly number[]; book: readonly number[]; count: number },
): MeaningChoice[] {
  const wrongOptions = new WrongOptions(bank, random, book);
  const choices: MeaningChoice[] = [];
  for (const id of drawn(words, random)) {
    if (choices.length === count) break;
    const word = bank.word(id);
    const wrong = word?.gloss && wrongOptions.meanings(word);
    if (!word || !wrong) continue;
    const options = shuffled([word.gloss, ...wrong], random);
    const { headword, kana, gloss } = word;
    choices.push({ entryId: id, headword, kana, options, rightIndex: options.indexOf(gloss) });
  }
  return choices;
}
