/*
 * Corrects the readings of words that are already aligned with their text. Marks written by hand
 * come first and may split or merge words; the entry that an example belongs to comes later, and
 * passes over words that are bound or respelled. Both functions change the words they are given.
 */
import { hasKanji, toHiragana } from '../../../contract/japanese/kana';
import type { MarkedText, SourceEntry } from '../notation';
import type { Word } from './words';

/** Hand-written readings replace those of the analysis. */
export function applyReadings(words: Word[], marked: MarkedText): Word[] | string {
  for (const mark of marked.readings) {
    // A word that the mark touches only in part is still covered whole.
    const first = words.findIndex((word) => word.start + word.text.length > mark.start);
    const last = words.findLastIndex((word) => word.start < mark.end);
    const covered = words.slice(first, last + 1);
    const [whole] = covered;
    if (whole === undefined) continue;
    const text = covered.map((word) => word.text).join('');
    const kana = covered.map((word) => word.kana).join('');
    const surface = marked.text.slice(mark.start, mark.end);
    const before = text.slice(0, mark.start - whole.start);
    const after = text.slice(mark.end - whole.start);
    // Kana beside the mark stay with the marked word; kanji there become a piece of their own.
    const lead = hasKanji(before) ? '' : before;
    const tail = hasKanji(after) ? '' : after;
    const noun = { ...whole, bound: true, respelled: whole.respelled || toHiragana(lead + mark.kana + tail) !== kana };
    const pieces: Word[] = [];
    if (hasKanji(before)) {
      // 世界{中|じゅう}: what is left of a longer word keeps what is left of its reading.
      const rest = [kana.indexOf(mark.kana, 1), kana.length - mark.kana.length].find((at) => at > 0) ?? 0;
      // If 世界中 was read せかいちゅう, じゅう isn't found, so its length is taken off the end: 6 - 3 leaves
      // せかい.
      const left = kana.slice(0, rest);
      pieces.push({ ...whole, text: before, kana: left, lemma: before, lemmaKana: left });
    }
    const isWhole = covered.length === 1 && !hasKanji(before) && !hasKanji(after);
    const ending = /[ぁ-ん]*$/;
    // For {食べ|たべ} in 食べます the stem is た, and the ending べる of the lemma makes たべる.
    const stemKana = mark.kana.slice(0, mark.kana.length - (ending.exec(surface)?.[0].length ?? 0));
    pieces.push({
      ...noun,
      start: mark.start - lead.length,
      text: lead + surface + tail,
      kana: lead + mark.kana + tail,
      lemma: isWhole ? whole.lemma : surface,
      lemmaKana: isWhole ? lead + stemKana + (ending.exec(whole.lemma)?.[0] ?? '') : mark.kana,
      content: covered.some((word) => word.content),
      proper: covered.every((word) => word.proper),
    });
    if (hasKanji(after)) {
      const at = kana.indexOf(mark.kana);
      const right = at === -1 ? kana.slice(mark.kana.length) : kana.slice(at + mark.kana.length);
      pieces.push({ ...noun, start: mark.end, text: after, kana: right, lemma: after, lemmaKana: right });
    }
    // A piece without kana means that the mark doesn't fit the reading. Earlier marks are already
    // applied by then.
    if (pieces.some((piece) => piece.kana === '')) return `{…|${mark.kana}} must cover whole words: "${text}"`;
    // Later marks are looked up among the new pieces, so starts must stay true to the text.
    words.splice(first, covered.length, ...pieces);
  }
  return words;
}

/** An example for 辛い【からい】 says からい, whatever the analyser prefers. */
export function readLikeEntry(word: Word, own: SourceEntry): void {
  const readings = own.parts.map((part) => part.kana);
  if (word.lemma !== own.headword || word.bound || word.respelled || !hasKanji(word.text)) return;
  if (readings.some((kana) => toHiragana(kana) === toHiragana(word.lemmaKana))) return;
  const okurigana = /[ぁ-ん]*$/.exec(own.headword)?.[0] ?? '';
  const stem = own.headword.slice(0, own.headword.length - okurigana.length);
  const ending = word.text.slice(stem.length);
  if (!word.text.startsWith(stem) || hasKanji(ending)) return;
  // For 辛かった and からい: から without the い, then かった.
  word.kana = own.kana.slice(0, own.kana.length - okurigana.length) + ending;
  word.lemmaKana = own.kana;
  word.respelled = true;
}
