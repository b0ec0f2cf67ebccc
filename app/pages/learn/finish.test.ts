// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { classicTask, passWords } from '../../../server/learning/testing';
import { ClassicLearner } from '../../testing/classicLearner';
import { openApp } from '../../testing/openApp';
import { newStudy } from '../../testing/study';
import { completionSubtitle, completionTitle, readRoundFigures, readTaskCompletion } from './finish/roundResult';

// Question figures take precedence for the rate: 23 of 40 is 57.5, shown as 58, while the words to
// review are still 10 less 3. Without them the words decide, so 6 of 10 gives 60. Durations below
// a minute stay in seconds and longer ones are rounded, so 89 seconds give one minute and 150 give
// three. More correct words than the total are held to 100 percent, and a duration that is no
// number counts as zero.
it.each([
  ['', { learned: 0, total: 0, correctRate: 0, durationText: '0分钟' }],
  ['learned=12&total=&duration=59', { total: 12, correctRate: 100, mastered: 12, needReview: 0, durationText: '59秒' }],
  ['learned=8&total=10&correct=6&duration=89', { correctRate: 60, needReview: 4, durationText: '1分钟' }],
  [
    'total=10&correct=3&question_total=40&question_correct=23&duration=150',
    { correctRate: 58, needReview: 7, durationText: '3分钟' },
  ],
  ['total=10&correct=12&duration=soon', { correctRate: 100, needReview: 0, durationText: '0分钟' }],
])('reads the figures of "%s"', (query, figures) => {
  // Compares only the fields that a row names, so each row can leave out what it is not about.
  expect(readRoundFigures(Object.fromEntries(new URLSearchParams(query)))).toMatchObject(figures);
});

/**
 * `remaining_today` is text here on purpose of the cases below: it must come out as the number 8
 * in the subtitle.
 */
const state = {
  task_id: 3,
  task_type: 'daily',
  daily_goal: 30,
  learned_today: 22,
  remaining_today: '8',
  unlearned_count: 9,
};
/**
 * Spread over `state`, this keeps the 8 remaining words unless a row sets them to 0. That decides
 * between the title for the book and the one for the day's goal.
 */
const bookDone = {
  status: 'workbook_completed',
  unlearned_count: 0,
  workbook_unlearned_count: 0,
  workbook_total_count: 40,
};

it.each([
  [{ status: 'ready' }, '本轮学习尚未完成', '今日还需学习 8 词，可返回背词首页继续'],
  [{ status: 'task_completed' }, '本轮学习完成', '今日还需学习 8 词，可返回背词首页继续'],
  [{ status: 'expired', remaining_today: 0 }, '今日任务已过期', '请返回背词首页，查看新一天的学习任务'],
  [{ status: 'cancelled' }, '本轮学习已结束', '已完成的学习记录已保留，请返回背词首页'],
  [{ status: 'task_completed', task_type: 'extra' }, '额外学习完成', ''],
  [
    { status: 'ready', task_type: 'extra', remaining_today: 0 },
    '本轮学习尚未完成',
    '今日目标已达成，余下的单词留到以后学习',
  ],
  [{ ...bookDone, task_type: 'extra' }, '额外学习完成', '本词书已全部学完。'],
  [{ ...bookDone, remaining_today: 0 }, '今日目标已完成', '本词书已全部学完。'],
  [bookDone, '词书学习完成', '本词书已全部学完。'],
])('words a task with %j', (changes, ...texts) => {
  const task = readTaskCompletion({ ...state, ...changes }, 3);
  expect([completionTitle(task), completionSubtitle(task)]).toEqual(texts);
});

// Three separate grounds for refusal: a state of another task than the requested 3, an empty
// count, which must not pass as 0, and a negative count.
it.each([{ task_id: 4 }, { remaining_today: '' }, { learned_today: -1 }])('believes no state with %j', (changes) => {
  expect(() => readTaskCompletion({ ...state, status: 'ready', ...changes }, 3)).toThrow('invalid_learning_task');
});

it('claims nothing of the day until the server has told it', async () => {
  const { app, server, learner, bookId } = await newStudy();
  const task = await classicTask(learner, bookId);
  // The words are passed on the server before the page opens, so the goal is already met and only
  // the news of it is held back.
  await passWords(server.house, learner, task);
  app.network.fail('/workbook/learningTaskState');
  await app.open(`/pages/learn/finish?learned=10&task_id=${task.task_id}`);
  // The 10 / 10 comes from the address, so the round can be shown while the day is still
  // unconfirmed.
  expect(app.text()).toMatch(/学习结果待确认\s*今日进度暂未同步，可重试.*10 \/ 10\s*本轮学习记录/);
  expect(app.phone.toasts).toEqual([]);

  await app.tap('重新同步今日进度');
  expect(app.text()).toMatch(/今日目标已完成.*今日目标 10 词，已学习 10 词.*10 \/ 10\s*已完成/);
});

it('names the goal that was open where words were taken off the list', async () => {
  const { app, server, learner, bookId, entryIds } = await newStudy();
  // Saved before the task is fetched. Four of the day's ten words are taken off, which leaves the
  // goal of 6 expected below.
  await learner.post('/workbook/todaySelectionSave', {
    workbook_id: bookId,
    excluded_entry_ids: entryIds.slice(6, 10),
  });
  const task = await classicTask(learner, bookId);
  await passWords(server.house, learner, task);
  await app.open(`/pages/learn/finish?learned=6&task_id=${task.task_id}`);
  expect(app.text()).toMatch(/今日目标已完成.*今日目标 6 词，已学习 6 词/);
});

it('shows the whole of a round that was gone on with, and shares what this visit has added', async () => {
  const study = await newStudy();
  const { app, classic } = study;
  await app.open(classic);
  const reader = new ClassicLearner(study);
  await reader.studies(() => reader.cards.length === 7);
  await app.pass({ seconds: 100 });
  // A night in the pocket is no study.
  await app.setForeground(false);
  app.skip({ hours: 3 });
  await app.setForeground(true);
  await app.restart(classic);
  // Ten words with two questions each make twenty, so three answers are left for the last visit.
  // They complete the three words that the share names at the end.
  await reader.studies(() => reader.storedAnswers().size === 17);
  await app.pressBack();
  await app.tap('退出');
  await app.restart(classic);
  await app.pass({ seconds: 60 });
  await reader.studies();
  // The studied time is 100 and 60 seconds, together 160, which rounds to three minutes; the three
  // hours in the background must not be in it.
  expect(app.text()).toMatch(/10 \/ 10.*100%.*10\s?掌握单词\s?0\s?需复习\s?3分钟/);
  await app.pass({ ms: 400 });
  await app.tap('分享');
  expect(app.text()).toMatch(/3 词\s?本轮词量\s?100 %\s?正确率/);
});

it('leads from a finished book to the next', async () => {
  // Eight words are fewer than the usual goal of ten, so a single task finishes the whole book.
  const { app, server, learner, bookId } = await newStudy({ words: 8 });
  const task = await classicTask(learner, bookId);
  await passWords(server.house, learner, task);
  await app.open(`/pages/learn/finish?learned=8&task_id=${task.task_id}`);
  // The day's goal is met along with the book, so the title speaks of the goal and only the
  // subtitle of the book.
  expect(app.text()).toMatch(/今日目标已完成\s*本词书已全部学完。/);
  await app.tap('选择新词书');
  expect(app.address()).toBe('/pages/wordbook/select?selection_mode=today');
});

it('shares no round that it cannot find, and leads on', async () => {
  // Neither id leads anywhere: 1.5 is no whole number and the round result does not exist. The
  // page must still open with a plain title and a way home.
  const app = await openApp('/pages/learn/finish?learned=3&task_id=1.5&round_result_id=gone');
  expect(app.text()).toContain('学习完成！');
  await app.tap('分享');
  expect(app.phone.toasts).toEqual(['本轮成果尚未确认，暂不可分享']);
  await app.tap('返回首页');
  expect(app.address()).toBe('/pages/practice/index');
});
