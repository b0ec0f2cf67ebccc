// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { TestApp } from '../../../testing/openApp';
import { isOn, newStudy } from '../../../testing/study';
import { enter } from '../../../testing/training';
import { defaultDrillSettings } from './settingsSync';

const PAGE = '/pages/learn/drill-setting';
const SAVE = '/study_setting/save';

// Starts from 50 words a group and a goal of 10. One tap up and one down are expected to leave 45,
// so the first does not lead past 50; one tap takes the goal to 20.
test("the device keeps all settings, and a second one gets the account's five", async () => {
  const { app, server, learner } = await newStudy({ sort_order: 'random', group_size: 50, daily_goal: 10 });
  await enter(app, PAGE);
  const taps = [
    '增加每组词数',
    '减少每组词数',
    '增加每日目标',
    '显示假名',
    '显示罗马字',
    '自动发音',
    '快',
    '优先复习错词',
  ];
  for (const name of taps) await app.tap(name);
  await app.tap('保存设置');
  await app.pass({ seconds: 1 });

  // Shuffle is off although the account began with random order: putting wrong words first
  // replaces it.
  const ofAccount = { batchSize: 45, dailyGoal: 20, showKana: false, autoPlay: false, shuffle: false };
  const saved = { ...defaultDrillSettings, ...ofAccount, showRomaji: true, audioSpeed: 1.25, errorFirst: true };
  expect(isOn(app, 'learn/drill-setting')).toBe(false);
  expect(app.storage.get('drillSettings')).toEqual(saved);
  await app.restart(PAGE);
  expect(app.state()['settings']).toEqual(saved);

  // Same server and learner, but a device of its own. Romaji, speed and wrong words first are back
  // at their defaults there, since the save request does not carry them.
  const second = new TestApp(server, learner);
  await second.open(PAGE);
  expect(second.state()['settings']).toEqual({ ...defaultDrillSettings, ...ofAccount });
});

test('nothing is kept of a save that failed, and a reset waits for the next', async () => {
  const { app } = await newStudy();
  await enter(app, PAGE);
  const before = app.storage.get('drillSettings');
  await app.tap('重置');
  await app.tap('确定');
  // Fails one request, so the second tap on save gets through and sends the reset values that the
  // page still holds.
  app.network.fail(SAVE);
  await app.tap('保存设置');
  expect(app.phone.toasts.at(-1)).toBe('设置保存失败，请重试');
  expect(app.storage.get('drillSettings')).toEqual(before);
  await app.tap('保存设置');
  expect(app.storage.get('drillSettings')).toEqual(defaultDrillSettings);
});

// The toast's first characters choose the setup: a failed load of the settings, or another learner
// logged in while the page is open.
test.each(['设置加载失败，请重新进入', '学习账号已变化，请重新进入设置'])(
  'nothing is sent after "%s"',
  async (toast) => {
    const { app, server } = await newStudy();
    if (toast.startsWith('设置')) app.network.fail('/study_setting/get');
    await enter(app, PAGE);
    if (toast.startsWith('学习')) app.logIn(server.learner());
    await app.tap('保存设置');
    expect([app.phone.toasts.at(-1), app.phone.asked(SAVE)]).toEqual([toast, []]);
  },
);
