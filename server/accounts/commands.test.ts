import { expect, it, onTestFinished, vi } from 'vitest';
import { uploadedPicture } from '../community/testing';
import { testServer } from '../testing';
import { accountCommands } from './commands';

it('takes a name and a picture away, gives them back, and keeps their learner out', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const { app, house, learner } = await testServer();
  const operator = async (command: string, ...words: string[]) =>
    accountCommands[`account ${command}`]!.run(house, ...words);
  const spammer = learner();
  const avatar = await uploadedPicture(house, spammer.id);
  const profile = { bio: '', learning_goal: '', gender: 0, birthday: '' } as const;
  await house.accounts.updateProfile(spammer.id, { ...profile, nickname: '加我好友', avatar });
  await operator('find', '好友');
  expect(log.mock.lastCall?.[0]).toBe(`${spammer.id}  加我好友  ${spammer.mobile}  ${avatar}`);
  const id = String(spammer.id);
  const both = async (command: string) => {
    for (const what of ['nickname', 'avatar']) await operator(command, id, what);
  };
  const face = async () => {
    const { nickname, avatar: picture } = house.accounts.userInfo(spammer.id);
    return [nickname, picture, (await app.inject(avatar)).statusCode];
  };
  await both('reset');
  expect(await face()).toEqual([expect.stringMatching(/^学友\d{6}$/), '', 404]);
  // Typed twice, it must not keep the name that came in its place.
  await expect(operator('reset', id, 'nickname')).rejects.toThrow('already');
  // A comment of theirs had the picture too, and is deleted meanwhile.
  await house.uploads.release(spammer.id, [avatar]);
  await both('restore');
  expect(await face()).toEqual(['加我好友', avatar, 200]);

  // Whoever has chosen another name and picture since keeps those, and the old picture goes.
  await both('reset');
  const another = await uploadedPicture(house, spammer.id);
  await house.accounts.updateProfile(spammer.id, { ...profile, nickname: '小林', avatar: another });
  for (const what of ['nickname', 'avatar']) await expect(operator('restore', id, what)).rejects.toThrow('a new one');
  expect(house.uploads.ownByUrl(spammer.id, avatar)).toBeUndefined();

  // No request has this number: it is not taken for the account's.
  await expect(operator('delete', id)).rejects.toThrow('no open request');
  await operator('lock', id);
  expect(log.mock.lastCall?.[0]).toBe(`Locked: 小林 (${id}).`);
  expect((await spammer.get('/user/index')).msg).toContain('锁定');
  await operator('unlock', id);
  expect((await spammer.get('/user/index')).msg).toBe('请先登录');
});
