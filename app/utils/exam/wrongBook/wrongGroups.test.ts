/*
 * Checks how rows of the error book are labelled, ordered, filed under cards and summed up. The
 * tables pass one row at a time, so the expected value shows which field decided; the last test
 * merges several rows into one card.
 */
import { expect, it } from 'vitest';
import { groupWrongRecords } from './wrongGroups';
import { typeLabelsOf, wrongQuestionTypeLabel } from './wrongLabels';

// 'constructor' must not find a property that plain objects inherit.
it.each([
  [{ is_special: 1, section_code: 'Reading' }, '阅读题'],
  [{ exam: '聴解专项训练' }, '听力题'],
  [{ special_module_label: '口语' }, '综合练习题'],
  [{ is_special: 1, type: 'kanji_kana' }, '汉字读音'],
  [{ type_label: '日译汉', section_code: 'vocab' }, '日译中'],
  [{ type_label: 'internal', semantic_type: 'Grammar' }, '语法选择题'],
  [{ question_type: 'Choice_Single' }, '未分类题目'],
  [{ type: 'constructor' }, '其他题型'],
])('labels %j', (row, label) => {
  expect(wrongQuestionTypeLabel(row)).toBe(label);
});

// 拼写 has no place in the fixed order and so comes last, and the repeated listening row gives one
// label.
it('lists the labels of rows in the order of a paper', () => {
  const rows = ['spelling', 'listening', 'vocab', 'listening'].map((type) => ({ type }));
  expect(typeLabelsOf(rows)).toEqual(['文字词汇', '听力', '拼写']);
});

// The double colon in 'special::综合练习' is an empty exam set.
it.each([
  [{ id: 9, paper_title: '真题', year: '2024' }, 'row:9', '2024 年真题'],
  [{ exam_set: 'N4', special_module_code: 'Grammar' }, 'special:N4:grammar', '专项训练 - N4 语法'],
  [{ paper_id: 3, is_special: 1 }, 'special::综合练习', '专项训练 - 综合练习'],
  [{ session_id: 4, paper_title: '专项训练·语法' }, 'session:4', '专项训练·语法'],
  [{ session_id: 4, exam: '联考' }, 'title:联考', '联考'],
  [{ paper_id: 3 }, 'paper:3', '未归属试卷'],
])('files %j', (row, key, title) => {
  expect(groupWrongRecords([row])).toMatchObject([{ key, title }]);
});

it('counts a question of a card once, and dates the card by its latest error', () => {
  const paper = { paper_id: 3, paper_title: '日本語能力試験 n2' };
  // Rows 1 and 2 share item 7; rows 3 and 4 have no item id and share type and number. Four rows
  // thus count as two questions.
  const rows = [
    { id: 1, question_item_id: 7, session_id: 5, last: '2026-01-02 08:00' },
    { id: 2, question_item_id: 7, session_id: 6, last_wrong_at: '2026-03-01T10:00' },
    { id: 3, type: 'vocab', qn: 2, session_id: 5 },
    { id: 4, type: 'vocab', qn: 2 },
  ];
  expect(groupWrongRecords(rows.map((row) => ({ ...paper, ...row })))).toMatchObject([
    { ids: [1, 2, 3, 4], sessionIds: [5, 6], count: 2, latest: '2026-03-01', tags: ['JLPT', 'n2'] },
  ]);
});
