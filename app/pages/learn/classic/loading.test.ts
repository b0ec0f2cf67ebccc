// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { refuse, succeed } from '../../../../platform/fake/fakePlatform';
import { classicTask, passWords, restartBook } from '../../../../server/learning/testing';
import { ClassicLearner } from '../../../testing/classicLearner';
import { openApp } from '../../../testing/openApp';
import { alterTask, newStudy, sentTo, shownEntryId, type Study } from '../../../testing/study';

const PREPARE = '/workbook/learningTaskPrepare';
const STATE = '/workbook/learningTaskState';
const POLL = '/workbook/learningTaskPreparationState';

/**
 * Counts different tokens, not requests: a request repeated under the same token adds nothing.
 */
const tokensSent = ({ app }: Study) => new Set(sentTo(app, PREPARE).map(({ client_token }) => client_token)).size;
/**
 * Counts the rows on the server, which shows whether a repeated request has made a second task.
 */
const taskCount = ({ server }: Study) => server.house.db.prepare('SELECT count(*) FROM learning_task').pluck().get();

describe("today's task", () => {
  it('is of the current book, and shows its first card without asking for words or cards', async () => {
    const { app, entryIds } = await newStudy();
    // Every request with "entries" in its path is lost, so the card can only show if its words
    // came with the task.
    app.network.faultOf = (path) => (/entries/.test(path) ? 'request-lost' : undefined);
    await app.open('/pages/learn/classic');
    expect(app.text()).toContain('1 / 10');
    expect(shownEntryId(app)).toBe(entryIds[0]);
  });

  it('is loaded in slices where it comes without its words, and only the one that failed is asked for again', async () => {
    const study = await newStudy({ words: 130, daily_goal: 120 });
    const { app, entryIds } = study;
    // Without its initial data the task has to fetch its words in slices, and the shortfall brings
    // up the notice about missing words.
    alterTask(study, () => ({ classic_initial_data: undefined, content_shortfall_count: 2 }));
    let slices = 0;
    // Only the third request fails. Three slices at first and one after the reload make 4; loading
    // everything again would make 6.
    app.network.faultOf = (path) => (path === '/workbook/entries' && ++slices === 3 ? 503 : undefined);
    await app.open(study.classic);
    expect(app.text()).toContain('学习服务暂时繁忙');
    await app.tap('重新加载');
    expect(app.text()).toMatch(/1 \/ 120.*部分单词暂不可用，本次安排 120 个词/);
    expect([shownEntryId(app), slices]).toEqual([entryIds[0], 4]);
  });

  it.each(['asc', 'random'] as const)(
    'goes on at the same card after a restart of the app, in %s order',
    async (sort_order) => {
      const study = await newStudy({ sort_order });
      const { app, classic } = study;
      await app.open(classic);
      await app.tap('下一词');
      await app.tap('下一词');
      const card = shownEntryId(app);
      await app.restart(classic);
      expect(app.text()).toMatch(/3 \/ 10.*已学 2 词/);
      // A count of 1 shows that the restart took up the task that was left and did not make
      // another.
      expect([shownEntryId(app), taskCount(study)]).toEqual([card, 1]);
    },
  );

  it.each(['asc', 'random'] as const)(
    'goes on at the same card after a restart in its second group, in %s order',
    async (sort_order) => {
      const study = await newStudy({ sort_order });
      const { app, classic } = study;
      await app.open(classic);
      const reader = new ClassicLearner(study);
      // Eight cards are the five of the first group and three of the second. After the restart the
      // count runs over the five words that remain, hence 4 / 5 with 3 learned.
      await reader.studies(() => reader.cards.length === 8);
      const card = shownEntryId(app);
      await app.restart(classic);
      expect(shownEntryId(app)).toBe(card);
      expect(app.text()).toMatch(/4 \/ 5.*已学 3 词/);
    },
  );

  it('ends on the result where the phone has all its words as practised', async () => {
    const { app, classic, entryIds } = await newStudy();
    await app.open(classic);
    await app.tap('下一词');
    const key = app.storage.keys().find((one) => one.startsWith('classic_progress_v2'))!;
    // Indexes begin at 0, so 9 is the tenth and last word. The server knows of no exercise, which
    // is why the result page calls the round unfinished.
    app.storage.set(key, { restartGeneration: 0, practicedThrough: 9, practicedEntryId: entryIds[9] });
    await app.restart(classic);
    expect(app.address()).toContain('/pages/learn/finish');
    expect(app.text()).toContain('本轮学习尚未完成');
  });

  it('is made once, however many answers are lost', async () => {
    const study = await newStudy();
    const { app, classic } = study;
    app.network.fail(PREPARE, 'answer-lost', 4);
    await app.open(classic);
    await app.pass({ seconds: 3 });
    expect(app.text()).toContain('请检查网络后重试');
    await app.restart(classic);
    await app.pass({ seconds: 1 });
    expect(app.text()).toContain('1 / 10');
    // The tries before and after the restart must share one token, or the server could not tell
    // them from a wish for a second task.
    expect([tokensSent(study), taskCount(study)]).toEqual([1, 1]);
  });

  it.each<[string, (study: Study) => unknown]>([
    ['the server no longer knows it', ({ app }) => app.phone.answer(STATE, refuse('learning_task_not_found'))],
    ['its day is over', ({ app }) => app.skip({ days: 1 })],
    ['another phone has begun one', ({ learner, bookId }) => classicTask(learner, bookId)],
    [
      'the book was restarted elsewhere',
      ({ server, learner, bookId }) => restartBook(server.house, learner.id, bookId),
    ],
  ])('gives way to a new one when %s', async (_, end) => {
    const study = await newStudy();
    const { app, classic } = study;
    await app.open(classic);
    await app.tap('下一词');
    // The page is left before the task ends, so the next visit finds a stored task that it has to
    // give up.
    await app.pressBack();
    await end(study);
    await app.open(classic);
    expect(app.text()).toContain('1 / 10');
    // The second token shows that a new task was asked for, and not the old request repeated.
    expect(tokensSent(study)).toBe(2);
  });

  it('can be loaded again when midnight passes on the way', async () => {
    const { app, classic } = await newStudy();
    // Holds the answer back until arrive is called, so that the day can change while the request
    // is under way.
    const arrive = app.network.hold(PREPARE);
    await app.open(classic);
    app.skip({ days: 1 });
    arrive();
    await app.settle();
    expect(app.text()).toContain('日期或词本已变化，请返回重新进入');
    await app.tap('重新加载');
    expect(app.text()).toContain('1 / 10');
  });

  it.each([-1, 1])('is studied on a phone whose date is off by %s days', async (days) => {
    const { app, server, classic } = await newStudy();
    // The server moves the opposite way: for 1 its clock goes back a day, which leaves the phone
    // one day ahead.
    server.clock.pass({ days: -days });
    app.logIn(app.learner);
    await app.open('/pages/practice/index');
    await app.open(classic);
    expect(app.text()).toContain('1 / 10');
    await app.tap('下一词');
    await app.restart(classic);
    expect(app.text()).toContain('2 / 10');
  });

  it('is not begun on a phone that cannot remember it, nor without a login', async () => {
    const { app, classic, server } = await newStudy();
    app.phone.storageFull = true;
    // loadRoundWords does not go on with a task whose reference cannot be stored, since a restart
    // could not find it again.
    await app.open(`${classic}&order=workbook`);
    expect(app.text()).toContain('本机任务暂无法保存，请释放空间后重试');

    const guest = await openApp(classic, { server, learner: null });
    expect(guest.text()).toContain('请登录后重新进入学习');
    await guest.tap('去登录');
    expect(guest.address()).toBe('/pages/login/index');
  });
});

/** Ours is done at once. Answers in the place of the server how far a preparation has got, and gives the way to change that. */
function hinder({ app }: Study, first: object) {
  let record = first;
  // The fields of record come last and override the defaults, as attempt_no 2 does in the test of
  // failures. They are read at each request, so a change takes effect with the next one.
  const answer = () => succeed({ prepare_id: 7, attempt_no: 1, retry_after_ms: 500, ...record });
  app.phone.answer(PREPARE, answer);
  app.phone.answer(POLL, answer);
  return (next: object) => void (record = next);
}

describe('a preparation that takes its time', () => {
  it('is followed, also across a restart of the app', async () => {
    const study = await newStudy();
    const { app, learner, bookId, classic } = study;
    const getTo = hinder(study, { state: 'queued' });
    await app.open(classic);
    expect(app.text()).toMatch(/正在等待准备\s*正在安排本轮单词/);
    getTo({ state: 'preparing' });
    await app.restart(classic);
    expect(app.text()).toMatch(/正在准备本轮单词\s*正在检查学习内容/);
    getTo({ state: 'ready', task: await classicTask(learner, bookId) });
    // The answers ask for a pause of 500 ms, so one second leaves time for a poll.
    await app.pass({ seconds: 1 });
    expect(app.text()).toContain('1 / 10');
    // One request for both visits: the second visit follows the stored preparation by polling.
    expect(app.phone.asked(PREPARE)).toHaveLength(1);
  });

  it('is begun anew, without a word, when another has taken its place since the last visit', async () => {
    const study = await newStudy();
    const { app, classic } = study;
    const getTo = hinder(study, { state: 'queued' });
    await app.open(classic);
    await app.pressBack();
    getTo({ state: 'superseded' });
    // From here the server itself answers PREPARE, while POLL still reports the old preparation as
    // superseded.
    app.phone.unscript(PREPARE);
    await app.open(classic);
    expect(app.text()).toContain('1 / 10');
    expect(tokensSent(study)).toBe(2);
  });

  it('can be called off', async () => {
    const study = await newStudy();
    const { app, classic } = study;
    hinder(study, { state: 'queued' });
    app.phone.answer('/workbook/learningTaskPreparationCancel', { state: 'cancelled' });
    await app.open(classic);
    expect(await app.state<{ cancelDailyPreparation(): Promise<boolean> }>().cancelDailyPreparation()).toBe(true);
    await app.pass({ seconds: 4 });
    // Four seconds are eight times the pause of 500 ms, so a timer left running would show up here
    // as a poll.
    expect(app.phone.asked(POLL)).toEqual([]);
    // A reference left in the storage would make the next visit follow the cancelled preparation.
    expect(app.storage.keys().filter((key) => key.startsWith('learning_preparation'))).toEqual([]);
  });

  // The last column counts tokens: a retryable failure is taken up again under the same token, a
  // final one needs a new one.
  it.each([
    ['retryable', '本轮单词准备失败，请点击重新加载', 1],
    ['final', '本轮单词暂时无法准备，请返回重试', 2],
  ])('leaves a way on after a %s failure', async (kind, text, tokens) => {
    const study = await newStudy();
    const { app, learner, bookId, classic } = study;
    const getTo = hinder(study, { state: 'failed', retryable: Number(kind === 'retryable') });
    await app.open(classic);
    expect(app.text()).toContain(text);
    getTo({ state: 'ready', attempt_no: 2, task: await classicTask(learner, bookId) });
    await app.tap('重新加载');
    expect(app.text()).toContain('1 / 10');
    expect(tokensSent(study)).toBe(tokens);
  });
});

describe('the gate', () => {
  async function atGate(words: number): Promise<Study> {
    const study = await newStudy({ words });
    // The ten words of today's task pass on the server before the page opens, so the visit begins
    // at the gate.
    await passWords(study.server.house, study.learner, await classicTask(study.learner, study.bookId));
    await study.app.open(study.classic);
    return study;
  }

  it('offers as many extra words as the book has left', async () => {
    const { app, entryIds } = await atGate(13);
    expect(app.text()).toMatch(/今日目标已完成\s*今日目标 10 词，已学习 10 词/);
    await app.tap('继续学新词');
    // Of 13 words 10 are learned, so 3 are left and the choice of 5 is out of reach.
    expect(app.controls('5 词')[0]).toHaveProperty('disabled', true);
    for (const [typed, objection] of [
      ['4', '本词书仅剩 3 个未学单词，最多可选 3 词'],
      ['2a', '请输入大于 0 的整数'],
    ] as const) {
      await app.fill('请输入 1–3 的整数', typed);
      await app.tap('开始学习');
      expect(app.text()).toContain(objection);
    }
    // The space in front is accepted. The extra words follow the ten that are learned, so the
    // first is the one at index 10.
    await app.fill('请输入', ' 2');
    await app.tap('开始学习');
    expect(app.text()).toContain('1 / 2');
    expect(shownEntryId(app)).toBe(entryIds[10]);
  });

  it('can be used again after a failure, and the extra words that were asked for survive a restart', async () => {
    const { app, classic } = await atGate(40);
    await app.tap('继续学新词');
    await app.tap('20 词');
    app.network.fail(PREPARE, 'answer-lost', 3);
    await app.tap('开始学习');
    // Cancelling is blocked while the request is under way; once the tries have failed, the form
    // can be used again.
    expect(app.controls('取消')[0]).toHaveProperty('disabled', true);
    await app.pass({ seconds: 3 });
    expect(app.phone.toasts).toEqual(['任务准备失败，请重试']);
    expect(app.controls('开始学习')[0]).toHaveProperty('disabled', false);
    await app.restart(classic);
    // The 20 words come up at once, without another choice at the gate.
    expect(app.text()).toContain('1 / 20');
  });

  it('leads home from a finished book', async () => {
    const { app } = await atGate(10);
    expect(app.text()).toContain('本词书已全部学完。');
    await app.tap('返回背词首页');
    expect(app.address()).toBe('/pages/practice/index');
  });

  it('tries again where no word could be made into questions', async () => {
    const study = await newStudy();
    let isUnavailable = true;
    // The change applies only while the flag is up; the empty object then lets the server's answer
    // through as it is.
    alterTask(study, () =>
      isUnavailable ? { status: 'classic_content_unavailable', task_id: 0, entry_ids: [], task_count: 0 } : {},
    );
    await study.app.open(study.classic);
    expect(study.app.text()).toContain('剩余单词暂时无法出题');
    isUnavailable = false;
    await study.app.tap('重新尝试');
    // Index 1 is the second request, the one sent by the tap. It has to carry retry_failed.
    expect(sentTo(study.app, PREPARE)[1]).toMatchObject({ retry_failed: 1, attempt_no: 1 });
    expect(study.app.text()).toContain('1 / 10');
  });

  it('plans anew what remains of a task that can form no group', async () => {
    const study = await newStudy();
    const { app, server, learner, bookId, entryIds } = study;
    const task = await classicTask(learner, bookId);
    await passWords(server.house, learner, task, entryIds.slice(0, 6));
    // Only the old task is changed, recognised by its id. The one planned anew comes through as it
    // is and holds the 4 words left of 10 after 6 have passed.
    alterTask(study, ({ task_id }) => (task_id === task.task_id ? { meaning_pair_entry_ids: [entryIds[9]] } : {}));
    await app.open(`${study.classic}&task_id=${task.task_id}`);
    expect(app.text()).toContain('本次剩余题目需重新安排');
    await app.tap('重新安排剩余任务');
    expect(app.text()).toContain('1 / 4');
  });
});

describe('a list of words', () => {
  it('is studied in the order of its selection', async () => {
    const { app, classic, entryIds } = await newStudy();
    // The word at index 7 is named before that at index 2, against the order of the book, so the
    // first card tells which order was kept.
    await app.open(`${classic}&entry_ids=${encodeURIComponent([entryIds[7], entryIds[2]].join())}`);
    expect(app.text()).toContain('1 / 2');
    expect(shownEntryId(app)).toBe(entryIds[7]);
  });

  // With 5 words passed, the first row goes on at the sixth of the same 20. In the second, 5 more
  // pass on the server meanwhile, so the stored place no longer fits and the 15 begin at index 10.
  it.each([
    ['goes on after the group that has passed', 20, 0, '6 / 20'],
    ['begins at its first open word when it is of other words by now', 15, 5, '1 / 15'],
  ])('of a stage that was left %s', async (_, batchSize, learnedMeanwhile, progress) => {
    const study = await newStudy();
    const { app, learner, server, bookId, classic, entryIds } = study;
    const stage = `${classic}&stage_no=1`;
    app.storage.set('drillSettings', { batchSize });
    await app.open(stage);
    await new ClassicLearner(study).studies(() => shownEntryId(app) === entryIds[5]);
    if (learnedMeanwhile) {
      await passWords(server.house, learner, await classicTask(learner, bookId), entryIds.slice(5, 10));
    }

    await app.restart(stage);
    expect(app.text()).toContain(progress);
    expect(shownEntryId(app)).toBe(entryIds[5 + learnedMeanwhile]);
  });

  // The first row is one word over the limit of 50. In the second, 5 ids are asked for and 4
  // found, so loadList reports 1 as lost.
  it.each([
    [51, [], '本轮最多学习 50 个单词'],
    [4, [99_999_999], '所选单词中有 1 个已失效，请返回重新选择'],
  ])('of %i words and the ids %j is refused', async (words, others, text) => {
    const { app, classic, entryIds } = await newStudy({ words });
    await app.open(`${classic}&entry_ids=${[...entryIds, ...others].join()}`);
    expect(app.text()).toContain(text);
  });
});

it('removes what earlier versions have left, and nothing else', async () => {
  const { app, classic } = await newStudy();
  // The first two names carry no version and must go; the last two have v2 in them and must stay,
  // though they belong to another account.
  const keys = [
    'classic_progress_3_x',
    'classic_exercise_context',
    'classic_progress_v2_u9_x',
    'classic_exercise_context_v2_u9',
  ];
  for (const key of keys) app.storage.set(key, {});
  await app.open(classic);
  // An empty object counts as true, so the filter keeps exactly the keys that are still stored.
  expect(keys.filter((key) => app.storage.get(key))).toEqual(keys.slice(2));
});
