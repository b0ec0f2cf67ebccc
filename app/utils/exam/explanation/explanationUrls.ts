/*
 * Builds the addresses that lead into an explanation, back to its question, and to the analysis
 * page. Ids, modes, origins and page names pass a filter for their kind, while section code, title
 * and question type are handed on as given. An explanation in review mode carries the context of
 * the analysis page with it, and the way back hands that context to the analysis builder again.
 * The origin changes its name on the way: `from` on the analysis page, `analysis_from` on the
 * explanation.
 */
import { type Fields, recordOf, textIn } from '../../records/fields';
import type { ExamFamily } from '../examFamilies';
import type { QuestionFields } from '../questions/questionFields';
import { examModes } from '../routing/examSections';
import {
  contextKeyParam,
  idListParam,
  nonNegativeIdParam,
  oneOf,
  positiveIdParam,
  withQuery,
} from '../routing/queryParams';

export const examFamilyCodes = ['jlpt', 'gaokao', 'kaoyan', 'others'] as const;

/** "review" is an explanation opened from the analysis of an ended session. */
export const explanationModes = ['subject', 'special', 'full', 'review'] as const;

export const analysisOrigins = [
  'practice-result',
  'score',
  'special-result',
  'error-stats',
  'kaoyan-score',
  'kaoyan-errors',
  'favorites',
] as const;

/**
 * A `return_page` outside this list is ignored, so an address can't name a page of its own choice.
 */
const explanationReturnPages = [
  'doing-vocab',
  'doing-grammar',
  'reading-stem',
  'reading-fill',
  'reading-image',
  'gaokao-cloze1',
  'listen-main',
  'gaokao-listen',
  'kaoyan-translate',
] as const;

export type ExplanationReturnPage = (typeof explanationReturnPages)[number];

/**
 * An unknown or missing family becomes `jlpt`. Code that must notice an unknown family has to use
 * `oneOf` with `examFamilyCodes` directly.
 */
export const familyParam = (value: unknown): ExamFamily => oneOf(examFamilyCodes, value) || 'jlpt';

/** Essays have no explanation. */
export function isWritingItem(question: unknown, sectionCode = ''): boolean {
  const item = recordOf<QuestionFields>(question);
  const kinds = (['question_type', 'questionType', 'domain_code', 'section_code'] as const).map((name) =>
    textIn(item, name),
  );
  // One matching kind is enough. The word must end there or go on with an underscore: "essay" and
  // "Essay_short" match, "essays" does not.
  return [...kinds, sectionCode].some((kind) => /^(?:essay|writing|composition)(?:_|$)/i.test(kind.trim()));
}

/** What the analysis page was opened with. It travels through an explanation and back. */
function analysisContext(query: Fields, originKey: 'from' | 'analysis_from'): Fields {
  const origin = oneOf(analysisOrigins, query['analysis_from']);
  // The fields of the error book travel only with this origin and this flag; otherwise they are
  // left out altogether.
  const errorBook = origin === 'error-stats' && query['wrong_book'] === 'true';
  return {
    [originKey]: origin,
    wrong: oneOf(['true'], query['wrong']),
    ...(errorBook && {
      wrong_book: 'true',
      wrong_item_ids: idListParam(query['wrong_item_ids']),
      wrong_question_nos: idListParam(query['wrong_question_nos']),
      wrong_context: contextKeyParam(query['wrong_context']),
      paper_key: contextKeyParam(query['paper_key']),
    }),
    shown_no: positiveIdParam(query['shown_no']),
    favorite_id: origin === 'favorites' ? positiveIdParam(query['favorite_id']) : '',
    question_type: query['question_type'],
    title: query['title'],
  };
}

/** All three builders take decoded values under the names of the query; the origin is given as `analysis_from`. */
export const buildAnalysisUrl = (query: Fields): string =>
  withQuery('/pages/exam/analysis', {
    session_id: positiveIdParam(query['session_id']),
    question_no: positiveIdParam(query['question_no']),
    source: familyParam(query['source']),
    ...analysisContext(query, 'from'),
  });

/** Empty unless the query names one question of one session. */
export function buildExplanationUrl(query: Fields, listening = false): string {
  const required = {
    mode: oneOf(explanationModes, query['mode']),
    session_id: positiveIdParam(query['session_id']),
    paper_id: nonNegativeIdParam(query['paper_id']),
    question_item_id: positiveIdParam(query['question_item_id']),
    question_no: positiveIdParam(query['question_no']),
  };
  // Looks for the empty text and not for falsy values, because a paper id of "0" is allowed.
  if (Object.values(required).includes('')) return '';
  return withQuery(listening ? '/pages/exam/listen-intensive' : '/pages/exam/reading-detail', {
    ...required,
    section_code: query['section_code'],
    return_page: oneOf(explanationReturnPages, query['return_page']),
    source: familyParam(query['source']),
    ...(required.mode === 'review' && analysisContext(query, 'analysis_from')),
  });
}

/**
 * The first match wins, so the order counts: a code with both "listen" and "vocab" in it leads to
 * `listen-main`. The words may stand anywhere in the code.
 */
const pagesByCode: readonly (readonly [RegExp, ExplanationReturnPage])[] = [
  [/listen/i, 'listen-main'],
  [/vocab|word/i, 'doing-vocab'],
  [/grammar/i, 'doing-grammar'],
  [/translat/i, 'kaoyan-translate'],
  [/cloze|completion|language_(?:use|usage|application)/i, 'gaokao-cloze1'],
];

/** The way back from an explanation that has no page below it. */
export function buildExplanationReturnUrl(query: Fields): string {
  if (query['mode'] === 'review') return buildAnalysisUrl(query);
  const source = familyParam(query['source']);
  const mode = oneOf(examModes, query['mode']) || 'full';
  const code = textIn(query, 'section_code');
  // A code that matches no pattern, such as "reading" or an empty one, leads to `reading-stem`.
  const pageOfCode = pagesByCode.find(([words]) => words.test(code))?.[1] ?? 'reading-stem';
  // Gaokao listening has a page of its own in a full exam; with mode `special` the same section
  // stays on `listen-main`.
  const heardInOneGo = pageOfCode === 'listen-main' && source === 'gaokao' && mode === 'full';
  // A listed `return_page` wins over the page worked out from the section code.
  const page = oneOf(explanationReturnPages, query['return_page']) || (heardInOneGo ? 'gaokao-listen' : pageOfCode);
  return withQuery(`/pages/exam/${page}`, {
    mode,
    session_id: positiveIdParam(query['session_id']),
    paper_id: nonNegativeIdParam(query['paper_id']),
    question_no: positiveIdParam(query['question_no']),
    source,
    section_code: code,
  });
}
