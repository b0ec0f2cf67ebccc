/*
 * Asks the assembled app as a phone would and checks what holds across its routes: who may read
 * without a login, how failures are worded, and what limits a connection, an address and a batch
 * of events have. Most requests are injected without a port; the test of a connection opens a real
 * one, since it needs a socket. Each test builds its own server, so nothing carries over between
 * them.
 */
import { once } from 'node:events';
import { connect } from 'node:net';
import { text } from 'node:stream/consumers';
import { expect, it, vi } from 'vitest';
import { readPeople } from './people/sampleLearners';
import { testServer } from './testing';

it('lets guests read what the start and the login need, and nothing of a learner', async () => {
  const { guest, caller } = await testServer();
  const open = ['/support/config', '/app_update/check', '/h5/shareConfig', '/protocol/detail?key=user_agreement'];
  const closed = [
    '/user/index',
    '/workbook/current',
    '/leaderboard/preview',
    '/support/unreadCount',
    '/study_setting/get',
  ];
  // An unknown token is treated like none at all: it opens nothing, but does not shut its bearer
  // out of the open pages either.
  for (const visitor of [guest, caller('an old token')]) {
    for (const path of open) expect(await visitor.get(path), path).toMatchObject({ code: 1 });
    for (const path of closed)
      expect(await visitor.get(path), path).toEqual({ code: 401, msg: '请先登录', data: null });
  }
});

it('answers what it cannot read or find with the envelope that the app expects', async () => {
  const { app, learner } = await testServer();
  const { token } = learner();
  const ask = async (url: string, payload?: string) => {
    const headers = { token, ...(payload && { 'content-type': 'application/json' }) };
    const answer = await app.inject({ method: payload ? 'POST' : 'GET', url: `/api${url}`, headers, payload });
    expect(answer.headers['cache-control']).toBe('no-store');
    return [answer.statusCode, answer.json()];
  };
  expect(await ask('/no/such/thing')).toEqual([404, { code: 0, msg: 'not_found', data: null }]);
  expect(await ask('/user/profile', '{"nickname":')).toEqual([400, { code: 0, msg: '请求格式有误', data: null }]);
  // About a million bytes against a body limit of 65,536. Input that breaks a schema, as in the
  // next case, is answered with status 200 and code 0 instead.
  expect(await ask('/user/profile', `"${'x'.repeat(1_048_576)}"`)).toMatchObject([413, { msg: '提交的内容过大' }]);
  expect(await ask('/support/send', '{"content":1}')).toMatchObject([
    200,
    { code: 0, msg: '提交的内容有误，请检查后重试' },
  ]);
});

it('hangs up on whoever sends on and on without waiting for an answer', async () => {
  const { app } = await testServer();
  const { port } = new URL(await app.listen({ host: '127.0.0.1', port: 0 }));
  const socket = connect(Number(port), '127.0.0.1');
  await once(socket, 'connect');
  // Reading starts before anything is sent. A connection that is cut off may end in an error,
  // which counts here as no answers.
  const answers = text(socket).catch(() => '');
  socket.write('GET /api/support/config HTTP/1.1\r\nhost: x\r\n\r\n'.repeat(1000));
  // Splitting gives one piece more than there are answers, so the 100 requests allowed to a
  // connection make 101 pieces. It is an upper bound because answers may be lost when the socket
  // is destroyed.
  expect((await answers).split('HTTP/1.1 200').length).toBeLessThanOrEqual(101);
  await app.close();
});

it('reads no more names of an address than any page has', async () => {
  const { guest } = await testServer({ shipped: true });
  // The keyword comes last in the address. After 50 names it is the 51st and is read; after 1000
  // it lies beyond the 100 names that are parsed, and the search runs without it.
  const many = (count: number) => Array.from({ length: count }, (_, at) => `x${at}`).join('&');
  const found = (names: number) => guest.get<{ total: number }>(`/dict/entries/suggest?${many(names)}&keyword=猫`);
  expect((await found(50)).data.total).toBeGreaterThan(0);
  expect((await found(1000)).data.total).toBe(0);
});

it('still answers readers on a new day when nothing can be written, as on a full disk', async () => {
  const { learner, house, clock } = await testServer({ shipped: true });
  house.sampleLearners.settle(readPeople());
  const phone = learner();
  const article = house.articles.list({ limit: 1, offset: 0 }).list[0]!.id;
  const question = house.helpBoard.ask(learner().id, { title: '这个词怎么读', content: '？', tag_id: 1, images: '[]' });
  clock.pass({ days: 2 });
  // From here on SQLite refuses every write, so the learners, the article and the question have to
  // exist already. The new day comes first, to leave the readers with a day's work that cannot be
  // stored.
  house.db.pragma('query_only = ON');
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const pages = [`/article/detail?id=${article}`, `/qa/questionDetail?id=${question}`];
  for (const path of ['/dict/entries/suggest?q=猫', '/user/index', ...pages])
    expect(await phone.get(path), path).toMatchObject({ code: 1 });
  // Four pages are read, but the failure is logged once.
  expect(log).toHaveBeenCalledOnce();
});

it('keeps study settings that are sent one by one', async () => {
  const { learner } = await testServer();
  const phone = learner();
  await phone.post('/study_setting/save', { daily_goal: 50, sort_order: 'random' });
  await phone.post('/study_setting/save', { guide_speed: 1 });
  // A refused value must leave the saved one alone: the order is still random below. The group
  // size of 20 was not sent by anyone and is the default.
  expect(await phone.post('/study_setting/save', { sort_order: 'backwards' })).toMatchObject({ code: 0 });
  const { data } = await phone.get('/study_setting/get');
  expect(data).toMatchObject({ setting: { daily_goal: 50, sort_order: 'random', group_size: 20, guide_speed: 1 } });
  expect(await phone.get('/workbook/current')).toMatchObject({
    data: { has_selected: 0, study_setting: { daily_goal: 50 }, guide: { practice_book: 0 } },
  });
});

it('hears each usage event once, passes over one that is malformed, and stores none that no figure follows from', async () => {
  const { learner, house } = await testServer();
  const phone = learner();
  const heard: string[] = [];
  // Nobody listens for page_stay here, so that event is neither heard nor stored, although it is
  // well formed.
  house.usageEvents.onAdded(['listened'], (_, { event_id: id }) => heard.push(id));
  const event = (id: string, name = 'listened') => ({ event_id: id, event_name: name, occurred_at: 1 });
  const send = (events: unknown[]) => phone.post('/analytics/batch', { events });
  expect(await send([event('a'), { event_id: 'b' }, null, event('c'), event('d', 'page_stay')])).toMatchObject({
    code: 1,
  });
  expect(await send([event('c'), event('e')])).toMatchObject({ code: 1 });
  // One event over the limit of a batch refuses all 51, and none of them is heard.
  expect(await send(Array.from({ length: 51 }, (_, index) => event(`${index}`)))).toMatchObject({ code: 0 });
  expect(heard).toEqual(['a', 'c', 'e']);
  expect(house.db.prepare('SELECT event_id FROM usage_event').pluck().all()).toEqual(heard);

  // These are 3500 new events on top of the 3 already kept. The day's limit of 3000 lets 2997 of
  // them in, and the batches beyond it are still accepted, or the phone would send them again and
  // again.
  for (let batch = 0; batch < 70; batch++)
    expect(await send(Array.from({ length: 50 }, (_, index) => event(`${batch}-${index}`)))).toMatchObject({ code: 1 });
  expect(heard).toHaveLength(3000);
});
