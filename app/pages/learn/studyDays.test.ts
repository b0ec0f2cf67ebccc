// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { catalogueBook, restartBook } from '../../../server/learning/testing';
import { ClassicLearner } from '../../testing/classicLearner';
import { TestApp } from '../../testing/openApp';
import { alterTask, isOn, newStudy, sentTo, shownEntryId, type Study } from '../../testing/study';
import { recordOf } from '../../utils/records/fields';

const CREATE = '/workbook/classicPracticeCreate';

/** What the vocabulary home is told: learned today, and in the whole book. */
async function homeFigures({ learner }: Study): Promise<unknown[]> {
  const { today_plan: plan, workbook } = recordOf((await learner.get('/workbook/current')).data);
  return [recordOf(plan)['new_done'], recordOf(recordOf(workbook)['user_state'])['progress']];
}

/**
 * Returns a function, as studies takes its stopping condition in that form.
 */
const isInExercise = (app: TestApp) => () => isOn(app, 'learn/exercise');

it('takes a learner through a book in three days, and through it again', async () => {
  const study = await newStudy({ words: 28 });
  const { app, server, classic, entryIds, bookId } = study;
  const learner = new ClassicLearner(study);
  // The learner's list of cards grows through the whole test, so only those added by this round
  // are returned.
  const round = async (): Promise<number[]> => {
    const before = learner.cards.length;
    await learner.studies();
    return learner.cards.slice(before);
  };
  const nextDay = async (): Promise<void> => {
    await app.tap('返回首页');
    app.skip({ days: 1 });
    await app.open(classic);
  };

  // The goal, with two mistakes, and five words more.
  let answers = 0;
  // The counter runs through the whole test, so only the second and the ninth answer of all are
  // wrong.
  learner.errs = () => [2, 9].includes((answers += 1));
  await app.open(classic);
  expect(await round()).toEqual(entryIds.slice(0, 10));
  // Ten words are asked twice each, and the two mistakes add two answers: 20 right of 22 is 90.9,
  // shown as 91%.
  expect(app.text()).toMatch(/今日目标已完成.*今日目标 10 词，已学习 10 词.*10 \/ 10\s*已完成\s*91%/);
  await app.tap('分享');
  expect(isOn(app, 'learn/share-data')).toBe(true);
  await app.restart(classic);
  await app.tap('继续学新词');
  await app.tap('开始学习');
  expect(await round()).toEqual(entryIds.slice(10, 15));
  expect(app.text()).toMatch(/额外学习完成.*今日目标 10 词，已学习 15 词/);
  expect(await homeFigures(study)).toEqual([15, 15]);

  // The second exercise is left when two of its words have passed.
  await nextDay();
  // Ten answers finish the five words of the first exercise, and seven more pass two words of the
  // second. So the figures below are 5 + 2 = 7 for the day and 15 + 7 = 22 for the book.
  const left = learner.storedAnswers().size + 10 + 7;
  await learner.studies(() => learner.storedAnswers().size === left);
  await app.pressBack();
  await app.tap('退出');
  expect(await homeFigures(study)).toEqual([7, 22]);
  await app.open(classic);
  // Three words of the day's ten are still open after the seven that passed.
  expect(app.text()).toContain('/ 3');
  await round();
  expect(app.text()).toContain('今日目标 10 词，已学习 10 词');

  await nextDay();
  // The first two days took 15 and 10 of the 28 words, which leaves three for the last.
  expect(await round()).toEqual(entryIds.slice(25));
  expect(app.text()).toMatch(/本词书已全部学完。.*已学习 3 词/);
  await nextDay();
  expect(app.text()).toContain('词书学习完成');
  await app.tap('返回背词首页');

  // The restart happens on the server alone; the app has to notice it when the page is opened. The
  // book's progress then counts from nothing again, so both figures are 10.
  restartBook(server.house, study.learner.id, bookId);
  await app.open(classic);
  expect(await round()).toEqual(entryIds.slice(0, 10));
  expect(await homeFigures(study)).toEqual([10, 10]);
  learner.expectAnswersStored();
  // Rounds that are over must leave none of their working records on the phone.
  expect(app.storage.keys().filter((key) => /progress|active|context|resume|result|preparation/.test(key))).toEqual([]);
});

it('lets two phones share one goal', async () => {
  const study = await newStudy();
  const { app: first, server, classic, entryIds } = study;
  const learner = new ClassicLearner(study);
  await first.open(classic);
  // Five words have passed their exercise by now; the cards seen after them are known to the first
  // phone only.
  await learner.studies(() => learner.cards.length === 7);

  // The learner goes on with the app that study holds, so from here the second phone is used. It
  // starts at the sixth word, the first that the server doesn't have as learned.
  study.app = new TestApp(server, study.learner);
  await study.app.open(classic);
  expect([study.app.text().includes('1 / 5'), shownEntryId(study.app)]).toEqual([true, entryIds[5]]);
  await learner.studies();

  // The first phone still has its own unfinished round stored, and must give way to what the
  // server says.
  await first.restart(classic);
  expect(first.text()).toContain('今日目标 10 词，已学习 10 词');
  expect(await homeFigures(study)).toEqual([10, 10]);
  learner.expectAnswersStored();
});

it("carries the words that midnight has cut off into the next day's task", async () => {
  const study = await newStudy();
  const { app, classic, entryIds } = study;
  const learner = new ClassicLearner(study);
  await app.open(classic);
  // The second group is still at its cards when the day ends, so only the first five words are
  // learned.
  await learner.studies(() => learner.cards.length === 9);
  app.skip({ days: 1 });
  await app.tap('完成');
  expect(app.text()).toContain('当前学习任务已过期');
  await app.tap('返回刷词');
  await app.open(classic);
  expect([app.text().includes('1 / 10'), shownEntryId(app)]).toEqual([true, entryIds[5]]);
  await learner.studies();
  // The five words that were cut off and five new ones make the day's ten, and with the first
  // day's five that is 15 in the book.
  expect(await homeFigures(study)).toEqual([10, 15]);
});

it('begins the round of the new day on a page that stood open overnight, be it on a card or at the gate', async () => {
  const study = await newStudy();
  const { app, classic, entryIds } = study;
  const learner = new ClassicLearner(study);
  // The page is not opened again: coming back to the foreground is all that tells it of the new
  // day.
  const sleep = async () => {
    await app.setForeground(false);
    app.skip({ days: 1 });
    await app.setForeground(true);
  };
  await app.open(classic);
  await learner.studies(() => learner.cards.length === 7);
  await sleep();
  expect([app.text().includes('1 / 10'), shownEntryId(app)]).toEqual([true, entryIds[5]]);

  await learner.studies();
  await app.restart(classic);
  expect(app.text()).toContain('今日目标已完成');
  await sleep();
  await app.pass({ seconds: 1 });
  expect(app.text()).not.toContain('今日目标已完成');
  // Five words of the first day and ten of the second are learned, so the round begins at the
  // sixteenth.
  expect([app.text().includes('1 / 5'), shownEntryId(app)]).toEqual([true, entryIds[15]]);
  learner.expectAnswersStored();
});

describe('between cards and exercise', () => {
  it('every group is prepared once, and its first answer is judged before the session is there', async () => {
    const study = await newStudy();
    const { app } = study;
    const learner = new ClassicLearner(study);
    await app.open(study.classic);
    for (const group of [1, 2]) {
      // The answer to the request that creates the session is held back until arrive is called, so
      // the verdict on the first option must come from what the phone already has.
      const arrive = app.network.hold(CREATE);
      await learner.studies(() => learner.cards.length === 5 * group);
      await app.tap('选项 A');
      // Either wording will do, since option A may be right or wrong.
      expect(app.text()).toMatch(/回答正确|正确答案/);
      arrive();
      await learner.studies(() => !isOn(app, 'learn/exercise'));
    }
    const prepared = sentTo(app, '/workbook/classicPracticePrepare').map(({ entry_ids }) => String(entry_ids));
    // As many different lists as requests means that no group was prepared twice; the last request
    // was for the second group.
    expect([prepared.at(-1), new Set(prepared).size]).toEqual([String(study.entryIds.slice(5, 10)), prepared.length]);
  });

  it('a round does without all that is prepared ahead', async () => {
    const study = await newStudy();
    const { app } = study;
    alterTask(study, () => ({ classic_initial_data: undefined }));
    // The pattern hits the warm-up and prepare requests but not classicPracticeCreate, so sessions
    // can still be created. With the task's initial data gone too, the round must work without any
    // head start, and without a toast.
    app.network.faultOf = (path) => (/Warmup|PracticePre/.test(path) ? 503 : undefined);
    const learner = new ClassicLearner(study);
    await app.open(study.classic);
    await learner.studies();
    expect([app.text().includes('今日目标已完成'), app.phone.toasts]).toEqual([true, []]);
    learner.expectAnswersStored();
  });

  it('a restart of the app leads back into the same session', async () => {
    const study = await newStudy();
    const { app } = study;
    const learner = new ClassicLearner(study);
    await app.open(study.classic);
    await learner.studies(() => learner.storedAnswers().size === 3);
    await learner.reopen();
    await learner.studies(isInExercise(app));
    // Three answers were stored before the restart, so the fourth question is next.
    expect(app.text()).toMatch(/已恢复到上次练习进度.*第 4 题/);
  });

  /** Comes back from the first exercise with this result in the place of its own. */
  async function comeBack(study: Study, address: string, changes: object | null): Promise<void> {
    const { app, learner, bookId, entryIds } = study;
    await app.open(address);
    await new ClassicLearner(study).studies(isInExercise(app));
    // Scope and task are taken from the address of the exercise page itself, so the result belongs
    // to this round unless a case changes it. An address without a task gives 0.
    const { interleave_scope: scopeKey, task_id: taskId = 0 } = app.stack.pages().at(-1)!.query;
    const group = entryIds.slice(0, 5);
    const result = {
      resultVersion: 1,
      workbookId: String(bookId),
      restartGeneration: 0,
      taskId,
      scopeKey,
      endIndex: 4,
    };
    const outcome = { entryIds: group, passedEntryIds: group, questionTotal: 10, questionCorrect: 8 };
    // The changes are spread last and can replace any field. With null nothing is stored, as if
    // the exercise had been left without a result.
    if (changes) app.storage.set(`classic_interleave_result_v2_u${learner.id}`, { ...result, ...outcome, ...changes });
    await app.stack.back();
    await app.settle();
  }

  it.each([
    ['a result of the whole group leads to the next', {}, '6 / 10已学 5 词'],
    ['no result leads to its first card again', null, '1 / 10已学 0 词'],
    ['so does the result of another round', { scopeKey: 'other' }, '1 / 10已学 0 词'],
    ['and one of other words', { entryIds: [1, 2, 3, 4, 5] }, '1 / 10已学 0 词'],
  ])('%s', async (_, changes, progress) => {
    const study = await newStudy();
    await comeBack(study, study.classic, changes);
    expect(study.app.text()).toContain(progress);
  });

  it('a list goes on with the words that have not passed, also after a restart of the app', async () => {
    const study = await newStudy({ words: 10 });
    const { app, entryIds } = study;
    const address = `${study.classic}&entry_ids=${entryIds.join()}`;
    await comeBack(study, address, { passedEntryIds: [entryIds[0], entryIds[2], entryIds[4]] });
    await app.restart(address);
    const learner = new ClassicLearner(study);
    await learner.studies(isInExercise(app));
    // The second and fourth word did not pass, and the next three of the list fill the group up to
    // five. The learner is new, so cards seen before the restart are not counted.
    expect(learner.cards).toEqual([1, 3, 5, 6, 7].map((at) => entryIds[at]));
  });

  it('a chapter that is longer than a round is gone on with at the card that was open', async () => {
    const study = await newStudy();
    const { app, server, learner } = study;
    const workbook_id = catalogueBook(server.house, 'n5');
    await learner.post('/workbook/join', { workbook_id });
    app.storage.set('drillSettings', { batchSize: 8 });
    const address = `/pages/learn/classic?workbook_id=${workbook_id}&source=chapter&chapter=1&chapter_id=1`;
    await app.open(address);
    const reader = new ClassicLearner(study);
    await reader.studies(() => reader.cards.length === 7);
    const card = shownEntryId(app);
    await app.restart(address);
    // Five words are through their exercise and drop out of the round; two cards after them were
    // seen, so the third is the open one.
    expect([app.text().includes('3 / 8'), shownEntryId(app)]).toEqual([true, card]);
    await reader.studies(isInExercise(app));
    // Seven cards before the restart and three after it: none is shown a second time.
    expect(reader.cards).toHaveLength(10);
  });

  it('a task asks the server what has not passed, and keeps its counts', async () => {
    const study = await newStudy();
    const { app, entryIds } = study;
    const passed = entryIds.slice(0, 4);
    // The task must agree with the result that comeBack stores: both say that the first four words
    // have passed, which leaves six.
    alterTask(study, (task) => ({
      remaining_entry_ids: task.remaining_entry_ids.filter((id) => !passed.includes(id)),
    }));
    await comeBack(study, study.classic, { passedEntryIds: passed });
    expect([app.text().includes('1 / 6'), shownEntryId(app)]).toEqual([true, entryIds[4]]);
    await new ClassicLearner(study).studies();
    // The stored result brings 10 questions with 8 right. The six words left add two questions
    // each, all answered right: 10 + 12 = 22 and 8 + 12 = 20.
    expect(app.address()).toContain('learned=10&total=10&correct=10&question_total=22&question_correct=20');
  });

  it('words that the server adds to a short task come before the result', async () => {
    const study = await newStudy();
    const { app, classic, entryIds } = study;
    const first = entryIds.slice(0, 5);
    // The task is cut to five words only while nothing is learned today. After the first group the
    // server's own task comes through, and with it the five words more.
    alterTask(study, ({ learned_today: learned }) =>
      learned > 0
        ? {}
        : { entry_ids: first, remaining_entry_ids: first, task_count: 5, classic_initial_data: undefined },
    );
    await app.open(classic);
    await app.restart(classic);
    const learner = new ClassicLearner(study);
    await learner.studies();
    expect([learner.cards, app.address()]).toEqual([entryIds.slice(0, 10), expect.stringContaining('correct=10&')]);
  });
});
