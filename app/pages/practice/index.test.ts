// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { catalogueBook } from '../../../server/learning/testing';
import { learnNext } from '../../../server/statistics/testing';
import { newApp, type TestApp } from '../../testing/openApp';
import { newStudy } from '../../testing/study';
import type { HomeDashboard } from './index/dashboard';

const HOME = '/pages/practice/index';

/** An own book of 20 words with 4 learned is the current one, the N4 book the next on the shelf. */
async function newHome() {
  // Both guides count as seen, so that their hints do not come up in tests of other things.
  const study = await newStudy({ guide_practice_goal: 1, guide_practice_mode: 1 });
  const { house } = study.server;
  const otherId = catalogueBook(house, 'n4');
  // The order matters: the book joined last is the current one.
  for (const id of [otherId, study.bookId]) house.workbooks.join(study.learner.id, id);
  learnNext(house, study.learner.id, 4);
  return { ...study, house, otherId };
}

/**
 * For what the text does not show, such as the id of the current book.
 */
const dashboard = (app: TestApp) => app.state<{ dashboard: HomeDashboard }>().dashboard;

/** Nothing scrolls on a phone in memory. */
async function swipeTo(app: TestApp, index: number): Promise<void> {
  // Not awaited, because some tests hold the join request, and the switch could not end before
  // they release it.
  void dashboard(app).switchBook(index);
  await app.settle();
}

/**
 * Going out of sight and back is what makes the home renew its data.
 */
async function comeBack(app: TestApp): Promise<void> {
  await app.setForeground(false);
  await app.setForeground(true);
}

describe('book, plan and totals', () => {
  it('are those of the server, are kept while they are renewed, and move on with the day', async () => {
    const { app } = await newHome();
    await app.open(HOME);
    // 4 of 20 words are 20%, and a daily goal of 10 leaves 6 for today.
    expect(app.text()).toMatch(
      /共 20 词.*已学 4 词\s*20%.*JLPT N4.*今日应背 6 词.*等待复习 0 词.*4 词\s*累计学习.*1 天/,
    );
    expect(app.phone.asked('/workbook/learningTaskWarmup')).not.toEqual([]);

    // Two requests, one for the plan and one for the totals, take a second each. Meanwhile the old
    // numbers stay, marked as being renewed.
    app.network.fail(/workbook\/current|learning\/stats/, { delayMs: 1000 }, 2);
    await comeBack(app);
    expect(app.text()).toMatch(/正在更新学习计划….*今日应背 6 词.*更新中….*4 词\s*累计学习/);

    // The answer is of yesterday when it arrives.
    app.skip({ days: 1 });
    await app.pass({ seconds: 1 });
    // The new day owes the full 10 again, and the 4 words learned yesterday are due for review.
    // Numbers of the day before would read 6 and 0.
    expect(app.text()).toMatch(/今日应背 10 词.*等待复习 4 词.*4 词\s*累计学习/);
  });

  it('lead to the next book when this one is finished, and the way into study leads back to them', async () => {
    const { app, house, learner } = await newHome();
    // Together with the 4 from newHome this makes all 20 words, so the current book is finished.
    learnNext(house, learner.id, 16);
    await learner.post('/study_setting/save', { guide_wordbook_select: 1 });
    await app.open(HOME);
    // Both modes must end at the same notice, which offers only the way back; the next book is
    // chosen from the home.
    for (const mode of ['经典模式', '极速模式']) {
      await app.tap(mode);
      await app.pass({ seconds: 1 });
      expect(app.text()).toContain('词书学习完成');
      expect(app.controls('选择新词书')).toEqual([]);
      await app.tap('返回背词首页');
      await app.pass({ seconds: 1 });
      expect(app.address()).toBe(HOME);
    }
    await app.tap('本词书已全部学完，选择新词书');
    expect(app.address()).toBe('/pages/wordbook/select?selection_mode=today');
  });

  it('of the learner before are gone before the next ones arrive', async () => {
    const { app, server } = await newHome();
    await app.open(HOME);
    app.logIn(server.learner());
    // Every request now takes 100 ms, so the page can be seen after the change of learner and
    // before the first answer.
    app.network.faultOf = () => ({ delayMs: 100 });
    await comeBack(app);
    // Two dashes stand for a number that is not known yet. A 0 would already be a statement about
    // the new learner, and is right only once the server has answered.
    expect(app.text()).toMatch(/学习计划加载中….*今日应背 -- 词.*--\s*累计学习.*排行榜加载中…/);
    // Neither the book of the learner before nor the request to choose one may show, as it is
    // still open whether this learner has a book.
    expect(app.text()).not.toMatch(/共 20 词|请选择词本/);
    await app.pass({ seconds: 1 });
    expect(app.text()).toMatch(/请选择词本.*今日应背 0 词.*0 词\s*累计学习/);
  });

  it('say that the server is gone, and all come back with one tap', async () => {
    const { app } = await newHome();
    app.network.offline = true;
    await app.open(HOME);
    expect(app.text()).toMatch(/网络连接失败.*学习计划加载失败，点击重试.*-- 词.*排行榜暂未加载/);
    // A failed load does not mean that there is no book, so the page must not ask for one.
    expect(app.text()).not.toContain('请选择词本');
    app.network.mend();
    await app.tap('学习计划加载失败，点击重试');
    // The tap was on the plan's message, but the totals have to come back with it.
    expect(app.text()).toMatch(/今日应背 6 词.*4 词\s*累计学习/);
  });

  it('lead into classic study once, however often it is tapped', async () => {
    const { app, classic } = await newHome();
    await app.open(HOME);
    // A bare click does not wait, so the tap after it comes while the first is still being
    // prepared. One page is opened on top of the home, and one task is prepared.
    app.controls('经典模式')[0]!.click();
    await app.tap('经典模式');
    expect(app.address()).toBe(classic);
    expect([app.stack.pages().length, app.phone.asked('/workbook/learningTaskPrepare').length]).toEqual([2, 1]);
  });
});

it('shows a book that was chosen on another page as soon as the server has it, however late', async () => {
  const { app, otherId } = await newHome();
  await app.open(`/pages/wordbook/index?workbook_id=${otherId}&selection_mode=today&selection_action=select`);
  // Held on its way to the server, which therefore still has the old book as the current one.
  // Until the release the home rightly shows its 6 words; nothing of the N4 book is learned today,
  // which gives 10.
  const release = app.network.hold('/workbook/join', 'request');
  await app.tap('确认词书');
  await app.open(HOME);
  await app.pass({ seconds: 12 });
  expect(app.text()).toContain('今日应背 6 词');
  release();
  await app.settle();
  expect(app.text()).toContain('今日应背 10 词');
});

describe('a swipe to another book', () => {
  it('makes it the current one, also during a load, which it ends', async () => {
    const { app, house, learner, otherId } = await newHome();
    await app.open(HOME);
    // This load is never released. The swipe must end it and finish without it, or the home would
    // go on loading.
    app.network.hold('/workbook/current');
    await comeBack(app);
    const joined = app.network.hold('/workbook/join');
    await swipeTo(app, 1);
    expect(app.text()).toMatch(/切换中….*学习计划加载中….*今日应背 -- 词/);
    await app.tap('极速模式');
    // No mode opens during the switch, when it is not settled which book would be studied.
    expect(app.address()).toBe(HOME);

    joined();
    await app.settle();
    expect(app.text()).toMatch(/今日应背 10 词/);
    expect(app.text()).not.toMatch(/学习计划|切换中/);
    // The server and the phone's own storage must name the same book, as both are asked for the
    // current one.
    expect([house.workbooks.current(learner.id)?.id, app.storage.get('current_workbook_id')]).toEqual([
      otherId,
      otherId,
    ]);
  });

  it('goes back when the server did not agree, and stays when only the plan failed', async () => {
    const { app, bookId, otherId } = await newHome();
    await app.open(HOME);
    // The join itself fails, so the server keeps the old book, and the page has to return to it
    // with its plan.
    app.network.fail('/workbook/join');
    await swipeTo(app, 1);
    expect([dashboard(app).currentBook?.id, app.phone.toasts.at(-1)]).toEqual([bookId, '切换词本失败，请重试']);
    expect(app.text()).toContain('今日应背 6 词');

    // This time the join works and only the plan is missing. Going back would show a book that is
    // no longer the server's current one, so the page stays and offers the retry.
    app.network.fail('/workbook/current');
    await swipeTo(app, 1);
    expect(dashboard(app).currentBook?.id).toBe(otherId);
    expect(app.phone.toasts.at(-1)).toBe('词本已切换，学习计划加载失败，请重试');
    await app.tap('学习计划加载失败，点击重试');
    expect(app.text()).toContain('今日应背 10 词');
  });

  it('that gets no answer closes the home for some seconds at most', async () => {
    const { app, classic } = await newHome();
    await app.open(HOME);
    // The join never arrives. After some seconds the home must show the current book's plan again
    // and let the learner into study.
    app.network.hold('/workbook/join', 'request');
    await swipeTo(app, 1);
    await comeBack(app);
    await app.pass({ seconds: 8 });
    expect(app.text()).toMatch(/今日应背 6 词/);
    await app.tap('经典模式');
    expect(app.address()).toBe(classic);
  });

  it('that arrives later than that is shown when it does', async () => {
    const { app } = await newHome();
    await app.open(HOME);
    // The page has stopped waiting after 12 seconds and shows the old plan, but the join still
    // counts once the server gets it, so the new plan must follow.
    const release = app.network.hold('/workbook/join', 'request');
    await swipeTo(app, 1);
    await comeBack(app);
    await app.pass({ seconds: 12 });
    expect(app.text()).toContain('今日应背 6 词');
    release();
    await app.settle();
    expect(app.text()).toContain('今日应背 10 词');
  });

  it('leaves for the current book when the retry finds its own deleted', async () => {
    const { app, learner, bookId, otherId } = await newHome();
    await app.open(HOME);
    app.network.fail('/workbook/current');
    await comeBack(app);
    // The book is deleted elsewhere while the page still shows it after a failed load. The retry
    // must drop it from the shelf and take the one that is left.
    await learner.post('/workbook/deleteCustom', { workbook_id: bookId });
    await app.tap('学习计划加载失败，点击重试');
    expect(dashboard(app).selectedBooks?.map(({ id }) => id)).toEqual([otherId]);
  });
});

describe('the first places', () => {
  const asked = (app: TestApp) => app.phone.asked('/leaderboard/preview').length;

  it('are renewed once a minute, but not while the home is out of sight', async () => {
    const { app, house, learner } = await newHome();
    await app.open(HOME);
    expect(app.text()).toMatch(/查看全部 ›.*4 词/);
    learnNext(house, learner.id, 3);
    // Just over a minute holds one renewal, which brings 4 + 3 = 7 words.
    await app.pass({ seconds: 62 });
    expect(app.text()).toMatch(/查看全部 ›.*7 词/);
    expect(app.text()).not.toContain('上次榜单');
    await app.setForeground(false);
    await app.pass({ minutes: 3 });
    // The opening and that one renewal make two. Three minutes out of sight add nothing.
    expect(asked(app)).toBe(2);
  });

  it('come from the phone for a day when the server fails, which is asked twice more', async () => {
    const { app } = await newHome();
    await app.open(HOME);
    // After 23 hours the board stored on the phone is still within its day, so the restarted app
    // can show it in place of the failed answer.
    app.skip({ hours: 23 });
    app.network.fail('/leaderboard/preview', 503, 99);
    await app.restart(HOME);
    await app.pass({ seconds: 30 });
    expect(app.text()).toMatch(/查看全部 ›.*4 词.*上次榜单 · \d+月\d+日 \d\d:\d\d 更新失败，重试/);
    // One request from the first opening, then three after the restart: the failed one and two
    // more tries.
    expect(asked(app)).toBe(4);

    // With the 30 seconds above, the stored board is now over a day old and may no longer be
    // shown.
    app.skip({ hours: 1 });
    await app.tap('更新排行榜');
    expect(app.text()).toContain('排行榜暂未加载，点击重试');
    app.network.mend();
    await app.tap('重新加载排行榜');
    expect(app.text()).toMatch(/查看全部 ›.*4 词/);
  });

  it('are shown on a phone whose clock is wrong', async () => {
    const { app } = await newHome();
    // The board seems to come from an hour ahead, as on a phone whose clock is slow. It must still
    // count as current: no label for an older board, and no second request.
    const board = { metric: 'words', period: 'all', source_status: 'ready', snapshot_as_of: Date.now() / 1000 + 3600 };
    app.phone.answer('/leaderboard/preview', { ...board, list: [{ user_id: 42, rank: 1, value: 12345 }] });
    await app.open(HOME);
    await app.pass({ seconds: 30 });
    expect(app.text()).toMatch(/用户42\s*12,345 词(?!.*(最近|上次)榜单)/);
    expect(asked(app)).toBe(1);
  });

  it('say so when the server has only an older board', async () => {
    const { app } = await newHome();
    // Only 5 seconds old, but the server itself calls it stale. That status, and not the age,
    // brings the label 最近榜单 and the two further requests.
    const board = { metric: 'words', period: 'all', source_status: 'stale', snapshot_as_of: Date.now() / 1000 - 5 };
    app.phone.answer('/leaderboard/preview', { ...board, list: [{ user_id: 42, rank: 1, value: 12345 }] });
    await app.open(HOME);
    await app.pass({ seconds: 30 });
    expect(app.text()).toMatch(/用户42\s*12,345 词.*最近榜单/);
    expect(asked(app)).toBe(3);
  });
});

it('guides a newcomer to a book, then to goal and modes, once for the account', async () => {
  const app = await newApp();
  // Expects one hint and closes it. The pause gives the hint time to appear, so the calls below
  // also check the order.
  const read = async (text: string) => {
    await app.pass({ ms: 500 });
    expect(app.text()).toContain(text);
    await app.tap('我知道了');
  };
  await app.open(HOME);
  await read('请先选择词本');
  // Joined past the page, which learns of it only when it comes back into sight. The hints for
  // goal and modes need a book first.
  await app.learner.post('/workbook/join', { workbook_id: catalogueBook(app.server.house, 'n5') });
  await comeBack(app);
  await read('在“设置”处设置你的学习目标');
  await read('选择你的学习模式吧！');
  // A restart loses what the page had in memory, so hints that stay away must have been recorded
  // as read.
  await app.restart(HOME);
  await app.pass({ seconds: 1 });
  expect(app.controls('我知道了')).toEqual([]);
});

it('closes the tip for one visit, or for good once the server has that', async () => {
  const { app } = await newHome();
  const close = async (how: string) => {
    await app.tap('关闭小贴士');
    await app.tap(how);
  };
  const isShown = () => app.text().includes('小贴士：');
  await app.open(HOME);
  await close('本次关闭');
  expect(isShown()).toBe(false);
  // 本次关闭 holds for one visit only: the tip is back here, or it could not be closed again below.
  await comeBack(app);
  app.network.fail('/user_tip/dismiss');
  await close('不再提示');
  // The server did not take the dismissal, so the tip returns with a message instead of seeming
  // gone for good.
  expect([isShown(), app.phone.toasts.at(-1)]).toEqual([true, '未能保存，请重试']);

  // While the dismissal is on its way, the tip stays hidden even across a new visit. The restart
  // afterwards shows that the server has kept it.
  const arrive = app.network.hold('/user_tip/dismiss', 'request');
  await close('不再提示');
  await comeBack(app);
  expect(isShown()).toBe(false);
  arrive();
  await app.restart(HOME);
  expect(isShown()).toBe(false);
});
