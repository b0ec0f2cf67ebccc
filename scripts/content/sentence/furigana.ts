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
  const pattern = runs.map((run) => (isKana(run) ? escape(toHiragana(run)) : '(.+?)')).join('');
  const match = new RegExp(`^${pattern}$`).exec(toHiragana(kana));
  if (match === null) return [{ base: text, ruby: kana }];
  // Cut from the reading itself, which says ペキン in katakana where it was written so.
  let group = 0;
  let at = 0;
  return runs.map((run) => {
    const from = at;
    if (isKana(run)) {
      at += run.length;
      return { base: run };
    }
    group += 1;
    at += match[group]?.length ?? 0;
    return { base: run, ruby: kana.slice(from, at) };
  });
}

function escape(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
}
