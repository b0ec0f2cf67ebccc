// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { offline, refuse, succeed } from '../../../platform/fake/fakePlatform';
import type { NativeRuntime } from '../../../platform/platform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import { resetSupportUnread } from '../../utils/support/supportUnread';
import LoginPage from './index.vue';

const MOBILE = '13800138000';
const userinfo = { id: 7, token: 'new-token', nickname: '小林' };

// The pages wait by the clock, for the way to the first page or the next code, so the clock is
// faked before a page is opened.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Looking for unread replies goes on after the login page is gone, so it is reset between tests,
  // while the fake clock is still in place.
  resetSupportUnread();
  vi.useRealTimers();
});

type Phone = ReturnType<typeof newPhone>;

/**
 * Opens the page for someone who is not logged in. `prepare` runs before the page is built, for
 * answers and phone features that must be there from the start; the documents count as agreed to
 * unless a test says otherwise.
 */
async function openLogin({ agreed = true, prepare = (_phone: Phone) => {} } = {}) {
  const phone = newPhone({ token: '' });
  phone.answer('/support/unreadCount', {});
  phone.answer('/sms/send', {});
  prepare(phone);
  const page = await openPage(phone, LoginPage, '/pages/login/index');
  if (agreed) await page.tap('已阅读并同意');
  const type = async (inputs: Record<string, string>) => {
    for (const [label, text] of Object.entries(inputs)) {
      const input = page.root()?.querySelector<HTMLInputElement>(`input[aria-label="${label}"]`);
      // A wrong label fails the test here instead of leaving the field empty unnoticed.
      if (!input) throw new Error(`There is no input "${label}"`);
      input.value = text;
      // Setting the value by script raises no event, and the page learns of the text only through
      // one.
      input.dispatchEvent(new Event('input'));
      await settle();
    }
  };
  return { phone, page, type };
}

/** An answer that comes when the test says so. */
function later<Value>() {
  let arrive: (value: Value) => void = () => {};
  // The executor of a promise runs at once, so `arrive` is already the real resolve function when
  // it is returned.
  const answer = new Promise<Value>((resolve) => (arrive = resolve));
  return { answer, arrive };
}

const mobileLabel = '请输入手机号';
const codeLabel = '请输入验证码';
const newPasswordLabel = '设置新密码（6-30位）';

it('logs in with a code by text message, remembers who it is and opens the first page', async () => {
  const { phone, page, type } = await openLogin();
  phone.answer('/user/mobilelogin', { userinfo });
  await page.tap('手机号快捷登录');
  await type({ [mobileLabel]: MOBILE, [codeLabel]: '123456' });
  await page.tap('登录');

  expect(phone.asked('/user/mobilelogin')[0]?.body).toBe(JSON.stringify({ mobile: MOBILE, captcha: '123456' }));
  expect(phone.platform.storage.get('token')).toBe('new-token');
  expect(phone.platform.storage.get('userInfo')).toEqual(userinfo);
  expect(phone.toasts).toEqual(['登录成功']);
  expect(phone.loading).toBeNull();
  // The page stays open for a moment after the success. A second tap in that time must not log in
  // again.
  await page.tap('登录');
  expect(phone.asked('/user/mobilelogin')).toHaveLength(1);

  await vi.advanceTimersByTimeAsync(1500);
  await settle();
  // The first page opens 1.5 s after the success toast.
  expect(page.address()).toBe('/pages/index/index');
  // Replies of the customer service are looked for from now on.
  expect(phone.asked('/support/unreadCount')).toHaveLength(1);
  // One look happens on arrival, and the next follows after 15 s.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(phone.asked('/support/unreadCount')).toHaveLength(2);
});

// Each row breaks one rule while the fields checked before it are right. 23800138000 has eleven
// digits but a wrong first one, and ' 12345 ' is seven characters long but only five without its
// spaces.
it.each([
  ['手机号快捷登录', {}, '登录', '请输入正确的手机号'],
  ['手机号快捷登录', { [mobileLabel]: '23800138000', [codeLabel]: '123456' }, '登录', '请输入正确的手机号'],
  ['手机号快捷登录', { [mobileLabel]: MOBILE }, '登录', '请输入验证码'],
  ['手机号快捷登录', { [mobileLabel]: MOBILE, [codeLabel]: '12345' }, '登录', '请输入6位数字验证码'],
  ['手机号快捷登录', { [mobileLabel]: MOBILE, [codeLabel]: '12345a' }, '登录', '请输入6位数字验证码'],
  ['账号密码登录', { [mobileLabel]: '138', 请输入密码: 'secret' }, '登录', '请输入正确的手机号'],
  ['账号密码登录', { [mobileLabel]: MOBILE }, '登录', '请输入密码'],
  ['忘记密码', { [mobileLabel]: '1' }, '设置密码并返回登录', '请输入正确的手机号'],
  ['忘记密码', { [mobileLabel]: MOBILE }, '设置密码并返回登录', '请输入6位数字验证码'],
  [
    '忘记密码',
    { [mobileLabel]: MOBILE, [codeLabel]: '123456', [newPasswordLabel]: ' 12345 ' },
    '设置密码并返回登录',
    '密码长度需为6-30位',
  ],
])('%s: %j is refused before anything is sent', async (panel, inputs, submit, text) => {
  const { phone, page, type } = await openLogin();
  // The form for a forgotten password is reached only from the password form.
  if (panel === '忘记密码') await page.tap('账号密码登录');
  await page.tap(panel);
  await type(inputs);
  await page.tap(submit);
  expect(phone.toasts).toEqual([text]);
  // Not even the unread count is asked for, since nobody is logged in.
  expect(phone.requests).toEqual([]);
});

it('starts nothing before the documents were agreed to', async () => {
  const { phone, page, type } = await openLogin({ agreed: false });
  await page.tap('微信授权登录');
  await page.tap('手机号快捷登录');
  await type({ [mobileLabel]: MOBILE, [codeLabel]: '123456' });
  await page.tap('获取验证码');
  await page.tap('登录');
  // Three refusals for four buttons: opening the form for the text message needs no agreement, but
  // WeChat, the code and the login do.
  expect(phone.toasts).toEqual(Array(3).fill('请先阅读并同意用户协议'));
  expect(phone.requests).toEqual([]);
});

it('sends one code a minute, whichever form is open meanwhile', async () => {
  const { phone, page, type } = await openLogin();
  await page.tap('手机号快捷登录');
  await page.tap('获取验证码');
  // Without a number the tap sends nothing. The list of toasts below shows that it says nothing
  // either.
  expect(phone.requests).toEqual([]);
  await type({ [mobileLabel]: MOBILE });
  await page.tap('获取验证码');
  expect(phone.asked('/sms/send')[0]?.body).toBe(JSON.stringify({ mobile: MOBILE, event: 'mobilelogin' }));
  expect(phone.toasts).toEqual(['验证码已发送']);
  // While the minute runs, the button shows the seconds left, and tapping it sends no second code.
  await page.tap('60s');
  expect(phone.asked('/sms/send')).toHaveLength(1);

  await page.tap('使用其他方式登录');
  // The countdown goes on while its form is closed: after 30 of 60 seconds the reopened form shows
  // 30s, not a fresh start.
  await vi.advanceTimersByTimeAsync(30_000);
  await page.tap('手机号快捷登录');
  expect(page.text()).toContain('30s');
  await vi.advanceTimersByTimeAsync(30_000);
  expect(page.text()).toContain('获取验证码');
});

// Known refusals are put into the learner's words, and an unknown one is shown as the server wrote
// it. A broken page and a lost network share one general text. A success without a token or
// without data counts as a failure too.
it.each([
  [refuse('Account is incorrect'), '该手机号还没有注册账号'],
  [refuse('Password is incorrect'), '密码错误，请重试'],
  [refuse('Account is locked'), '账号已被锁定，请联系客服'],
  [refuse('Please try again after 1 day'), '密码错误次数过多，请24小时后再试'],
  [refuse('服务维护中'), '服务维护中'],
  [{ statusCode: 500, data: '<html>' }, '登录失败，请稍后重试'],
  [offline(), '登录失败，请稍后重试'],
  [succeed({ userinfo: { id: 7 } }), '登录返回异常，请重试'],
  [succeed(null), '登录返回异常，请重试'],
])('says why a password login failed, and keeps what was typed', async (answer, text) => {
  const { phone, page, type } = await openLogin({ prepare: (one) => one.answer('/user/login', answer) });
  await page.tap('账号密码登录');
  await type({ [mobileLabel]: MOBILE, 请输入密码: ' secret ' });
  await page.tap('登录');
  // The password goes out exactly as typed, with its spaces.
  expect(phone.asked('/user/login')[0]?.body).toBe(JSON.stringify({ account: MOBILE, password: ' secret ' }));
  expect(phone.toasts).toEqual([text]);
  expect(phone.platform.storage.get('token')).toBeUndefined();
  // The form is free again, so that the learner can correct the password instead of typing it
  // anew.
  expect(page.state).toMatchObject({ loginBusy: false, passwordInput: ' secret ' });
});

it('does not leave half a login behind when the storage is full', async () => {
  const { phone, page, type } = await openLogin({ prepare: (one) => one.answer('/user/login', { userinfo }) });
  const { storage } = phone.platform;
  const { set } = storage;
  storage.set = (key, value) => {
    // Only the second piece of the login fails to be stored. The token could be written, and must
    // still not be there afterwards.
    if (key === 'userInfo') throw new Error('QuotaExceededError');
    set(key, value);
  };
  await page.tap('账号密码登录');
  await type({ [mobileLabel]: MOBILE, 请输入密码: 'secret' });
  await page.tap('登录');
  expect(phone.toasts).toEqual(['登录状态保存失败，请清理存储空间后重试']);
  expect(storage.get('token')).toBeUndefined();
  storage.set = set;
  // Works with the same form, which shows that the failed try has not left the page busy.
  await page.tap('登录');
  expect(phone.toasts.at(-1)).toBe('登录成功');
});

it('sets a new password and leads back to log in with it', async () => {
  const { phone, page, type } = await openLogin({ prepare: (one) => one.answer('/user/resetpwd', {}) });
  await page.tap('账号密码登录');
  await page.tap('忘记密码');
  await type({ [mobileLabel]: MOBILE });
  await page.tap('获取验证码');
  // The code is asked for under another event than the one for a login, which is 'mobilelogin'.
  expect(phone.asked('/sms/send')[0]?.body).toContain('"resetpwd"');
  await type({ [codeLabel]: '123456', [newPasswordLabel]: ' secret1 ' });
  const password = page.root()?.querySelector<HTMLInputElement>(`input[aria-label="${newPasswordLabel}"]`);
  expect(password?.type).toBe('password');
  // The same input element changes its type, so the reference taken before the tap stays valid.
  await page.tap('显示');
  expect(password?.type).toBe('text');
  await page.tap('设置密码并返回登录');

  expect(JSON.parse(phone.asked('/user/resetpwd')[0]?.body ?? '')).toEqual({
    type: 'mobile',
    mobile: MOBILE,
    captcha: '123456',
    newpassword: 'secret1',
  });
  expect(phone.toasts.at(-1)).toBe('密码已设置，请登录');
  // The number is carried over to the login form, while password and code are emptied. Setting a
  // password does not log in by itself.
  expect(page.state).toMatchObject({ panel: 'password', accountInput: MOBILE, passwordInput: '', resetCaptcha: '' });
  expect(phone.platform.storage.get('token')).toBeUndefined();
});

it('forgets an answer that comes after the learner has left', async () => {
  const { answer, arrive } = later<ReturnType<typeof succeed>>();
  const { phone, page, type } = await openLogin({ prepare: (one) => one.answer('/user/mobilelogin', () => answer) });
  await page.tap('手机号快捷登录');
  await type({ [mobileLabel]: MOBILE, [codeLabel]: '123456' });
  await page.tap('登录');
  expect(phone.loading).toBe('登录中...');
  // While the request is under way, neither another submit nor a change of form has an effect.
  await page.tap('登录中…');
  await page.tap('账号密码登录');
  expect(page.state.panel).toBe('sms');
  expect(phone.asked('/user/mobilelogin')).toHaveLength(1);

  await page.stack.back();
  expect(phone.loading).toBeNull();
  // The login succeeds on the server, but its page is gone: no token may be stored and no toast
  // shown.
  arrive(succeed({ userinfo }));
  await settle();
  expect(phone.platform.storage.get('token')).toBeUndefined();
  expect(phone.toasts).toEqual([]);
});

it('stays where the learner went when they leave right after the login', async () => {
  const { page, type } = await openLogin({ prepare: (one) => one.answer('/user/mobilelogin', { userinfo }) });
  await page.tap('手机号快捷登录');
  await type({ [mobileLabel]: MOBILE, [codeLabel]: '123456' });
  await page.tap('登录');
  // Leaves within the 1.5 s before the page would move on by itself. That move must then not
  // happen.
  await page.stack.redirect('/pages/kana/index');
  await vi.advanceTimersByTimeAsync(1500);
  await settle();
  expect(page.address()).toBe('/pages/kana/index');
});

/**
 * The least that the page needs to find WeChat on a phone. Each test brings its own `authorize`;
 * sharing does nothing.
 */
const wechatPhone = (authorize: () => Promise<{ code: string }>): NativeRuntime => ({
  os: 'Android',
  wechat: { authorize, shareImage: async () => {} },
});

it('binds a new WeChat user to the account of a proven number, with a fresh code for each try', async () => {
  let codes = 0;
  const { phone, page, type } = await openLogin({
    prepare: (one) => {
      one.platform.native = wechatPhone(async () => ({ code: `code-${++codes}` }));
      // Plays both steps of the server: without a text code it asks for a number, and with one it
      // logs in.
      one.answer('/user/wechatlogin', ({ json }) =>
        json['captcha'] ? succeed({ userinfo }) : refuse('need_bind_mobile', 0, { bind_required: 1 }),
      );
    },
  });
  await page.tap('微信授权登录');
  expect(phone.toasts.at(-1)).toBe('请验证手机号，提交时将重新授权微信');
  await type({ [mobileLabel]: MOBILE, [codeLabel]: '123456' });
  await page.tap('验证手机号并绑定微信');

  expect(phone.asked('/user/wechatlogin').map(({ body }) => JSON.parse(body ?? '') as unknown)).toEqual([
    { code: 'code-1', platform: 'wechat', apptype: 'app' },
    { code: 'code-2', platform: 'wechat', apptype: 'app', mobile: MOBILE, captcha: '123456' },
  ]);
  expect(phone.platform.storage.get('token')).toBe('new-token');
});

// The wish to bind can come with a success here, and as a refusal in the test above. An account
// that must exist first opens the same form, but without binding. Other refusals and broken
// answers leave the choice of methods open.
it.each([
  [succeed({ bind_required: 1 }), { panel: 'sms', wechatBinding: true }, '请验证手机号，提交时将重新授权微信'],
  [refuse('need_mobile_account'), { panel: 'sms', wechatBinding: false }, '请先手机号登录注册，再到账号安全绑定微信'],
  [refuse('该账号已停用'), { panel: 'methods' }, '该账号已停用'],
  [{ statusCode: 502, data: '' }, { panel: 'methods' }, '微信登录失败，请重试'],
])('goes on from each answer to a WeChat login', async (answer, state, text) => {
  const { phone, page } = await openLogin({
    prepare: (one) => {
      one.platform.native = wechatPhone(async () => ({ code: 'code' }));
      one.answer('/user/wechatlogin', answer);
    },
  });
  await page.tap('微信授权登录');
  expect(page.state).toMatchObject({ ...state, loginBusy: false });
  expect(phone.toasts.at(-1)).toBe(text);
});

it('says that WeChat cannot be reached in a browser, and nothing when the learner calls it off', async () => {
  const { phone, page } = await openLogin();
  await page.tap('微信授权登录');
  expect(phone.toasts).toEqual(['微信登录不可用']);
  // The phone gets WeChat only after the page was opened, so the page has to look for it at the
  // tap. The count of toasts stays at one because calling off is no failure.
  phone.platform.native = wechatPhone(() => Promise.reject(new Error('login:fail cancel')));
  await page.tap('微信授权登录');
  expect(phone.toasts).toHaveLength(1);
});

it('drops a WeChat login whose box was unticked meanwhile, and takes the next one', async () => {
  const { answer, arrive } = later<{ code: string }>();
  const { phone, page } = await openLogin({ prepare: (one) => (one.platform.native = wechatPhone(() => answer)) });
  phone.answer('/user/wechatlogin', { userinfo });
  await page.tap('微信授权登录');
  // The second tap on the box takes the agreement back while WeChat is still answering.
  await page.tap('已阅读并同意');
  arrive({ code: 'code' });
  await settle();
  // The code that arrived is dropped before it reaches the server.
  expect(phone.requests).toEqual([]);
  expect(phone.loading).toBeNull();
  await page.tap('已阅读并同意');
  // The promise is already fulfilled by now, so this try gets its code at once and goes through.
  await page.tap('微信授权登录');
  expect(phone.toasts).toEqual(['登录成功']);
});

it('gives WeChat up some seconds after a return without an answer, so that there is another way in', async () => {
  const { phone, page } = await openLogin({
    // This promise never settles, as when WeChat is left without a decision.
    prepare: (one) => (one.platform.native = wechatPhone(() => new Promise(() => {}))),
  });
  await page.tap('微信授权登录');
  // A return that is followed at once by another leave must not start the end of the waiting: a
  // full minute in the background changes nothing. Only the 5 s after the last return do.
  for (const event of ['hide', 'show', 'hide'] as const) phone.signals.emit(event, undefined);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(phone.loading).not.toBeNull();
  phone.signals.emit('show', undefined);
  await vi.advanceTimersByTimeAsync(5000);
  expect(phone.loading).toBeNull();
  expect(phone.toasts).toEqual(['微信登录失败，请重试']);
  // The page is free again, so another way to log in can be opened.
  await page.tap('手机号快捷登录');
  expect(page.text()).toContain('获取验证码');
});

const NONCE = 'ab'.repeat(32);

/**
 * Makes the phone an iPhone whose Apple plugin answers as the test decides, and lets the server
 * hand out a challenge. It has to run before the page opens.
 */
function applePhone(one: Phone, answer: (success: (token: string) => void, fail: (code: string) => void) => void) {
  Object.assign(one.systemInfo, { platform: 'ios', osVersion: '17.2' });
  const requestAppleAuthorizationByJs = (
    nonce: string,
    success: (token: string) => void,
    fail: (code: string) => void,
  ) => {
    // The nonce of the server's challenge must reach the plugin unchanged.
    expect(nonce).toBe(NONCE);
    answer(success, fail);
  };
  one.platform.native = { os: 'iOS', plugin: () => ({ requestAppleAuthorizationByJs }) };
  one.answer('/user/applechallenge', { challenge_id: 'challenge', nonce: NONCE });
}

it('logs in with Apple on an iPhone', async () => {
  const { phone, page } = await openLogin({
    prepare: (one) => {
      applePhone(one, (success) => success('head.body.seal'));
      one.answer('/user/applelogin', { userinfo });
    },
  });
  await page.tap('通过 Apple 登录');
  // The token goes back together with the id of the challenge whose nonce was used for it.
  expect(phone.asked('/user/applelogin')[0]?.body).toBe(
    JSON.stringify({ challenge_id: 'challenge', identity_token: 'head.body.seal' }),
  );
  expect(phone.platform.storage.get('token')).toBe('new-token');
});

// Code 1001 ends without a word, and 1000 brings a toast. After both, the page is no longer busy.
it.each([
  ['1001', []],
  ['1000', ['Apple 登录失败，请重试']],
])('answers Apple code %s with %j', async (code, toasts) => {
  const { phone, page } = await openLogin({ prepare: (one) => applePhone(one, (_success, fail) => fail(code)) });
  await page.tap('通过 Apple 登录');
  expect(phone.toasts).toEqual(toasts);
  expect(page.state.loginBusy).toBe(false);
});
