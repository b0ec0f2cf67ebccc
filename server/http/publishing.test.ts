/*
 * Drives a test server through its HTTP endpoints and its upload store to check the bounds on what
 * learners publish: how often, how much disk, whose picture outlives a deleted thread, and which
 * names and comments can be read. Each test opens a server of its own, whose dictionary holds the
 * one entry that `comment` posts to. Refusals over HTTP show as `code` 0 with a `msg`, while those
 * of `uploads.keep` reject the promise.
 */
import { expect, it } from 'vitest';
import type { WordComment } from '../../contract/comment';
import { testWord } from '../dictionary/testWord';
import { testServer, type TestLearner } from '../testing';
import { testPicture } from '../uploads/testPicture';

const profile = { nickname: '小林', bio: '', learning_goal: '', avatar: '', gender: 0, birthday: '' };

async function server() {
  const opened = await testServer();
  opened.house.dictionary.replace([testWord({ id: 1, headword: '山', kana: 'やま', gloss: '山' })]);
  return opened;
}

const comment = (from: TestLearner, more: object = {}) =>
  from.post<{ comment: WordComment }>('/comment/create', { entry_id: 1, content: '好', ...more });

it('stops a flood of one learner for a minute, and nobody else', async () => {
  const { learner, clock } = await server();
  const [flooder, other] = [learner(), learner()];
  const codes: number[] = [];
  for (let count = 0; count < 40; count += 1) codes.push((await comment(flooder)).code);
  // Comments 0 to 29 pass and number 30, the thirty-first, is the first refused.
  expect(codes.indexOf(0)).toBe(30);
  expect(await comment(flooder)).toMatchObject({ msg: '发布太频繁了，请稍后再试' });
  expect(await comment(other)).toMatchObject({ code: 1 });
  // A whole minute reaches the next counted minute from wherever the clock stood, and there the
  // counts are cleared.
  clock.pass({ minutes: 1 });
  expect(await comment(flooder)).toMatchObject({ code: 1 });
});

it("refuses a file beyond the learner's share of the disk", async () => {
  const { learner, house } = await server();
  const [full, crowded, other] = [learner(), learner(), learner()];
  await house.uploads.keep(full.id, testPicture);
  // The file itself stays small: the share is reckoned from the recorded bytes, here 200 MiB.
  house.db.prepare('UPDATE attachment SET bytes = ?').run(200 * 1_048_576);
  await expect(house.uploads.keep(full.id, testPicture)).rejects.toThrow('上传空间已满');
  // Each takes a block of the disk.
  house.db
    .prepare(
      `WITH RECURSIVE file (name) AS (SELECT 1 UNION ALL SELECT name + 1 FROM file LIMIT 51200)
       INSERT INTO attachment (user_id, path, kind, bytes, width, height, createtime)
       SELECT ?, name, 'image', 12, 1, 1, 0 FROM file`,
    )
    .run(crowded.id);
  // At 12 bytes each these files hold about 600 KB. Counted in blocks of 4096 bytes, 51200 of them
  // make exactly 200 MiB.
  await expect(house.uploads.keep(crowded.id, testPicture)).rejects.toThrow('上传空间已满');
  await expect(house.uploads.keep(other.id, testPicture)).resolves.toBeDefined();
});

it('keeps an avatar whose picture also stood in a thread that somebody else deleted', async () => {
  const { app, learner, house } = await server();
  const [author, replier] = [learner(), learner()];
  const [both, onlyThere] = [
    await house.uploads.keep(replier.id, testPicture),
    await house.uploads.keep(replier.id, testPicture),
  ];
  await replier.post('/user/profile', { ...profile, avatar: both.path });
  const { id } = (await comment(author)).data.comment;
  await comment(replier, { parent_id: id, images: `${both.path},${onlyThere.path}` });
  // Takes the reply of the other learner along, and with it the picture that stood nowhere else.
  await author.post('/comment/delete', { comment_id: id });
  expect([(await app.inject(both.path)).statusCode, (await app.inject(onlyThere.path)).statusCode]).toEqual([200, 404]);
});

it('refuses names and comments that pose as the editors or cannot be seen', async () => {
  const phone = (await server()).learner();
  for (const nickname of [
    'Varnelo编辑部',
    'ｖａｒ\u200bnelo 编辑部',
    '示例·小林',
    '\u0001\u0002',
    '\u3164',
    '小\u202e林',
  ]) {
    expect(await phone.post('/user/profile', { ...profile, nickname }), nickname).toMatchObject({ code: 0 });
  }
  // The family is three emoji held together by zero-width joiners, so invisible characters cannot
  // be refused wholesale.
  expect(await phone.post('/user/profile', { ...profile, nickname: '小林 👨‍👩‍👧' })).toMatchObject({ code: 1 });
  expect(await comment(phone, { content: '\u200b\u200d\ufeff' })).toMatchObject({ code: 0, msg: '请输入评论内容' });
});
