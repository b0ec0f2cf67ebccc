import { expect, it, onTestFinished, vi } from 'vitest';
import { answerTo, askQuestion, foundTeam, uploadedPicture, writeNote } from '../community/testing';
import { customerOf, testGood } from '../shop/testShop';
import { testServer } from '../testing';
import { reportCommands } from './commands';

async function duty() {
  const server = await testServer();
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  return {
    ...server,
    /** Answers with what it prints. */
    async operator(command: string, ...words: string[]): Promise<string> {
      log.mockClear();
      await reportCommands[command]!.run(server.house, ...words);
      return log.mock.calls.join('\n');
    },
  };
}

it('shows what is reported, who wrote it and where, until that is removed or may stay', async () => {
  const { learner, operator } = await duty();
  const [spammer, reader] = [learner(), learner()];
  const [advert, harmless, gone] = [
    await writeNote(spammer, { content: '加我\n好友' }),
    await writeNote(spammer),
    await writeNote(spammer, { title: '明天删掉' }),
  ];
  const report = (id: number) =>
    reader.post('/report/create', { target_type: 'community_note', target_id: id, reason: '广告营销' });
  for (const id of [advert, harmless, gone]) await report(id);
  await spammer.post('/note/delete', { id: gone });

  const lines = (await operator('report list')).split('\n');
  expect(lines).toHaveLength(2);
  expect(lines[1]).toMatch(
    new RegExp(
      `community_note ${advert}  广告营销, says .* \\(${reader.id}\\)  .* \\(${spammer.id}\\): 助词 加我 好友  /`,
    ),
  );
  expect(lines[1]).toContain(`/?open=/pages/notes/detail?communityId=${advert}`);

  await operator('report close', 'community_note', String(harmless));
  await operator('report remove', 'community_note', String(advert));
  expect(await operator('report list')).toBe('Nothing is there.');
  await expect(operator('report close', 'community_note', String(harmless))).rejects.toThrow('Nobody has reported');
  expect((await reader.get('/note_community/detail', { id: harmless })).code).toBe(1);
});

it('finds and removes what phones cannot report', async () => {
  const { house, learner, operator } = await duty();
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
  const photo = await uploadedPicture(house, spammer.id);
  const order = customerOf(house, spammer.id).buy('sheet');
  await spammer.post('/shop/comment', { order_id: order, rating: 1, content, images: photo });

  const found = (await operator('report find', '100%')).split('\n').map((line) => line.split(' ').slice(0, 2));
  expect(found.map(([kind]) => kind)).toEqual([
    'article_comment',
    'note_comment',
    'qa_answer',
    'shop_review',
    'team_name',
  ]);
  for (const [kind, id] of found) await operator('report remove', kind!, id!);
  expect(await operator('report find', '100%')).toBe('Nothing was found.');
  expect(house.uploads.ownByUrl(spammer.id, photo)).toBeUndefined();
  expect(house.teams.membership(spammer.id)).toBeDefined();
});
