/*
 * Tests comments on words through HTTP requests, with learners and a guest on a server that knows
 * one word. The tests move the server's clock by hand, since both the order of comments and the
 * recognition of repeated ones depend on time. They cover threads, likes, deletion, sending again,
 * refusals and what becomes of uploaded pictures.
 */
import { expect, it } from 'vitest';
import type { CommentPage, WordComment } from '../../contract/comment';
import { testWord } from '../dictionary/testWord';
import { testServer, type TestLearner } from '../testing';
import { testPicture } from '../uploads/testPicture';

/**
 * Comments are refused for a word the dictionary lacks, so word 1 has to be there first.
 */
async function server() {
  const opened = await testServer();
  opened.house.dictionary.replace([testWord({ id: 1, headword: '山', kana: 'やま', gloss: '山' })]);
  return opened;
}

/**
 * Gives undefined when the comment is refused, as no data comes back then. Fields in more are
 * spread last.
 */
const write = async (phone: TestLearner, content: string, more = {}) =>
  (await phone.post<{ comment: WordComment }>('/comment/create', { entry_id: 1, content, ...more })).data?.comment;
/**
 * Asks for no more than get, so a guest can be passed as well as a learner.
 */
const list = async (phone: Pick<TestLearner, 'get'>, query = {}) =>
  (await phone.get<CommentPage>('/comment/list', { entry_id: 1, ...query })).data;

it('lets two people talk, and each like once and delete only what is theirs', async () => {
  const { learner, guest, clock } = await server();
  const [phone, other] = [learner(), learner()];
  const comment = (await write(phone, ' 富士山 '))!;
  expect(comment).toMatchObject({ content: '富士山', can_delete: 1, reply_count: 0, parent_id: 0 });
  // Times are kept in whole seconds. The minute makes 高尾山 clearly the later one, and the second
  // after each reply below keeps those in order.
  clock.pass({ minutes: 1 });
  await write(other, '高尾山');
  for (const text of ['一', '二', '三', '四']) {
    const reply = await write(other, text, { parent_id: comment.id, reply_to_user_id: phone.id });
    expect(reply).toMatchObject({ parent_id: comment.id, reply_to_nickname: comment.nickname });
    clock.pass({ seconds: 1 });
  }
  // An answer to a reply hangs on the same comment.
  const { list: replies } = (await guest.get<CommentPage>('/comment/replies', { comment_id: comment.id })).data;
  // replies[0] is itself a reply, yet parent_id comes back as the comment at the top.
  expect(await write(phone, '五', { parent_id: replies[0]!.id })).toMatchObject({ parent_id: comment.id });

  expect(await other.post('/comment/toggleLike', { comment_id: comment.id })).toMatchObject({
    data: { liked: true, like_count: 1 },
  });
  const latest = await list(other);
  // Seven comments have been written, but the five replies don't count here.
  expect(latest.total).toBe(2);
  expect(latest.list.map(({ content, can_delete: mine }) => [content, mine])).toEqual([
    ['高尾山', 1],
    ['富士山', 0],
  ]);
  // The like lifts the older comment to the top. is_liked is 0 because a guest asks, and
  // reply_count is 5: the four above and 五.
  const [hottest] = (await list(guest, { sort: 'hot' })).list;
  expect(hottest).toMatchObject({ content: '富士山', like_count: 1, is_liked: 0, reply_count: 5 });
  // Just the first three replies come along, oldest first.
  expect(hottest!.replies.map(({ content }) => content)).toEqual(['一', '二', '三']);
  // The second toggle takes the like back.
  expect((await other.post('/comment/toggleLike', { comment_id: comment.id })).data).toMatchObject({ like_count: 0 });

  // code 0 is a refusal and code 1 a success: other may not delete what phone wrote.
  expect(await other.post('/comment/delete', { comment_id: comment.id })).toMatchObject({ code: 0 });
  expect(await phone.post('/comment/delete', { comment_id: comment.id })).toMatchObject({ code: 1 });
  expect((await list(guest)).total).toBe(1);
  expect(await guest.get('/comment/replies', { comment_id: comment.id })).toMatchObject({ data: { total: 0 } });
  // A reply to a deleted comment is refused, so nothing comes back.
  expect(await write(other, '晚了', { parent_id: comment.id })).toBeUndefined();
});

it('keeps a comment once that is sent again after a lost answer, but not the same words said elsewhere or later', async () => {
  const { learner, clock } = await server();
  const phone = learner();
  const comment = (await write(phone, '谢谢'))!;
  const reply = (await write(phone, '谢谢', { parent_id: comment.id }))!;
  clock.pass({ minutes: 1 });
  // One minute later the same words give the first comment again, with the reply it has got since.
  // The reply had the same words too, but under a parent, and so was kept apart.
  expect(await write(phone, '谢谢')).toMatchObject({ id: comment.id, reply_count: 1 });
  expect(await write(phone, '谢谢', { parent_id: comment.id })).toMatchObject({ id: reply.id });
  clock.pass({ minutes: 5 });
  // Six minutes after the first, the same words make a new comment. The total is 2, as the reply
  // isn't counted.
  await write(phone, '谢谢');
  expect((await list(phone)).total).toBe(2);
});

it('takes pictures of the writer alone, and refuses what says nothing or too much', async () => {
  const { learner, house, guest } = await server();
  const [phone, other] = [learner(), learner()];
  const picture = await house.uploads.keep(phone.id, testPicture);
  // An upload that is kept but is no picture, to be refused as one below.
  const sound = await house.uploads.keep(phone.id, Buffer.from('OggS and some sound', 'latin1'));
  // Sent with the host in front; the answer holds the bare path.
  const images = `http://localhost:8787${picture.path}`;
  expect(await write(phone, '', { images })).toMatchObject({ content: '', images: [picture.path] });

  // In turn: somebody else's picture, a sound, an address elsewhere, blanks alone, too long a
  // text, an unknown word.
  const refused: [TestLearner, string, object][] = [
    [other, '看', { images }],
    [phone, '看', { images: sound.path }],
    [phone, '看', { images: 'https://example.org/pixel.gif' }],
    [phone, '  ', {}],
    [phone, '长'.repeat(10_000), {}],
    [phone, '没有这个词', { entry_id: 99 }],
  ];
  for (const [from, content, more] of refused) {
    const answer = await from.post('/comment/create', { entry_id: 1, content, ...more });
    // The start of the content stands on both sides so that a failure shows which case it was. The
    // message must hold at least four Chinese characters in a row.
    expect([content.slice(0, 5), answer.code, answer.msg]).toEqual([
      content.slice(0, 5),
      0,
      expect.stringMatching(/[一-龥]{4}/),
    ]);
  }
  expect(await guest.post('/comment/create', { entry_id: 1, content: '你好' })).toMatchObject({ code: 401 });
  // Mark-up is text like any other.
  expect(await write(phone, '<img src=x onerror=alert(1)>')).toMatchObject({ content: '<img src=x onerror=alert(1)>' });
  // The comment with just a picture and the one with mark-up; the refused ones left nothing
  // behind.
  expect((await list(phone)).total).toBe(2);
});

it('deletes the pictures of a comment and its replies, but for those that another comment shows', async () => {
  const { app, learner, house } = await server();
  const [phone, other] = [learner(), learner()];
  const picture = async (from: TestLearner) => (await house.uploads.keep(from.id, testPicture)).path;
  const [shared, own, reply] = [await picture(phone), await picture(phone), await picture(other)];
  const comment = (await write(phone, '花火', { images: `${shared},${own}` }))!;
  await write(other, '好美', { images: reply, parent_id: comment.id });
  // The phone asked again when no answer arrived.
  const again = (await write(phone, '花火', { images: shared }))!;

  const shown = () => Promise.all([shared, own, reply].map(async (path) => (await app.inject(path)).statusCode));
  await other.post('/comment/delete', { comment_id: comment.id });
  // Other isn't the writer, so the refused deletion must leave the pictures alone.
  expect(await shown()).toEqual([200, 200, 200]);
  await phone.post('/comment/delete', { comment_id: comment.id });
  // The reply's picture goes too, though it belongs to other and phone did the deleting.
  expect(await shown()).toEqual([200, 404, 404]);
  await phone.post('/comment/delete', { comment_id: again.id });
  // With the last comment that showed it, shared goes as well.
  expect(await shown()).toEqual([404, 404, 404]);
});
