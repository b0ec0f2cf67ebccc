import type { CompiledExample } from '../../contract/content';
import { optionLetters, type QuestionType } from '../../contract/vocabulary/exercise';
import { hasKanji } from '../../contract/japanese/kana';
import type { Speech } from '../speech/speech';
import { shows } from './meanings';
import { drawn, shuffled, type Random } from './random';
import type { Word, WordBank } from './wordBank';
import { WrongOptions } from './wrongOptions';

/** A question of four options on one word. */
export interface Question {
  type: QuestionType;
  prompt: string;
  /** The translation of a sentence with a gap. */
  context: string;
  options: string[];
  /** The letter of the right option. */
  correct: string;
  /** The clip in which the word is spoken, where hearing it gives nothing away; else empty. */
  clip: string;
}

interface Draft {
  prompt: string;
  right: string;
  wrong: string[] | undefined;
  context?: string;
  clip?: string;
}

const GAP = '（　　）';

/** Adverbs, particles, greetings and their like can stand in for one another too often for a gap to have one answer. */
const GAP_WORDS = new Set(['名词', '动词', '形容词', '形容动词']);

/** Their reading depends on what stands beside them: 一本, 三本. */
const BOUND_WORDS = new Set(['量词', '接尾词', '接头词', '数词', '人名']);

/** So often is the meaning of a word asked by its sound alone. */
const DICTATION_SHARE = 0.3;

/** Makes questions on the words of one book. */
export class QuestionMaker {
  readonly #wrong: WrongOptions;

  constructor(
    private readonly bank: WordBank,
    private readonly speech: Pick<Speech, 'shippedClip'>,
    private readonly random: Random,
    book: readonly number[],
  ) {
    this.#wrong = new WrongOptions(bank, random, book);
  }

  /** Whether `pair` has questions for the word. */
  canAsk(entryId: number): boolean {
    const word = this.bank.word(entryId);
    return Boolean(word?.gloss && this.#wrong.meanings(word));
  }

  /**
   * The two questions by which a word is learned: one on its meaning, then one on its form or use. Never meaning and its reverse,
   * of which the first would answer the second; a word that allows nothing else is asked for its meaning twice.
   */
  pair(entryId: number): [Question, Question] | undefined {
    const form = this.first(entryId, shuffled(['kanji_kana', 'kana_kanji', 'sentence_fill'] as const, this.random));
    const isHeard = !form || this.random() < DICTATION_SHARE;
    const meaning = this.first(entryId, isHeard ? ['dictation', 'ja_zh'] : ['ja_zh']);
    const second = form ?? this.first(entryId, meaning?.type === 'dictation' ? ['zh_ja', 'ja_zh'] : ['ja_zh']);
    return meaning && second && [meaning, second];
  }

  /** A question of the first of these types that the word allows. */
  first(entryId: number, types: readonly QuestionType[]): Question | undefined {
    const word = this.bank.word(entryId);
    if (!word?.gloss) return undefined;
    for (const type of types) {
      const draft = this.#draft(type, word);
      if (!draft?.wrong) continue;
      const options = shuffled([draft.right, ...draft.wrong], this.random);
      const correct = optionLetters[options.indexOf(draft.right)]!;
      return { type, prompt: draft.prompt, context: draft.context ?? '', options, correct, clip: draft.clip ?? '' };
    }
    return undefined;
  }

  clipOf(entryId: number): string {
    const word = this.bank.word(entryId);
    return (word && this.speech.shippedClip({ text: word.kana, entryId, pitch: word.pitch })) ?? '';
  }

  #draft(type: QuestionType, word: Word): Draft | undefined {
    const { headword, kana, gloss } = word;
    const hasOwnWriting = hasKanji(headword) && !BOUND_WORDS.has(word.pos);
    switch (type) {
      case 'ja_zh':
        return { prompt: kana, right: gloss, wrong: this.#wrong.meanings(word), clip: this.clipOf(word.id) };
      case 'dictation': {
        const clip = this.clipOf(word.id);
        return clip
          ? { prompt: '听发音，选出它的意思', right: gloss, wrong: this.#wrong.meanings(word), clip }
          : undefined;
      }
      case 'zh_ja':
        return gloss.includes(kana) ? undefined : { prompt: gloss, right: kana, wrong: this.#wrong.words(word) };
      case 'kanji_kana':
        return hasOwnWriting ? { prompt: headword, right: kana, wrong: this.#wrong.readings(word) } : undefined;
      case 'kana_kanji':
        // A short reading belongs to more single kanji than any dictionary lists.
        return hasOwnWriting && headword.length > 1
          ? { prompt: kana, right: headword, wrong: this.#wrong.writings(word) }
          : undefined;
      case 'sentence_fill':
        return GAP_WORDS.has(word.pos) ? this.#gapDraft(word) : undefined;
    }
  }

  #gapDraft(word: Word): Draft | undefined {
    for (const example of drawn(word.examples, this.random)) {
      const gap = gapIn(example);
      // The translation is what rules the other options out, so it must show the word.
      if (!gap || !shows(new Set(example.zh_text), word.meaning)) continue;
      const rule = word.forms.find((form) => form.form_text === gap.text)?.rule_key;
      const isPlain = gap.text === word.headword;
      if (!isPlain && !rule) continue;
      const wrong = this.#wrong.fillings(word, { ...gap, translation: example.zh_text }, (other) =>
        isPlain ? other.headword : other.forms.find((form) => form.rule_key === rule)?.form_text,
      );
      if (wrong) return { prompt: gap.sentence, context: example.zh_text, right: gap.text, wrong };
    }
    return undefined;
  }
}

/** The sentence with a gap in the place of its word; none where the word stands in it twice, or all alone. */
function gapIn({ furigana_segments: segments }: CompiledExample): { text: string; sentence: string } | undefined {
  const from = segments.findIndex(({ key }) => key);
  const to = segments.findLastIndex(({ key }) => key) + 1;
  if (from < 0 || !segments.slice(from, to).every(({ key }) => key)) return undefined;
  const textOf = (start: number, end?: number): string =>
    segments
      .slice(start, end)
      .map(({ base }) => base)
      .join('');
  const [before, text, after] = [textOf(0, from), textOf(from, to), textOf(to)];
  const rest = before + after;
  return rest.includes(text) || !/\p{L}/u.test(rest) ? undefined : { text, sentence: before + GAP + after };
}
