import { countMorae, foldJapanese, hasKanji, toHiragana, toKatakana } from '../../contract/japanese/kana';
import { kanaToRomaji } from '../../contract/japanese/romaji';
import type { Token } from './analyser';
import type { Finding, SourcePart } from './notation';

const readingOf = (words: readonly Token[]): string => words.map(({ reading }) => reading).join('');

const isReadAs = (words: readonly Token[], kana: string): boolean =>
  foldJapanese(readingOf(words)) === foldJapanese(kana);

/** A headword's kana as they sound (ジツワ, ケーコー), or as they are written where the analysis reads it otherwise. */
function soundOf(kana: string, words: readonly Token[]): string {
  const sound = words.map((word) => word.sound).join('');
  return isReadAs(words, kana) && sound.length === kana.length ? sound : toKatakana(kana);
}

/** The particles は and へ sound otherwise than they are written: in 実は and には及ばない, too. No noun has one: なるはや. */
export function headwordRomaji({ kana, wordClass }: SourcePart, words: readonly Token[]): string {
  if (wordClass === 'n') return kanaToRomaji(kana);
  // The analysis takes the は of はおろか for the beginning of a word, and the 的 of 的には for まと.
  const sound = soundOf(kana, words).replace(/^ハ(?=オロカ)|(?<=^テキニ)ハ/, 'ワ');
  const spoken = kana.replace(/は/g, (sign, at: number) => (sound[at] === 'ワ' ? 'わ' : sign));
  return kanaToRomaji(spoken.replace(/へ/g, (sign, at: number) => (sound[at] === 'エ' ? 'え' : sign)));
}

/** The beat after which the pitch falls: as its entry says, else by the analysis. */
export function headwordPitch(
  headword: string,
  part: SourcePart,
  words: readonly Token[],
  report: (severity: Finding['severity'], message: string) => void,
): string {
  const pitch = part.pitch || analysedPitch(headword, part, words, report);
  const beats = soundOf(part.kana, words).match(/[^・][ァィゥェォャュョヮ]?/g) ?? [];
  const inflects = /^(v|i$)/.test(part.wordClass);
  // No accent falls on ん, っ or the second half of a long vowel, nor after the last beat of what inflects.
  const canFall = (fall: number): boolean =>
    fall === 0 || (/^[^ンッー]/.test(beats[fall - 1] ?? '') && !(inflects && fall > 1 && fall === beats.length));
  if (pitch !== '' && !pitch.split(',').map(Number).every(canFall))
    report('fault', `no accent can fall after beat ${pitch} of ${part.kana}: write it (@…), mostly one beat earlier`);
  return pitch;
}

function analysedPitch(
  headword: string,
  part: SourcePart,
  words: readonly Token[],
  report: (severity: Finding['severity'], message: string) => void,
): string {
  // What leans on other words has no accent of its own.
  if (/^(part|pre|suf|ctr)$/.test(part.wordClass) || /^ん./.test(part.kana)) return '';
  const [first, ...others] = words;
  if (first === undefined) return '';
  if (!isReadAs(words, part.kana)) {
    if (hasKanji(headword))
      report(
        'warning',
        `the analysis reads ${toHiragana(readingOf(words))}, not ${part.kana}: check it and write the accent (@…)`,
      );
    return '';
  }
  // Only within one accent phrase does the first word carry the accent of the whole.
  if (others.some((word) => !word.joined)) return '';
  return String(Math.min(first.accent, countMorae(part.kana)));
}
