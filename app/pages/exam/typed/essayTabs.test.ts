/*
 * Checks which question each essay tab opens. Topics are numbered from 1 in their given order, so
 * `大作文1` means that this tab opens the first topic.
 */
import { expect, it } from 'vitest';
import { essayQuestionTabs } from './essayTabs';

it.each([
  [[], '小作文0 大作文0'],
  [['我的家'], '大作文1'],
  [['第一节 大作文'], '小作文1'],
  [['300〜500字', '80 - 120字'], '小作文2 大作文1'],
  [['小作文', '应用文'], '小作文1 大作文2'],
  [['甲', '450～500', '乙'], '小作文1 大作文2'],
])('gives the topics %j the tabs %s', (topics, tabs) => {
  const essays = topics.map((item_stem, at) => ({ question_no: at + 1, set_title: '', section_intro: '', item_stem }));
  expect(
    essayQuestionTabs(essays)
      .map(({ label, questionNo }) => label + questionNo)
      .join(' '),
  ).toBe(tabs);
});
