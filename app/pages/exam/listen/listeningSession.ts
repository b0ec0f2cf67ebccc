import type { PageQuery } from '../../../../platform/platform';
import type { ExamQuestion } from '../../../utils/exam/questions/examQuestion';
import { examModes } from '../../../utils/exam/routing/examSections';
import { oneOf } from '../../../utils/exam/routing/queryParams';

/** Why the listening page cannot start from this address; empty when it can. */
export function entryFault(query: PageQuery): string {
  const mode = oneOf(examModes, query['mode']);
  if (!mode) return '缺少有效练习模式，请从试卷详情页重新进入。';
  if (mode !== 'full' && !query['section_code']?.trim()) return '专项练习缺少板块信息，请从专项入口重新进入。';
  if (mode === 'subject' && !(Number(query['paper_id']) > 0)) return '科目练习缺少试卷信息，请从试卷详情页重新进入。';
  return '';
}

/** Lays the server's answers, marks and favourites over the page's. No answer and no mark is ever taken away by that. */
export function takeOverStanding(own: Readonly<Record<number, ExamQuestion>>, loaded: readonly ExamQuestion[]): void {
  for (const { question_no, user_answer, is_marked, is_favorited, favorite_id } of loaded) {
    const question = own[question_no];
    if (!question) continue;
    question.user_answer = user_answer || question.user_answer;
    question.is_marked ||= is_marked;
    Object.assign(question, { is_favorited, favorite_id });
  }
}
