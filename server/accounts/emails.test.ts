/*
 * Follows an e-mail address from the request for a code to the bound account, reading the code
 * from the mail that the connected phone receives.
 */
import { expect, it } from 'vitest';
import type { UserIndexAnswer } from '../../contract/account';
import type { PhoneMessage } from '../phone/phone';
import { type TestLearner, testServer } from '../testing';

const FRAME = 'e'.repeat(32);

it('binds an address by the code that was mailed to it, to one account whatever its letter case', async () => {
  const { house, caller, learner } = await testServer();
  const [me, other] = [learner(), learner()];
  const mails: PhoneMessage[] = [];
  house.phone.connect(FRAME, (message) => mails.push(message));
  const send = (from: TestLearner | undefined, email: string) =>
    caller(from?.token, { cookie: `varnelo_phone=${FRAME}` }).post('/ems/send', { email, event: 'changeemail' });

  expect((await send(undefined, 'li@mail.example')).code).toBe(401);
  expect((await send(me, 'li@mail')).msg).toBe('请输入正确的邮箱地址');
  expect(await send(me, 'Li@Mail.example')).toEqual({ code: 1, msg: '', data: {} });
  // Differs only in letter case, yet meets the pause, since codes are stored under the address in
  // lower case.
  expect((await send(me, 'li@mail.example')).msg).toMatch('发送过于频繁');
  expect(mails).toMatchObject([{ channel: 'email' }]);

  const captcha = /\d{6}/.exec(mails[0]!.text)![0];
  const bind = async (from: TestLearner, email: string) =>
    (await from.post('/user/changeemail', { email, captcha })).msg;
  // No code was sent to this address, which reads the same as an expired one.
  expect(await bind(me, 'wang@mail.example')).toBe('验证码已失效，请重新获取');
  expect(await bind(me, 'LI@mail.example')).toBe('');
  // The code is used by now, but an address that the account already has is not proven again.
  expect(await bind(me, 'li@mail.example')).toBe('');
  expect(await bind(other, 'li@mail.example')).toBe('验证码已失效，请重新获取');
  // A taken address is refused before a code is issued.
  expect((await send(other, 'lI@mail.EXAMPLE')).msg).toBe('该邮箱已绑定其他账号');
  expect((await me.get<UserIndexAnswer>('/user/index')).data.userinfo).toMatchObject({
    email: 'li@mail.example',
    email_masked: 'l***@mail.example',
  });
});
