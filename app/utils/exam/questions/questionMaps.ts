/*
 * Turns the questions of a session into records that are looked up by question number. The data is
 * read once by `normalizeSessionQuestions`, and `byNumber` builds each record from that one list,
 * so the records agree with each other. Answers and analyses get an entry only where there is
 * something to show.
 */
import { isAbsent } from '../../records/fields';
import { underlinePassagePhrases } from '../richText/underlinePassagePhrases';
import { type ExamQuestion, normalizeSessionQuestions, type QuestionReadingOptions } from './examQuestion';

/** A question with its passage as it is shown: the phrases that its set asks about are underlined in `passage_html`. */
export interface MappedQuestion extends ExamQuestion {
  set_material_id: number;
  passage: string;
  audio: string;
}

/** Everything by question number. */
export interface QuestionMaps {
  questionNumbers: number[];
  total: number;
  options: Record<number, string[]>;
  optionKeys: Record<number, string[]>;
  questionStems: Record<number, string>;
  questionStemHtmls: Record<number, string>;
  /** The position of the right option, or the answer itself where it is no option. */
  correctAnswers: Record<number, unknown>;
  analyses: Record<number, unknown>;
  itemMap: Record<number, MappedQuestion>;
}

/**
 * A positive set id decides; without one, questions with equal passage text count as one set. The
 * prefixes keep set 4 apart from a passage that reads "4".
 */
const materialKey = ({ set_id, passage_text }: ExamQuestion): string =>
  set_id > 0 ? `id:${set_id}` : `text:${passage_text}`;

export function buildQuestionMaps(data: unknown, options: QuestionReadingOptions = {}): QuestionMaps {
  const { list, questionNumbers, total, correctAnswers, analyses } = normalizeSessionQuestions(data, options);
  // When two questions carry the same number, the later one wins, as `Object.fromEntries`
  // overwrites.
  const byNumber = <Value>(valueOf: (question: ExamQuestion) => Value, questions = list): Record<number, Value> =>
    Object.fromEntries(questions.map((question) => [question.question_no, valueOf(question)]));
  const namedIn = (record: typeof analyses) =>
    list.filter(({ question_no }) => !isAbsent(record[question_no]) && record[question_no] !== '');

  return {
    questionNumbers,
    total,
    options: byNumber((question) => question.options.map(({ text }) => text)),
    optionKeys: byNumber((question) => question.options.map(({ key }) => key)),
    questionStems: byNumber(({ stem }) => stem),
    questionStemHtmls: byNumber(({ stem_html }) => stem_html),
    correctAnswers: byNumber((question) => {
      const answer = correctAnswers[question.question_no];
      // The comparison is strict, so the answer must equal the key as text. With the keys A and B,
      // "B" becomes 1; "いぬ" matches none, gives -1 and is kept as it is.
      const position = question.options.findIndex(({ key }) => key === answer);
      return position >= 0 ? position : answer;
    }, namedIn(correctAnswers)),
    analyses: byNumber(({ question_no }) => analyses[question_no], namedIn(analyses)),
    itemMap: byNumber((question) => {
      // Stems of the whole set are gathered, the question's own among them, so that every question
      // of the set shows the same underlines.
      const stems = list.filter((other) => materialKey(other) === materialKey(question)).map(({ stem }) => stem);
      return {
        ...question,
        set_material_id: question.set_id,
        passage: question.passage_text,
        passage_html: underlinePassagePhrases(question.passage_html, question.passage_text, stems),
        audio: question.audio_url,
      };
    }),
  };
}
