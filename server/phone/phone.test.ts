import { expect, it } from 'vitest';
import { testServer } from '../testing';

it('carries a message to the phone frame that asked for it, and to no other', async () => {
  const { app } = await testServer();
  const origin = await app.listen({ host: '127.0.0.1', port: 0 });
  const connect = async (cookie = '') => {
    const stream = await fetch(`${origin}/phone/messages`, { headers: { cookie } });
    const set = stream.headers.get('set-cookie')!;
    expect(set).toMatch(/^varnelo_phone=[0-9a-f]{32}; .*HttpOnly; SameSite=Strict/);
    let text = '';
    const ended = (async () => {
      for await (const chunk of stream.body!.pipeThrough(new TextDecoderStream())) text += chunk;
    })();
    return { cookie: set.split(';')[0]!, ended, text: () => text };
  };
  const [mine, other] = [await connect(), await connect()];
  expect(mine.cookie).not.toBe(other.cookie);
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
    phone.connect(frame, ({ text }) => texts.push(text))();
    return texts;
  };
  phone.deliver({ to: 'a', text: '1' });
  phone.deliver({ to: 'b', text: '2' });
  expect([read('a'), read('a')]).toEqual([['1'], []]);
  clock.pass({ minutes: 5 });
  expect(read('b')).toEqual([]);
});

it('shows nothing to callers from elsewhere, nor to a foreign site in a browser of this machine', async () => {
  const { app } = await testServer();
  const ask = async (options: object) => (await app.inject({ url: '/phone/messages', ...options })).statusCode;
  expect(await ask({ remoteAddress: '192.168.1.20' })).toBe(403);
  expect(await ask({ headers: { host: 'rebound.example:8787' } })).toBe(403);
  expect(await ask({ headers: { 'sec-fetch-site': 'cross-site' } })).toBe(403);
});
