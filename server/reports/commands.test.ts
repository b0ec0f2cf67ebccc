/*
 * Runs the operator's report commands against a test server and checks through the learners'
 * endpoints what others then see. Each test takes its own server from `duty`, lets learners post,
 * acts as the operator and reads the result again as another learner. The ids that a command
 * prints or the endpoints return are passed on to the next command, so the steps within a test
 * depend on their order.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { NewComment } from '../../contract/comment';
import { answerTo, askQuestion, foundTeam, uploadedPicture, writeNote } from '../community/testing';
import { testWord } from '../dictionary/testWord';
import { granted } from '../learning/testing';
import { customerOf, testGood } from '../shop/testShop';
import { testServer } from '../testing';
import { makeBook } from '../workbook/testLibrary';
import { reportCommands } from './commands';

/**
 * Adds an `operator` to the test server that runs a command by its full name on the same house the
 * learners post to. Console output is caught for the length of the test and the spy is undone when
 * it finishes.
 */
async function duty() {
  const server = await testServer();
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  return {
    ...server,
    /** Answers with what it prints. */
    async operator(command: string, ...words: string[]): Promise<string> {
      // Without this, the answer would also hold what earlier commands of the same test printed.
      log.mockClear();
      await reportCommands[command]!.run(server.house, ...words);
      return log.mock.calls.join('\n');
    },
  };
}

it('shows what is reported, who wrote it and where, until that is removed or may stay', async () => {
  const { learner, operator } = await duty();
  const [spammer, reader] = [learner(), learner()];
  // The line break in the first note is deliberate: the list must print it as one line, with a
  // space in its place, or counting lines below would go wrong.
  const [advert, harmless, gone] = [
    await writeNote(spammer, { content: '加我\n好友' }),
    await writeNote(spammer),
    await writeNote(spammer, { title: '明天删掉' }),
  ];
  const report = (id: number) =>
    reader.post('/report/create', { target_type: 'community_note', target_id: id, reason: '广告营销' });
  for (const id of [advert, harmless, gone]) await report(id);
  // The note was reported while it existed. Its report must drop out with it, so three reports
  // leave two lines.
  await spammer.post('/note/delete', { id: gone });

  // The newest report comes first: the harmless note was reported after the advert, so the advert
  // stands at index 1.
  const lines = (await operator('report list')).split('\n');
  expect(lines).toHaveLength(2);
  expect(lines[1]).toMatch(
    new RegExp(
      `community_note ${advert}  广告营销, says .* \\(${reader.id}\\)  .* \\(${spammer.id}\\): 助词 加我 好友  /`,
    ),
  );
  expect(lines[1]).toContain(`/?open=/pages/notes/detail?communityId=${advert}`);

  // The list empties in two ways: closing deletes the reports on the harmless note, while removing
  // the advert hides the post and thereby its report.
  await operator('report close', 'community_note', String(harmless));
  await operator('report remove', 'community_note', String(advert), String(spammer.id));
  expect(await operator('report list')).toBe('Nothing is there.');
  // The note can still be read, but its reports are gone, so a second closing has nothing to
  // delete and is refused.
  await expect(operator('report close', 'community_note', String(harmless))).rejects.toThrow('Nobody has reported');
  expect((await reader.get('/note_community/detail', { id: harmless })).code).toBe(1);
});

it('finds, hides and gives back what phones cannot report', async () => {
  const { app, house, learner, operator } = await duty();
  const spammer = learner();
  const content = '加我好友 100%';
  const note = await writeNote(spammer);
  await spammer.post('/note_community/commentCreate', { community_note_id: note, content });
  await answerTo(spammer, await askQuestion(spammer), content);
  await foundTeam(spammer, { name: content });
  const noTexts = { title: '', intro: '', author: '', level: '', category: '', cover: '', picture: '', content: '' };
  house.articles.replace([{ name: 'news', publishTime: 0, ...noTexts }]);
  await spammer.post('/article/comment', { id: 1, content });
  house.shop.goods.replace([testGood('sheet', { type: 'virtual', gives: { kind: 'sheet', text: '表' } })]);
  // The picture belongs to the same learner as the review that shows it; withholding goes by the
  // author and the path found in the post's text.
  const photo = await uploadedPicture(house, spammer.id);
  const order = customerOf(house, spammer.id).buy('sheet');
  await spammer.post('/shop/comment', { order_id: order, rating: 1, content, images: photo });
  await makeBook(spammer, { title: '加我好友', description: content, is_public: 1 });

  const reader = learner();
  /** Everything that others can reach of it. */
  const seen = async () => {
    const answers = [
      await reader.get('/article/comments', { id: 1 }),
      await reader.get('/note_community/commentList', { community_note_id: note }),
      await reader.get('/qa/questionDetail', { id: 1 }),
      await reader.get('/shop/comments', { item_id: 1 }),
      await reader.get('/team/list'),
      await reader.get('/workbook/index'),
    ];
    const texts = answers.map((answer) => [answer.code, JSON.stringify(answer).includes(content)]);
    // Six pairs of answer code and whether the text occurs, then the status of the picture, which
    // is fetched by its own address and not through the review.
    return [...texts, (await app.inject(photo.replace('/uploads/', '/uploads/./'))).statusCode];
  };
  const asBefore = await seen();
  expect(asBefore).toEqual([...Array(6).fill([1, true]), 200]);

  // In the order of `postKinds`, which is how the search goes through the kinds.
  const kinds = ['article_comment', 'note_comment', 'qa_answer', 'shop_review', 'team_name', 'workbook'];
  // A line begins with kind, space, id and two spaces, so the first two pieces of the split are
  // the words that the next command needs.
  const found = (await operator('report find', '100%')).split('\n').map((line) => line.split(' ').slice(0, 2));
  expect(found.map(([kind]) => kind)).toEqual(kinds);
  for (const [kind, id] of found) await operator('report remove', kind!, id!, String(spammer.id));
  expect(await operator('report find', '100%')).toBe('Nothing was found.');
  // The endpoints must still answer with code 1: the text has gone from them, but the article,
  // note, question, goods and lists around it remain.
  expect(await seen()).toEqual([...Array(6).fill([1, false]), 404]);
  expect((await operator('report removed')).split('\n')).toHaveLength(kinds.length);

  for (const [kind, id] of found) await operator('report restore', kind!, id!, String(spammer.id));
  // Comparing with the first reading shows that texts and picture are all back, not merely that
  // the commands ran.
  expect(await seen()).toEqual(asBefore);
  expect(await operator('report removed')).toBe('Nothing is there.');
});

it("takes nothing down by a wrong number, and leaves a note among its author's own", async () => {
  const { house, learner, operator } = await duty();
  const [author, reader] = [learner(), learner()];
  const photo = await uploadedPicture(house, author.id);
  const note = await writeNote(author, { title: '助词', media_urls: [photo] });
  const named = ['community_note', String(note)];
  // First without an author, then with the reader's id in the author's place. Both must be refused
  // with a message that ends in the full command to type.
  for (const words of [named, [...named, String(reader.id)]])
    await expect(operator('report remove', ...words)).rejects.toThrow(
      new RegExp(
        `That is community_note ${note} by .* \\(${author.id}\\): 助词 .*report remove community_note ${note} ${author.id}$`,
      ),
    );
  // Neither refused attempt may have hidden the note.
  expect((await reader.get('/note_community/detail', { id: note })).code).toBe(1);

  // The author reads the note by another endpoint than the community does, so the two views can
  // differ.
  const own = async () => (await author.get('/note/detail', { id: note })).data;
  expect(await operator('report remove', ...named, String(author.id))).toContain(
    `report restore community_note ${note}`,
  );
  expect((await reader.get('/note_community/detail', { id: note })).code).toBe(0);
  // The note stays marked as public and keeps its picture's address, but its community id is 0 as
  // long as it is taken down.
  expect(await own()).toMatchObject({ title: '助词', is_public: 1, community_note_id: 0, media_urls: [photo] });
  // The author's id is right this time. It fails because only a post that is still to be seen can
  // be removed.
  await expect(operator('report remove', ...named, String(author.id))).rejects.toThrow('to be seen');
  await operator('report restore', ...named, String(author.id));
  expect(await own()).toMatchObject({ community_note_id: note });
});

it('takes replies down with their comment, and leaves a recording to its speaker alone', async () => {
  const { app, house, learner, operator } = await duty();
  house.dictionary.replace([testWord({ id: 1, headword: '猫', kana: 'ねこ', gloss: '猫' })]);
  const [author, reader] = [learner(), learner()];
  const advert = { entry_id: 1, content: '加我好友' };
  const { id } = granted(await author.post<NewComment>('/comment/create', advert)).comment;
  const photo = await uploadedPicture(house, reader.id);
  // The reply and its picture belong to the reader, while the comment above it is the author's.
  // Taking the comment down must reach the picture of somebody else.
  granted(await reader.post('/comment/create', { entry_id: 1, content: '广告', parent_id: id, images: photo }));
  const voice = house.pronunciations.add({ entryId: 1, userId: author.id, audioPath: '/static/voice.mp3' });
  // Both posts are the author's, so one loop can pass the same author id for each kind.
  const named = { dict_comment: String(id), pronunciation_ugc: String(voice) };

  for (const [kind, post] of Object.entries(named)) await operator('report remove', kind, post, String(author.id));
  // Only the reply holds this word. It was not taken down itself, but a reply counts as readable
  // only while its comment is shown.
  expect(await operator('report find', '广告')).toBe('Nothing was found.');
  expect((await reader.get('/comment/replies', { comment_id: id })).data).toMatchObject({ total: 0 });
  expect((await app.inject(photo)).statusCode).toBe(404);
  // The same words may be posted again and give a comment without replies, not the hidden one,
  // which has one.
  expect(await author.post('/comment/create', advert)).toMatchObject({
    code: 1,
    data: { comment: { reply_count: 0 } },
  });
  // The same list is read as two people: others find no recording, while the speaker still finds
  // it, marked as rejected.
  const heardBy = async (phone: typeof author) => (await phone.get('/pronunciation/list', { entry_id: 1 })).data;
  expect(await heardBy(reader)).toMatchObject({ total: 0 });
  expect(await heardBy(author)).toMatchObject({ list: [{ audit_status: 'rejected' }] });

  // Giving back the comment alone must return the reply and its picture, too.
  for (const [kind, post] of Object.entries(named)) await operator('report restore', kind, post, String(author.id));
  expect((await reader.get('/comment/replies', { comment_id: id })).data).toMatchObject({ total: 1 });
  expect((await app.inject(photo)).statusCode).toBe(200);
  expect(await heardBy(reader)).toMatchObject({ list: [{ audit_status: 'approved' }] });
});
