/*
 * Logs people in with WeChat and Apple on a server that simulates both, and checks how an outside
 * identity is tied to an account. `authorize` plays the provider's part and returns what the phone
 * then passes on: a code for WeChat, a signed token for Apple. Binding tests take such proofs as
 * they come, while the Apple refusals need tokens that the test signs itself. The last test opens
 * a server without the simulation.
 */
import { generateKeyPair, SignJWT, type JWTPayload } from 'jose';
import { describe, expect, it } from 'vitest';
import type { LoginAnswer } from '../../contract/account';
import { seconds } from '../clock';
import { testServer, type TestServer } from '../testing';

const FRAME = 'a'.repeat(32);
const MOBILE = '13800000001';

const refusal = (msg: string) => ({ code: 0, msg, data: null });

/**
 * The cookie decides which person the simulated provider vouches for: the same `frame` gives the
 * same WeChat again, another one a different WeChat.
 */
async function authorize<T>(
  { app }: TestServer,
  provider: 'wechat' | 'apple',
  payload = {},
  frame = FRAME,
): Promise<T> {
  const headers = { cookie: `varnelo_phone=${frame}`, host: 'localhost:8787' };
  return (await app.inject({ method: 'POST', url: `/phone/${provider}/authorize`, headers, payload })).json<T>();
}

const wechatCode = async (server: TestServer, frame?: string) =>
  (await authorize<{ code: string }>(server, 'wechat', {}, frame)).code;

describe('logging in with WeChat', () => {
  it('asks a new person for their number, binds it once, and knows them from then on', async () => {
    const server = await testServer({ simulatedIdentities: true });
    const { guest, house } = server;
    // Fetches a new code at each call, because a code that has been used is refused.
    const login = async (proof = {}) => guest.post('/user/wechatlogin', { code: await wechatCode(server), ...proof });
    expect((await login()).data).toEqual({ bind_required: 1 });

    const proof = { mobile: MOBILE, captcha: house.codes.issue(MOBILE, 'mobilelogin', '').code };
    // The number has no account yet, and a WeChat login does not create one.
    expect(await login(proof)).toEqual(refusal('need_mobile_account'));
    // The code was not used up by the refusal, so that it still registers the number.
    const registered = await guest.post<LoginAnswer>('/user/mobilelogin', proof);
    server.clock.pass({ minutes: 1 });
    const bound = await login({ mobile: MOBILE, captcha: house.codes.issue(MOBILE, 'mobilelogin', '').code });
    // The WeChat now belongs to the account that was registered by number, not to a second one.
    expect(bound.data).toMatchObject({ userinfo: { id: registered.data.userinfo.id } });
    // No number is sent this time: the binding alone finds the account.
    expect((await login()).data).toMatchObject({ userinfo: { id: registered.data.userinfo.id } });
  });

  it('takes each code once and only for a few minutes, and no made-up one', async () => {
    const server = await testServer({ simulatedIdentities: true });
    const learner = server.learner();
    const bind = async (code: string) => (await learner.post('/user/bindwechat', { code })).msg;
    const failed = '微信绑定失败，请重试';
    const code = await wechatCode(server);
    // Success shows as an empty `msg`.
    expect(await bind(code)).toBe('');
    expect(await bind(code)).toBe(failed);
    expect(await bind('made up')).toBe(failed);
    const late = await wechatCode(server);
    // Exactly five minutes are already too long.
    server.clock.pass({ minutes: 5 });
    expect(await bind(late)).toBe(failed);

    // The default `frame` is the WeChat that the first learner has bound, so a second learner
    // cannot have it.
    expect((await server.learner().post('/user/bindwechat', { code: await wechatCode(server) })).msg).toBe(
      '该微信已绑定其他账号',
    );
    // The other way round: a WeChat that is still free, but an account that already has one. It
    // has to be unbound first, as the next lines do.
    expect(await bind(await wechatCode(server, 'b'.repeat(32)))).toBe('当前账号已绑定其他微信');
    await learner.post('/user/unbindwechat');
    expect(await bind(await wechatCode(server, 'b'.repeat(32)))).toBe('');
  });
});

describe('logging in with Apple', () => {
  interface Challenge {
    challenge_id: string;
    nonce: string;
  }
  const challengeOf = async ({ guest }: TestServer) => (await guest.post<Challenge>('/user/applechallenge')).data;

  it('gives a person the same account each time, and a challenge one try', async () => {
    const server = await testServer({ simulatedIdentities: true });
    const login = async () => {
      const { challenge_id, nonce } = await challengeOf(server);
      expect(nonce).toMatch(/^[0-9a-f]{64}$/);
      // The nonce goes into the signed token, which ties the token to this one challenge.
      const { identity_token } = await authorize<{ identity_token: string }>(server, 'apple', { nonce });
      const body = { challenge_id, identity_token };
      return { body, answer: await server.guest.post<LoginAnswer>('/user/applelogin', body) };
    };
    const first = await login();
    const second = await login();
    expect(second.answer.data.userinfo.id).toBe(first.answer.data.userinfo.id);
    // The token is the one that was just accepted. What fails is its challenge, used up by the
    // first try.
    expect(await server.guest.post('/user/applelogin', second.body)).toEqual(refusal('apple_challenge_expired'));
  });

  it('refuses a token that anybody else signed, or that was made for something else', async () => {
    const server = await testServer({ simulatedIdentities: true });
    const { clock, guest, house } = server;
    const own = await generateKeyPair('ES256', { extractable: true });
    const { issuer, audience } = house.identities.apple!;
    // The server's own key signs, so that each case fails by its one difference alone.
    house.identities.apple!.publicKey = async () => own.publicKey;

    // Expiry is reckoned from the test server's clock, not from the machine's.
    const now = seconds(clock);
    // `claims` come last, so a case replaces a single default and leaves the others valid.
    const sign = (claims: JWTPayload, key = own.privateKey) =>
      new SignJWT({ iss: issuer, aud: audience, sub: 'someone', exp: now + 60, ...claims })
        .setProtectedHeader({ alg: 'ES256' })
        .sign(key);
    const login = async (token: (nonce: string) => Promise<string>) => {
      const { challenge_id, nonce } = await challengeOf(server);
      return (await guest.post('/user/applelogin', { challenge_id, identity_token: await token(nonce) })).msg;
    };
    // The unaltered token has to pass, or the refusals below would prove nothing about their
    // faults.
    expect(await login((nonce) => sign({ nonce }))).toBe('');

    const stranger = (await generateKeyPair('ES256')).privateKey;
    // Header and claims are well formed and name the right issuer, app and nonce. After the last
    // dot, where the signature belongs, there is nothing.
    const unsigned = (nonce: string) =>
      [{ alg: 'none' }, { iss: issuer, aud: audience, sub: 'someone', exp: now + 60, nonce }]
        .map((part) => Buffer.from(JSON.stringify(part)).toString('base64url'))
        .join('.') + '.';
    const faults: Record<string, (nonce: string) => Promise<string>> = {
      'another key': (nonce) => sign({ nonce }, stranger),
      'no signature': async (nonce) => unsigned(nonce),
      'another nonce': () => sign({ nonce: '0'.repeat(64) }),
      'another issuer': (nonce) => sign({ nonce, iss: 'somebody' }),
      'another app': (nonce) => sign({ nonce, aud: 'another' }),
      'an old token': (nonce) => sign({ nonce, exp: now - 1 }),
    };
    // Each `login` asks for a new challenge, so no case fails merely because an earlier one used
    // it up. The answer is the same for every fault and does not tell which check failed.
    for (const [fault, token] of Object.entries(faults)) {
      expect(await login(token), fault).toBe('invalid_apple_identity');
    }
  });
});

// The login endpoints are still there and answer with ordinary refusals, but the simulated
// provider's own page is missing altogether, hence the 404.
it('has no WeChat and no Apple on a server that simulates none', async () => {
  const { app, guest } = await testServer();
  expect(await guest.post('/user/wechatlogin', { code: 'any' })).toEqual(refusal('微信登录失败，请重试'));
  expect(await guest.post('/user/applechallenge')).toEqual(refusal('apple_service_unavailable'));
  expect((await app.inject({ method: 'POST', url: '/phone/wechat/authorize' })).statusCode).toBe(404);
});
