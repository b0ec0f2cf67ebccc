// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newStudy } from '../../testing/study';
import { estimateDays } from './settings/estimate';

const SETTINGS = '/pages/practice/settings';

it("is the way that the support desk tells, and changes the home's plan and the order of study", async () => {
  const { app, server, learner } = await newStudy({ words: 95, guide_practice_goal: 1, guide_practice_mode: 1 });
  await app.open('/pages/practice/index');
  await app.tap('设置');
  await app.pass({ ms: 400 });
  await app.tap('30 词');
  // 95 words at 30 a day make 3.17 days, rounded up to 4.
  expect(app.text()).toMatch(/预计 4 天学完.*（共 95 词）/);
  await app.tap(/^随机/);
  await app.tap('过滤模式');
  // Fails the first save only; the second tap goes through.
  app.network.fail('/study_setting/save');
  await app.tap('保存设置');
  expect(app.phone.toasts.at(-1)).toBe('保存失败，请重试');
  await app.tap('保存设置');
  // A tap while saving must send nothing: the failed and the good save are the 2 requests counted
  // below.
  await app.tap('保存中…');
  await app.pass({ ms: 600 });

  expect(app.text()).toContain('今日应背 30 词');
  expect(app.phone.asked('/study_setting/save')).toHaveLength(2);
  expect(server.house.studySettings.of(learner.id)).toMatchObject({ filter_mode: 1, sort_order: 'random' });
  expect(app.storage.get('drillSettings')).toMatchObject({ shuffle: true });
});

it('tells no plan for a book that it could not load, or that is not chosen', async () => {
  const { app } = await newStudy({ words: 95 });
  // With no book loaded there is no word count, so no estimate may appear until the retry
  // succeeds.
  app.network.fail('/workbook/current');
  await app.open(SETTINGS);
  expect(app.text()).not.toContain('天学完');
  await app.tap('词本加载失败，点击重试');
  expect(app.text()).toMatch(/预计 \d+ 天学完.*（共 95 词）/);
});

it('takes a goal of its own from 5 to 500', async () => {
  const { app } = await newStudy({ daily_goal: 35 });
  await app.open(SETTINGS);
  let goal = 35;
  // 0 stands for a refused entry. Keys that are whole numbers come first in ascending order, so
  // the goal runs 35, 35, 5, 500, 500, 500, 80, and the three refusals give the three messages.
  for (const [typed, taken] of Object.entries({ 4: 0, 5: 5, 500: 500, 501: 0, 词: 0, ' 80词': 80 })) {
    await app.tap(`${goal} 词`);
    await app.fill('5-500', typed);
    await app.tap('确定');
    goal = taken || goal;
    expect(app.text()).toContain(`每天学习 ${goal} 词`);
  }
  expect(app.phone.toasts).toEqual(Array(3).fill('请输入 5-500 的数字'));
});

it('saves nothing that it has not read, and nothing for another account', async () => {
  const { app, server } = await newStudy();
  // An answer with nothing but the sort order does not count as read settings, so the save that
  // follows must send no request.
  app.phone.answer('/study_setting/get', { setting: { sort_order: 'desc' } });
  await app.open(SETTINGS);
  await app.tap('保存设置');
  app.phone.unscript('/study_setting/get');
  await app.tap('设置加载失败，点击重试');
  app.logIn(server.learner());
  await app.tap('保存设置');
  expect(app.phone.toasts).toEqual(['学习账号已变化，请重新进入设置']);
  expect(app.phone.asked('/study_setting/save')).toEqual([]);
});

it('estimates a finished book as if it were begun anew', () => {
  // Nothing is left to learn, so the whole 1000 count: 1000 / 30 is 33.3, rounded up to 34.
  expect(estimateDays({ total: 1000, learned: 1000 }, 30)).toBe(34);
});
