/*
 * Works out which model essay, markup and scoring guidance a writing item may show.
 * `readReferenceFields` chooses the path by the origin: `source_analysis` on a free-text writing
 * item goes through the strict checks of `sourceReference`, any other named origin gives nothing,
 * and no origin means the item's own text or else its answer key. In the strict path one failed
 * check withholds everything but the source status.
 */
import { textIn } from '../../records/fields';
import { textOf } from '../../text/textOf';
import { hasAnswerValue } from '../answerValue';
import { hasVisibleText } from '../richText/sanitizeExamHtml';
import { codeOf, hasField, withoutTrailingBlanks } from './itemFields';
import type { QuestionFields } from './questionFields';
import { plainTextOfReference } from './referenceHtml';

/** The model essay of a writing item. */
export interface ReferenceFields {
  reference_example: string;
  reference_example_origin: '' | 'source_analysis';
  reference_example_html: string;
  source_scoring_guidance: string;
  reference_source_status: '' | 'invalid_source_html';
  has_reference_example: 0 | 1;
}

/**
 * This very object is returned for a refused origin, so results must be copied, not changed in
 * place.
 */
const noReference: ReferenceFields = {
  reference_example: '',
  reference_example_origin: '',
  reference_example_html: '',
  source_scoring_guidance: '',
  reference_source_status: '',
  has_reference_example: 0,
};

const isFreeTextWriting = (item: QuestionFields): boolean =>
  ['writing', 'essay'].includes(codeOf(item.section_code)) &&
  ['free_text', 'writing', 'essay'].includes(codeOf(item.question_type)) &&
  item.interaction_type === 'free_text';

/** The headings are the page's own: a text that holds one was not cut apart properly. */
const isCleanText = (value: unknown): value is string =>
  typeof value === 'string' && !['\0', '原资料参考范文', '原资料评分'].some((mark) => value.includes(mark));

function sourceReference(item: QuestionFields, correctAnswer: unknown): ReferenceFields {
  const { reference_example: text, source_scoring_guidance: guidance, reference_example_html: html = '' } = item;
  // Strictly `null`: an item that lacks the field does not count as keyless, and its markup is
  // then refused.
  const keyless = item.correct_answer === null;
  const flagged = keyless && item.reference_source_status === 'invalid_source_html';
  const withheld: ReferenceFields = { ...noReference, reference_source_status: flagged ? 'invalid_source_html' : '' };

  if (!isCleanText(text) || !isCleanText(guidance) || typeof html !== 'string') return withheld;
  // The markup must read as the text to the character. `<p>春</p>` reads as "春" plus a line break,
  // so a text of "春" alone is refused. Empty markup needs no such match.
  if (html !== '' && !(keyless && plainTextOfReference(html) === text)) return withheld;
  if (hasAnswerValue(item.correct_answer) || hasAnswerValue(correctAnswer)) return withheld;
  // Guidance alone is enough to go on; the essay is then marked as absent by a 0 below.
  if (!hasVisibleText(text) && !guidance.trim()) return withheld;
  return {
    ...withheld,
    reference_example: text,
    reference_example_origin: 'source_analysis',
    reference_example_html: html,
    source_scoring_guidance: guidance,
    has_reference_example: hasVisibleText(text) ? 1 : 0,
  };
}

/** `correctAnswer` is what the question list holds as the key of this item. */
export function readReferenceFields(item: QuestionFields, correctAnswer: unknown): ReferenceFields {
  const origin = textIn(item, 'reference_example_origin');
  if (origin === 'source_analysis' && isFreeTextWriting(item)) return sourceReference(item, correctAnswer);
  if (origin) return noReference;

  const given = hasField(item, 'reference_example') ? item.reference_example : correctAnswer;
  const text = withoutTrailingBlanks(textOf(given));
  // The server's own mark of 1 counts even when the text shows nothing.
  const exists = Number(item.has_reference_example) === 1 || hasVisibleText(text);
  return { ...noReference, reference_example: text, has_reference_example: exists ? 1 : 0 };
}
