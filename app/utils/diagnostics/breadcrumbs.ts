/*
 * Keeps two short trails in the phone's storage: the pages visited and the steps of answering an
 * exam. Recording cleans the new entry, reads the trail kept so far and hands both to one function
 * that merges, shortens and stores. Whatever is read back passes the same checks as a new entry,
 * so spoilt entries drop out and old ones can be compared with new ones.
 */
import { platform } from '../../../platform/current';
import { type FieldsOf, recordsOf } from '../records/fields';
import { safeGetStorage, safeSetStorage } from '../storage/safeStorage';
import { textOf } from '../text/textOf';
import { clip } from './redactDiagnosticText';

export interface RouteBreadcrumb {
  route: string;
  at: string;
}

/** One step of answering an exam. */
export interface StudyBreadcrumb {
  event: 'answer_submit' | 'position_sync';
  /**
   * Digits as a text, also when a number was handed in: 12 becomes "12".
   */
  session_id: string;
  question_no: number;
  route: string;
  at: string;
  section_id?: string;
  section_code?: string;
  mode?: 'timed' | 'free';
}

/**
 * When more than this many entries have gathered, the oldest go first.
 */
const ROUTES = { key: 'runtime_route_breadcrumb_v1', kept: 20 };
const STUDY = { key: 'runtime_study_breadcrumb_v1', kept: 30 };

const MAX_ROUTE_LENGTH = 240;
const MAX_TIME_LENGTH = 64;
const MAX_QUESTION_NO = 100_000;

export const nowText = (): string => new Date().toISOString();
/**
 * A longer text ends up with 65 characters, since clip adds its ellipsis after the cut.
 */
export const readTime = (value: unknown): string => clip(textOf(value), MAX_TIME_LENGTH);

export function readStoredList(key: string): unknown[] {
  const stored = safeGetStorage(platform.storage, key);
  return Array.isArray(stored) ? stored : [];
}

/** A page's path with a leading slash, whatever address it came from; its query may tell what was searched for. */
export function normalizeRoute(value: unknown): string {
  const path = textOf(value)
    .trim()
    .replace(/^[a-z][a-z0-9+.-]*:\/\/[^/]*/i, '')
    .replace(/[?#].*$/s, '')
    .trim();
  // An empty path stays empty instead of becoming "/", because callers take an empty route for
  // none.
  return clip(path && !path.startsWith('/') ? `/${path}` : path, MAX_ROUTE_LENGTH);
}

export const currentRoute = (): string => normalizeRoute(platform.nav.pages().at(-1)?.route);

export function readRouteBreadcrumbs(list: unknown = readStoredList(ROUTES.key)): RouteBreadcrumb[] {
  return recordsOf<RouteBreadcrumb>(list)
    .map(({ route, at }) => ({ route: normalizeRoute(route), at: readTime(at) }))
    .filter(({ route }) => route)
    .slice(-ROUTES.kept);
}

export function readStudyBreadcrumbs(list: unknown = readStoredList(STUDY.key)): StudyBreadcrumb[] {
  return recordsOf<StudyBreadcrumb>(list)
    .map(readStudyBreadcrumb)
    .filter((step) => step !== null)
    .slice(-STUDY.kept);
}

/**
 * One to twenty digits without a leading zero; "012" gives an empty text.
 */
const readId = (value: unknown): string => /^[1-9]\d{0,19}$/.exec(textOf(value))?.[0] ?? '';

function readStudyBreadcrumb(step: FieldsOf<StudyBreadcrumb>): StudyBreadcrumb | null {
  const { event, question_no: number } = step;
  const sessionId = readId(step.session_id);
  // Number.isInteger refuses texts, so the question number has to be a real number, unlike the
  // session id.
  const isNumbered = Number.isInteger(number) && Number(number) >= 1 && Number(number) <= MAX_QUESTION_NO;
  // These three make or break the step. A faulty section or mode below is merely left out.
  if ((event !== 'answer_submit' && event !== 'position_sync') || !sessionId || !isNumbered) return null;

  const sectionId = readId(step.section_id);
  const code = textOf(step.section_code).trim().toLowerCase();
  const mode = textOf(step.mode).trim().toLowerCase();
  // Spreading an empty text or false adds no key, so the optional fields are absent rather than
  // empty. The mode "Timed" is kept as "timed", while the section code "1a" is dropped for not
  // beginning with a letter.
  return {
    event,
    session_id: sessionId,
    question_no: Number(number),
    route: normalizeRoute(step.route),
    at: readTime(step.at),
    ...(sectionId && { section_id: sectionId }),
    ...(/^[a-z][a-z0-9_-]{0,31}$/.test(code) && { section_code: code }),
    ...((mode === 'timed' || mode === 'free') && { mode }),
  };
}

/** The page that is seen, unless another one is named. */
export function recordRouteBreadcrumb(route?: string): RouteBreadcrumb[] {
  // Only undefined stands for the current page. An empty text is a route without a path: nothing
  // is recorded, and the trail comes back as it was.
  const visited = route === undefined ? currentRoute() : normalizeRoute(route);
  const earlier = readRouteBreadcrumbs();
  return visited ? append(ROUTES, earlier, { route: visited, at: nowText() }) : earlier;
}

export function recordStudyBreadcrumb(
  fields: Partial<Record<Exclude<keyof StudyBreadcrumb, 'at'>, unknown>>,
): StudyBreadcrumb[] {
  // The time is set last and is always that of this call. The step is cleaned before it is
  // compared, as the stored ones were.
  const step = readStudyBreadcrumb({ ...fields, route: fields.route ?? currentRoute(), at: nowText() });
  const earlier = readStudyBreadcrumbs();
  return step ? append(STUDY, earlier, step) : earlier;
}

/** The same step again only moves the time of the last one. */
function append<Step extends { at: string }>({ key, kept }: typeof ROUTES, earlier: Step[], step: Step): Step[] {
  // Comparing as JSON works because both steps were built by the same reader, with their keys in
  // the same order. In an empty trail there is no last step, and the comparison fails as it
  // should.
  const sameStep = (other: Step | undefined): boolean =>
    JSON.stringify({ ...other, at: '' }) === JSON.stringify({ ...step, at: '' });
  const list = [...(sameStep(earlier.at(-1)) ? earlier.slice(0, -1) : earlier), step].slice(-kept);
  // The new list is answered whether or not the storage could take it.
  safeSetStorage(platform.storage, key, list);
  return list;
}
