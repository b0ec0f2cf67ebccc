/*
 * Drives the account routes of a test server from outside: login by code and by password, the
 * limits on strangers, and what a learner may do with an account. Each test starts a server of its
 * own and moves its clock by hand, so waits of minutes or months take no time. Codes are read as a
 * learner would read them, from the phone that the server writes its texts to. Where the routes
 * would be a long way round, tests write sessions, password hashes or wrong tries straight into
 * the server's database. Success is an empty `msg`, so many tests compare the text alone.
 */
import { scryptSync } from 'node:crypto';
import { existsSync } from 'node:fs';
import { request } from 'node:http';
import { describe, expect, it, vi } from 'vitest';
import type { DeviceSession, LoginAnswer, LoginLogEntry, UserIndexAnswer } from '../../contract/account';
import { type Caller, testServer, type TestLearner, type TestServer } from '../testing';
import type { CodeEvent } from './codes';
import { hashPassword } from './passwords';
import { WrongTries } from './wrongTries';

const MOBILE = '13800000001';
/**
 * Names the phone that texts are shown on. The cookie of a request and the connected phone must
 * both carry it, or the code is not seen here.
 */
const FRAME = 'f'.repeat(32);

/** The cookies of a browser, and of the phone frame in it. */
const browser = (digit: string) => ({ cookie: `varnelo_phone=${FRAME}; varnelo_browser=${digit.repeat(32)}` });

/** Asks for a code as the app does and reads it where the learner would. */
async function codeFor(server: TestServer, event: CodeEvent = 'mobilelogin', mobile = MOBILE, token?: string) {
  const texts: string[] = [];
  // The phone listens before the code is asked for, since the text is read as soon as the answer
  // is there.
  const hangUp = server.house.phone.connect(FRAME, ({ text }) => texts.push(text));
  const answer = await server.caller(token, { cookie: `varnelo_phone=${FRAME}` }).post('/sms/send', { mobile, event });
  hangUp();
  expect(answer).toEqual({ code: 1, msg: '', data: {} });
  // The pattern spans the whole of the joined texts, so it matches only when exactly one has come.
  // With none or two of them `exec` gives null and the test fails here.
  return /^【Varnelo】验证码 (\d{6})，5 分钟内有效。请勿告诉他人。$/.exec(texts.join())![1]!;
}

/**
 * A code that is surely wrong but has the right form: 000041 becomes 000042, and 999999 goes round
 * to 000000.
 */
const otherCode = (code: string): string => String((Number(code) + 1) % 1_000_000).padStart(6, '0');

/**
 * The whole answer to a refused request. Code 0 refuses the request itself; 401 tells the app that
 * its login no longer holds.
 */
const refusal = (msg: string, code = 0) => ({ code, msg, data: null });

describe('a code by SMS', () => {
  it('creates the account at the first login and finds it again at the next', async () => {
    const server = await testServer();
    const login = async () =>
      (await server.guest.post<LoginAnswer>('/user/mobilelogin', { mobile: MOBILE, captcha: await codeFor(server) }))
        .data;
    const first = (await login()).userinfo;
    expect(first).toMatchObject({ mobile: MOBILE, mobile_masked: '138****0001', has_password: 0 });

    // A number gets one code a minute for the same purpose, so without this the second login would
    // have no code.
    server.clock.pass({ minutes: 2 });
    // The index answers with the record but without the token, so the token is taken out before
    // the two are compared.
    const { token, ...record } = (await login()).userinfo;
    expect(record.id).toBe(first.id);
    expect(token).not.toBe(first.token);
    const index = await server.caller(token).get<UserIndexAnswer>('/user/index');
    expect(index.data).toEqual({ userinfo: record, third: { wechat_bound: 0 } });
  });

  it('counts once, for its number and purpose, for five minutes and five tries', async () => {
    const server = await testServer();
    const { guest, clock } = server;
    const login = async (captcha: string, mobile = MOBILE) =>
      (await guest.post('/user/mobilelogin', { mobile, captcha })).msg;
    const void_ = '验证码已失效，请重新获取';
    const wrong = '验证码错误，请重新输入';

    // The wrong number comes first: its failure must leave the code usable for the right one. Only
    // the login that succeeds uses it up.
    const used = await codeFor(server);
    expect(await login(used, '13800000002')).toBe(void_);
    expect(await login(used)).toBe('');
    expect(await login(used)).toBe(void_);

    // No minute has to pass here, because the code that was just used was for another purpose.
    const forPassword = await codeFor(server, 'resetpwd');
    expect(await login(forPassword)).toBe(void_);

    clock.pass({ minutes: 1 });
    const tried = await codeFor(server);
    // The five wrong tries still say that the code was wrong. The sixth try finds it void,
    // although it is the right one.
    for (let time = 0; time < 5; time++) expect(await login(otherCode(tried))).toBe(wrong);
    expect(await login(tried)).toBe(void_);

    clock.pass({ minutes: 1 });
    const old = await codeFor(server);
    // At exactly five minutes the code is already void.
    clock.pass({ minutes: 5 });
    expect(await login(old)).toBe(void_);
  });

  it('leads to the same login again when the answer was lost, but only in the browser that is logged in by it', async () => {
    const server = await testServer();
    server.learner(MOBILE);
    const captcha = await codeFor(server);
    const login = (from: Caller) => from.post<LoginAnswer>('/user/mobilelogin', { mobile: MOBILE, captcha });
    // Two browsers that share the phone frame and differ only in their browser cookie, which is
    // thus what decides who may repeat the login.
    const [mine, other] = ['a', 'b'].map((digit) => server.caller(undefined, browser(digit))) as [Caller, Caller];
    expect(await login(mine)).toMatchObject({ code: 1 });
    expect(await login(other)).toEqual(refusal('验证码已失效，请重新获取'));
    const { token } = (await login(mine)).data.userinfo;

    const phone = server.caller(token);
    const { list } = (await phone.get<{ list: DeviceSession[] }>('/user/devices')).data;
    // The learner's own session is called Test. Only one other is left in the list, so the
    // repeated login has led back to the first session and not opened a second.
    expect(list.filter(({ device }) => device !== 'Test')).toMatchObject([{ is_current: 1 }]);
    // Once that session is ended, the code is no way back to it, not even in the same browser.
    await phone.post('/user/logout');
    expect(await login(mine)).toEqual(refusal('验证码已失效，请重新获取'));
  });

  it('leaves other logins of the browser alone: an app on the home screen may share its cookies and nothing else', async () => {
    const server = await testServer();
    const login = async () => {
      const body = { mobile: MOBILE, captcha: await codeFor(server) };
      return (await server.caller(undefined, browser('a')).post<LoginAnswer>('/user/mobilelogin', body)).data.userinfo;
    };
    const { token } = await login();
    server.clock.pass({ minutes: 1 });
    await login();
    // The second login used a new code in the same browser, and the token of the first must still
    // work.
    expect(await server.caller(token).get('/user/index')).toMatchObject({ code: 1 });
  });

  it('leads to the same login no more than twenty times, however often it is sent', async () => {
    const server = await testServer();
    const captcha = await codeFor(server);
    const login = () => server.caller(undefined, browser('a')).post('/user/mobilelogin', { mobile: MOBILE, captcha });
    // The first login counts among the twenty, so the repeats are nineteen. The clock stands
    // still, so it is not the age of the code that ends them.
    for (let time = 0; time < 20; time++) expect(await login()).toMatchObject({ code: 1 });
    expect(await login()).toEqual(refusal('验证码已失效，请重新获取'));
  });

  it('is sent once a minute, five times an hour, and only where a phone can show it', async () => {
    const server = await testServer();
    const ask = async (headers = { cookie: `a=b; varnelo_phone=${FRAME}` }) =>
      (await server.caller(undefined, headers).post('/sms/send', { mobile: MOBILE, event: 'mobilelogin' })).msg;
    // Without the cookie of a phone nothing is sent, and nothing is counted either: the next
    // request gets its code at once.
    expect(await ask({ cookie: '' })).toBe('验证码无法送达，请在运行服务器的电脑上打开应用');
    expect(await ask()).toBe('');
    server.clock.pass({ seconds: 20 });
    // The wait is what is left of the minute: 60 - 20 = 40 seconds.
    expect(await ask()).toBe('发送过于频繁，请 40 秒后再试');
    // Four more codes make five in the hour. A full minute passes before each request, also before
    // the sixth below, so that only the hourly limit can refuse it.
    for (let time = 1; time < 5; time++) {
      server.clock.pass({ minutes: 1 });
      expect(await ask()).toBe('');
    }
    server.clock.pass({ minutes: 1 });
    expect(await ask()).toBe('发送次数过多，请一小时后再试');
    // A wrong clock was set right.
    server.clock.pass({ days: -1 });
    // The codes sent so far now lie in the future, and they must not hold up the number until the
    // clock has caught up with them.
    expect(await ask()).toBe('');
  });

  it('is sent so often in an hour as the operator will pay for', async () => {
    const server = await testServer({ codesAnHour: 2 });
    vi.spyOn(console, 'error').mockReturnValue();
    const ask = async (mobile: string) =>
      (
        await server
          .caller(undefined, { cookie: `varnelo_phone=${FRAME}` })
          .post('/sms/send', { mobile, event: 'mobilelogin' })
      ).msg;
    // Three different numbers ask in turn, so no limit of a single number is met. Two codes fill
    // the hour of the whole server, and the third request is refused and reported once to the
    // operator.
    const answers = [await ask('13800000001'), await ask('13800000002'), await ask('13800000003')];
    expect(answers).toEqual(['', '', '发送次数过多，请一小时后再试']);
    expect(console.error).toHaveBeenCalledOnce();
  });
});

describe('a password', () => {
  it('is set with a code, signs every device out and then logs in', async () => {
    const server = await testServer();
    const phone = server.learner(MOBILE);
    const { guest, clock } = server;
    const login = (password: string) => guest.post<LoginAnswer>('/user/login', { account: MOBILE, password });
    // An account that has no password yet answers just as it does to a wrong one.
    expect(await login('不太简单的密码')).toEqual(refusal('Password is incorrect'));

    const captcha = await codeFor(server, 'changepwd', MOBILE, phone.token);
    expect(await phone.post('/user/setpwd', { captcha, newpassword: '不太简单的密码' })).toMatchObject({ code: 1 });
    // Even the phone that set the password is signed out and has to log in with it.
    expect(await phone.get('/user/index')).toEqual(refusal('密码已修改，请重新登录', 401));
    const again = await login('不太简单的密码');
    expect(again.data.userinfo).toMatchObject({ id: phone.id, has_password: 1 });

    clock.pass({ minutes: 1 });
    const reset = { mobile: MOBILE, captcha: await codeFor(server, 'resetpwd'), newpassword: 'another one' };
    expect(await guest.post('/user/resetpwd', reset)).toMatchObject({ code: 1 });
    // The code is used up, so a second reset with it must fail. The last login of this test shows
    // that the password of the first reset is still the one that counts.
    expect(await guest.post('/user/resetpwd', { ...reset, newpassword: 'a thief’s' })).toMatchObject({ code: 0 });
    expect(await server.caller(again.data.userinfo.token).get('/user/index')).toMatchObject({ code: 401 });
    expect(await login('不太简单的密码')).toEqual(refusal('Password is incorrect'));
    expect(await login('another one')).toMatchObject({ code: 1 });
  });

  it('closes for a day after ten wrong tries, of which few are made at once, until it is set anew', async () => {
    const server = await testServer();
    server.learner(MOBILE);
    const { guest, clock } = server;
    const setPassword = async (newpassword: string) =>
      guest.post('/user/resetpwd', { mobile: MOBILE, captcha: await codeFor(server, 'resetpwd'), newpassword });
    const login = async (password: string) => (await guest.post('/user/login', { account: MOBILE, password })).msg;
    await setPassword('right one');

    // Of twelve tries at the same moment four are checked. The other eight are told to come later
    // and do not count as wrong, so the loop below goes on from four and needs six more to reach
    // ten.
    const answers = await Promise.all(Array.from({ length: 12 }, () => login('wrong one')));
    const tried = answers.filter((msg) => msg === 'Password is incorrect').length;
    expect([tried, new Set(answers)]).toEqual([4, new Set(['Password is incorrect', '现在人太多了，请稍后再试'])]);
    for (let time = tried; time < 10; time++) expect(await login('wrong one')).toBe('Password is incorrect');
    // The right password is refused as well, so nobody can tell from the answer whether a guess
    // was right.
    expect(await login('right one')).toBe('Please try again after 1 day');
    clock.pass({ days: 1 });
    expect(await login('right one')).toBe('');

    for (let time = 0; time < 10; time++) await login('wrong one');
    expect(await login('right one')).toBe('Please try again after 1 day');
    // A reset by code lifts the closure at once; no day passes before the next login.
    await setPassword('a new one');
    expect(await login('a new one')).toBe('');
  });

  it('lets a whole school in at the same moment', async () => {
    const { learner, guest, house } = await testServer();
    // Quick to compare.
    const hash = scryptSync('right one', 'salt', 32, { N: 2, r: 1, p: 1 }).toString('base64');
    const pupils = Array.from({ length: 100 }, () => learner().mobile);
    // The stored text holds the cost as N, r and p, then salt and hash in base64, all divided by
    // dollar signs. There is no WHERE, so every pupil gets the same password.
    house.db.prepare('UPDATE user SET password = ?').run(`scrypt$2$1$1$${btoa('salt')}$${hash}`);
    const logins = pupils.map((account) => guest.post('/user/login', { account, password: 'right one' }));
    // One empty text in the set means that all hundred got in and none was told to wait.
    expect(new Set((await Promise.all(logins)).map(({ msg }) => msg))).toEqual(new Set(['']));
  });

  it('is not tried for phones that have hung up in the line, which count as no guesses', async () => {
    const { app, guest, learner, house } = await testServer();
    const [pupil, ...others] = Array.from({ length: 11 }, () => learner().mobile);
    house.db.prepare('UPDATE user SET password = ?').run(await hashPassword('right one'));
    const login = async (account = pupil) => (await guest.post('/user/login', { account, password: 'right one' })).msg;
    // An address has a hundred wrong tries an hour. These ninety leave ten, just as many as there
    // are phones below: if those counted, the pupil's own login at the end would be refused.
    for (let number = 10; number < 100; number++) await login(`137000000${number}`);

    // The phones need real connections, as only these can be cut while a request waits. Port 0
    // lets the system choose a free one.
    const address = await app.listen({ port: 0, host: '127.0.0.1' });
    let arrived = 0;
    app.server.on('request', () => (arrived += 1));
    const headers = { 'content-type': 'application/json' };
    const phones = others.map((account) => {
      const phone = request(`${address}/api/user/login`, { method: 'POST', headers }).on('error', () => {});
      return phone.end(JSON.stringify({ account, password: 'wrong one' }));
    });
    // The phones hang up only after the server has seen all their requests. Cut earlier, some
    // might never arrive, and the test would prove nothing.
    await expect.poll(() => arrived).toBe(phones.length);
    for (const phone of phones) phone.destroy();
    // Asked again until it succeeds, as the server may need a moment to notice who has gone.
    await expect.poll(() => login()).toBe('');
  });

  it('logs in twenty times an hour, which is more than anybody needs', async () => {
    const server = await testServer();
    const { id } = server.learner(MOBILE);
    server.house.db.prepare('UPDATE user SET password = ?').run(await hashPassword('right one'));
    const login = async () => (await server.guest.post('/user/login', { account: MOBILE, password: 'right one' })).msg;
    // Eighteen sessions and the one that the learner began with make nineteen. The first login
    // below is thus the twentieth and the second one too many.
    for (let time = 1; time < 19; time++)
      server.house.sessions.begin(id, { type: 'password', device: 'Test', ip: '127.0.0.1' });
    expect([await login(), await login()]).toEqual(['', '登录次数过多，请一小时后再试']);
    server.clock.pass({ hours: 1 });
    expect(await login()).toBe('');
  });

  it('cannot be guessed over many numbers, and nobody learns which numbers are registered', async () => {
    const { guest, learner, clock } = await testServer();
    const { mobile } = learner();
    const tell = async (account: string) => [
      (await guest.post('/user/login', { account, password: '123456' })).msg,
      (await guest.post('/sms/send', { mobile: account, event: 'resetpwd' })).msg,
    ];
    // Each number costs two wrong tries, one for the password and one for the code. Fifty numbers
    // therefore use up the hundred of the address, which both routes share.
    for (let number = 0; number < 50; number++) await tell(`137${String(number).padStart(8, '0')}`);
    const enough = '尝试次数过多，请一小时后再试';
    // The registered number and the unknown one must get the same two answers, or the difference
    // would tell them apart.
    expect(await tell(mobile)).toEqual([enough, enough]);
    expect(await tell('13700000000')).toEqual([enough, enough]);
    clock.pass({ hours: 1 });
    expect(await tell(mobile)).not.toContain(enough);
  });

  it('lets nobody in who was still being checked when it changed or the account was locked', async () => {
    const server = await testServer();
    const { id } = server.learner(MOBILE);
    const { accounts, db } = server.house;
    const captcha = await codeFor(server, 'resetpwd');
    await server.guest.post('/user/resetpwd', { mobile: MOBILE, captcha, newpassword: 'right one' });

    const visitor = { network: '127.0.0.1', browser: 'new here' };
    // The promise is not awaited: the lock has to fall while the password is still being checked.
    // Being right at the start is not enough, so the account must be looked at again after the
    // check.
    const beforeLock = accounts.forPassword(MOBILE, 'right one', visitor);
    accounts.setLocked(id, true);
    await expect(beforeLock).rejects.toThrow('Account is locked');
    accounts.setLocked(id, false);

    const beforeChange = accounts.forPassword(MOBILE, 'right one', visitor);
    // Changes the stored hash directly while the check is running. The password was right when the
    // login began, and it must still be refused.
    db.exec("UPDATE user SET password = 'the hash of another one'");
    await expect(beforeChange).rejects.toThrow('Password is incorrect');
  });

  it.each([
    ['an unknown number', { account: '13900000000', password: 'whatever' }, 'Account is incorrect'],
    ['no number', { account: '', password: 'whatever' }, 'Invalid parameters'],
    ['no password', { account: MOBILE }, 'Invalid parameters'],
  ])('is refused with the text that the login page knows: %s', async (_, body, msg) => {
    const { guest } = await testServer();
    expect(await guest.post('/user/login', body)).toEqual(refusal(msg));
  });
});

describe('a stranger', () => {
  /** Visitors of a proxy, who come from where they say. */
  async function openToVisitors(settings: Parameters<typeof testServer>[0] = {}) {
    // Requests of the tests come from the trusted proxy, so the server takes the visitor's address
    // from the forwarded header. That lets one test speak for many addresses.
    const server = await testServer({ trustedProxy: '127.0.0.1', ...settings });
    const from = (address: string) =>
      server.caller(undefined, { cookie: `varnelo_phone=${FRAME}`, 'x-forwarded-for': address });
    return { server, from, owner: from('203.0.113.1') };
  }
  // Six addresses, none of them the owner's. Tests use up the first five and keep the last for a
  // stranger who has done nothing yet.
  const strangers = Array.from({ length: 6 }, (_, at) => `198.51.100.${at}`);

  it('cannot burn a code, and many together cannot guess it', async () => {
    const { server, from, owner } = await openToVisitors();
    const texts: string[] = [];
    server.house.phone.connect(FRAME, ({ text }) => texts.push(text));
    await owner.post('/sms/send', { mobile: MOBILE, event: 'mobilelogin' });
    const captcha = /\d{6}/.exec(texts[0]!)![0];
    const login = async (address: string, code: string) =>
      (await from(address).post('/user/mobilelogin', { mobile: MOBILE, captcha: code })).msg;

    // Each of five strangers makes five wrong tries, twenty-five in all.
    for (const address of strangers.slice(0, 5))
      for (let time = 0; time < 5; time++) await login(address, otherCode(captcha));
    expect(await login(strangers[0]!, captcha)).toBe('验证码已失效，请重新获取');
    // This stranger has not tried before and has the right code: it is the tries of the others,
    // taken together, that close it to strangers. The address that asked for the code is not bound
    // by them, as the next line shows.
    expect(await login(strangers[5]!, captcha)).toBe('验证码已失效，请重新获取');
    expect(await login('203.0.113.1', captcha)).toBe('');
  });

  it('who guesses behind a shared address keeps nobody out there who has just got a code', async () => {
    const server = await testServer();
    const login = async (mobile: string, captcha: string) =>
      (await server.guest.post('/user/mobilelogin', { mobile, captcha })).msg;
    // A hundred wrong tries, each for another number, so that only the limit of the address is
    // met.
    for (let number = 0; number < 100; number++) await login(String(13_700_000_000 + number), '000000');
    const enough = '尝试次数过多，请一小时后再试';
    expect(await login('13700000100', '000000')).toBe(enough);
    const captcha = await codeFor(server);
    // A fresh code earns one try beyond that limit. It is spent even by a typing error, so the
    // right code comes too late on the next line, and only a new code gives another try.
    expect(await login(MOBILE, otherCode(captcha))).toBe('验证码错误，请重新输入');
    expect(await login(MOBILE, captcha)).toBe(enough);
    server.clock.pass({ minutes: 1 });
    expect(await login(MOBILE, await codeFor(server))).toBe('');
  });

  it('who guesses behind a shared address keeps no account out of a browser in which it has been logged in', async () => {
    const server = await testServer();
    const [{ id }] = [MOBILE, '13800000002'].map((mobile) => server.learner(mobile)) as [TestLearner, TestLearner];
    server.house.db.prepare('UPDATE user SET password = ?').run(await hashPassword('right one'));
    const login = async (digit: string, account = MOBILE) =>
      (await server.caller(undefined, browser(digit)).post('/user/login', { account, password: 'right one' })).msg;
    // From this login on the browser is known for this account.
    expect(await login('a')).toBe('');
    // It works on the server's own database and clock, so what it counts is what the login route
    // sees.
    const wrongTries = new WrongTries(server.house.db, server.clock);
    for (let time = 0; time < 50; time++) wrongTries.count({ kind: 'password', id }, '127.0.0.1');
    // The account is closed for the day to the new browser, but not to the one that has been
    // logged in before.
    expect([await login('a'), await login('b')]).toEqual(['', 'Please try again after 1 day']);
    const guess = { mobile: '13700000000', captcha: '000000' };
    for (let time = 0; time < 100; time++) await server.guest.post('/user/mobilelogin', guess);
    const enough = '尝试次数过多，请一小时后再试';
    // After a hundred more tries the limit of the address is met too. The known browser still gets
    // in, but only to its own account: for the second number it is as strange as the other
    // browser.
    expect([await login('a'), await login('b'), await login('a', '13800000002')]).toEqual(['', enough, enough]);
  });

  it('cannot use up the codes of a number, or of the whole server, so that its owner gets none', async () => {
    const { server, from, owner } = await openToVisitors({ codesAnHour: 15 });
    vi.spyOn(console, 'error').mockReturnValue();
    const { id } = server.learner(MOBILE);
    // The owner has logged in from this address before, which is what sets it apart from the
    // strangers' addresses below.
    server.house.sessions.begin(id, { type: 'mobile', device: 'Test', ip: '203.0.113.1' });
    const send = async (caller: Caller, mobile = MOBILE) => {
      // A minute passes before each request, so the limit of one code a minute plays no part. All
      // sixteen requests still fall within one hour.
      server.clock.pass({ minutes: 1 });
      return (await caller.post('/sms/send', { mobile, event: 'mobilelogin' })).msg;
    };
    const enough = '发送次数过多，请一小时后再试';
    // Five codes are what one address can have for this number. A second address gets five more,
    // and after these ten a third gets none, while the owner still does.
    for (let time = 0; time < 5; time++) expect(await send(from(strangers[0]!))).toBe('');
    expect(await send(from(strangers[0]!))).toBe(enough);
    for (let time = 0; time < 5; time++) expect(await send(from(strangers[1]!))).toBe('');
    expect(await send(from(strangers[2]!))).toBe(enough);
    expect(await send(owner)).toBe('');

    expect(await send(from(strangers[2]!), '13700000000')).toBe('');
    // By now twelve codes have gone out of fifteen. This number has had none, yet a stranger is
    // refused: the rest of the hour is kept for those who are known, such as the owner on the next
    // line.
    expect(await send(from(strangers[2]!), '13700000001')).toBe(enough);
    expect(await send(owner)).toBe('');
  });

  it('cannot close the password login for its owner', async () => {
    const { server, from, owner } = await openToVisitors();
    const { id } = server.learner(MOBILE);
    server.house.db.prepare('UPDATE user SET password = ?').run(await hashPassword('right one'));
    const login = (caller: Caller, password: string) => caller.post('/user/login', { account: MOBILE, password });
    // This login makes the address known for the account, so it has to come before the wrong
    // tries.
    expect(await login(owner, 'right one')).toMatchObject({ code: 1 });
    const wrongTries = new WrongTries(server.house.db, server.clock);
    // Ten tries for each of five addresses. The sixth has made none and still finds the account
    // closed, even with the right password.
    for (let time = 0; time < 50; time++) wrongTries.count({ kind: 'password', id }, strangers[time % 5]!);
    expect((await login(from(strangers[5]!), 'right one')).msg).toBe('Please try again after 1 day');
    expect((await login(owner, 'right one')).data).toMatchObject({ userinfo: { id } });
  });

  it('meets the same limit with each address of an IPv6 network, and with all networks of a site', async () => {
    const { server, from } = await openToVisitors();
    server.learner(MOBILE);
    const familiar = server.learner('13700000999');
    // Puts one account's earlier login into the network that is about to be used up.
    server.house.sessions.begin(familiar.id, { type: 'mobile', device: 'Test', ip: '2001:db8:0:7::1' });
    const send = async (address: string, number: number) =>
      (await from(address).post('/sms/send', { mobile: String(13_700_000_000 + number), event: 'mobilelogin' })).msg;
    // A hundred addresses that agree in their first four groups count as one network. Each asks
    // for another number, so no number meets a limit of its own.
    for (let number = 0; number < 100; number++) expect(await send(`2001:db8:0:7::${number}`, number)).toBe('');
    // The same network written in another way, with a leading zero and the empty group shortened.
    // Addresses must be compared by value, not as text.
    expect(await send('2001:0db8::7:1:2:3:4', 100)).toBe('发送次数过多，请一小时后再试');
    // Who has logged in there before is not shut out by strangers.
    expect(await send('2001:db8:0:7::2', 999)).toBe('');
    // These 149 networks differ in the fourth group and agree in the first three. With the 101
    // codes already sent they make 250 for the site, so a further network of it is refused.
    for (let number = 100; number < 249; number++) expect(await send(`2001:db8:0:${number}::1`, number)).toBe('');
    expect(await send('2001:db8:0:a::1', 250)).toBe('发送次数过多，请一小时后再试');
    // The subtraction makes `send` arrive at `MOBILE`, a number that has an account. It gets its
    // code where the number on the line before did not.
    expect(await send('2001:db8:0:a::1', Number(MOBILE) - 13_700_000_000)).toBe('');
    // Another third group is another site, with a count of its own.
    expect(await send('2001:db8:1:a::1', 250)).toBe('');
  });
});

describe('an account', () => {
  it('lists its devices and logins, and signs out another device but nobody else’s', async () => {
    const { house, learner, caller, clock } = await testServer();
    const phone = learner();
    clock.pass({ minutes: 1 });
    const tabletToken = house.sessions.begin(phone.id, { type: 'wechat', device: 'iPad · Safari', ip: '10.0.0.7' });
    const tablet = caller(tabletToken);

    const devices = (await phone.get<{ list: DeviceSession[] }>('/user/devices')).data.list;
    expect(devices.map(({ device, is_current }) => [device, is_current])).toEqual([
      ['Test', 1],
      ['iPad · Safari', 0],
    ]);
    const { id } = devices[1]!;
    // A different learner names the session by its right id. The tablet must stay signed in, so
    // the id alone is not enough: the session has to belong to the one who asks.
    await learner().post('/user/kickDevice', { id });
    expect(await tablet.get('/user/index')).toMatchObject({ code: 1 });
    expect(await phone.post('/user/kickDevice', { id })).toMatchObject({ code: 1 });
    // The text tells a device that was signed out from afar why it was, unlike the plain request
    // to log in that follows a logout.
    expect(await tablet.get('/user/index')).toEqual(refusal('该设备已被下线，请重新登录', 401));

    await phone.post('/user/logout');
    expect(await phone.get('/user/index')).toEqual(refusal('请先登录', 401));

    const back = caller(house.sessions.begin(phone.id, { type: 'mobile', device: 'Test', ip: '' }));
    // The log keeps logins whose sessions have ended, so there are three. With one entry a page,
    // the second page holds the middle one. No time passes between the tablet's login and the
    // last, so time alone cannot put these two in order.
    const log = await back.get<{ list: LoginLogEntry[]; total: number }>('/user/loginLog', { page: 2, page_size: 1 });
    expect(log.data).toMatchObject({
      total: 3,
      list: [{ device: 'iPad · Safari', login_type: 'wechat', ip: '10.0.0.7' }],
    });
  });

  it('stays logged in while it is used, and not when the device was forgotten for half a year', async () => {
    const { learner, clock } = await testServer();
    const phone = learner();
    // Three hundred days in all, but never more than a hundred without a request: each use starts
    // the time anew. Only the 181 days without one end the login.
    for (let time = 0; time < 3; time++) {
      clock.pass({ days: 100 });
      expect(await phone.get('/user/index')).toMatchObject({ code: 1 });
    }
    clock.pass({ days: 181 });
    expect(await phone.get('/user/index')).toEqual(refusal('登录已过期，请重新登录', 401));
  });

  it('takes a changed profile, but no picture from elsewhere', async () => {
    const { learner } = await testServer();
    const phone = learner();
    // The spaces around the nickname are cut off. The birthday is a leap day that exists; the same
    // day of 2001 does not and is refused below.
    const profile = { nickname: ' 小林 ', bio: '', learning_goal: 'N2', avatar: '', gender: 2, birthday: '2000-02-29' };
    expect((await phone.post('/user/profile', profile)).data).toMatchObject({ ...profile, nickname: '小林' });
    expect(await phone.post('/user/profile', { ...profile, avatar: 'https://example.org/a.png' })).toMatchObject({
      msg: '头像无效，请重新选择',
    });
    expect(await phone.post('/user/profile', { ...profile, birthday: '2001-02-29' })).toMatchObject({ code: 0 });
  });

  it('keeps the file of an avatar for as long as it is worn', async () => {
    const { house, learner } = await testServer();
    const phone = learner();
    const png = Buffer.from('89504e470d0a1a0a0000000d49484452000000010000000108020000', 'hex');
    // The same picture is kept twice and must get two files, or removing the first would take the
    // second with it.
    const pictures = [await house.uploads.keep(phone.id, png), await house.uploads.keep(phone.id, png)];
    const keptAfterWearing = async (at: number) => {
      const profile = { nickname: '小林', bio: '', learning_goal: '', gender: 0, birthday: '' };
      await phone.post('/user/profile', { ...profile, avatar: pictures[at]!.path });
      return pictures.map((picture) => existsSync(house.uploads.placeOf(picture)));
    };
    await keptAfterWearing(0);
    // Saving the profile again with the same avatar must not remove the file that is still worn.
    // The second picture stays too, although nobody has worn it yet.
    expect(await keptAfterWearing(0)).toEqual([true, true]);
    // Changing to the second picture removes the file of the first.
    expect(await keptAfterWearing(1)).toEqual([false, true]);
  });

  it('is signed out and kept out while an operator has locked it', async () => {
    const server = await testServer();
    const phone = server.learner(MOBILE);
    const login = async () =>
      server.guest.post('/user/mobilelogin', { mobile: MOBILE, captcha: await codeFor(server) });
    server.house.accounts.setLocked(phone.id, true);
    expect(await phone.get('/user/index')).toEqual(refusal('账号已被锁定，请联系客服', 401));
    // The code itself is still sent, as `codeFor` insists on it; the refusal comes only at the
    // login.
    expect(await login()).toEqual(refusal('账号已被锁定，请联系客服'));
    const password = { account: MOBILE, password: 'whatever' };
    // The account has no password, yet the answer speaks of the lock, in the words that the login
    // page knows.
    expect(await server.guest.post('/user/login', password)).toEqual(refusal('Account is locked'));
    server.house.accounts.setLocked(phone.id, false);
    server.clock.pass({ minutes: 1 });
    expect(await login()).toMatchObject({ code: 1 });
  });

  it('changes to a number that its owner proved and nobody else has', async () => {
    const server = await testServer();
    const phone = server.learner();
    server.learner('13800000002');
    // The code goes to the new number, while the token says which account asks for it.
    const code = await codeFor(server, 'bind', MOBILE, phone.token);
    const bind = async () => (await phone.post('/user/bindphone', { phone: MOBILE, code })).code;
    // Again, as a phone does that got no answer.
    expect([await bind(), await bind()]).toEqual([1, 1]);
    expect((await phone.get<UserIndexAnswer>('/user/index')).data.userinfo.mobile).toBe(MOBILE);
    // A number that belongs to another account is refused before any code is sent to it.
    expect(await phone.post('/sms/send', { mobile: '13800000002', event: 'bind' })).toMatchObject({
      msg: '该手机号已绑定其他账号',
    });
  });
});
