import { listOf, recordOf, textIn } from '../../records/fields';
import { textOf } from '../../text/textOf';
import type { QuestionFields } from '../questions/questionFields';
import { pageForSessionQuestion, resolveSectionEntry } from './answeringPages';
import { examModes, logicalSectionCode } from './examSections';
import { joinQueryParams, normalizeSessionId, oneOf, withQuery } from './queryParams';

type Value = string | number | null;

/** What answering pages tell each other in their address. Every answering page has these as its own fields. */
export interface ExamUrlQuery {
  mode?: string;
  source?: string;
  paperId?: Value;
  examTypeId?: Value;
  level?: string;
  year?: Value;
  sectionCode?: string;
  sessionId?: Value;
  question?: Value;
  /** The page to return to when the learner leaves the exam. */
  entryUrl?: string;
}

/** Checks nothing. */
export const buildExamPageUrl = (path: string, query: ExamUrlQuery): string =>
  withQuery(path, {
    mode: query.mode,
    source: query.source,
    paper_id: query.paperId,
    exam_type_id: query.examTypeId,
    level: query.level,
    year: query.year,
    section_code: query.sectionCode,
    session_id: query.sessionId,
    question: query.question,
    entryUrl: query.entryUrl,
  });

/** Empty for a section that no page serves, and when the mode lacks its paper. */
export function buildSectionStartUrl(section: unknown, query: ExamUrlQuery): string {
  const mode = oneOf(examModes, query.mode);
  const entry = mode && resolveSectionEntry(section, query.source, mode);
  const trimmed = (value: unknown) => textOf(value).trim();
  const id = (value: unknown) => (Number(value) > 0 ? trimmed(value) : '');
  const paperId = id(query.paperId);
  const examTypeId = id(query.examTypeId);
  if (!entry || !(paperId || (mode === 'special' && examTypeId))) return '';

  const year = Number(query.year);
  return buildExamPageUrl(entry.path, {
    mode,
    source: entry.source,
    paperId,
    examTypeId,
    level: trimmed(query.level),
    year: Number.isInteger(year) && year >= 1900 && year <= 2200 ? year : '',
    sectionCode: entry.sectionCode,
    sessionId: trimmed(query.sessionId),
    question: trimmed(query.question),
    entryUrl: trimmed(query.entryUrl),
  });
}

/** Starts the whole paper at its first section that has a page. */
export function buildFullExamUrl(sections: unknown, query: ExamUrlQuery): string {
  const first = listOf(sections).find((section) => resolveSectionEntry(section, query.source));
  return buildSectionStartUrl(first, { ...query, mode: 'full' });
}

/** The page of one question of a whole paper under way. A question that is not known is taken to be heard. */
export function buildFullSessionQuestionUrl(session: ExamUrlQuery, questionNo: number, item: unknown = null): string {
  const source = session.source || 'jlpt';
  const path = pageForSessionQuestion(item, source) || pageForSessionQuestion({ section_code: 'listening' }, source);
  return withQuery(path, {
    source,
    paper_id: session.paperId,
    mode: 'full',
    session_id: session.sessionId,
    question: questionNo,
    question_no: questionNo,
    exam_type_id: session.examTypeId || '',
    level: session.level,
    year: session.year || '',
    section_code: logicalSectionCode(textIn(recordOf<QuestionFields>(item), 'section_code', 'sectionCode')),
    entryUrl: session.entryUrl,
  });
}

/** Where a paper is left to when its address names no other place. */
export function paperDetailUrl({ source, paperId }: ExamUrlQuery): string {
  const page = source === 'gaokao' || source === 'kaoyan' ? source : 'paper';
  return withQuery(`/pages/exam/${page}-detail`, { source: source || 'jlpt', paper_id: paperId });
}

export const appendSessionReturnParams = (
  url: string,
  { sessionId, from }: { sessionId?: Value; from?: string },
): string => withQuery(url || '/pages/quiz/index', { session_id: sessionId, from: from || 'exam' });

const SCORE_PAGE = '/pages/exam/score';

const resultUrlWhitelist: ReadonlyMap<string, readonly string[]> = new Map([
  [SCORE_PAGE, ['theme', 'mode', 'title', 'paper_id', 'source', 'section_code', 'section_name']],
  ['/pages/exam/special-result', ['source', 'title']],
]);

function decodedOrEmpty(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return '';
  }
}

const pathOf = (url: string): string => url.split(/[?#]/)[0]!;

/** Where a hand-in leads comes from an address: only a result page is opened, and only for the session that was handed in. */
export function sanitizeResultUrl(url: unknown, sessionId: unknown): string {
  const given = textOf(url);
  const address = resultUrlWhitelist.has(pathOf(given)) ? given : decodedOrEmpty(given);
  const path = resultUrlWhitelist.has(pathOf(address)) ? pathOf(address) : SCORE_PAGE;
  const pairs = (/\?([^#]*)/.exec(address)?.[1] ?? '').split('&').map((pair) => {
    const [name = '', ...value] = pair.split('=');
    return { name: decodedOrEmpty(name), value: decodedOrEmpty(value.join('=')) };
  });
  const kept = resultUrlWhitelist.get(path)!.map((key) => [key, pairs.find(({ name }) => name === key)?.value]);
  const query = [joinQueryParams(Object.fromEntries(kept)), `session_id=${normalizeSessionId(sessionId)}`];
  return `${path}?${query.filter(Boolean).join('&')}`;
}
