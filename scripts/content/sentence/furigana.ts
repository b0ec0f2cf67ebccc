import type { FuriganaSegment } from '../../../contract/content';
import { hasKanji, isKana, toHiragana } from '../../../contract/japanese/kana';
import type { Word } from './words';

export interface Span {
  start: number;
  end: number;
}

export function appendSegments(segments: FuriganaSegment[], word: Word, lemma: string | undefined, keys: Span[]): void {
  let start = word.start;
  for (const piece of splitRuby(word.text, word.kana)) {
    for (const part of cutAtKeys(piece, start, keys)) {
      const previous = segments.at(-1);
      if (
        previous !== undefined &&
        previous.ruby === undefined &&
        part.ruby === undefined &&
        previous.key === part.key &&
        previous.lemma === lemma
      ) {
        previous.base += part.base;
      } else {
        segments.push(lemma === undefined ? part : { ...part, lemma });
      }
    }
    start += piece.base.length;
  }
}

/** Only kana can be cut; a piece with ruby is marked as a whole. */
function cutAtKeys(piece: FuriganaSegment, start: number, keys: Span[]): FuriganaSegment[] {
  const letters = piece.base.split('');
  const marks = letters.map((_, at) => keys.some((key) => key.start <= start + at && start + at < key.end));
  if (!marks.includes(true)) return [piece];
  if (piece.ruby !== undefined) return [{ ...piece, key: 1 }];
  const parts: FuriganaSegment[] = [];
  letters.forEach((letter, at) => {
    const last = parts.at(-1);
    if (last && marks[at] === marks[at - 1]) last.base += letter;
    else parts.push(marks[at] ? { base: letter, key: 1 } : { base: letter });
  });
  return parts;
}

/** Lays the reading over the kanji alone: 食べます, たべます → 食(た) べます. */
function splitRuby(text: string, kana: string): FuriganaSegment[] {
  if (!hasKanji(text) || isKana(text)) return [{ base: text }];
  const runs = text.match(/[ぁ-ゖァ-ヺー]+|[^ぁ-ゖァ-ヺー]+/g) ?? [];
  const [first, ...others] = waysToLay(runs, toHiragana(kana));
  if (first === undefined) return [{ base: text, ruby: kana }];
  // 命の恩人 could be い・の・ちのおんじん, too: a character says about as much as the next.
  const lengths = others.reduce((best, way) => (unevenness(runs, way) < unevenness(runs, best) ? way : best), first);
  // Cut from the reading itself, which says ペキン in katakana where it was written so.
  let at = 0;
  return runs.map((run, index) => {
    const from = at;
    at += lengths[index] ?? 0;
    return isKana(run) ? { base: run } : { base: run, ruby: kana.slice(from, at) };
  });
}

/** Every way to share a reading out among the runs of a text: how many kana each of them gets. */
function waysToLay(runs: string[], kana: string): number[][] {
  const [run, ...rest] = runs;
  if (run === undefined) return kana === '' ? [[]] : [];
  if (isKana(run)) {
    return kana.startsWith(toHiragana(run))
      ? waysToLay(rest, kana.slice(run.length)).map((way) => [run.length, ...way])
      : [];
  }
  const lengths = Array.from({ length: kana.length }, (_, index) => index + 1);
  return lengths.flatMap((length) => waysToLay(rest, kana.slice(length)).map((way) => [length, ...way]));
}

function unevenness(runs: string[], lengths: number[]): number {
  return runs.reduce((sum, run, index) => sum + (isKana(run) ? 0 : (lengths[index] ?? 0) ** 2 / run.length), 0);
}
