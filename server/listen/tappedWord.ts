import type { CompiledEntry, CompiledPart } from '../../contract/content';
import type { DictionaryHitRecord } from '../../contract/dictionary';
import { deinflect } from '../../contract/japanese/deinflection';
import { foldJapanese, hasKanji } from '../../contract/japanese/kana';
import type { ListenMaterial, ListenWord, PosType } from '../../contract/listening';
import type { Dictionary } from '../dictionary/dictionary';

interface TappedWord {
  word: string;
  /** Its reading; empty for a word in kana. */
  kana: string;
  lineId?: number;
}

interface WordMeaning {
  found?: { entry: CompiledEntry; part: CompiledPart };
  /** The word really stands in that line. */
  isOfLine: boolean;
}

/** How the dictionary names the part of speech of each type of word. */
const posOfType: Partial<Record<PosType, RegExp>> = {
  noun: /名词|代词|数词/,
  verb: /^助?动词/,
  particle: /助词/,
  conjunction: /接续词/,
  adjective: /形容/,
  adverb: /副词/,
};

/** The entry that a tapped word means: the one its line was compiled with, else one that is this very word. */
export function meaningOf(dictionary: Dictionary, media: ListenMaterial | undefined, tapped: TappedWord): WordMeaning {
  const { word, kana, lineId } = tapped;
  const alike = media?.lines.find(({ id }) => id === lineId)?.words.filter(({ text }) => text === word) ?? [];
  const token = alike.find(({ furi }) => furi === kana) ?? alike[0];
  const keyWord = media?.vocab.find(({ line_id, text }) => line_id === lineId && text === word);
  const meant = dictionary.entry(keyWord?.entry_id ?? token?.entry_id ?? 0);
  // A kana word of a line that was compiled without an entry has none: よう is neither 用 nor 酔う.
  const isSettled = meant !== undefined || (token !== undefined && !hasKanji(word));
  const entry = isSettled ? meant : dictionary.entry(exactHit(dictionary, tapped)?.id ?? 0);
  return { found: entry && { entry, part: partOf(entry, kana, token) }, isOfLine: token !== undefined };
}

/** In kana it may also be an entry that only sounds so, if that is the only one. */
function exactHit(dictionary: Dictionary, { word, kana }: TappedWord): DictionaryHitRecord | undefined {
  const reading = foldJapanese(kana);
  const readSo = (hits: Iterable<DictionaryHitRecord>, readings: string[]) =>
    [...hits].find((hit) => !reading || readings.includes(foldJapanese(hit.kana)));
  const sounding = (hits: Iterable<DictionaryHitRecord>) => {
    const alike = hasKanji(word) ? [] : [...hits];
    return new Set(alike.map(({ id }) => id)).size === 1 ? alike[0] : undefined;
  };
  const plainReadings = deinflect(reading).map(({ text }) => text);
  return (
    readSo(dictionary.keyed('written', word), [reading]) ??
    sounding(dictionary.keyed('kana', word)) ??
    readSo(dictionary.behind('written', word), plainReadings) ??
    sounding(dictionary.behind('kana', word))
  );
}

function partOf({ pos_list }: CompiledEntry, kana: string, token?: ListenWord): CompiledPart {
  const pos = token && posOfType[token.type];
  const fit = (part: CompiledPart): number =>
    2 * Number(foldJapanese(part.kana) === foldJapanese(kana)) + Number(pos?.test(part.pos) ?? false);
  return pos_list.reduce((best, part) => (fit(part) > fit(best) ? part : best));
}
