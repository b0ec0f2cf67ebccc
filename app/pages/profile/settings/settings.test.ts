// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest';
import { newApp, openApp, type TestApp } from '../../../testing/openApp';
import { privacyConsentVersion } from '../../../utils/privacyConsent';
import { choose, paperAddress, passGuide, questionsOnServer, sessionOf } from '../../exam/doing/testing';

const SETTINGS = '/pages/profile/settings';
const SAVE = '/reminder/settingSave';

/**
 * The parsed bodies of the requests to one path, in the order they were sent.
 */
const sent = (app: TestApp, path = SAVE) => app.phone.asked(path).map(({ body }) => JSON.parse(body!) as unknown);
const saved = (app: TestApp, learner = app.learner) => app.server.house.messageSettings.of(learner.id, 'reminder');
/**
 * Asks the server with the learner's own token, so it tells whether the session still lives there,
 * whatever the phone has stored.
 */
const isLoggedIn = async (app: TestApp) => (await app.learner.get('/user/index')).code === 1;

describe('the settings', () => {
  it('switch the reminder on for every day, and move its time', async () => {
    const app = await newApp();
    // Leaves only the weekend chosen. Switching the reminder on from this page has to replace that
    // with all seven days.
    await app.learner.post(SAVE, { remind_days: '6,7' });
    await app.open(SETTINGS);
    expect(app.text()).not.toContain('每日提醒时间');
    await app.tap('学习提醒');
    app.phone.pickerAnswers.push(['07', '30']);
    await app.tap('每日提醒时间');
    expect(app.text()).toContain('07:30');
    expect(saved(app)).toMatchObject({ is_enabled: 1, remind_time: '07:30', remind_days: '1,2,3,4,5,6,7' });
  });

  it('offer a failed load and a failed save again', async () => {
    const app = await newApp();
    app.network.fail('/reminder/settingGet');
    await app.open(SETTINGS);
    await app.tap('学习提醒');
    // While the setting is unknown a tap on the switch must send nothing, or it would save a value
    // that was never loaded.
    expect(sent(app)).toEqual([]);
    await app.tap('提醒设置加载失败，点击重试');

    app.network.fail(SAVE);
    await app.tap('学习提醒');
    expect(app.phone.toasts.at(-1)).toBe('提醒设置未保存，请重新操作');
    // The retry sends the change that was not saved, without another tap on the switch.
    await app.tap('设置未保存，点击重试');
    expect(saved(app).is_enabled).toBe(1);
    expect(app.text()).not.toContain('点击重试');
  });

  it('wait for the server at a logout, and leave without it too', async () => {
    const app = await openApp(SETTINGS);
    // Only delays the answer. Until it arrives the token stays, because the request to end the
    // session needs it; afterwards the session is over on the server too.
    app.network.fail('/user/logout', { delayMs: 1000 });
    await app.tap('退出登录');
    await app.tap('确定');
    expect(app.storage.get('token')).toBe(app.learner.token);
    await app.pass({ seconds: 1 });
    expect([app.address(), app.storage.get('token'), await isLoggedIn(app)]).toEqual([
      '/pages/login/index',
      undefined,
      false,
    ]);

    // Another phone on the same server, with no network: the logout can't reach the server but
    // must still clear the phone.
    const offline = await openApp(SETTINGS, { server: app.server });
    offline.network.offline = true;
    await offline.tap('退出登录');
    await offline.tap('确定');
    expect([offline.address(), offline.storage.get('userInfo')]).toEqual(['/pages/login/index', undefined]);
  });

  it('clear the cache with login and kept files, stay open, and ask for consent when they are left', async () => {
    const app = await openApp(SETTINGS);
    // An iPhone's browser can't vibrate.
    expect(app.controls('按键震动反馈')).toEqual([]);
    // With a vibrating device the switch appears, once the app has been started again.
    app.phone.platform.device.vibrate = () => {};
    await app.restart(SETTINGS);
    const clearFiles = vi.spyOn(app.phone.platform.files, 'clear');
    await app.tap('按键震动反馈');
    await app.tap('清除缓存');
    await app.tap('确定');
    // The storage is empty, consent included, and the session has ended on the server as well.
    expect([app.storage.keys(), await isLoggedIn(app), app.phone.toasts.at(-1)]).toEqual([[], false, '缓存已清除']);
    expect(clearFiles).toHaveBeenCalled();
    // The switch was turned off before the cache was cleared, and the open page keeps it so.
    expect(app.controls('按键震动反馈')[0]?.getAttribute('aria-checked')).toBe('false');
    expect(app.address()).toBe(SETTINGS);
    // The consent went with the cache, so the way out of this page leads to the question for it.
    await app.tap('返回');
    expect(app.address()).toBe('/pages/privacy-consent/index');
  });

  it('keep an exam answer that waits for the network when the cache is cleared, and say that recordings go', async () => {
    const app = await newApp();
    await app.launch();
    await app.open(paperAddress('vocab'));
    await passGuide(app);
    const session = sessionOf(app);
    app.network.offline = true;
    // The answer can't be sent now and waits on the phone, where clearing the cache must spare it.
    await choose(app, 'A');
    await app.open(SETTINGS);
    await app.tap('清除缓存');
    expect(app.text()).toContain('录音也会删除');
    await app.tap('确定');
    app.network.mend();
    // Consent and login went with the cache. Both are put back, so that the next launch can send
    // the waiting answer.
    app.storage.set('app_privacy_consent_version', privacyConsentVersion);
    app.logIn(app.learner);
    await app.launch();
    await app.pass({ seconds: 10 });
    expect((await questionsOnServer(app, session))[0]!.user_answer).toBe('A');
  });
});

describe('the reminder page', () => {
  const REMIND = '/pages/profile/remind';

  it.each(['answered', 'lost'])(
    'merges what changes while a save runs into one request, when that is %s',
    async (fate) => {
      const app = await openApp(REMIND);
      app.network.fail(SAVE, fate === 'lost' ? 'answer-lost' : { delayMs: 1 });
      const release = app.network.hold(SAVE);
      // The first tap is sent at once and held; the others gather behind it. Without Saturday and
      // Sunday the days are '1,2,3,4,5'.
      for (const control of ['休息提醒', '周六', '周日', '复习提醒', '提醒时间', '09:00']) await app.tap(control);
      release();
      await app.pass({ ms: 1 });
      const later = { remind_days: '1,2,3,4,5', review_remind: 0, remind_time: '09:00' };
      // There are two requests in both cases. After an answer the second holds only the later
      // changes; after a lost one it repeats `rest_remind` too, since nobody knows whether it was
      // saved.
      expect(sent(app)).toEqual([{ rest_remind: 1 }, fate === 'lost' ? { rest_remind: 1, ...later } : later]);
      expect(app.phone.toasts).toEqual([]);
    },
  );

  it('keeps an unsaved change over what the server says, and sends it at the next show', async () => {
    const app = await openApp(REMIND);
    app.network.fail(SAVE);
    await app.tap('每日提醒');
    // Holds the repeated save before it reaches the server. The load on return therefore still
    // says off, and the unsaved change has to win over it.
    const release = app.network.hold(SAVE, 'request');
    await app.setForeground(false);
    await app.setForeground(true);
    expect(app.controls('每日提醒')[0]?.getAttribute('aria-checked')).toBe('true');
    release();
    await app.settle();
    expect(saved(app).is_enabled).toBe(1);
  });

  it("never sends one learner's change with the login of another", async () => {
    const app = await openApp(REMIND);
    const release = app.network.hold(SAVE);
    await app.tap('每日提醒');
    // Waits behind the held save. When the login changes it must be dropped and not sent for the
    // other learner.
    await app.tap('休息提醒');
    const other = app.server.learner();
    app.logIn(other);
    release();
    await app.setForeground(false);
    await app.setForeground(true);
    // Only the request that was under way before the change of login was ever sent.
    expect(sent(app)).toEqual([{ is_enabled: 1 }]);
    expect(saved(app, other)).toMatchObject({ is_enabled: 0, rest_remind: 0 });
    expect(app.controls('休息提醒')[0]?.getAttribute('aria-checked')).toBe('false');
  });

  it('shows no defaults in place of a load that failed', async () => {
    const app = await newApp();
    app.server.house.studyEvents.add(app.learner.id, { kind: 'answers', amount: 1 });
    app.network.fail('/reminder/settingGet');
    await app.open(REMIND);
    // 20:00 is the time that the page shows after a good load. Shown after a failed one, it would
    // pass for the learner's own choice.
    expect(app.text()).not.toContain('20:00');
    await app.tap('重新加载');
    expect(app.text()).toMatch(/20:00.*已连续打卡 1天/);
  });
});
