import type { CompiledEntry, CompiledPart } from '../../contract/content';
import type { DictionaryHitRecord, ProposedPart, QueryType, SuggestedWord } from '../../contract/dictionary';
import { formsOf } from '../../contract/japanese/inflection';
import { hasKanji, isKana, isKatakana } from '../../contract/japanese/kana';
import { isRomaji } from '../../contract/japanese/romaji';
import type { Dictionary } from './dictionary';
import { keyKinds, keysOf, piecesOf, typedTexts, withoutLongVowels, withoutMarks, type Key } from './keys';
import { toSimplified } from './simplified';
import { soundOf, spelledAsHeard } from './sound';
import { spellingDistance } from './spelling';

const MAX_SUGGESTIONS = 10;
/** Whoever pastes a page doesn't look for one word. */
const MAX_LENGTH = 40;
/** So many words that share a piece with the typed text are compared with it. */
const MAX_COMPARED = 200;

/** Only few words are longer, in whatever form, and these are known by their beginning. */
const USUAL_LENGTH = 13;

/** In Latin letters the end of almost any text looks like a word. */
const WRITTEN = /^[ぁ-ヺー一-鿿々]+$/;

/** What a Chinese phrase says of a word in it: 睡 is what 早点睡 and 睡不着 are about. */
const CHINESE_HELPER =
  '(?:早点|快点|慢点|慢慢|好好|一[点下些起]|有[点些]|正在|已经|可以|不[上下着起到见完动]|[我你您他她它们咱的得了着过吗呢吧啊呀啦嘛是在就也都又还再很太真最多少想要会能请别没不让帮给把连越一])';
const hasChineseHelper = new RegExp(CHINESE_HELPER);
const areChineseHelpers = new RegExp(`^${CHINESE_HELPER}+$`);

/** Another kanji is another word, not a slip of the finger. */
const kanjiOf = (text: string): string => toSimplified([...text].filter(hasKanji).join(''));

/** Of this length on, one more sound of it may be wrong. */
const LONG_LOANWORD = 5;

/** For texts that are no entry: words that the learner may have meant, and new words that the dictionary doesn't have yet. */
export class Suggestions {
  #reserve: { entry: CompiledEntry; keys: Key[] }[] = [];

  constructor(private readonly dictionary: Dictionary) {}

  /** New words, kept out of the dictionary until they have proved lasting. */
  setReserve(entries: CompiledEntry[]): void {
    this.#reserve = entries.map((entry) => ({
      entry,
      keys: keysOf(entry).filter(({ kind }) => kind !== keyKinds.inside),
    }));
  }

  for(typed: string, languages: QueryType[]): SuggestedWord[] {
    const text = withoutMarks(typed);
    if (text === '' || text.length > MAX_LENGTH) return [];
    const proposals = this.#proposals(text, languages);
    const alike = languages.includes('jp') ? this.#soundingAlike(text) : [];
    const known = new Map([...alike, ...this.#meant(text, languages)].map((word) => [word.id, word]));
    return [...proposals, ...known.values()].slice(0, MAX_SUGGESTIONS);
  }

  #meant(text: string, languages: QueryType[]): DictionaryHitRecord[] {
    // Who is still typing, or has found something, meant what was typed.
    if (this.dictionary.lookUp(languages, text, { limit: 1, offset: 0 }).total > 0) return [];
    const isPattern = piecesOf(text).length > 1 && !isRomaji(text);
    if (languages.includes('jp') && !isPattern) {
      const meant = isKatakana(text) ? this.#misheard(text) : this.#misspelt(text);
      if (meant.length > 0) return meant;
    }
    const patterns = this.dictionary.patternsIn(text);
    return [...patterns, ...this.#parts(text, languages)];
  }

  /** てんしゃ → 電車, though 自転車 has it within. Those that are spelt most like it. */
  #soundingAlike(text: string): DictionaryHitRecord[] {
    const isLatin = isRomaji(text);
    if (!(isLatin || isKana(text)) || text.length < 2 || this.dictionary.isBeginning(text)) return [];
    const spelled = spelledAsHeard(text);
    const words = this.dictionary
      .soundingLike(text)
      .filter(({ kana }) => !isKatakana(text) || isKatakana(kana))
      .map((word) => ({
        word,
        distance: spellingDistance(spelled, spelledAsHeard(isLatin ? word.romaji : word.kana)),
      }));
    const least = Math.min(...words.map(({ distance }) => distance));
    return words.filter(({ distance }) => distance === least).map(({ word }) => word);
  }

  #proposals(text: string, languages: QueryType[]): SuggestedWord[] {
    const typed = languages.flatMap((language) => typedTexts(language, text).map((form) => ({ language, form })));
    const leadsHere = (key: Key): boolean =>
      typed.some(({ language, form }) => key.language === language && form.length > 1 && key.text.startsWith(form));
    return this.#reserve.filter(({ keys }) => keys.some(leadsHere)).map(({ entry }) => proposal(entry));
  }

  /** A word with one wrong letter still has one half right. Long words may have two, and a third right. */
  #misspelt(text: string): DictionaryHitRecord[] {
    const [folded = ''] = typedTexts('jp', text);
    const letters = [...folded];
    const allowed = Math.min(2, Math.floor(letters.length / (hasKanji(text) ? 3 : 4)));
    if (allowed === 0) return [];
    const size = Math.ceil(letters.length / (allowed + 1));
    const pieces = Array.from({ length: allowed + 1 }, (_, at) => letters.slice(at * size, (at + 1) * size).join(''));
    const spellings = (word: DictionaryHitRecord): string[] =>
      [
        ...[word.headword, word.kana, word.romaji].map((spelling) => typedTexts('jp', spelling)[0]!),
        withoutLongVowels(word),
      ].filter((spelling) => kanjiOf(spelling) === kanjiOf(folded));
    return pieces
      .flatMap((piece) => this.dictionary.lookUp(['jp'], piece, { limit: MAX_COMPARED, offset: 0 }).list)
      .map((word) => ({ word, distance: Math.min(...spellings(word).map((one) => spellingDistance(folded, one))) }))
      .filter((candidate) => candidate.distance <= allowed)
      .sort((one, other) => one.distance - other.distance)
      .map(({ word }) => word);
  }

  /** ベット → ベッド. Other words are no help: チャット is not ちゃんと. */
  #misheard(text: string): DictionaryHitRecord[] {
    const half = Math.ceil(text.length / 2);
    const sound = soundOf(text);
    const allowed = sound.length < LONG_LOANWORD ? 0 : 1;
    return [text.slice(0, half), text.slice(half)]
      .flatMap((piece) => this.dictionary.lookUp(['jp'], piece, { limit: MAX_COMPARED, offset: 0 }).list)
      .filter(({ kana }) => isKatakana(kana) && soundOf(kana)[0] === sound[0])
      .filter(({ kana }) => spellingDistance(soundOf(kana), sound) <= allowed);
  }

  /** もし～たら → もし, たら: who sets words apart means each. */
  #piece(piece: string, languages: QueryType[]): DictionaryHitRecord[] {
    const word = WRITTEN.test(piece) && this.dictionary.meantBy(languages, piece);
    return word ? [word] : this.#parts(piece, languages);
  }

  /** 日本語学校 → 日本語, 学校. Read from the end, where the word stands that a compound is a kind of. */
  #parts(text: string, languages: QueryType[]): DictionaryHitRecord[] {
    const pieces = piecesOf(text);
    if (pieces.length > 1) return pieces.flatMap((piece) => this.#piece(piece, languages));
    const letters = [...text];
    const isJapanese = /[ぁ-ヺ]/.test(text);
    const asked = isJapanese ? languages.filter((language) => language === 'jp') : languages;
    const isPhrase = asked.includes('zh') && hasChineseHelper.test(toSimplified(text));
    // Such as ささささ has the same pieces everywhere, and each costs as much as a look-up.
    const meant = new Map<string, DictionaryHitRecord | undefined>();
    const wordAt = (start: number, end: number): DictionaryHitRecord | undefined => {
      const piece = letters.slice(start, end).join('');
      // One Chinese character or two kana are a word almost anywhere.
      const shortest = hasKanji(piece) ? (isJapanese || isPhrase ? 1 : 2) : 3;
      if (end - start < shortest || !WRITTEN.test(piece)) return undefined;
      if (!meant.has(piece)) meant.set(piece, this.dictionary.meantBy(asked, piece));
      const word = meant.get(piece);
      return word && isKatakana(piece) && !isKatakana(word.kana) ? undefined : word;
    };
    const longWordBegins = letters.map((_, start) =>
      this.dictionary.isBeginning(letters.slice(start, start + USUAL_LENGTH).join('')),
    );
    const found: DictionaryHitRecord[] = [];
    let length = 0;
    for (let end = letters.length; end > 0; end--) {
      for (let start = 0; start < end; start++) {
        if (end - start > USUAL_LENGTH && !longWordBegins[start]) continue;
        const isHelper = isPhrase && areChineseHelpers.test(toSimplified(letters.slice(start, end).join('')));
        const word = isHelper ? undefined : wordAt(start, end);
        if (word) found.unshift(word);
        if (!word && !isHelper) continue;
        length += end - start;
        end = start + 1;
      }
    }
    // アカウント has nothing to do with カウント.
    return isKatakana(text) && length < letters.length ? [] : found;
  }
}

function proposal(entry: CompiledEntry): SuggestedWord {
  const { headword, kana, romaji, memory_tip } = entry;
  const { pos, jlpt_level, pitch, senses } = entry.pos_list[0]!;
  return {
    id: 0,
    matched_entry_pos_id: 0,
    headword,
    kana,
    romaji,
    pos,
    jlpt_level,
    audio_url: '',
    audio_version: 0,
    primary_gloss: senses[0]?.zh_gloss ?? '',
    temporary: true,
    proposed: {
      entry: { headword, kana, romaji, pos, jlpt_level, pitch },
      pos_items: entry.pos_list.map((part) => proposedPart(part, entry)),
      memory_tip,
    },
  };
}

const proposedPart = (part: CompiledPart, { headword, related }: CompiledEntry): ProposedPart => {
  const { pos, jlpt_level, pitch, senses, examples, phrases } = part;
  return {
    pos,
    jlpt_level,
    pitch,
    forms: formsOf(headword, part),
    phrases,
    related,
    senses: senses.map(({ sense_no, zh_gloss, jp_gloss, tags }) => ({ sense_no, zh_gloss, jp_gloss, tags })),
    examples: examples.map(({ sense_id, jp_text, zh_text, jp_furigana, furigana_segments }) => ({
      sense_no: senses.find(({ id }) => id === sense_id)?.sense_no ?? 0,
      jp_text,
      zh_text,
      jp_furigana,
      furigana: furigana_segments,
    })),
  };
};
