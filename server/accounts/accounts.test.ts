import { describe, expect, it } from 'vitest';
import type { LoginAnswer, UserIndexAnswer } from '../../contract/account';
import { testServer, type TestServer } from '../testing';

const MOBILE = '13800000001';
const FRAME = 'f'.repeat(32);

/** Asks for a code as the login page does and reads it where the learner would. */
async function codeFor({ house, caller }: TestServer, event = 'mobilelogin', token?: string): Promise<string> {
  const texts: string[] = [];
  const hangUp = house.phone.connect(FRAME, ({ text }) => texts.push(text));
  const answer = await caller(token, { cookie: `varnelo_phone=${FRAME}` }).post('/sms/send', { mobile: MOBILE, event });
  hangUp();
  expect(answer).toEqual({ code: 1, msg: '', data: {} });
  return /验证码 (\d{6})，/.exec(texts.join())![1]!;
}

describe('logging in with a code', () => {
  it('creates the account at the first login and finds it again at the next', async () => {
    const server = await testServer();
    const { guest, clock, caller } = server;
    const first = await guest.post<LoginAnswer>('/user/mobilelogin', {
      mobile: MOBILE,
      captcha: await codeFor(server),
    });
    expect(first.data.userinfo).toMatchObject({ mobile: MOBILE, mobile_masked: '138****0001', has_password: 0 });

    clock.pass({ minutes: 2 });
    const second = await guest.post<LoginAnswer>('/user/mobilelogin', {
      mobile: MOBILE,
      captcha: await codeFor(server),
    });
    expect(second.data.userinfo.id).toBe(first.data.userinfo.id);
    expect(second.data.userinfo.token).not.toBe(first.data.userinfo.token);

    const { token, ...record } = second.data.userinfo;
    const index = await caller(token).get<UserIndexAnswer>('/user/index');
    expect(index.data.userinfo).toEqual(record);
  });
});
