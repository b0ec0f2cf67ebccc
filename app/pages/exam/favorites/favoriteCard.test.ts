/*
 * Checks which words a favourite card shows when its row lacks names or holds internal codes
 * instead of them.
 */
import { expect, it } from 'vitest';
import { toFavoriteCard } from './favoriteCard';

it.each([
  [{}, '来源名称待补全', '类目待补全 · 题型待补全 · 题号待补全'],
  [
    { display_title: '专项练习', source_type: 'real', category: 'gaokao', question_no: 4 },
    '高考日语 · 来源名称待补全',
    '高考日语 · 题型待补全 · 第4题',
  ],
  [
    { display_title: '某卷', question_type_label: 'jlpt_vocab', detail_context: { is_special: 1, source: 'others' } },
    '文字词汇专项练习',
    '其它 · 文字词汇 · 题号待补全',
  ],
  [
    { display_title: 'N1 mock_ai', exam: '一模 阅读', display_question_no: 0, question_no: 4 },
    '一模 阅读',
    '类目待补全 · 阅读 · 题号待补全',
  ],
  [{ exam_title: '强化训练', type: 'cloze reading' }, '完形专项练习', '类目待补全 · 完形填空 · 题号待补全'],
])('shows no code and no empty title for %j', (row, displayTitle, subtitle) => {
  // A display number of 0 is not replaced by question_no 4, so the number reads as missing. No row
  // allows its detail to be viewed, so each link is empty.
  expect(toFavoriteCard(row)).toMatchObject({ displayTitle, subtitle, analysisUrl: '' });
});
