/*
 * Runs the listening routes on a test server with the shipped content and a clock moved by hand.
 * The tests act mostly through HTTP, as one or more learners: they send practice as usage events
 * and read the result from the history and the shelves. Expected names and counts come from the
 * content, so a change there can break them.
 */
import { describe, expect, it } from 'vitest';
import { type TestLearner, testServer } from '../testing';

type Row = Record<string, unknown> & { id: number };

/**
 * Event ids count up across the learners of a server, because a repeated id is taken for the same
 * event. Fields given in an object are spread last and override the defaults.
 */
async function listenServer() {
  const server = await testServer({ shipped: true });
  const { catalogue } = server.house.listen;
  const dialogue = (title: string) => catalogue.all('topic').find((one) => one.title === title)!;
  let events = 0;
  /** Sends events of one material, as the pages do. */
  const tell = (learner: TestLearner, type: string, id: number, ...told: (string | object)[]) =>
    learner.post('/analytics/batch', {
      events: told.map((event) => ({
        event_id: `ev_${++events}`,
        occurred_at: Math.floor(server.clock.now() / 1000),
        target_type: type,
        target_id: String(id),
        ...(typeof event === 'string' ? { event_name: event } : event),
      })),
    });
  return { ...server, catalogue, dialogue, tell, me: server.learner() };
}

const listOf = async (learner: TestLearner, path: string, query: Record<string, string | number> = {}) =>
  (await learner.get<{ list: Row[] }>(`/listen/${path}`, query)).data.list;
const column = (rows: Row[], name: string) => rows.map((row) => row[name]);

const [OPEN, PLAY] = ['listen_material_open', 'listen_play_start'];
/**
 * An undefined line id is lost in JSON, so props arrives empty and the take names no line.
 */
const take = (line_id?: number, duration_ms = 2000) => ({
  event_name: 'listen_record_finish',
  duration_ms,
  props: { line_id },
});

describe('the shelves', () => {
  // The keyword is trimmed, can match Japanese text, and takes % and _ as plain characters, not as
  // wildcards that would find all groups.
  it.each([
    [{ diff: 'hard' }, ['职场沟通', '电话应对']],
    [{ keyword: '用餐' }, ['购物与用餐']],
    [{ keyword: ' 图书馆 ' }, ['校园与住处']],
    [{ keyword: '切符' }, ['出行与问路']],
    [{ keyword: '%' }, []],
    [{ keyword: '_' }, []],
  ])('find groups by %o', async (query, names) => {
    const { me } = await listenServer();
    expect(column(await listOf(me, 'sceneGroups', query), 'name')).toEqual(names);
  });

  it('list in a collection what the keyword found, and all when it found the group', async () => {
    const { me } = await listenServer();
    const [{ id: group_id }] = (await listOf(me, 'sceneGroups', { keyword: '用餐' })) as [Row];
    expect(await listOf(me, 'sceneCollection', { group_id, keyword: '用餐' })).toHaveLength(5);
    // This word finds one dialogue, yet the group's totals of 3 and 46 do not shrink to it.
    const { data } = await me.get('/listen/sceneCollection', { group_id, keyword: '傘', order: 'hot' });
    expect(data).toMatchObject({
      order: 'hot',
      group: { id: group_id, count: 3, sentence_count: 46 },
      list: [{ title_jp: '傘はありますか', scene_name: '便利店', count: 9, scene_collected: false }],
    });
  });

  it('keep each learner’s stars, those of a scene apart from those of its dialogues', async () => {
    const { me, learner, dialogue } = await listenServer();
    const { scene_id, topic_id } = dialogue('京都までの切符');
    expect((await me.post('/listen/toggleTopicFavorite', { topic_id })).data).toEqual({ collected: true });
    expect(await listOf(me, 'sceneGroups', { diff: 'collected' })).toEqual([]);
    expect(column(await listOf(me, 'sceneTopics', { scene_id }), 'collected')).toEqual([true, false]);

    await me.post('/listen/toggleSceneFavorite', { scene_id });
    const [group] = await listOf(me, 'sceneGroups', { diff: 'collected' });
    // Both dialogues of the starred scene show, though just one has a star of its own.
    expect(await listOf(me, 'sceneCollection', { group_id: group!.id, diff: 'collected' })).toHaveLength(2);
    expect(column(await listOf(me, 'scenes', { diff: 'collected' }), 'name')).toEqual(['车站']);
    expect(await listOf(learner(), 'scenes', { diff: 'collected' })).toEqual([]);
    expect((await me.post('/listen/toggleSceneFavorite', { scene_id })).data).toEqual({ collected: false });
  });

  it('put first what most learners have practised, and forget one who has left', async () => {
    const { me, learner, dialogue, tell, house } = await listenServer();
    const [keen, leaving] = [learner(), learner()];
    // Two visits by one learner weigh no more than one: these three groups have a single learner,
    // while the next dialogue gets two learners with one play each and so leads.
    for (const title of ['伝言を受ける', '荷物が届かない', '旅館の予約を変える']) {
      await tell(me, 'scene', dialogue(title).id, OPEN, PLAY, OPEN, PLAY);
    }
    for (const one of [keen, leaving]) await tell(one, 'scene', dialogue('作文の締め切り').id, PLAY);
    const hottest = async () => column(await listOf(me, 'sceneGroups', { order: 'hot' }), 'name').slice(0, 3);
    expect(await hottest()).toEqual(['校园与住处', '电话应对', '购物与用餐']);
    // Removing the users must take their share out of the counts, so the group that led drops out
    // of the first three.
    house.db.prepare('DELETE FROM user WHERE id IN (?, ?)').run(keen.id, leaving.id);
    expect(await hottest()).toEqual(['电话应对', '购物与用餐', '出行与问路']);
  });

  it('refuse what they do not have', async () => {
    const { me } = await listenServer();
    // The first route passes its own refusal text; the others get the catalogue's text for the
    // kind asked.
    const answers = await Promise.all([
      me.get('/listen/videoDetail', { id: 999 }),
      me.get('/listen/articleVocab', { id: 999 }),
      me.post('/listen/toggleVideoFavorite', { media_id: 999 }),
      me.post('/listen/shareCreate', { content_type: 'scene', content_id: 0 }),
    ]);
    expect(answers.map(({ msg }) => msg)).toEqual([
      'media_not_found',
      '该文章不存在或已下架',
      '该内容不存在或已下架',
      '该场景不存在或已下架',
    ]);
  });
});

it('serves the sound of a dialogue in pieces and to anybody, and nothing else from its folder', async () => {
  const { me, app, dialogue } = await listenServer();
  const { data } = await me.get<{ video: { audio_url: string } }>('/listen/videoDetail', {
    id: dialogue('お弁当を買う').id,
  });
  // Both ends of a byte range are included, so 0-99 is 100 bytes. The request carries no token.
  const piece = await app.inject({ url: data.video.audio_url, headers: { range: 'bytes=0-99' } });
  expect([piece.statusCode, piece.headers['content-type'], piece.rawPayload.length]).toEqual([206, 'audio/mpeg', 100]);
  // These fail for different reasons: an ending without a route, a file that is not there, and
  // characters the name pattern does not admit.
  for (const name of ['timelines.json', 'gone.mp3', '..%2F..%2Fspeech%2Findex.mp3']) {
    expect((await app.inject(`/api/listen/media/${name}`)).statusCode).toBe(404);
  }
});

describe('the history', () => {
  it('counts visits in which something was practised, and the different lines that were recorded', async () => {
    const { me, learner, dialogue, tell, clock } = await listenServer();
    const { id, lines } = dialogue('お弁当を買う');
    // None of these leaves a row: an open alone, an id the catalogue lacks, and a type that
    // history does not know.
    await tell(me, 'scene', id, OPEN);
    await tell(me, 'scene', 999, OPEN, PLAY);
    await tell(me, 'walkman', id, PLAY);
    expect(await listOf(me, 'history')).toEqual([]);

    const foreignLine = dialogue('お金を払う').lines[0]!.id;
    // The first play starts visit 1, which the second play and the take share. The two opens mark
    // one new visit, counted by the next take, so times is 2. The line of another dialogue adds no
    // recorded line.
    await tell(me, 'scene', id, PLAY, PLAY, take(lines[0]!.id), OPEN, OPEN, take(lines[0]!.id), take(foreignLine));
    // The line at index 3 makes done 2. A take without a line counts for articles alone, however
    // long it is, and the last open is not followed by practice.
    await tell(me, 'scene', id, take(lines[3]!.id), take(undefined, 600_000), OPEN);
    clock.pass({ days: 1 });
    expect(await listOf(me, 'history')).toMatchObject([
      { mode: 'scene', media_id: id, name: 'お弁当を買う', times: 2, done: 2, total: 9, time: '昨天 04:00' },
    ]);
    expect(await listOf(learner(), 'history')).toEqual([]);
  });

  it('takes a batch that is sent again only once', async () => {
    const { me, tell } = await listenServer();
    // Fixed ids replace the counted ones, so the second batch repeats the first. Were it taken
    // again, its open and play would raise times to 2.
    const visit = [OPEN, PLAY].map((event_name) => ({ event_name, event_id: event_name }));
    await tell(me, 'article', 1, ...visit);
    await tell(me, 'article', 1, ...visit);
    expect(column(await listOf(me, 'history'), 'times')).toEqual([1]);
  });

  it('counts a take of a whole article when it is at least half as long', async () => {
    const { me, tell, catalogue } = await listenServer();
    const { duration_ms, lines } = catalogue.require('article', 1);
    // The take is practice, so the row appears, but at 1 ms short of half it marks no lines.
    await tell(me, 'article', 1, take(undefined, duration_ms / 2 - 1));
    expect(column(await listOf(me, 'history'), 'done')).toEqual([0]);
    await tell(me, 'article', 1, take(undefined, duration_ms / 2));
    expect(column(await listOf(me, 'history'), 'done')).toEqual([lines.length]);
  });

  it('comes newest first, also within a second and from a phone whose clock is wrong', async () => {
    const { me, tell, clock } = await listenServer();
    const at = (occurred_at: number) => ({ event_name: PLAY, occurred_at });
    // This future time is cut to the present, so article 1 stays a minute older than the next four
    // events.
    await tell(me, 'article', 1, at(4_000_000_000));
    clock.pass({ minutes: 1 });
    // These share one second, so turn decides: 3 was practised again last and comes before 4 and
    // 2.
    for (const id of [3, 2, 4, 3]) await tell(me, 'article', id, PLAY);
    await tell(me, 'article', 5, at(1_700_000_000));
    // The older time does not replace the later one kept for article 1, which therefore stays
    // ahead of 5.
    await tell(me, 'article', 1, at(1_600_000_000));
    expect(column(await listOf(me, 'history'), 'ref_id')).toEqual([3, 4, 2, 1, 5]);
    // Page 2 holds articles 1 and 5. The time of 5 is late on 14 November in UTC and already the
    // 15th in China.
    expect(column(await listOf(me, 'history', { page: 2, page_size: 3 }), 'time')).toEqual([
      '今天 04:00',
      '2023-11-15',
    ]);
    expect((await me.get<{ history: Row[] }>('/listen/home')).data.history).toHaveLength(3);
  });
});

it('keeps a learner’s settings, within their ranges', async () => {
  const { me, learner } = await listenServer();
  const flags = 'show_jp show_cn show_furigana show_romaji show_pos_colors auto_next dialect_recog pron_score denoise';
  const setting = {
    ...Object.fromEntries(flags.split(' ').map((name) => [name, true])),
    speed: 1.25,
    play_count: 9,
    interval: 4.3,
    font_size: 'large',
    countdown: 0,
    speech_engine: '标准引擎',
  };
  await me.post('/user/followsetting', { ...setting, more: 1 });
  // Each case breaks one rule, and a refused post must leave the saved setting as it was.
  for (const wrong of [{ speed: 1.1 }, { play_count: 0 }, { interval: 31 }, { font_size: 'huge' }, { show_jp: 'x' }]) {
    expect((await me.post('/user/followsetting', { ...setting, ...wrong })).code).toBe(0);
  }
  expect((await me.get('/user/followsetting')).data).toEqual({ setting });
  expect((await learner().get('/user/followsetting')).data).toEqual({ setting: {} });
});

it('shows a guest the beginning of what was shared, for 30 days', async () => {
  const { me, app, clock, dialogue } = await listenServer();
  const { data } = await me.post<{ short_url: string }>('/listen/shareCreate', {
    content_type: 'scene',
    content_id: dialogue('お弁当を買う').scene_id,
  });
  expect(data.short_url).toMatch(/^http:\/\/localhost:80\/listen-share\.html\?code=[\da-f]{16}$/);
  // One second before the end the link still works; the second that completes 30 days closes it.
  clock.pass({ days: 30, seconds: -1 });
  const { body } = await app.inject(data.short_url);
  expect(body).toContain('コンビニで');
  expect(body).toContain('袋は要りますか。');
  expect(body).not.toContain('財布');

  clock.pass({ seconds: 1 });
  // A missing code and a doubled one get the same answer as an expired one.
  for (const url of [data.short_url, '/listen-share.html', '/listen-share.html?code=a&code=b']) {
    expect(await app.inject(url)).toMatchObject({ statusCode: 404, body: expect.stringContaining('链接已失效') });
  }
});
