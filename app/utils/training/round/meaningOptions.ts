import { foldJapanese } from '../../../../contract/japanese/kana';
import { shuffled } from '../../lists/shuffled';
import { withoutBlanks } from '../../text/withoutBlanks';
import type { TrainingWord } from '../trainingWord';

const WRONG_OPTIONS = 3;

const distinctMeanings = (words: readonly TrainingWord[]): string[] => [
  ...new Map(words.filter(({ cn }) => cn).map(({ cn }) => [withoutBlanks(cn), cn])).values(),
];

/** Mixes only as much of the list, in place, as it takes: a book may have ten thousand meanings, and as many words to ask. */
function drawWrong(meanings: string[], right: ReadonlySet<string>): string[] {
  const wrong: string[] = [];
  for (let at = 0; at < meanings.length && wrong.length < WRONG_OPTIONS; at += 1) {
    const drawn = at + Math.floor(Math.random() * (meanings.length - at));
    [meanings[at], meanings[drawn]] = [meanings[drawn]!, meanings[at]!];
    if (!right.has(withoutBlanks(meanings[at]!))) wrong.push(meanings[at]!);
  }
  return wrong;
}

/**
 * For each word its meaning and up to three others: from its own list, or from all lists where that has too few. The learner only hears
 * the word, so what another word of the same sound means is no wrong answer and is not offered.
 */
export function buildOptions(
  words: readonly TrainingWord[],
  ownPool: readonly TrainingWord[],
  otherPools: readonly TrainingWord[],
): string[][] {
  const widePool = [...ownPool, ...otherPools];
  const meaningsBySound = new Map<string, Set<string>>();
  for (const { kana, cn } of [...words, ...widePool]) {
    const sound = foldJapanese(kana);
    meaningsBySound.set(sound, (meaningsBySound.get(sound) ?? new Set<string>()).add(withoutBlanks(cn)));
  }

  const [own, wide] = [distinctMeanings(ownPool), distinctMeanings(widePool)];
  return words.map(({ kana, cn }) => {
    const right = meaningsBySound.get(foldJapanese(kana))!;
    const near = drawWrong(own, right);
    return shuffled([cn, ...(near.length === WRONG_OPTIONS ? near : drawWrong(wide, right))]);
  });
}
