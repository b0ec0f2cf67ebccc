import { normalizeOptionText } from '../../contract/vocabulary/exercise';
import { hasKanji, toHiragana } from '../../contract/japanese/kana';
import { areOfOneField, mayMeanTheSame, shows } from './meanings';
import { drawn, type Random } from './random';
import { likeness, misreadings, soundsChinese } from './readings';
import { kanjiOf, type Word, type WordBank } from './wordBank';

const WRONG_OPTIONS = 3;

/** Words so close in a book are of one theme. */
const THEME_REACH = 15;

/** So many words are looked at in one place before the search goes on to the next. */
const MOST_TRIES = 80;

/** After the last place there is no question at all, and few of its thousands of words may have the right shape. */
const MOST_LAST_TRIES = 320;

/** Of the readings most like the right one: enough to choose from. */
const [A_FEW, MANY] = [6, 24];

/** The kana with which a written word ends: べる of 食べる. */
const okurigana = (headword: string): string => /[ぁ-ゖ]*$/.exec(headword)![0];

const isKatakana = (word: Word): boolean => /^[ァ-ヺ]/.test(word.kana);

/** Where to look, and what a word from there must be like. */
type Search = readonly [ids: readonly number[], fits?: (word: Word) => boolean];

/**
 * Three wrong options for a question on a word, or none where the dictionary has too few. They are like the right one, so that only
 * knowing the word helps, and never right themselves. They come from the book that is given, else from the dictionary.
 */
export class WrongOptions {
  readonly #bookByPos = new Map<string, number[]>();

  constructor(
    private readonly bank: WordBank,
    private readonly random: Random,
    private readonly book: readonly number[] = [],
  ) {
    bank.keepUp();
  }

  /** Chinese meanings, for a word that is shown or heard. */
  meanings(word: Word): string[] | undefined {
    return this.#pick(word, word.gloss, this.#alike(word), (other) => this.#differ(word, other) && other.gloss);
  }

  /** Words in kana, for a meaning that is shown. */
  words(word: Word): string[] | undefined {
    const searches = this.#alike(word, (other) => isKatakana(other) === isKatakana(word));
    return this.#pick(word, word.kana, searches, (other) => this.#differ(word, other) && other.kana);
  }

  /** Readings, for a word that is shown in kanji: as long as the right one, and as like it as can be. */
  readings(word: Word): string[] | undefined {
    const { headword, kana } = word;
    if (kanjiOf(headword).length > 1 && [...headword].every(hasKanji) && soundsChinese(kana)) {
      for (const slips of misreadings(headword, kana, this.random)) {
        if (new Set(slips).size === WRONG_OPTIONS && !slips.some((slip) => this.#mayRead(word, slip))) return slips;
      }
    }
    // The kana that are written must stand in every option, or they would give the reading away.
    const shape = new RegExp(`^${headword.replace(/[^ぁ-ヺー]+/g, '[ぁ-ゖ]+')}$`);
    const textOf = (other: Word): string | false =>
      shape.test(other.kana) &&
      // つらい is written 辛い, too.
      !other.spellings.has(toHiragana(headword)) &&
      !this.#mayRead(word, other.kana) &&
      this.#differ(word, other) &&
      other.kana;
    const ofSamePos = (id: number): number => Number(this.bank.posOf(id) === word.pos);
    const alike = [...this.bank.ofLength(kana.length)]
      .filter(([, other]) => shape.test(other))
      .map(([id, other]) => ({ id, likeness: likeness(kana, other) + ofSamePos(id) + this.random() }))
      .sort((one, other) => other.likeness - one.likeness)
      .map(({ id }) => id);
    const searches = [A_FEW, MANY, alike.length].map((count): Search => [alike.slice(0, count)]);
    return this.#pick(word, kana, searches, textOf);
  }

  /** Words in kanji, for a reading that is shown. Those that share a kanji with the right one come first. */
  writings(word: Word): string[] | undefined {
    const fits = ({ headword }: Word): boolean =>
      hasKanji(headword) &&
      okurigana(headword) === okurigana(word.headword) &&
      headword.length === word.headword.length &&
      headword.replace(/[^ぁ-ヺ]/g, '') === word.headword.replace(/[^ぁ-ヺ]/g, '');
    const sharing = kanjiOf(word.headword).flatMap((kanji) => this.bank.writtenWith(kanji));
    return this.#pick(
      word,
      word.headword,
      [[sharing, fits], ...this.#ofPos(word, fits)],
      (other) => !this.#mayRead(other, word.kana) && !word.spellings.has(other.headword) && other.headword,
    );
  }

  /** Words for the gap of a sentence, each put by `formOf` into the form that the gap asks for. */
  fillings(
    word: Word,
    gap: { text: string; sentence: string; translation: string },
    formOf: (other: Word) => string | undefined,
  ): string[] | undefined {
    // Another word of the same theme would often make as good a sentence.
    const theme = new Set(this.#theme(word));
    const translation = new Set(gap.translation);
    const fits = (other: Word): boolean =>
      other.usage === word.usage &&
      !theme.has(other.id) &&
      !word.relations.has(other.id) &&
      !other.relations.has(word.id) &&
      !gap.sentence.includes(other.headword) &&
      !shows(translation, other.meaning);
    return this.#pick(word, gap.text, this.#ofPos(word, fits), (other) => this.#differ(word, other) && formOf(other));
  }

  #pick(
    asked: Word,
    right: string,
    searches: readonly Search[],
    textOf: (other: Word) => string | false | undefined,
  ): string[] | undefined {
    const taken: { text: string; word: Word }[] = [];
    // Whoever learns for a level has never seen the words outside of all levels.
    const mayBeKnown = (id: number): boolean => this.bank.hasLevel(id) || asked.level === 0;
    // Two options that mean the same would both be known to be wrong.
    const isNew = (text: string, word: Word): boolean =>
      normalizeOptionText(text) !== normalizeOptionText(right) &&
      taken.every(
        (one) => normalizeOptionText(one.text) !== normalizeOptionText(text) && !this.#mayMeanTheSame(one.word, word),
      );
    for (const [place, [ids, fits]] of searches.entries()) {
      let triesLeft = place === searches.length - 1 ? MOST_LAST_TRIES : MOST_TRIES;
      for (const id of drawn(ids, this.random)) {
        if (!mayBeKnown(id)) continue;
        if (triesLeft-- === 0) break;
        const word = this.bank.word(id);
        const text = word && (fits?.(word) ?? true) && textOf(word);
        if (text && isNew(text, word)) taken.push({ text, word });
        if (taken.length === WRONG_OPTIONS) return taken.map((one) => one.text);
      }
    }
    return undefined;
  }

  #theme({ id }: Word): readonly number[] {
    const at = this.book.indexOf(id);
    return at < 0 ? [] : this.book.slice(Math.max(0, at - THEME_REACH), at + THEME_REACH + 1);
  }

  /** Words of the same part of speech: of the book, then of the same level, then of any. */
  #ofPos({ pos, level }: Word, fits?: Search[1]): Search[] {
    const inBook = this.#bookByPos.get(pos) ?? this.book.filter((id) => this.bank.posOf(id) === pos);
    this.#bookByPos.set(pos, inBook);
    return [inBook, this.bank.ofPos(pos, level), this.bank.ofPos(pos)].map((ids) => [ids, fits]);
  }

  /** As `#ofPos`, beginning with the word's own theme and ending with any word at all. */
  #alike(word: Word, fits?: Search[1]): Search[] {
    const theme = this.#theme(word).filter((id) => this.bank.posOf(id) === word.pos);
    return [[theme, fits], ...this.#ofPos(word, fits), [this.bank.all()]];
  }

  /** Kana and sound don't tell homophones apart, so neither word may be taken for anything that the other could be. */
  #differ(word: Word, other: Word): boolean {
    const others = this.bank.homophones(other);
    return this.bank
      .homophones(word)
      .every((one) => others.every((two) => !areNear(one, two) && !this.#mayMeanTheSame(one, two)));
  }

  #mayMeanTheSame({ meaning: one }: Word, { meaning: other }: Word): boolean {
    return mayMeanTheSame(one, other) || areOfOneField(one, other) || this.bank.areSynonyms(one, other);
  }

  /** Whether somebody could rightly read a word so, also by a reading that only other words with its kanji show. */
  #mayRead(word: Word, reading: string): boolean {
    const kana = toHiragana(reading);
    const kanji = kanjiOf(word.headword);
    const stem = kana.slice(0, kana.length - okurigana(word.headword).length);
    return this.bank.writtenWith(kanji[0] ?? '').some((id) => {
      const other = this.bank.word(id)!;
      if (other.spellings.has(toHiragana(word.headword)) && other.spellings.has(kana)) return true;
      return kanji.length === 1 && toHiragana(other.kana).includes(stem);
    });
  }
}

/** Synonyms by the dictionary's own word, or by a third word that is near to both; or words that it wants kept apart. */
function areNear(one: Word, other: Word): boolean {
  if (one.id === other.id || one.headword === other.headword || one.relations.get(other.id) === 'apart') return true;
  const nearTo = (word: Word): number[] => [
    word.id,
    ...[...word.relations].filter(([, type]) => type === 'near').map(([id]) => id),
  ];
  const near = nearTo(other);
  return nearTo(one).some((id) => near.includes(id));
}
