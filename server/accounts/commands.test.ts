import { expect, it, onTestFinished, vi } from 'vitest';
import { uploadedPicture } from '../community/testing';
import { testServer } from '../testing';
import { accountCommands } from './commands';

it('keeps out a learner without a number, and takes their name and picture away', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const { house, learner } = await testServer();
  const operator = async (command: string, ...words: string[]) =>
    accountCommands[`account ${command}`]!.run(house, ...words);
  const spammer = learner();
  const avatar = await uploadedPicture(house, spammer.id);
  const profile = { bio: '', learning_goal: '', gender: 0, birthday: '' } as const;
  await house.accounts.updateProfile(spammer.id, { ...profile, nickname: '加我好友', avatar });
  await operator('find', '好友');
  expect(log.mock.lastCall?.[0]).toBe(`${spammer.id}  加我好友  ${spammer.mobile}  ${avatar}`);
  const id = String(spammer.id);
  for (const what of ['nickname', 'avatar']) await operator('reset', id, what);
  expect(house.accounts.userInfo(spammer.id)).toMatchObject({
    nickname: expect.stringMatching(/^学友\d{6}$/),
    avatar: '',
  });
  expect(house.uploads.ownByUrl(spammer.id, avatar)).toBeUndefined();

  // No request has this number: it is not taken for the account's.
  await expect(operator('delete', id)).rejects.toThrow('no open request');
  await operator('lock', id);
  expect(log.mock.lastCall?.[0]).toMatch(new RegExp(`^Locked: 学友\\d{6} \\(${id}\\)\\.$`));
  expect((await spammer.get('/user/index')).msg).toContain('锁定');
});
