// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { duelLetter } from '../../../server/community/testing';
import { newApp, openApp, type TestApp } from '../../testing/openApp';
import { isOn } from '../../testing/study';
import { tapInTurn as tap } from '../../testing/tapInTurn';

/** In a fresh database. */
const BATTLE = 1;

/**
 * Plays the learner's side through the page. The letter is looked up on the server for the
 * question that is open, so each answer needs the pause after it, in which the page moves on to
 * the next one.
 */
async function answer(app: TestApp, count: number, right = true): Promise<void> {
  for (let question = 0; question < count; question += 1) {
    await tap(app, `选项 ${duelLetter(app.server.house, BATTLE, app.learner.id, right)}`);
    await app.pass({ ms: 1500 });
  }
}

/** The battle page, against a learner who plays by hand. */
async function againstRival() {
  const app = await newApp();
  const { house } = app.server;
  const rival = app.server.learner().id;
  // Begun directly on the server, without a search. As the first battle in a fresh database it
  // gets the id in BATTLE.
  house.battles.begin('ranked', [rival, app.learner.id]);
  // The rival plays on the server itself, so the app's network faults do not touch its answers and
  // the app's clock does not move.
  const rivalAnswers = (count: number) => {
    for (let question = 0; question < count; question += 1) {
      house.battles.state(rival, BATTLE);
      house.battles.answer(rival, BATTLE, { option: duelLetter(house, BATTLE, rival, true), costMs: 100 });
    }
  };
  await app.open(`/pages/pk/battle?battle_id=${BATTLE}`);
  return { app, rivalAnswers };
}

describe('a duel', () => {
  it('against the trainer goes from the home to the victory and its points', async () => {
    const app = await openApp('/pages/pk/index');
    await tap(app, '请先选择对手');
    // Without an opponent the button only carries a hint, and no match may be created.
    expect(app.phone.asked('/pk/matchCreate')).toEqual([]);
    await tap(app, '积分排位', '自我训练', '开始 PK');
    expect(app.text()).toMatch(/未定级.*AI 训练师.*每题 10 秒/);
    await tap(app, '开始对战');
    await answer(app, 10);
    // A right answer gives 15 at the start or after a miss, and 25 after another right one: 15 + 9
    // × 25 = 240.
    expect(app.text()).toMatch(/胜利！.*240 : \d+.*本局得分.*\+5 ?积分/);
    await tap(app, '分享战绩');
    expect(app.phone.clipboard).toMatch(/以 240:\d+ 战胜了AI 训练师！/);
    await tap(app, '再来一局');
    expect(app.text()).toMatch(/20 ?总积分.*青铜.*100%/);
  });

  it('keeps its score through a lost answer, a cut network and a time that runs out', async () => {
    const { app, rivalAnswers } = await againstRival();
    rivalAnswers(2);
    // The server has counted the answer. The page must still arrive at 15 points and question 2
    // instead of answering question 1 twice.
    app.network.fail('/pk/battleAnswer', 'answer-lost');
    await answer(app, 1);
    expect(app.text()).toMatch(/你 ?15.*対手 ?40.*第 2 \/ 10 题/);

    app.network.offline = true;
    // This tap never reaches the server, so question 2 stays open and later runs out of time.
    await answer(app, 1);
    await app.pass({ seconds: 8 });
    app.network.mend();
    await app.pass({ seconds: 2 });
    // One toast for the whole time without a network.
    expect(app.phone.toasts.filter((toast) => toast === '加载题目失败')).toHaveLength(1);
    await app.pass({ seconds: 10 });
    expect(app.text()).toContain('时间到！');
    await app.pass({ seconds: 2 });
    await answer(app, 1, false);
    await answer(app, 7);
    // One right, one timed out, one wrong and seven right make ten questions: 15 + 0 + 0 + 15 + 6
    // × 25 = 180. The rival's two give 15 + 25 = 40.
    expect(app.text()).toMatch(/胜利！.*180 : 40/);
  });

  it('asks again for a result that equal scores do not tell', async () => {
    const { app, rivalAnswers } = await againstRival();
    rivalAnswers(9);
    await answer(app, 9);
    rivalAnswers(1);
    // Both end at 240, yet the learner has lost, so the page cannot tell the outcome from the
    // scores. It must stay and ask until the third request gets through.
    app.network.fail('/pk/battleResult', 'request-lost', 2);
    await answer(app, 1);
    expect(isOn(app, 'pk/battle')).toBe(true);
    await app.pass({ seconds: 4 });
    expect(app.text()).toMatch(/惜败.*240 : 240/);
  });

  it('ends when the other walks away', async () => {
    const { app, rivalAnswers } = await againstRival();
    await answer(app, 9, false);
    // The rival leaves nine questions open. The learner, who is through, sees no options and waits
    // until the duel is ended without those answers.
    rivalAnswers(1);
    await answer(app, 1, false);
    expect([app.controls('选项'), app.text()]).toEqual([[], expect.stringContaining('对手正在答题中...')]);
    await app.pass({ seconds: 21 });
    expect(app.text()).toMatch(/惜败.*0 : 15.*\+10 词.*本次薄弱词汇/);
  });

  it('asks and moves nothing once its page is left', async () => {
    const { app } = await againstRival();
    await tap(app, '选项 A');
    await app.pressBack();
    await app.pass({ seconds: 20 });
    // The one question for the state is that of the opening. A timer that outlived the page would
    // ask again or move the learner away from the home.
    expect([app.phone.asked('/pk/battleState').length, app.address()]).toEqual([1, '/pages/index/index']);
  });

  it('that the server refuses is left', async () => {
    // A fresh database has no battle 77. The refusal is shown once, and the page leaves by itself.
    const app = await openApp('/pages/pk/battle?battle_id=77');
    await app.pass({ seconds: 2 });
    expect([app.phone.toasts, app.address()]).toEqual([['对战不存在'], '/pages/index/index']);
  });
});

describe('the search for an opponent', () => {
  // Nobody else is searching yet, so the search stays open until a test ends it.
  async function searching(): Promise<TestApp> {
    const app = await openApp('/pages/pk/index');
    await tap(app, '随机对手', '开始 PK');
    return app;
  }

  it('gives up after twenty questions', async () => {
    const app = await searching();
    // More failures than the page may ask for, so the count of 20 is its own limit.
    app.network.fail('/pk/matchStatus', 503, 99);
    await app.pass({ seconds: 34 });
    expect([app.phone.asked('/pk/matchStatus').length, app.phone.toasts.at(-1)]).toEqual([20, '匹配超时，请重试']);
    expect(isOn(app, 'pk/index')).toBe(true);
  });

  it('takes no match that is told after it was cancelled', async () => {
    const app = await searching();
    // A second learner makes a match possible. The answer that tells of it is held until the
    // search is cancelled, and must then open no battle.
    app.server.house.matchmaking.search(app.server.learner().id, 'random', 'normal');
    const release = app.network.hold('/pk/matchStatus');
    await app.pass({ ms: 1500 });
    await tap(app, '取消匹配');
    release();
    await app.pass({ seconds: 3 });
    expect(isOn(app, 'pk/index')).toBe(true);
  });
});
