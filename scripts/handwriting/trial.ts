/*
 * Measures how well written words are recognised. For each hand it builds shapes from the samples
 * of the others, writes words with that hand, right ones and spoilt ones, and counts what
 * `readWord` accepts. Everything random comes from one seeded source per hand, so a run can be
 * repeated, but one more draw anywhere changes all that follow.
 */
import { toKatakana } from '../../contract/japanese/kana';
import { asJudged, readWord } from '../../server/handwriting/reading';
import { Shapes } from '../../server/handwriting/shapes';
import { type Random, seededRandom, shuffled } from '../../server/questions/random';
import { type Hand, tableKana } from './glyphs';
import { type Samples, tableOf } from './table';
import { canWrite, writeWord } from './writing';

/** How many words of a kind were taken as right. */
export interface Tally {
  accepted: number;
  /**
   * How many were tried.
   */
  of: number;
}

type Trial = Record<'right' | 'freeReading' | 'oneWrongKana' | 'missingMark' | 'twoRows', Tally>;

const WORDS_A_HAND = 70;
const LONG_WORDS_A_HAND = 10;
/**
 * Has to agree with `LONGEST_ROW` in writing.ts, or the tally for two rows would count words
 * written in one.
 */
const LONGEST_WORD = 7;

/**
 * The new kana is of the same script and differs even after `asJudged`, as otherwise the word
 * could rightly be accepted.
 */
function withOneWrongKana(word: string, random: Random): string {
  const at = Math.floor(random() * word.length);
  const isKatakana = (kana: string): boolean => toKatakana(kana) === kana;
  const others = tableKana.filter(
    (kana) => asJudged(kana) !== asJudged(word[at]!) && isKatakana(kana) === isKatakana(word[at]!),
  );
  return word.slice(0, at) + others[Math.floor(random() * others.length)]! + word.slice(at + 1);
}

/**
 * NFD splits が into か and its mark, so がぎ becomes かぎ: only the first mark goes, and NFC joins the
 * rest again. A word without marks comes back equal, by which the caller knows to skip it.
 */
const withoutFirstMark = (word: string): string =>
  word
    .normalize('NFD')
    .replace(/[\u3099\u309a]/, '')
    .normalize('NFC');

/** Each hand writes words for a table that was made without it, as a learner's hand is new to the table too. */
export function tryHands(hands: readonly Hand[], samples: readonly Samples[], readings: readonly string[]): Trial {
  // A new object each time, since `count` changes tallies in place.
  const none = (): Tally => ({ accepted: 0, of: 0 });
  const trial = { right: none(), freeReading: none(), oneWrongKana: none(), missingMark: none(), twoRows: none() };
  // Without a verdict `isAccepted` is undefined and falls back to false: the word counts as tried
  // and not accepted.
  const count = (tally: Tally, isAccepted = false): void => {
    tally.of += 1;
    tally.accepted += Number(isAccepted);
  };

  hands.forEach((hand, handNo) => {
    const random = seededRandom(`trial ${handNo}`);
    const shapes = new Shapes(tableOf(samples.filter((_, at) => at !== handNo)));
    const read = (written: string, expected: string) => readWord(shapes, writeWord(hand, written, random), expected);
    // Filtered before the cut to `WORDS_A_HAND`, so words a hand cannot write use up no places.
    const words = shuffled(readings, random).filter((word) => canWrite(hand, word));

    for (const word of words.filter(({ length }) => length <= LONGEST_WORD).slice(0, WORDS_A_HAND)) {
      const verdict = read(word, word);
      count(trial.right, verdict?.isRight);
      count(trial.freeReading, asJudged(verdict?.text ?? '') === asJudged(word));
      count(trial.oneWrongKana, read(withOneWrongKana(word, random), word)?.isRight);
      if (withoutFirstMark(word) !== word) count(trial.missingMark, read(withoutFirstMark(word), word)?.isRight);
    }
    for (const word of words.filter(({ length }) => length > LONGEST_WORD).slice(0, LONG_WORDS_A_HAND))
      count(trial.twoRows, read(word, word)?.isRight);
  });
  return trial;
}
