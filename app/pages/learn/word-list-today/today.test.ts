// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { study as studyWords } from '../../../../server/workbook/testLibrary';
import { newStudy } from '../../../testing/study';
import { enter, spokenOn } from '../../../testing/training';

const PAGE = '/pages/learn/word-list-today';

test("lists what is left of today's goal, without the words taken off it", async () => {
  const { app, server, learner, bookId, entryIds } = await newStudy();
  await studyWords(learner, bookId, entryIds.slice(0, 3));
  await learner.post('/workbook/todaySelectionSave', { workbook_id: bookId, excluded_entry_ids: [entryIds[3]] });
  server.house.wordStates.set(learner.id, entryIds[5]!, { familiarity: 3, mark_type: 'known' });
  await enter(app, PAGE);
  expect(app.text()).toMatch(/我的词本 · 6 词\s?今日学习进度 1 \/ 6/);
  await app.tap(/^播放/);
  expect(spokenOn(app)).toEqual([entryIds[4]]);
});

test('a row opens the card of its own entry, not of another that is written alike', async () => {
  const { app, server, entryIds } = await newStudy();
  await enter(app, PAGE);
  await app.tap(new RegExp(`^1\\s*${server.house.dictionary.entry(entryIds[0]!)!.headword}`));
  expect(app.address()).toMatch(new RegExp(`^/pages/word/detail.*[?&]id=${entryIds[0]}(&|$)`));
});

test('of two loads that overlap the newer one holds, and a failed one keeps the list', async () => {
  const { app, learner, bookId, entryIds } = await newStudy();
  const comeBack = () => app.setForeground(false).then(() => app.setForeground(true));
  const release = app.network.hold('/workbook/entries');
  await enter(app, PAGE);
  await studyWords(learner, bookId, entryIds.slice(0, 4));
  await comeBack();
  release();
  app.network.offline = true;
  await comeBack();
  expect(app.controls(/^播放/)).toHaveLength(6);
});
