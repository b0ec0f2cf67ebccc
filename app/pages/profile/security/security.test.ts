// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { PlatformFailure } from '../../../../platform/failure';
import { newApp, openApp, type TestApp } from '../../../testing/openApp';

const SECURITY = '/pages/profile/security';
const NEW_MOBILE = '13600001111';

/**
 * The code has to be requested first: `lastCode` gives the one that was sent last.
 */
async function enterCode(app: TestApp): Promise<void> {
  await app.tap('获取验证码');
  await app.fill('验证码', app.lastCode());
}

describe('the security centre', () => {
  it('changes number, address and password with their codes, and counts them', async () => {
    const app = await openApp(SECURITY);
    // The score starts at 25 with only the number bound. The bound address raises it to 50 further
    // down, and with it the level from 低 to 中.
    expect(app.text()).toMatch(/25 ?安全分.*等级低/);

    await app.tap('手机号');
    expect(app.text()).toContain('当前手机号：139****0001');
    await app.tap('更换');
    await app.fill('手机号', NEW_MOBILE);
    await enterCode(app);
    // One second of the wait of sixty is over, so 59 are left before a code can be sent again.
    await app.pass({ seconds: 1 });
    expect(app.text()).toContain('59s后重发');
    await app.tap('确认绑定');
    // The second tap must not bind again: the toasts below hold a single 更换成功.
    await app.tap('确认绑定');
    expect(app.phone.toasts).toEqual(['验证码已发送', '更换成功']);
    expect(app.storage.get('userInfo')).toMatchObject({ mobile: NEW_MOBILE });
    // After a success the page goes back by itself a little later, and the next step starts from
    // the security centre.
    await app.pass({ ms: 1500 });

    await app.tap('邮箱绑定');
    // An address without a full domain is refused before a code is sent.
    await app.fill('邮箱', 'li@mail');
    await app.tap('获取验证码');
    expect(app.phone.toasts.at(-1)).toBe('请输入正确的邮箱地址');
    await app.fill('邮箱', 'li@mail.example');
    await enterCode(app);
    await app.tap('确认绑定');
    await app.pass({ ms: 1200 });
    expect(app.text()).toMatch(/50 ?安全分.*等级中.*136\*{4}1111.*l\*{3}@mail.example/);

    await app.tap('登录密码');
    await enterCode(app);
    await app.fill('请输入新密码', 'secret-1');
    await app.fill('再次', 'secret-2');
    await app.tap('确认设置');
    expect(app.phone.toasts.at(-1)).toBe('两次密码不一致');
    await app.fill('再次', 'secret-1');
    await app.tap('确认设置');
    // A new password ends the login at once, while the way to the login page follows a moment
    // later. The last check logs in afresh with the new number and the new password.
    expect(app.storage.get('token')).toBeUndefined();
    await app.pass({ ms: 1200 });
    expect(app.address()).toBe('/pages/login/index');
    expect((await app.server.guest.post('/user/login', { account: NEW_MOBILE, password: 'secret-1' })).code).toBe(1);
  });

  it('leads an account without a number from the password to the binding, and back with that number', async () => {
    const app = await newApp();
    // The account now has no number to send a code to, which is why the request for one offers the
    // binding.
    app.server.house.db.prepare('UPDATE user SET mobile = NULL').run();
    app.logIn(app.learner);
    await app.open('/pages/profile/change-password');
    await app.tap('获取验证码');
    await app.tap('去绑定');
    // Another account takes this number first, so the learner's own attempt must be refused.
    app.server.learner('13800000002');
    await app.fill('手机号', '13800000002');
    await app.tap('获取验证码');
    expect(app.phone.toasts.at(-1)).toBe('该手机号已绑定其他账号');
    await app.fill('手机号', NEW_MOBILE);
    await enterCode(app);
    // The server binds the number but its answer is lost. The second tap sends the same number
    // again and must succeed, although the account already has it.
    app.network.fail('/user/bindphone', 'answer-lost');
    await app.tap('确认绑定');
    expect(app.phone.toasts.at(-1)).toBe('网络请求失败');
    await app.tap('确认绑定');
    expect(app.phone.toasts.at(-1)).toBe('绑定成功');
    // Who goes back by hand is not taken back once more.
    await app.pressBack();
    await app.pass({ seconds: 2 });
    expect(app.text()).toMatch(/修改密码.*136\*{4}1111/);
  });

  it('binds and unbinds WeChat, and says nothing when the learner calls it off', async () => {
    const app = await newApp();
    const { identities } = app.server.house;
    identities.wechat = { redeem: async (code) => `user-of-${code}` };
    const answers = [Promise.reject(new PlatformFailure('login:fail cancel')), Promise.resolve({ code: 'one' })];
    // The promise is rejected before the page asks for it. This empty handler keeps the runner
    // from reporting an unhandled rejection; the page still receives the rejection.
    answers[0]!.catch(() => {});
    app.phone.platform.native = {
      os: 'iOS',
      wechat: { authorize: () => answers.shift()!, shareImage: async () => {} },
    };
    await app.open(SECURITY);
    await app.tap('微信绑定');
    // Calling it off is no error: no toast appears and the indicator is gone.
    expect([app.phone.toasts, app.phone.loading]).toEqual([[], null]);
    await app.tap('微信绑定');
    expect(app.text()).toMatch(/50 ?安全分/);
    // The same row now leads to the unbinding, since WeChat is bound, and that needs a
    // confirmation.
    await app.tap('微信绑定');
    await app.tap('解绑');
    expect(app.phone.toasts).toEqual(['绑定成功', '已解绑']);
    expect(app.server.house.thirdAccounts.isBound(app.learner.id, 'wechat')).toBe(false);
  });

  it('leaves the indicator of the next page alone when WeChat answers after the page was left', async () => {
    const app = await newApp();
    // Filled in by `authorize`, so that WeChat can answer after the page was left.
    let answer = (_: { code: string }): void => {};
    app.phone.platform.native = {
      os: 'iOS',
      wechat: { authorize: () => new Promise((resolve) => (answer = resolve)), shareImage: async () => {} },
    };
    await app.open(SECURITY);
    await app.tap('微信绑定');
    expect(app.phone.loading).toBe('微信授权中…');
    await app.pressBack();
    expect(app.phone.loading).toBeNull();
    // Stands for the next page, which shows an indicator of its own. The late answer must neither
    // hide it nor bring up a toast.
    app.phone.platform.ui.showLoading({ title: '保存中' });
    answer({ code: 'late' });
    await app.settle();
    expect([app.phone.loading, app.phone.toasts]).toEqual(['保存中', []]);
  });

  it('signs another device out, which learns it at its next request and stays in the log', async () => {
    const app = await newApp();
    const tablet = app.server.house.sessions.begin(app.learner.id, { type: 'wechat', device: 'iPad', ip: '10.0.0.7' });
    await app.open(SECURITY);
    await app.tap('设备管理');
    // Two sessions exist but only one can be signed out here: the device in use has no such
    // button.
    expect(app.controls('下线')).toHaveLength(1);
    await app.tap('下线');
    await app.tap('下线');
    expect(app.text()).not.toContain('10.0.0.7');
    // The tablet isn't told at once; its token is refused when it next calls the server.
    expect(await app.server.caller(tablet).get('/user/index')).toMatchObject({
      code: 401,
      msg: '该设备已被下线，请重新登录',
    });
    await app.pressBack();
    await app.tap('登录记录');
    // Signing a device out ends its session but keeps its entry in the login log.
    expect(app.text()).toMatch(/iPad ?微信登录 ?IP 10.0.0.7 · 2026-.*Test ?手机号登录.*没有更多了/);
  });
});

it('asks for the deletion only with the word, the tick and a confirmation, and keeps the login', async () => {
  const app = await openApp('/pages/profile/account-deletion');
  const requests = () => app.server.house.feedback.deletionRequests().length;
  const isOffered = () => !app.controls('申请注销账号')[0]?.hasAttribute('disabled');
  // The word alone is not enough, as the tick is still missing.
  await app.fill('注销账号', '注销账号');
  expect(isOffered()).toBe(false);
  await app.tap('我已了解');
  // With the tick set, a trailing space is enough to keep the button disabled: the word has to
  // match exactly.
  await app.fill('注销账号', '注销账号 ');
  expect(isOffered()).toBe(false);
  await app.fill('注销账号', '注销账号');
  await app.tap('申请注销账号');
  await app.tap('取消');
  expect(requests()).toBe(0);

  // The first request reaches the server although its answer is lost. The learner tries again, and
  // the server must still hold one request and not two.
  app.network.fail('/feedback/requestAccountDeletion', 'answer-lost');
  for (const toast of ['提交失败，请稍后重试', '注销申请已提交']) {
    await app.tap('申请注销账号');
    await app.tap('确认申请');
    expect(app.phone.toasts.at(-1)).toBe(toast);
  }
  // Asking for the deletion deletes nothing yet, so the token stays and the page says so.
  expect([requests(), app.storage.get('token')]).toEqual([1, app.learner.token]);
  expect(app.text()).toContain('账号目前尚未删除');
});
