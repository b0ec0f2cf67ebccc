import { withQuery } from '../routing/queryParams';
import type { SessionId } from './answerQueue';
import type { SubmissionSummary } from './answerSheet';

const familyThemes: ReadonlyMap<string, string> = new Map([
  ['gaokao', 'purple'],
  ['kaoyan', 'blue'],
  ['others', 'orange'],
]);

/** The name of a family's colour among the result pages. */
const resultThemeOf = (source: string): string => familyThemes.get(source) ?? 'green';

export type HandIn = {
  sessionId: SessionId;
  source: string;
  summary?: SubmissionSummary;
  /** Nothing is left to ask: the dialog hands in by itself. */
  timeUp?: boolean;
} & (
  | { mode: 'full' }
  | { mode: 'special'; title: string }
  | { mode: 'subject'; paperId: string; sectionCode: string; sectionName: string }
);

function resultUrl(handIn: HandIn, theme: string): string {
  const { sessionId: session_id } = handIn;
  const source = handIn.source || 'jlpt';
  if (handIn.mode === 'special')
    return withQuery('/pages/exam/special-result', { source, title: handIn.title, session_id });
  if (handIn.mode === 'full') return withQuery('/pages/exam/score', { theme, session_id });
  const { mode, paperId: paper_id, sectionCode: section_code, sectionName: section_name } = handIn;
  return withQuery('/pages/exam/score', { mode, theme, session_id, paper_id, source, section_code, section_name });
}

/** The dialog that asks before a session is handed in, and then leads to the result page of its mode. */
export function buildSubmitDialogUrl(handIn: HandIn): string {
  const theme = resultThemeOf(handIn.source);
  const { sessionId: session_id, summary, timeUp } = handIn;
  const nextUrl = resultUrl(handIn, theme);
  return withQuery('/pages/exam/modal-submit', { ...summary, nextUrl, theme, session_id, time_up: timeUp ? 1 : '' });
}
