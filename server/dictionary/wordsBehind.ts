import { deinflect, isDictionaryForm, type Source } from '../../contract/japanese/deinflection';
import { keyKinds } from './keys';
import type { KeyTable, WholeKey } from './keyTable';

/** A word that a text may have come from. */
export interface WordBehind extends WholeKey {
  source: Source;
}

/** The words that a Japanese text is a form of or stands with its particles for: 食べる behind 食べたくなかった, 先生 behind 先生は. Nearest first. */
export const wordsBehind = (keys: KeyTable, text: string): WordBehind[] =>
  deinflect(text)
    .filter(({ form }) => isDictionaryForm(form))
    .flatMap((source) =>
      keys
        .whole(source.text)
        .filter((key) => isOf(source, key))
        .map((key) => ({ ...key, source })),
    );

/** しなければ comes from しない, and that from する, not from 市内【しない】: a noun keeps its own ending. */
function isOf({ text, form }: Source, { kind, inflection }: WholeKey): boolean {
  // Stored forms have their own way back.
  if (kind === keyKinds.inflected || kind === keyKinds.inflectedTwice) return false;
  // AIです has nothing to do with 愛【あい】.
  if (kind === keyKinds.romaji || kind === keyKinds.romajiWithoutLongVowels) return false;
  // A noun such as 勉強 goes on as 勉強する.
  if (inflection === 'ns' && form === 'vs') return kind === keyKinds.spelling;
  if (form === 'noun' || form === 'sentence' || form === inflection) return true;
  // いただきました comes from いただく, not from いただきます.
  return inflection === 'some' && !text.endsWith('ます');
}
