// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { FollowSetting } from '../../../contract/listening';
import { openApp, type TestApp } from '../../testing/openApp';
import { defaultFollowSetting } from '../../utils/listen/followSetting';

/**
 * Drives the shadowing settings page in a whole app against a fake phone and server, then compares
 * the copy in phone storage with the server's record. A tap changes the phone's copy at once, and
 * leaving the page sends it. The tests therefore put lost saves, restarts and other devices' posts
 * between those two moments to see which copy wins.
 */
const PAGE = '/pages/listen/follow-setting';
const PATH = '/user/followsetting';

const onPhone = (app: TestApp) => JSON.parse(app.storage.get('follow_setting') as string) as FollowSetting;
const onServer = async (app: TestApp) => (await app.learner.get<{ setting: FollowSetting }>(PATH)).data.setting;

it('stores and sends nothing without a change, and brings a change to a second device', async () => {
  const app = await openApp(PAGE);
  expect(app.text()).toContain('每句播放次数−1+');
  await app.pressBack();
  expect([app.storage.get('follow_setting'), await onServer(app)]).toEqual([undefined, {}]);

  await app.open(PAGE);
  for (const name of ['1.5x', '增加播放次数', '隐藏罗马音', '特大']) await app.tap(name);
  await app.pressBack();
  const other = await openApp(PAGE, { server: app.server, learner: app.learner });
  const changes = { speed: 1.5, play_count: 2, show_romaji: true, font_size: 'extra_large' };
  expect(onPhone(other)).toEqual({ ...defaultFollowSetting(), ...changes });

  await other.tap('恢复默认设置');
  expect(onPhone(other)).toMatchObject({ play_count: 1, interval: 0 });
  await other.pressBack();
  expect(await onServer(other)).toEqual(defaultFollowSetting());
});

it('keeps a change that was made before the server’s answer', async () => {
  const app = await openApp('/pages/listen/index');
  await app.learner.post(PATH, { ...defaultFollowSetting(), speed: 2 });
  const answer = app.network.hold(PATH);
  await app.open(PAGE);
  await app.tap('3秒');
  answer();
  await app.settle();
  // The server's speed of 2 came too late, so its whole record gives way; it is not merged field
  // by field with the new interval.
  expect(onPhone(app)).toMatchObject({ speed: 1, interval: 3 });
});

it.each(['its save has failed', 'the app was closed on the page'])(
  'keeps a change when %s, and sends it later',
  async (mishap) => {
    const app = await openApp(PAGE);
    // An explicit record of the defaults must not pass for another phone's change, although the
    // server had none when the page was opened.
    await app.learner.post(PATH, { ...defaultFollowSetting() });
    await app.tap('0.75x');
    if (mishap.includes('closed')) await app.restart(PAGE);
    else {
      app.network.fail(PATH, 'request-lost');
      await app.pressBack();
      await app.open(PAGE);
    }
    expect(onPhone(app).speed).toBe(0.75);
    await app.pressBack();
    expect((await onServer(app)).speed).toBe(0.75);

    // The edit is confirmed by now, so a newer record from elsewhere may replace it.
    await app.learner.post(PATH, { ...defaultFollowSetting(), speed: 2 });
    await app.open(PAGE);
    expect(onPhone(app).speed).toBe(2);
  },
);

it('gives way to what another phone has changed since a change that never arrived', async () => {
  const app = await openApp(PAGE);
  await app.tap('0.75x');
  app.network.fail(PATH);
  await app.pressBack();
  await app.learner.post(PATH, { ...defaultFollowSetting(), speed: 2 });
  // The first visit must drop the outdated edit, and the second shows that it neither comes back
  // nor is sent.
  for (let visit = 0; visit < 2; visit += 1) {
    await app.open(PAGE);
    await app.pressBack();
  }
  expect([onPhone(app).speed, (await onServer(app)).speed]).toEqual([2, 2]);
});

it('takes an interval of its own from 0 to 30 seconds', async () => {
  const app = await openApp(PAGE);
  const intervals = [];
  // The unit is ignored and 4.26 is rounded to 4.3. The other three are out of range or hold no
  // number, so each brings a toast and leaves 4.3 standing.
  for (const typed of ['7秒', '4.26', '45', '-1', '秒']) {
    await app.tap('自定义');
    await app.fill('秒数', typed);
    await app.tap('确定');
    intervals.push(onPhone(app).interval);
  }
  expect(intervals).toEqual([7, 4.3, 4.3, 4.3, 4.3]);
  expect(app.phone.toasts).toEqual(Array(3).fill('请输入 0~30 的秒数'));
});
