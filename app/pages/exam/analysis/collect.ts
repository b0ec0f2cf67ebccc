import { practiceApi } from '../../../api/practiceApi';
import { wrongBookApi } from '../../../api/wrongBookApi';
import { toggleQuestionFavorite } from '../../../utils/exam/favoriteQuestion';
import type { AnalysisRow } from './analysisRows';

/** Who comes from an error book collects questions there, all others among the favourites. Nobody judges an essay: it is no error. */
export const collectDomainOf = (from: string, { isJudged }: AnalysisRow): keyof AnalysisRow['kept'] =>
  ['error-stats', 'kaoyan-errors'].includes(from) && isJudged ? 'wrong_book' : 'practice_favorite';

/** Puts a question among the favourites or into the error book, or takes it out, and marks it so in all `rows`. Gives the words for it. */
export async function toggleAnalysisCollect(
  row: AnalysisRow,
  domain: keyof AnalysisRow['kept'],
  rows: readonly AnalysisRow[],
  examTitle: string,
): Promise<string> {
  const keep = !row.kept[domain];
  let { favoriteId } = row;
  if (domain === 'wrong_book') {
    await wrongBookApi[keep ? 'collect' : 'uncollect']({ answer_id: row.answerId });
  } else {
    const context = { sessionId: row.sessionId, paperId: row.paperId, questionNo: row.number, examTitle };
    const question = { ...row.record, favorite_id: favoriteId };
    favoriteId = (await toggleQuestionFavorite(practiceApi, question, keep, context)).favorite_id;
  }
  for (const same of rows.filter(({ identity }) => identity === row.identity)) {
    same.kept[domain] = keep;
    same.favoriteId = favoriteId;
  }
  if (!keep) return '已取消收藏';
  return domain === 'wrong_book' ? '已收藏到错题本' : '已加入收藏夹';
}
