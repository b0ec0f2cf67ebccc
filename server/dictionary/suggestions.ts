import type { CompiledEntry, CompiledPart } from '../../contract/content';
import type { DictionaryHitRecord, ProposedPart, QueryType, SuggestedWord } from '../../contract/dictionary';
import { deinflect } from '../../contract/japanese/inflection';
import { foldJapanese, hasKanji } from '../../contract/japanese/kana';
import type { Dictionary } from './dictionary';
import { keyKinds, keysOf, typedTexts, type Key } from './keys';
import { spellingDistance } from './spelling';

const MAX_SUGGESTIONS = 10;
/** Whoever pastes a page doesn't look for one word. */
const MAX_LENGTH = 40;
/** So many words that share a piece with the typed text are compared with it. */
const MAX_COMPARED = 200;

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
    const text = typed.trim();
    if (text === '' || text.length > MAX_LENGTH) return [];
    const japanese = languages.includes('jp') ? [...this.#uninflected(text), ...this.#misspelt(text)] : [];
    const words = [...japanese, ...languages.flatMap((language) => this.#parts(text, language))];
    const known = [...new Map(words.map((word) => [word.id, word])).values()];
    return [...this.#proposals(text, languages), ...known].slice(0, MAX_SUGGESTIONS);
  }

  #proposals(text: string, languages: QueryType[]): SuggestedWord[] {
    const typed = languages.flatMap((language) => typedTexts(language, text).map((form) => ({ language, form })));
    const leadsHere = (key: Key): boolean =>
      typed.some(({ language, form }) => key.language === language && form.length > 1 && key.text.startsWith(form));
    return this.#reserve.filter(({ keys }) => keys.some(leadsHere)).map(({ entry }) => proposal(entry));
  }

  /** 食べたくなかった → 食べる: forms that stand in no table. */
  #uninflected(text: string): DictionaryHitRecord[] {
    return deinflect(foldJapanese(text)).flatMap((word) => this.dictionary.exactly('jp', word) ?? []);
  }

  /** A word with one wrong letter still has one half right. Long words may have two, and a third right. */
  #misspelt(text: string): DictionaryHitRecord[] {
    const [folded = ''] = typedTexts('jp', text);
    const letters = [...folded];
    const allowed = Math.min(2, Math.floor(letters.length / (hasKanji(text) ? 3 : 4)));
    if (allowed === 0) return [];
    const size = Math.ceil(letters.length / (allowed + 1));
    const pieces = Array.from({ length: allowed + 1 }, (_, at) => letters.slice(at * size, (at + 1) * size).join(''));
    const distance = ({ headword, kana, romaji }: DictionaryHitRecord): number =>
      Math.min(...[headword, kana, romaji].map((word) => spellingDistance(folded, typedTexts('jp', word)[0]!)));
    return pieces
      .flatMap((piece) => this.dictionary.lookUp(['jp'], piece, { limit: MAX_COMPARED, offset: 0 }).list)
      .map((word) => ({ word, distance: distance(word) }))
      .filter((candidate) => candidate.distance <= allowed)
      .sort((one, other) => one.distance - other.distance)
      .map(({ word }) => word);
  }

  /** 日本語学校 → 日本語, 学校. */
  #parts(text: string, language: QueryType): DictionaryHitRecord[] {
    const found: DictionaryHitRecord[] = [];
    const letters = [...text];
    for (let start = 0; start < letters.length; start++) {
      for (let end = letters.length; end > start; end--) {
        const piece = letters.slice(start, end).join('');
        // Two kana are a word almost anywhere.
        const word = end - start >= (hasKanji(piece) ? 2 : 3) && this.dictionary.exactly(language, piece);
        if (!word) continue;
        found.push(word);
        start = end - 1;
        break;
      }
    }
    return found;
  }
}

function proposal(entry: CompiledEntry): SuggestedWord {
  const { headword, kana, romaji, memory_tip } = entry;
  const { pos, jlpt_level, pitch, senses } = entry.pos_list[0]!;
  return {
    ...{ id: 0, matched_entry_pos_id: 0, headword, kana, romaji, pos, jlpt_level, audio_url: '', audio_version: 0 },
    primary_gloss: senses[0]?.zh_gloss ?? '',
    temporary: true,
    proposed: {
      entry: { headword, kana, romaji, pos, jlpt_level, pitch },
      pos_items: entry.pos_list.map((part) => proposedPart(part, entry)),
      memory_tip,
    },
  };
}

const proposedPart = (
  { pos, jlpt_level, pitch, senses, examples, forms, phrases }: CompiledPart,
  { related }: CompiledEntry,
): ProposedPart => ({
  ...{ pos, jlpt_level, pitch, forms, phrases, related },
  senses: senses.map(({ sense_no, zh_gloss, jp_gloss, tags }) => ({ sense_no, zh_gloss, jp_gloss, tags })),
  examples: examples.map(({ sense_id, jp_text, zh_text, jp_furigana, furigana_segments }) => ({
    sense_no: senses.find(({ id }) => id === sense_id)?.sense_no ?? 0,
    ...{ jp_text, zh_text, jp_furigana, furigana: furigana_segments },
  })),
});
