// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newExamApp } from '../../testing/exams';
import { openApp, type TestApp } from '../../testing/openApp';

/**
 * Choosing an option is not yet an answer; it counts only once it is confirmed. Tests that tap an
 * option alone rely on this.
 */
async function answer(app: TestApp, option: string): Promise<void> {
  await app.tap(option);
  await app.tap('确认答案');
}

it('judges the sample questions, of which none can be answered twice', async () => {
  const app = await openApp('/pages/test/doing');
  // The second of these is wrong, the others are right. With the fifth question skipped that gives
  // 3 of 5, or 60 points, and 3 of the 4 answered, or 75%.
  for (const option of ['借りました', 'あけて', 'Aりょこう', '予約']) {
    await answer(app, option);
    await app.tap('下一题');
  }
  await app.tap('1');
  await app.tap('下一题');
  // Back at the second question, the right option is tapped after the wrong one was confirmed. No
  // confirm button may appear, and the result must still count the mistake.
  await app.tap('つけて');
  expect(app.controls('确认答案')).toEqual([]);
  await app.tap('5');
  await app.tap('跳过');
  expect(app.text()).toMatch(/恭喜通过！60分.*正确 3.*错误 1.*跳过 1.*75%/);
});

it('hands in what was confirmed one tick after its time is over', async () => {
  const app = await openApp('/pages/test/doing?duration_sec=2');
  await answer(app, '借りました');
  await app.tap('下一题');
  // Chosen but not confirmed, so it counts as skipped: one right answer of five gives 20 points
  // and 4 skipped.
  await app.tap('つけて');
  // At this point the clock already shows 00:00 but the paper is still open; the next tick hands
  // it in.
  await app.pass({ ms: 2500 });
  expect(app.text()).toContain('00:00');
  await app.pass({ seconds: 1 });
  expect(app.address()).toBe('/pages/test/result?session_id=0&score=20&correct=1&wrong=0&skip=4&total=5');
});

it("lists the learner's results, and starts with the level that was chosen first", async () => {
  const { app, finish } = await newExamApp();
  // Six answers for seven questions: five right, one wrong, one left out. The list of mistakes
  // holds the wrong and the skipped one, hence 2.
  await finish('AAAAAB');
  await app.open('/pages/test/index');
  await app.tap(/JLPT N3 第\d+卷（Varnelo 自编） · 7题/);
  expect(app.text()).toMatch(/再接再厉！56分.*正确 5.*错误 1.*跳过 1/);
  for (const way of ['查看错题解析', '复习错题']) {
    await app.tap(way);
    expect(app.text()).toContain('错题（共2题）');
    await app.pressBack();
  }
  await app.pressBack();
  // N3 is tapped first and again last, yet the papers open at N1: the later tap does not put N3
  // ahead of the levels chosen before it.
  for (const name of ['N3', 'N1', 'N2', 'N3', '开始模拟考试']) await app.tap(name);
  expect(app.address()).toBe('/pages/exam/paper-list?source=jlpt&level=N1&exam_type_id=1&kind=zhenti');
});
