import { describe, expect, it } from 'vitest';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { planWrongResume } from '../../../pages/exam/wrong-paper-detail/planWrongResume';
import {
  clearWrongResume,
  decodeTitleParam,
  parseIdListParam,
  readWrongBrowseContext,
  readWrongResume,
  writeWrongBrowseContext,
  writeWrongResume,
  wrongResumeContextKey,
  type WrongResumeRecord,
} from './wrongResume';

const newStorage = () => createFakePhone().platform.storage;
const records = [3, 5, 9, 12].map((qn) => ({
  qn,
  question_item_id: qn + 100,
  session_id: 8,
  typeLabel: qn < 6 ? '语法' : '阅读',
}));

describe('a place in the error book', () => {
  it('is kept for each learner and list, field by field, for the newest 60 lists', () => {
    const storage = newStorage();
    const key = wrongResumeContextKey({ paperId: '12', sessionId: 99 });
    expect([key, wrongResumeContextKey({ tab: 'special' })]).toEqual(['section:paper:12', 'special:title:unknown:all']);
    writeWrongResume(storage, 7, key, { questionNo: 5, scrollTop: 80.6 });
    writeWrongResume(storage, 7, key, { sourcePage: 'analysis', questionNo: undefined });
    expect(readWrongResume(storage, 7, key)).toMatchObject({ questionNo: 5, scrollTop: 81, sourcePage: 'analysis' });
    expect([readWrongResume(storage, 8, key), writeWrongResume(storage, 0, key, {})]).toEqual([null, null]);

    for (let list = 1; list <= 60; list += 1) writeWrongResume(storage, 7, `list ${list}`, { updatedAt: list });
    clearWrongResume(storage, 7, 'list 3');
    const kept = [key, 'list 1', 'list 2', 'list 3'].map((name) => readWrongResume(storage, 7, name) !== null);
    expect(kept).toEqual([true, false, true, false]);
  });

  it('hands the shown rows to the analysis', () => {
    const storage = newStorage();
    const key = writeWrongBrowseContext(storage, 7, { paperKey: 'section:paper:12', entries: [...records, { id: 4 }] });
    const context = readWrongBrowseContext(storage, 7, key);
    expect(context?.entries.map(({ questionNo }) => questionNo)).toEqual([3, 5, 9, 12]);
    expect(context?.sessionIds).toEqual([8]);
    expect(parseIdListParam('3%252C4,3,0,-1,2.5')).toEqual([3, 4]);
    expect(['A%26amp%3BB', '%&lt;'].map(decodeTitleParam)).toEqual(['A&B', '%<']);
  });

  const plan = (saved: Partial<WrongResumeRecord>) =>
    planWrongResume({
      saved: writeWrongResume(newStorage(), 7, 'list', saved),
      records,
      typeFilters: [{ key: '语法' }, { key: '阅读' }],
      incomingParentFilterKey: 'y:2020',
    });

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
  ])('saved as %j is offered with "%s"', (saved, message, targetIndex, targetScrollTop) =>
    expect(plan(saved)).toMatchObject({ message, targetIndex, targetScrollTop, shouldOpenAnalysis: false }),
  );

  it('is not offered at the start of a list, and leads back into the analysis', () => {
    expect(plan({ questionNo: 3, scrollTop: 30 }).reason).toBe('already_at_start');
    expect(plan({ questionNo: 5, sourcePage: 'analysis' })).toMatchObject({ shouldOpenAnalysis: true });
  });
});
