import type { PageQuery } from '../../../../platform/platform';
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
