/*
 * Reads the options of a question into one shape and words answers for display. Both directions
 * rest on the place of an option: it supplies a missing key, and it supplies the letter when a key
 * is neither A to D nor 1 to 4. Written answers bypass the letters.
 */
import type { ShownOption } from '../../../../contract/exam/session';
import { type FieldsOf, isRecord, listOf, recordOf, textIn } from '../../records/fields';
import { textOf } from '../../text/textOf';
import { codeOf, withoutTrailingBlanks } from './itemFields';
import type { QuestionFields } from './questionFields';

export interface ExamQuestionOption {
  key: string;
  text: string;
  html: string;
}

type OptionFields = FieldsOf<ShownOption, 'option_key' | 'value' | 'option_text' | 'label' | 'content' | 'option_html'>;

const LETTERS = ['A', 'B', 'C', 'D'];
const WRITTEN_TYPES = ['fill_blank', 'fill', 'writing', 'essay', 'translation', 'translate', 'text_input'];
const CHOICE_TYPES = ['choice_single', 'single_choice', 'choice_multiple', 'multiple_choice'];

export function normalizeQuestionOptions(item: unknown): ExamQuestionOption[] {
  return listOf(recordOf<QuestionFields>(item).options).map((option, index) => {
    // The place gives the letter: index 0 is A, index 2 is C.
    const letter = String.fromCharCode('A'.charCodeAt(0) + index);
    if (!isRecord<OptionFields>(option)) return { key: letter, text: textOf(option), html: '' };
    return {
      key: textIn(option, 'option_key', 'key', 'value') || letter,
      text: textIn(option, 'option_text', 'text', 'label', 'content'),
      html: textIn(option, 'option_html', 'html'),
    };
  });
}

/** Options are lettered A to D, whatever the server calls them. */
export function optionDisplayLetter(key: unknown, index = -1): string {
  const name = textOf(key).trim();
  if (LETTERS.includes(name.toUpperCase())) return name.toUpperCase();
  // A key "3" becomes C whatever its place. Any other key goes by `index`, so "y" in second place
  // is B; with -1, or from the fifth place on, there is no letter and the name itself is shown.
  return LETTERS[/^[1-4]$/.test(name) ? Number(name) - 1 : index] ?? name;
}

/** A given or a correct answer as the learner reads it: the letter of an option, or a written text. */
export function formatAnswerForDisplay(answer: unknown, question?: unknown): string {
  const item = recordOf<QuestionFields>(question);
  const trimmed = textOf(answer).trim();
  if (!trimmed) return '';

  const types = [item.question_type, item.interaction_type].map(codeOf);
  // This comes before the look at options and digits: a translation that reads "3" must not turn
  // into C. The untrimmed answer is used, so blanks in front stay.
  if (Number(item.is_subjective) === 1 || types.some((type) => WRITTEN_TYPES.includes(type))) {
    return withoutTrailingBlanks(textOf(answer));
  }
  const keys = listOf(item.options).map((option) =>
    textOf(isRecord<OptionFields>(option) ? option.key : option).trim(),
  );
  // Having options is enough to be a choice question, whatever the type says; a choice type is
  // enough without options.
  const isChoice = keys.length > 0 || types.some((type) => CHOICE_TYPES.includes(type));
  return isChoice ? optionDisplayLetter(trimmed, keys.indexOf(trimmed)) : trimmed;
}
