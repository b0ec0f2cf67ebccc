import { pageAddress } from '../../navigation/pageAddress';
import type { analysisOrigins } from '../explanation/explanationUrls';

export type AnalysisOrigin = (typeof analysisOrigins)[number];

const familyThemes: ReadonlyMap<string, string> = new Map([
  ['jlpt', 'green'],
  ['gaokao', 'purple'],
  ['kaoyan', 'blue'],
  ['other', 'orange'],
  ['others', 'orange'],
]);

/** The colour by which the score page knows a family; empty for any other word. */
export const themeOfFamily = (family: string): string => familyThemes.get(family) ?? '';

/** The page from which an analysis was opened, for an analysis that has nothing below it. */
export function analysisOriginUrl(
  origin: AnalysisOrigin,
  { sessionId: session_id, source, title }: { sessionId: string; source: string; title: string },
): string {
  if (origin === 'favorites') return '/pages/exam/favorites';
  const queries = {
    'practice-result': { session_id },
    score: { session_id, source, theme: themeOfFamily(source) || 'green' },
    'special-result': { session_id, source, title: title || '专项练习' },
    'error-stats': { theme: source, session_id },
    'kaoyan-score': { session_id },
    'kaoyan-errors': { exam_type: 'kaoyan', session_id },
  };
  return pageAddress(`/pages/exam/${origin}`, { ...queries[origin], from: 'analysis' });
}
