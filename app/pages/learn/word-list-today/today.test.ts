// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { study as studyWords } from '../../../../server/workbook/testLibrary';
import { newStudy } from '../../../testing/study';
import { enter, spokenOn } from '../../../testing/training';

const PAGE = '/pages/learn/word-list-today';

test("lists today's words, those that are learned first, without the words taken off the list", async () => {
  const { app, learner, bookId, entryIds } = await newStudy();
  await studyWords(learner, bookId, entryIds.slice(0, 3));
  await learner.post('/workbook/todaySelectionSave', { workbook_id: bookId, excluded_entry_ids: [entryIds[3]] });
  await enter(app, PAGE);
  expect(app.text()).toMatch(/我的词本 · 9 词\s?今日学习进度 3 \/ 9/);
  // The index counts from 0, so this is the fourth row. The fourth entry was taken off the list,
  // which moves the fifth into its place.
  await app.tap(/^播放/, 3);
  expect(spokenOn(app)).toEqual([entryIds[4]]);
});

test('a row opens the card of its own entry, not of another that is written alike', async () => {
  const { app, server, entryIds } = await newStudy();
  await enter(app, PAGE);
  await app.tap(new RegExp(`^1\\s*${server.house.dictionary.entry(entryIds[0]!)!.headword}`));
  // The id must be followed by & or the end, or a longer id with the same first digits would pass
  // too.
  expect(app.address()).toMatch(new RegExp(`^/pages/word/detail.*[?&]id=${entryIds[0]}(&|$)`));
});

test('of two loads that overlap the newer one holds, and a failed one keeps the list', async () => {
  const { app, learner, bookId, entryIds } = await newStudy();
  const comeBack = () => app.setForeground(false).then(() => app.setForeground(true));
  // The first load is stuck at the entries, with its progress read before the four words were
  // studied. If its late answer won, the page would not show 4, and if the failed load cleared the
  // list, it would show no progress.
  const release = app.network.hold('/workbook/entries');
  await enter(app, PAGE);
  await studyWords(learner, bookId, entryIds.slice(0, 4));
  await comeBack();
  release();
  app.network.offline = true;
  await comeBack();
  expect(app.text()).toContain('今日学习进度 4 / 10');
});
