import { practiceApi } from '../../../api/practiceApi';
import { wrongBookApi } from '../../../api/wrongBookApi';
import { change, sinceChanged } from '../../../utils/async/lastChange';
import { toggleQuestionFavorite } from '../../../utils/exam/favoriteQuestion';
import type { AnalysisRow } from './analysisRows';

type CollectDomain = 'practice_favorite' | 'wrong_book';

/** Who comes from an error book collects questions there, all others among the favourites. Nobody judges an essay: it is no error. */
export const collectDomainOf = (from: string, { isJudged }: AnalysisRow): CollectDomain =>
  ['error-stats', 'kaoyan-errors'].includes(from) && isJudged ? 'wrong_book' : 'practice_favorite';

const thingOf = (domain: CollectDomain, { identity, sessionId }: AnalysisRow): string =>
  `${domain} ${identity} of ${sessionId}`;

/** For a question that has just been read. */
export function sinceCollected(row: AnalysisRow): void {
  for (const domain of ['practice_favorite', 'wrong_book'] as const) sinceChanged(thingOf(domain, row), row.kept);
}

/**
 * Puts a question among the favourites or into the error book, or takes it out, and marks it so in all `rows`. Gives the words for it, unless
 * another tap has followed.
 */
export async function toggleAnalysisCollect(
  row: AnalysisRow,
  domain: CollectDomain,
  rows: readonly AnalysisRow[],
  examTitle: string,
): Promise<string> {
  const keep = !row.kept[domain];
  const sending = change<Partial<AnalysisRow['kept']>>({
    thing: thingOf(domain, row),
    row: row.kept,
    to: domain === 'wrong_book' ? { wrong_book: keep } : { practice_favorite: keep, favoriteId: 0 },
    async send() {
      if (domain === 'wrong_book') {
        await wrongBookApi[keep ? 'collect' : 'uncollect']({ answer_id: row.answerId });
        return;
      }
      const context = { sessionId: row.sessionId, paperId: row.paperId, questionNo: row.number, examTitle };
      return { favoriteId: (await toggleQuestionFavorite(practiceApi, row.record, keep, context)).favorite_id };
    },
  });
  for (const same of rows) if (same.identity === row.identity) sinceChanged(thingOf(domain, row), same.kept);
  if (!(await sending)) return '';
  if (!keep) return '已取消收藏';
  return domain === 'wrong_book' ? '已收藏到错题本' : '已加入收藏夹';
}
