/*
 * Tests the statistics over HTTP, while learning itself goes straight to the services through
 * learnNext. Each test has its own server, with a clock that it moves by hand, so streaks and
 * trends can span days. The last test covers dismissed tips, which share nothing with the diary.
 */
import { expect, it } from 'vitest';
import type { LearningCalendarMonth, LearningStatsAnswer, LearningTodaySummary } from '../../contract/statistics';
import { businessDay } from '../clock';
import { finishExam, jlptPaperText, sitExam, testPapers } from '../exam/testExam';
import { granted, ownBook, restartBook } from '../learning/testing';
import { firstWords, reviewQueue, reviewWord } from '../review/testing';
import { testServer } from '../testing';
import { learnNext } from './testing';

/**
 * A learner with eight words and no events yet. join() makes a book of their own from the given
 * entries, joins it and answers its id.
 */
async function newDiary() {
  const server = await testServer({ shipped: true });
  const { house } = server;
  const learner = server.learner();
  const words = firstWords(house, 8);
  const join = (entryIds: number[]): number =>
    house.workbooks.join(learner.id, ownBook(house, learner.id, entryIds)).id;
  const stats = async () => granted(await learner.get<LearningStatsAnswer>('/learning/stats'));
  return { ...server, server, learner, words, join, stats };
}

it('counts a word once, whatever the book, the round and the number of its reviews, and as all other answers do', async () => {
  const { house, clock, learner, words, join, stats } = await newDiary();
  const reviewDue = async (count: number) => {
    for (const row of (await reviewQueue(learner)).list.slice(0, count)) await reviewWord(learner, row, 'unknown');
  };
  const first = join(words.slice(0, 5));
  learnNext(house, learner.id, 5);
  clock.pass({ days: 1 });
  await reviewDue(5);
  // After the restart one word is learned a second time: it adds to 'learned' but not to 'words'.
  restartBook(house, learner.id, first);
  learnNext(house, learner.id, 1);
  clock.pass({ days: 1 });
  await reviewDue(2);
  // Shares two words with the first book. Of the three learned next, two are known already, so the
  // words learned rise from 5 to 6.
  const second = join(words.slice(3));
  learnNext(house, learner.id, 3);

  const { summary, period, trend, details } = await stats();
  // Seven reviews were made, five and then two, but of five different words.
  expect(summary).toEqual({ learned_words: 6, review_words: 5, streak_days: 3 });
  expect(period).toEqual({ start: businessDay(clock, -6), end: businessDay(clock) });
  // Learned/reviewed for each day: 5 on the first, 1 again and 5 reviews on the second, 3 and 2 on
  // the last.
  expect(trend.map(({ learned, reviewed }) => `${learned}/${reviewed}`).join(' ')).toBe('0/0 0/0 0/0 0/0 5/0 1/5 3/2');
  // The first book has 5 + 1 learned, more than its total of 5, and all reviews, since its words
  // were first learned there.
  expect(details).toMatchObject([
    { id: second, learned: 3, reviewed: 0, total: 5 },
    { id: first, learned: 6, reviewed: 5, total: 5 },
  ]);
  expect((await learner.get('/user/stats')).data).toMatchObject({ learned_words: 6, streak_days: 3, ranking: 1 });
  expect((await learner.get('/leaderboard/board')).data).toMatchObject({ my_value: 6 });

  await learner.post('/workbook/deleteCustom', { workbook_id: first });
  // The period now starts on the second day of study. The 5 words of the first day drop out of the
  // details and the 1 learned after the restart stays; the summary still counts everything.
  clock.pass({ days: 5 });
  expect(await stats()).toMatchObject({
    summary: { learned_words: 6, streak_days: 0 },
    details: [{ id: second }, { name: '已移除的词本', learned: 1, total: null }],
  });
});

it("tells the day's answers, and takes an exam whose time has run out for a day of study", async () => {
  const { server, house, clock, learner, words, join } = await newDiary();
  testPapers(server, [jlptPaperText(931, { vocabulary: 4 })]);
  const exam = { mode: 'full', paper_id: 931 };
  const today = async () => granted(await learner.get<LearningTodaySummary>('/learning/dashboard')).today;
  const calendar = (month: string) => learner.get<LearningCalendarMonth>('/learning/calendar', { month });
  const firstDay = businessDay(clock);

  await (await sitExam(learner, exam)).answerInOrder(['A']);
  clock.pass({ days: 2 });
  // The answer belongs to the day on which it was given, two days back, and today stays empty.
  expect((await calendar(firstDay.slice(0, 7))).data).toMatchObject({ days: [firstDay], today: businessDay(clock) });
  expect(await today()).toMatchObject({ answered: 0, plan: { today_done: 0 } });

  await finishExam(server, learner, exam, 'ABA');
  join(words);
  learnNext(house, learner.id, 2);
  // Joining another book of the same words doesn't undo the day: the 2 words learned before still
  // count as done.
  join(words);
  // Two right of three answered make 66.7.
  expect(await today()).toMatchObject({ answered: 3, right: 2, accuracy: 66.7, plan: { new_done: 2, today_done: 2 } });
  expect((await calendar('2001-01')).data.days).toEqual([]);
  // Month 13, a month of one digit and a bare wildcard all fail the pattern of the route.
  for (const month of ['2026-13', '2026-1', '%']) expect(await calendar(month)).toMatchObject({ code: 0 });
});

it('keeps a dismissed tip for that account alone', async () => {
  const { learner } = await testServer();
  const [one, other] = [learner(), learner()];
  const tip = { tip: 'learning_home' };
  // The second time finds the tip dismissed already and must succeed all the same.
  for (let time = 0; time < 2; time += 1) expect((await one.post('/user_tip/dismiss', tip)).code).toBe(1);
  expect((await one.get('/user_tip/get', tip)).data).toEqual({ ...tip, dismissed: 1 });
  expect((await other.get('/user_tip/get', tip)).data).toEqual({ ...tip, dismissed: 0 });
  expect((await one.post('/user_tip/dismiss', { tip: 'other' })).code).toBe(0);
});
