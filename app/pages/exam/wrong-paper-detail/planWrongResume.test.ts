/*
 * Checks which place in a list of wrong questions is offered to a returning learner, and in which
 * words. Each saved place is written through `writeWrongResume` on a fresh fake phone, so a few
 * fields are enough. The plan then matches the record against four rows of two types.
 */
import { expect, it } from 'vitest';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { writeWrongResume, type WrongResumeRecord } from '../../../utils/exam/wrongBook/wrongResume';
import { planWrongResume } from './planWrongResume';

const records = [3, 5, 9, 12].map((qn) => ({
  qn,
  question_item_id: qn + 100,
  session_id: 8,
  typeLabel: qn < 6 ? '语法' : '阅读',
}));

const plan = (saved: Partial<WrongResumeRecord>) =>
  planWrongResume({
    saved: writeWrongResume(createFakePhone().platform.storage, 7, 'list', saved),
    records,
    typeFilters: [{ key: '语法' }, { key: '阅读' }],
    incomingParentFilterKey: 'y:2020',
  });

// Question 7 is gone, so the next higher one, 9 at index 2, is offered without the old scroll.
// Nothing is above 15, so the last row is taken. Indexes count in the filtered list.
it.each([
  [{ questionNo: 9, scrollTop: 300 }, '上次浏览到第 9 题，是否继续上次位置？', 2, 300],
  [{ questionItemId: 112, activeType: '阅读' }, '上次浏览到第 12 题（筛选：阅读），是否继续上次位置？', 1, 0],
  [{ questionNo: 7, scrollTop: 300 }, '上次浏览的第 7 题已移出错题本，已为你定位到第 9 题，是否继续浏览？', 2, 0],
  [{ questionNo: 9, activeType: '语法' }, '筛选条件已变化，已为你定位到第 5 题，是否继续浏览？', 1, 0],
  [{ questionNo: 3, parentFilterKey: 'x:2019' }, '筛选条件已变化，已为你定位到第 3 题，是否继续浏览？', 0, 0],
  [
    { questionNo: 15, activeType: '听力' },
    '筛选条件已变化，且上次浏览的第 15 题已移出错题本，已为你定位到第 12 题，是否继续浏览？',
    3,
    0,
  ],
])('a place saved as %j is offered with "%s"', (saved, message, targetIndex, targetScrollTop) =>
  expect(plan(saved)).toMatchObject({ message, targetIndex, targetScrollTop, shouldOpenAnalysis: false }),
);

it('a place is not offered at the start of a list, and leads back into the analysis', () => {
  expect(plan({ questionNo: 3, scrollTop: 30 }).reason).toBe('already_at_start');
  expect(plan({ questionNo: 5, sourcePage: 'analysis' })).toMatchObject({ shouldOpenAnalysis: true });
});
