/*
 * Checks how the server's detail and the page address become the score view, and how that view
 * becomes the shared picture. The helper `shared` runs the whole chain, from scoreViewOf through
 * sharePayloadOf to sharedScoreOf, while the other expectations look at the view alone.
 */
import { expect, it } from 'vitest';
import { sharedScoreOf } from '../../../utils/exam/results/scoreShare';
import { scoreViewOf, sharePayloadOf } from './scoreView';

const shared = (query: Record<string, string>, detail: Record<string, unknown>) =>
  sharedScoreOf(sharePayloadOf(scoreViewOf(query, detail), detail));

// The first row sits just under the line: 59 × 100 = 5900 is less than 99 × 60 = 5940, so it fails
// although the printed line is rounded to 59. In the subject rows the status text stays the same
// and only the outcome tells 118.6 from 60.
it.each([
  [{ score: 59, total_score: 99 }, '不合格', '59', '合格线：59分（满分99分的60%）', 'failed'],
  [{ score: 108, total_score: 180 }, '合格！', '108', '合格线：108分（满分180分的60%）', 'passed'],
  [{ score: 87.5, total_score: 120, category: 'gaokao' }, '合格！', '87.5', '合格线：72分（满分120分的60%）', 'passed'],
  [{ score: 118.6, total_score: 180, mode: 'subject' }, '已完成', '119', '', 'passed'],
  [{ score: 60, total_score: 180, mode: 'subject' }, '已完成', '60', '', 'unjudged'],
  [{ score: 200, total_score: 180 }, '暂不判定合格', '—', '', 'unjudged'],
  [{ score: '', total_score: 180 }, '暂不判定合格', '—', '', 'unjudged'],
  [{ score: 0, total_score: 0, total_q: 0, subjective_q: 2 }, '请自行评判', '—', '', 'unjudged'],
])('judges and shares %j', (detail, statusText, scoreText, passLine, outcome) => {
  const view = scoreViewOf({}, detail);
  expect(view.statusText).toBe(statusText);
  // The note has to appear with this one status and with none of the others.
  expect(view.gradingNote.includes('试卷未设置有效分值')).toBe(statusText === '暂不判定合格');
  expect(shared({}, detail)).toMatchObject({ scoreText, passLine, outcome });
});

it('says of a subject that only that was practised', () => {
  const detail = { mode: 'subject', paper_title: 'N5 模拟卷', section_code: 'reading' };
  expect(shared({}, detail).shareLine).toBe('我在「Varnelo」完成了阅读科目练习 · N5 模拟卷');
});

it('keeps the counts of a section within its questions, and shares only sections that were judged', () => {
  const detail = {
    section_scores: [
      { section_name: '言語知識（文字・語彙）', total_q: 3, right_q: 1, blank_q: 9, accuracy: 66.6 },
      { section_code: 'reading', total_q: 2, right_q: 5 },
      { section_code: 'writing', subjective_q: 1, is_subjective: 1 },
      { section_code: 'unknown' },
    ],
  };
  // In the first row 9 blanks are cut to the 2 questions left after 1 right, so wrong is 0. The
  // section with an unknown code gets no name and drops out.
  expect(scoreViewOf({}, detail).sections).toMatchObject([
    { correct: 1, blank: 2, wrong: 0, pct: 67 },
    { name: '阅读', correct: 2, blank: null, wrong: null, pct: 100 },
    { name: '作文', count: 1, subjective: true },
  ]);
  // The bar is worked out from 1 of 3, not from the server's 66.6 that the page shows as 67.
  expect(shared({}, detail).bars).toMatchObject([
    { lines: ['言語知識', '（文字・語彙）'], percent: 33, count: '1 / 3' },
    { lines: ['阅读'], percent: 100 },
  ]);
});

it('judges a drill by its accuracy, and takes the family from the answer before the address', () => {
  const detail = { category: 'kaoyan', paper_title: 'n2 语法', accuracy: 60, total_q: 5, right_q: 3 };
  // The red theme of the address would give the family `jlpt`.
  expect(scoreViewOf({ mode: 'special', theme: 'red' }, detail).theme.family).toBe('kaoyan');
  expect(shared({ mode: 'special' }, detail)).toMatchObject({
    scoreText: '3',
    scoreSuffix: '/ 5 题',
    verdict: '表现优秀！',
    light: '#eff6ff',
    cheer: { text: expect.stringContaining('（向 N2 进发）') },
  });
});
