import type { QuestionType } from '../../../contract/vocabulary/exercise';
import type { Dictionary } from '../../dictionary/dictionary';
import { codedRefusal } from '../../http/refusal';
import { QuestionMaker, type Question } from '../../questions/questionMaker';
import { seededRandom } from '../../questions/random';
import type { WordBank } from '../../questions/wordBank';
import { sha256 } from '../../sha256';
import type { Speech } from '../../speech/speech';
import type { Workbooks } from '../../workbook/workbooks';

/** A place in the queue of an exercise. */
export interface Place {
  /** From 1. */
  no: number;
  entryId: number;
  /** 1 and 2 are the word's own two questions, all later ones make up for a wrong answer. */
  attempt: number;
  /** The word's two questions are of one type. */
  isSingleTypePair: boolean;
  type: QuestionType;
}

export interface Turn extends Place {
  question: Question;
  /** Of the entry, when the question was made. */
  revision: string;
  /** The letter that the learner chose. */
  answer?: string;
}

export const OWN_QUESTIONS = 2;

export const digestOf = (content: unknown): string => sha256(JSON.stringify(content));

export const isRight = ({ answer, question }: Turn): boolean => answer === question.correct;

/** Makes the questions of exercises. The same `seed` gives the same questions. */
export class Queues {
  constructor(
    private readonly dictionary: Dictionary,
    private readonly bank: WordBank,
    private readonly speech: Speech,
    private readonly workbooks: Workbooks,
  ) {}

  /** Tells of the words of a book whether an exercise can be made on them. */
  askable(bookId: number): (entryId: number) => boolean {
    const maker = this.#maker(bookId, '');
    return (entryId) => maker.canAsk(entryId);
  }

  /** The first question on every word, then the second ones in the same order. */
  make(bookId: number, entryIds: number[], seed: string): Turn[] {
    const maker = this.#maker(bookId, seed);
    const pairs = entryIds.map((entryId) => {
      const pair = maker.pair(entryId);
      if (!pair) throw codedRefusal('classic_no_available_questions');
      return { entryId, pair, revision: this.#revision(entryId) };
    });
    return [0, 1].flatMap((round) =>
      pairs.map(({ entryId, pair, revision }, index) => ({
        no: round * pairs.length + index + 1,
        entryId,
        revision,
        attempt: round + 1,
        isSingleTypePair: pair[0].type === pair[1].type,
        type: pair[round]!.type,
        question: pair[round]!,
      })),
    );
  }

  /** The turn that a wrong answer adds, as yet without its question. */
  makeupFor(failed: Turn, queue: Turn[]): Place {
    return {
      no: queue.length + 1,
      entryId: failed.entryId,
      attempt: queue.filter(({ entryId }) => entryId === failed.entryId).length + 1,
      isSingleTypePair: false,
      // What went wrong is asked again; but who cannot listen just now must be able to get on.
      type: failed.type === 'dictation' ? 'ja_zh' : failed.type,
    };
  }

  /** Whether the entry has been edited since the question was made. */
  isOutdated(turn: Turn): boolean {
    return turn.revision !== this.#revision(turn.entryId);
  }

  /** The place with a new question: of its type as long as the entry allows that. */
  renewed(bookId: number, turn: Place, queue: Turn[], seed: string): Turn {
    const maker = this.#maker(bookId, `${seed}:${turn.no}`);
    const twin = queue.find(({ entryId, attempt }) => entryId === turn.entryId && attempt + turn.attempt === 3);
    const others = (['ja_zh', 'kanji_kana', 'kana_kanji', 'sentence_fill', 'dictation'] as const).filter(
      (type) => type !== twin?.type && !(type === 'ja_zh' && twin?.type === 'zh_ja'),
    );
    const question = maker.first(turn.entryId, [turn.type, ...others]);
    if (!question) throw codedRefusal('classic_live_content_unavailable');
    return { ...turn, type: question.type, question, revision: this.#revision(turn.entryId) };
  }

  /** A text that changes when one of the entries does. */
  revisionOf(entryIds: number[]): string {
    return digestOf(entryIds.map((id) => this.#revision(id))).slice(0, 16);
  }

  /** The words for which no recording ships. */
  unspoken(entryIds: number[]): number[] {
    const maker = new QuestionMaker(this.bank, this.speech, seededRandom(''), []);
    return entryIds.filter((id) => !maker.clipOf(id));
  }

  #revision(entryId: number): string {
    return this.dictionary.revisionOf(entryId) ?? '';
  }

  #maker(bookId: number, seed: string): QuestionMaker {
    return new QuestionMaker(this.bank, this.speech, seededRandom(seed), this.workbooks.words(bookId));
  }
}
