// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newExamApp } from '../../testing/exams';
import { openApp } from '../../testing/openApp';

const HOME = '/pages/quiz/index';

// Two right answers of three make the 67% and the one mistake.
it('shows the figures of the chosen family, and none that arrive for the one before', async () => {
  const { app, finish } = await newExamApp();
  await finish('AAB');
  await app.open(HOME);
  expect(app.text()).toContain('1天学习天数3题累计做题67%已答正确率1题错题数');

  await app.tap('高考日语');
  await app.tap('考研日语');
  // Of two taps in quick succession the first family is the one stored, which is why the later
  // switches are 600 ms apart.
  expect(app.storage.get('quiz_exam_category')).toBe('gaokao');
  await app.pass({ ms: 600 });
  // The figures for JLPT are held back for 2 seconds, and the learner has moved on to 考研日语 by
  // then. After 3 more seconds the page must still show that family's 0 and nothing from the late
  // answer.
  app.network.fail('/practice/stats', { delayMs: 2000 });
  await app.tap('JLPT');
  await app.pass({ ms: 600 });
  await app.tap('考研日语');
  await app.pass({ seconds: 3 });
  expect(app.text()).toContain('0题累计做题');
  // The figures under 其它 must be the same whether reached by its tab or by its own page.
  for (const open of [() => app.tap('其它'), () => app.open('/pages/exam/others')]) {
    await open();
    expect(app.text()).toMatch(/3题累计做题67%已答正确率1题错题数/);
  }
});

// A failure shows dashes and its reason, not a 0; the 0 after reloading is a real figure.
it('says when the figures could not be had, and asks again', async () => {
  const { app } = await newExamApp();
  app.network.fail('/practice/stats', 503);
  await app.open(HOME);
  expect(app.text()).toMatch(/--题累计做题.*服务暂不可用/);
  await app.tap('重新加载统计');
  expect(app.text()).toContain('0题累计做题');
});

// The source may be a Chinese name or a code, in any case of letters and with blanks around it.
// The addresses show what each choice hands on, such as level N4 together with exam_type_id 4.
it.each([
  ['高考', ['N4', '模拟训练'], '/pages/exam/paper-list?source=jlpt&level=N4&exam_type_id=4&kind=mock'],
  ['jlpt', ['N5', '语法'], '/pages/exam/doing-grammar?mode=special&source=jlpt&level=N5&exam_type_id=5'],
  [' GAOKAO ', ['模拟训练'], `/pages/exam/gaokao-list?type=${encodeURIComponent('联考测试')}`],
  ['gaokao', ['写作'], '/pages/exam/gaokao-essay?mode=special&source=gaokao&exam_type_id=6&section_code=writing'],
  ['kaoyan', ['错题本'], '/pages/exam/error-stats?theme=kaoyan'],
  ['others', ['去配置'], '/pages/exam/others'],
  ['others', ['总览'], '/pages/quiz/stats?category=jlpt'],
])('opened for "%s", leads by %j on', async (source, taps, address) => {
  // Encoding carries the blanks and the Chinese name through the query unchanged.
  const app = await openApp(`${HOME}?source=${encodeURIComponent(source)}`);
  for (const name of taps) await app.tap(name);
  expect(app.address()).toContain(address);
});

// The level outlives the home page on which it was chosen but not the app's run: N4 still holds
// after going back, and N1 returns after a restart.
it('keeps the chosen level when a drill leads back to a new home, and begins with N1 at each start', async () => {
  const app = await openApp(HOME);
  await app.tap('N4');
  await app.tap('阅读');
  await app.pressBack();
  expect(app.address()).toContain(HOME);
  await app.tap('听力');
  expect(app.address()).toContain('level=N4&exam_type_id=4');

  await app.restart(HOME);
  await app.tap('听力');
  expect(app.address()).toContain('level=N1&exam_type_id=1');
});

// The list is reopened when the learner returns to the tab, and going back from it must reach the
// home page and not open the list again.
it('reopens the list that was left for another tab, once, and no other page', async () => {
  const app = await openApp(HOME);
  await app.tap('N2');
  await app.tap('模拟训练');
  const list = app.address();
  await app.tap('查词');
  await app.tap('刷题');
  expect(app.text()).toContain('正在恢复上次练习…');
  // The notice stands on the home page first, and the list opens a moment later.
  await app.pass({ ms: 30 });
  expect(app.address()).toBe(list);
  await app.pressBack();
  expect(app.text()).toContain('0题累计做题');

  await app.tap('查词');
  // A remembered address that is no such list is planted here. It must not be opened, and its
  // entry must be gone afterwards so that it is not tried again.
  app.storage.set('quiz_last_page', '/pages/exam/gaokao');
  await app.tap('刷题');
  await app.pass({ seconds: 1 });
  expect([app.address(), app.storage.get('quiz_last_page')]).toEqual([HOME, undefined]);
});
