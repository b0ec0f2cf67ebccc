/*
 * Checks how papers are fetched, grouped and filtered, and which address resumes an attempt. The
 * fetching tests run against a fake API that notes each request, so they can check what was asked
 * as well as what came back. The others call the functions directly with small inputs.
 */
import { describe, expect, it } from 'vitest';
import type { Parameters } from '../../../api/request/request';
import { fetchAllPaperPages, fetchPapersBySourceType, paperRowsOf } from './fetchPapers';
import { filterPaperGroups, groupPapers, noPaperFilter, tidyPaperFilter } from './paperGroups';
import { resumeUrl } from './paperRecords';

function apiOf(answer: (params: Parameters) => unknown) {
  const asked: Parameters[] = [];
  const paperList = async (params: Parameters = {}) => {
    asked.push(params);
    return { code: 1, msg: '', data: answer(params) };
  };
  return { asked, paperList };
}

describe('the list of papers', () => {
  it('is read page by page, each paper once and with the year of its group', async () => {
    // The first total, 51, needs two pages of 50; the 500 on the second must not lead to a third
    // request. Paper 1 comes twice under different id names and is kept once, and the row without
    // an id is dropped.
    const pages = [
      { total: 51, groups: [{ year: 2024, papers: [{ paper_id: 1 }, { name: 'no id' }] }] },
      { total: 500, list: [{ id: 1 }, { id: 2, year: 2020 }] },
    ];
    const api = apiOf(({ page }) => pages[Number(page) - 1]);
    // The caller's `page: 9` gives way to pages counted from 1.
    const answer = await fetchAllPaperPages(api, { page: 9 });
    expect(api.asked).toEqual([1, 2].map((page) => ({ page, page_size: 50 })));
    expect(paperRowsOf(answer)).toEqual([
      { paper_id: 1, year: 2024 },
      { id: 2, year: 2020 },
    ]);
    expect(groupPapers(answer).map(({ year }) => year)).toEqual(['2024', '2020']);
  });

  it('is not read on for somebody who has left, and an answer without one is a failure', async () => {
    // A total of 120 would take three pages of 50; the callback turns false after the second
    // request, so a third is never sent.
    const api = apiOf(() => ({ total: 120, list: [] }));
    await expect(fetchAllPaperPages(api, {}, () => api.asked.length < 2)).rejects.toThrow('paper_list_cancelled');
    expect(api.asked).toHaveLength(2);
    await expect(
      fetchAllPaperPages(
        apiOf(() => ({})),
        {},
      ),
    ).rejects.toThrow('invalid_paper_list_response');
  });

  it('holds both kinds of mock paper and no other, the newest first', async () => {
    // Paper 7 stands under both kinds and counts once, 4 is of another kind, and 9 is expected
    // before 7 within 2021.
    const list = [
      { id: 7, year: 2021, source_type: 'mock' },
      { id: 9, year: 2021, source_type: 'mock_ai' },
      { id: 7, year: 2021, source_type: 'mock_ai' },
      { id: 3, year: 2024, source_type: 'mock' },
      { id: 4, year: 2025, source_type: 'real' },
    ];
    const answer = await fetchPapersBySourceType(
      apiOf(() => ({ list })),
      {},
      'mock',
    );
    expect(paperRowsOf(answer).map(({ id }) => id)).toEqual([3, 9, 7]);
  });

  // Each expected text is a year with the ids of its papers. Difficulty 3 also finds the papers
  // that carry none, and the last row's year and month are both impossible, so nothing is
  // narrowed.
  it.each([
    [{}, ['2024:1,4', '2019:3', '其他:2']],
    [{ keyword: ' jlpt ' }, ['2024:1']],
    [{ month: '07' }, ['2024:1', '2019:3']],
    [{ year: '2019' }, ['2019:3']],
    [{ difficulty: 3 }, ['2024:4', '2019:3', '其他:2']],
    [{ year: '1899', month: '13' }, ['2024:1,4', '2019:3', '其他:2']],
  ])('is grouped by year and narrowed by %j', (typed, expected) => {
    const list = [
      { id: 2, name: '无年份' },
      { id: 3, title: '2019年07 月' },
      { id: 1, name: 'JLPT 7月', year: 2024, difficulty: 5 },
      { id: 4, name: '12月', year: 2024 },
    ];
    const groups = filterPaperGroups(
      groupPapers({ data: { list } }),
      tidyPaperFilter({ ...noPaperFilter(), ...typed }),
    );
    expect(groups.map((group) => `${group.year}:${group.list.map(({ id }) => id)}`)).toEqual(expected);
  });
});

// The first case has no section code on either side and lands on the vocabulary page. Fields that
// come out empty are expected to be absent from the address, whereas a null time stays as 0.
it.each([
  [{}, 'doing-vocab?source=jlpt&paper_id=5&mode=full&session_id=8&year=2024'],
  [
    { section_code: ' Listen ', paper_year: 1899, current_question_no: 0, time_left_sec: null },
    'listen-intro?source=jlpt&paper_id=5&mode=full&session_id=8&section_code=listen&time_left_sec=0',
  ],
  [
    { section_code: 'essay', source: 'kaoyan', current_question_no: 4 },
    'gaokao-essay?source=kaoyan&paper_id=5&mode=full&session_id=8&section_code=essay&year=2024&question=4&question_no=4',
  ],
])('resumes an attempt that stands at %j', (session, url) => {
  const known = { source: 'jlpt', paperId: 5, paperYear: 2024, sectionCode: '' };
  expect(resumeUrl({ session_id: 8, ...session }, known)).toBe(`/pages/exam/${url}`);
});
