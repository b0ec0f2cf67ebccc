// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import type { QuestQuestion } from '../../../contract/quest';
import { ClassicLearner } from '../../testing/classicLearner';
import { newApp } from '../../testing/openApp';
import { newStudy } from '../../testing/study';
import { tapInTurn as tap } from '../../testing/tapInTurn';
import { nodesOf, readChallengeStatus } from './index/questMap';

describe('the quest map', () => {
  // Two stages of four words each: the second refuses with a toast until the first has been
  // studied and passed, and then becomes the current one.
  it('opens the next stage when one has been studied and passed', async () => {
    const study = await newStudy({ words: 8 });
    const { app, server, bookId } = study;
    const { db } = server.house;
    db.prepare(`INSERT INTO workbook_chapter VALUES (:bookId, 1, '一'), (:bookId, 2, '二')`).run({ bookId });
    // The comparison yields 0 or 1 in SQLite, so words up to position 4 go to chapter 1 and the
    // rest to chapter 2.
    db.prepare('UPDATE workbook_word SET chapter_no = 1 + (position > 4) WHERE workbook_id = ?').run(bookId);
    // The rows were written straight to the database, so the book's counts are brought up to date
    // by hand.
    server.house.workbooks.recount(bookId);
    const map = `/pages/quest/index?workbook_id=${bookId}`;
    await app.open(map);
    await tap(app, '第 2 关');
    expect(app.phone.toasts).toEqual(['完成前面的关卡才能解锁']);
    await tap(app, '第 1 关', '开始挑战');
    await new ClassicLearner(study).studies();
    await app.open(map);
    expect(app.text()).toMatch(/我的词本.*全部 2 关.*4 ?已学词汇.*1 ?获得星星.*1天/);
    expect([app.controls('第 1 关，已通关').length, app.controls('第 2 关，当前关卡').length]).toEqual([1, 1]);
  });

  // A failed request must show dashes, and a learner without a book a true 0.
  it('has 0 stages without a book, and no number for those that it could not load', async () => {
    const app = await newApp();
    app.network.fail('/workbook/current');
    await app.open('/pages/quest/index');
    expect(app.text()).toContain('全部 -- 关');
    await app.tap('重新加载');
    expect(app.text()).toMatch(/全部 0 关.*暂无闯关进度.*0 ?已学词汇/);
  });

  // The window of twelve starts at stage 1 while the current stage is 12 or lower. With 12 cleared
  // of 20 it starts at 13 - 6 = 7. With 63 cleared of 65, 64 - 6 = 58 would run past the end, so
  // it starts at 65 - 12 + 1 = 54. With all cleared, stage 66 would be current and no node is.
  it.each([
    { total: 5, cleared: 0, shown: [1, 5], current: 1, stars: [] },
    { total: 20, cleared: 11, shown: [1, 12], current: 12, stars: [5, 10] },
    { total: 20, cleared: 12, shown: [7, 18], current: 13, stars: [10] },
    { total: 65, cleared: 43, shown: [38, 49], current: 44, stars: [40] },
    { total: 65, cleared: 63, shown: [54, 65], current: 64, stars: [55, 60] },
    { total: 65, cleared: 65, shown: [54, 65], current: undefined, stars: [55, 60, 65] },
  ])('shows the stages $shown after $cleared of $total', ({ total, cleared, shown, current, stars }) => {
    // No current stage is given, so readChallengeStatus takes the one after the last cleared.
    const nodes = nodesOf(readChallengeStatus({ stage_total: total, stage_cleared: cleared }));
    expect([nodes[0]?.num, nodes.at(-1)?.num]).toEqual(shown);
    expect(nodes.find(({ state }) => state === 'current')?.num).toBe(current);
    expect(nodes.flatMap(({ num, badge }) => (badge === 'star' ? num : []))).toEqual(stars);
  });
});

describe('the boss fight', () => {
  // A plus is a right answer and a minus a wrong one. Each right answer takes a sixth of the
  // boss's HP, so two of six leave 67%.
  it.each([
    ['++++++', /词汇闯关\s*3.*HP 0%.*通关成功！.*答对 6 \/ 6/],
    ['----++', /词汇闯关\s*0.*HP 67%.*再答对1题获得1星.*闯关结束.*答对 2 \/ 6/],
  ])('ends after the answers %s', async (signs, end) => {
    const { app } = await newStudy();
    await app.open('/pages/quest/playing');
    for (const [at, sign] of [...signs].entries()) {
      // The right option is read from the page's state, since the test does not fix the questions.
      const right = app.state<{ question: QuestQuestion }>().question.correct_index;
      // A wrong answer is the option after the right one, and the fifth letter wraps D round to A.
      // The extra tap on 选项 A comes after the choice and must not change the count. The sixth
      // question ends with a button of its own.
      await tap(app, `选项 ${'ABCDA'[right + Number(sign === '-')]}`, '选项 A', at < 5 ? '下一题' : '完成闯关');
    }
    expect(app.text()).toMatch(end);
  });
});
