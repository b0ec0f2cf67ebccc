/*
 * Tests how a one-time code reaches whoever asked for it: over an event stream to a phone frame
 * known by its cookie, or through the operator's gateway where one is set. Most tests send real
 * requests to a test server; the one about waiting messages drives the phone directly and moves
 * the clock. The rest cover who may open the stream and which address is noted for a visitor
 * behind a proxy.
 */
import Fastify from 'fastify';
import { expect, it, onTestFinished, vi } from 'vitest';
import { testServer } from '../testing';

it('carries a message to the phone frame that asked for it, and to no other', async () => {
  const { app } = await testServer();
  const origin = await app.listen({ host: '127.0.0.1', port: 0 });
  const connect = async (cookie = '') => {
    const stream = await fetch(`${origin}/phone/messages`, { headers: { cookie } });
    const set = stream.headers.get('set-cookie')!;
    expect(set).toMatch(/^varnelo_phone=[0-9a-f]{32}; .*HttpOnly; SameSite=Strict/);
    let text = '';
    // Reading goes on in the background, since the stream stays open; `text` gives what has come
    // so far and `ended` settles when the server closes it.
    const ended = (async () => {
      for await (const chunk of stream.body!.pipeThrough(new TextDecoderStream())) text += chunk;
    })();
    return { cookie: set.split(';')[0]!, ended, text: () => text };
  };
  const [mine, other] = [await connect(), await connect()];
  expect(mine.cookie).not.toBe(other.cookie);
  // A second connection with the same cookie stands for the same frame, so both must hear the
  // message.
  const again = await connect(mine.cookie);
  expect(again.cookie).toBe(mine.cookie);

  const answer = await fetch(`${origin}/api/sms/send`, {
    method: 'POST',
    headers: { cookie: mine.cookie, 'content-type': 'application/json' },
    body: JSON.stringify({ mobile: '13800000001', event: 'mobilelogin' }),
  });
  expect(await answer.json()).toEqual({ code: 1, msg: '', data: {} });

  // A server that closes ends the streams, which would otherwise keep it open.
  await app.close();
  await Promise.all([mine.ended, other.ended, again.ended]);
  expect(mine.text()).toMatch(/event: message\ndata: \{"from":"Varnelo","text":"【Varnelo】验证码 \d{6}，/);
  expect(again.text()).toBe(mine.text());
  expect(other.text()).not.toContain('验证码');
});

it('keeps a message a few minutes for a frame that is not connected', async () => {
  const { house, clock } = await testServer();
  const { phone } = house;
  const read = (frame: string) => {
    const texts: string[] = [];
    // `connect` hands over waiting messages before it returns, so the list is filled by the time
    // the connection is ended in the same line.
    phone.connect(frame, ({ text }) => texts.push(text))();
    return texts;
  };
  phone.deliver({ to: 'a', text: '1' });
  phone.deliver({ to: 'b', text: '2' });
  // The first reading takes the message away; the second finds nothing.
  expect([read('a'), read('a')]).toEqual([['1'], []]);
  // Exactly the waiting time: a message counts as fresh only while its end lies after the present,
  // so at five minutes sharp it is gone.
  clock.pass({ minutes: 5 });
  expect(read('b')).toEqual([]);
});

it('shows nothing to callers from elsewhere, nor to a foreign site in a browser of this machine', async () => {
  const { app } = await testServer();
  const ask = async (options: object) => (await app.inject({ url: '/phone/messages', ...options })).statusCode;
  expect(await ask({ remoteAddress: '192.168.1.20' })).toBe(403);
  // The connection itself is local here; the host name alone gives the foreign site away.
  expect(await ask({ headers: { host: 'rebound.example:8787' } })).toBe(403);
  expect(await ask({ headers: { 'sec-fetch-site': 'cross-site' } })).toBe(403);
  // Any one of these headers shows that a proxy is calling for somebody else, even though the
  // connection comes from this machine.
  for (const name of ['forwarded', 'x-forwarded-for', 'x-forwarded-proto', 'x-real-ip', 'via']) {
    expect(await ask({ headers: { [name]: '203.0.113.9' } }), name).toBe(403);
  }
});

it("posts codes to the operator's gateway and to no frame, and tells a send that failed", async () => {
  const posted: unknown[] = [];
  let status = 200;
  // `status` is read at each request, so the test can make the gateway fail and recover while it
  // runs.
  const gateway = Fastify().post('/', async ({ body }, reply) => reply.status(status).send(posted.push(body)));
  onTestFinished(() => gateway.close());
  const messageGateway = await gateway.listen({ host: '127.0.0.1', port: 0 });
  const { app, house, caller, guest } = await testServer({ messageGateway });
  const frame = 'a'.repeat(32);
  const heard: unknown[] = [];
  // The same frame as in the cookie of the requests below, so an empty `heard` proves that the
  // gateway takes the place of the frame.
  house.phone.connect(frame, (message) => heard.push(message));
  const send = (mobile: string) =>
    caller(undefined, { cookie: `varnelo_phone=${frame}` }).post('/sms/send', { mobile, event: 'mobilelogin' });

  expect(await send('13800000001')).toMatchObject({ code: 1 });
  expect(posted).toMatchObject([{ channel: 'sms', to: '13800000001' }]);
  // The comma after the six digits tells the code from the mobile number, which is in the same
  // JSON but is followed by a quotation mark.
  const captcha = /\d{6}(?=，)/.exec(JSON.stringify(posted))?.[0];
  expect(await guest.post('/user/mobilelogin', { mobile: '13800000001', captcha })).toMatchObject({ code: 1 });
  expect(heard).toEqual([]);
  // With a gateway there is nothing for a frame to wait for, so the route answers without a
  // stream.
  expect((await app.inject('/phone/messages')).statusCode).toBe(204);

  status = 500;
  expect(await send('13800000002')).toMatchObject({ code: 0, msg: '验证码发送失败，请稍后重试' });
  status = 200;
  // The same number may ask again at once: a send that failed does not hold up the next.
  expect(await send('13800000002')).toMatchObject({ code: 1 });
});

// Without a trusted proxy the header is ignored and the address of the connection counts. With
// one, the last address in the header counts, which the proxy added itself; those before it are
// only what the caller claimed.
it.each([
  [undefined, '127.0.0.1'],
  ['127.0.0.1', '203.0.113.9'],
])('with %s as trusted proxy the visitor is %s', async (trustedProxy, address) => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  onTestFinished(() => warn.mockRestore());
  const { house, caller } = await testServer({ trustedProxy });
  const headers = { cookie: `varnelo_phone=${'a'.repeat(32)}`, 'x-forwarded-for': '198.51.100.1, 203.0.113.9' };
  await caller(undefined, headers).post('/sms/send', { mobile: '13800000001', event: 'mobilelogin' });
  expect(house.db.prepare('SELECT address FROM one_time_code').pluck().all()).toEqual([address]);
  await caller(undefined, headers).get('/support/config');
  // A gateway is missing in both cases.
  const missing = trustedProxy ? ['VARNELO_MESSAGE_GATEWAY'] : ['VARNELO_MESSAGE_GATEWAY', 'VARNELO_TRUSTED_PROXY'];
  // Compares the whole list of warnings, so a setting that is named twice over the two requests
  // fails as well.
  expect(warn.mock.calls.map(([text]) => /VARNELO_\w+/.exec(text as string)?.[0])).toEqual(missing);
});
