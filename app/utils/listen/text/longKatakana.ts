/*
 * Finds where a long katakana loan word may break across lines and gives each piece its own
 * readings. A token's own pieces are tried first, then a fixed table of splits, then a cut that
 * matches the kana against the blanks in the token's romaji. Whatever their source, pieces are
 * used only if they spell the word again; otherwise the word stays in one piece.
 */
import { withoutBlanks } from '../../text/withoutBlanks';
import { type ListenToken, type ListenTokenSegment, validWrapSegments } from './tokens';

const katakanaWordPattern = /^[\u30a1-\u30ff]+$/;
const LONG_FROM = 14;
const MOST_WORDS = 5;

const knownKatakanaSplits = new Map([
  ['アーティフィシャルインテリジェンス', ['アーティフィシャル', 'インテリジェンス']],
]);

/**
 * One character becomes exactly one and ー stays as it is, so an index into the result also fits
 * the original; alignFuriganaRuns slices by it.
 */
export const katakanaToHiragana = (text: string): string =>
  text.replace(/[\u30a1-\u30f6]/g, (kana) => String.fromCharCode(kana.charCodeAt(0) - 0x60));

const syllables = `あa いi うu えe おo かka きki くku けke こko さsa しshi すsu せse そso たta ちchi つtsu てte とto
  なna にni ぬnu ねne のno はha ひhi ふfu へhe ほho まma みmi むmu めme もmo やya ゆyu よyo らra りri るru れre ろro わwa をwo んn
  がga ぎgi ぐgu げge ごgo ざza じji ずzu ぜze ぞzo だda ぢji づzu でde どdo ばba びbi ぶbu べbe ぼbo ぱpa ぴpi ぷpu ぺpe ぽpo ゔvu
  てぃti でぃdi とぅtu どぅdu しぇshe ちぇche じぇje ふぁfa ふぃfi ふぇfe ふぉfo うぃwi うぇwe うぉwo ゔぁva ゔぃvi ゔぇve ゔぉvo`;
const contractedRows = 'きky しsh ちch にny ひhy みmy りry ぎgy じj びby ぴpy';

const pairsIn = (table: string) =>
  [...table.matchAll(/([ぁ-ゔ]+)([a-z]+)/g)].map(([, kana, roma]) => [kana!, roma!] as const);

/**
 * A contracted sound joins the onset of its row to a vowel: しsh and ゃa give しゃ as sha.
 */
const kanaRomajiTable = new Map([
  ...pairsIn(syllables),
  ...pairsIn(contractedRows).flatMap(([row, onset]) =>
    pairsIn('ゃa ゅu ょo').map(([small, vowel]) => [row + small, onset + vowel] as const),
  ),
]);

/** For finding where a romaji word ends, never for showing: empty as soon as one character has no sound of its own. */
export function kanaToRomaji(text: string): string {
  const kana = katakanaToHiragana(text);
  let romaji = '';
  let doubles = false;
  for (let at = 0; at < kana.length; at += 1) {
    if (kana[at] === 'っ') doubles = true;
    else if (kana[at] === 'ー') romaji += /[aeiou]$/.exec(romaji)?.[0] ?? '';
    else {
      // Two characters are tried before one: ヴァ must give va, since ァ alone is not in the table
      // and would empty the result.
      const pair = kanaRomajiTable.get(kana.slice(at, at + 2));
      const syllable = pair ?? kanaRomajiTable.get(kana.charAt(at));
      if (!syllable) return '';
      if (pair) at += 1;
      // After っ the first consonant is written twice, so っち becomes cchi; before a vowel it adds
      // nothing.
      romaji += (doubles && /^[^aeiou]/.test(syllable) ? syllable.charAt(0) : '') + syllable;
      doubles = false;
    }
  }
  return romaji;
}

/**
 * Letters with a macron are dropped, not lengthened: intānashonaru becomes intnashonaru and does
 * not match kana that sound like intaanashonaru.
 */
const romajiKey = (text: string): string => text.toLowerCase().replace(/[^a-z0-9]/g, '');

const romajiWords = ({ roma }: ListenTokenSegment): string[] => roma.split(/\s+/).filter(Boolean);

function fillSegmentReadings(segments: ListenTokenSegment[], token: ListenToken): ListenTokenSegment[] {
  const reading = withoutBlanks(token.furi);
  // Only a reading that repeats the word in hiragana can be cut along with it; with any other,
  // pieces without a reading of their own stay empty.
  const readsAsWritten = reading !== '' && reading === withoutBlanks(katakanaToHiragana(token.text));
  const words = romajiWords(token);
  return segments.map(({ text, furi, roma }, at) => ({
    text,
    furi: furi || (readsAsWritten ? katakanaToHiragana(text) : ''),
    roma: roma || (words.length === segments.length ? words[at]! : ''),
  }));
}

/** Where the blanks of its romaji fall; the shortest piece that sounds like a word is taken, and never given back. */
function cutByRomaji(token: ListenToken): string[] | undefined {
  const words = romajiWords(token);
  if (words.length < 2 || words.length > MOST_WORDS) return undefined;
  const soundsLike = (piece: string, word: string) => romajiKey(kanaToRomaji(piece)) === romajiKey(word);
  const pieces: string[] = [];
  let rest = token.text;
  for (const [at, word] of words.slice(0, -1).entries()) {
    // Leaves at least one character for each later word: of 18 characters and two words, the first
    // may take up to 17.
    const longest = rest.length - (words.length - 1 - at);
    let length = 1;
    while (length <= longest && !soundsLike(rest.slice(0, length), word)) length += 1;
    if (length > longest) return undefined;
    pieces.push(rest.slice(0, length));
    rest = rest.slice(length);
  }
  // The last word must account for all that is left, or the whole cut is dropped.
  return soundsLike(rest, words.at(-1)!) ? [...pieces, rest] : undefined;
}

export const wholeSegment = ({ text, furi, roma }: ListenToken): ListenTokenSegment[] => [{ text, furi, roma }];

/** The pieces between which a line may break within a long loan word; the word itself for any other. */
export function splitLongKatakana(token: ListenToken): ListenTokenSegment[] {
  const { text, wrapSegments } = token;
  if (text.length < LONG_FROM || !katakanaWordPattern.test(text)) return wholeSegment(token);
  const given = validWrapSegments(wrapSegments, text);
  const pieces =
    given.length > 0 ? given : validWrapSegments(knownKatakanaSplits.get(text) ?? cutByRomaji(token), text);
  return pieces.length > 0 ? fillSegmentReadings(pieces, token) : wholeSegment(token);
}
