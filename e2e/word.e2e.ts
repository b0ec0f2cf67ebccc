import { setTimeout as pass } from 'node:timers/promises';
import { isTold, logInNewLearner, openWord, pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';

test('a word is heard, kept, said aloud and found among the recordings of all', async ({ walk }) => {
  const phone = await walk.openPhone(await walk.startServer());
  await phone.context().grantPermissions(['microphone']);
  await logInNewLearner(phone);
  const card = await openWord(phone, '食べる');
  const speech = phone.waitForResponse(/\/api\/speech\/word\?/);
  // Looked for before the tap: a short word may have ended by the time that its answer is read.
  const sounds = card.locator('[aria-busy="true"]').waitFor();
  await card.getByRole('button', { name: '播放读音' }).click();
  expect((await speech).ok()).toBeTruthy();
  // It sounds to its end, and is not given up.
  await sounds;
  await card.locator('[aria-busy="true"]').waitFor({ state: 'detached' });
  await expect(phone.getByText('读音加载失败')).toHaveCount(0);

  await card.getByRole('button', { name: '收藏', exact: true }).click();
  await card.getByText('已收藏至最近收藏夹').waitFor();

  await card.getByRole('button', { name: '录音', exact: true }).click();
  await card.getByRole('button', { name: '开始录音' }).click();
  await card.getByText('录音中').waitFor();
  await pass(1000);
  await card.getByRole('button', { name: '停止录音' }).click();
  await isTold(phone, '录音已上传并展现');

  await card.getByRole('button', { name: '大家的录音' }).click();
  const recordings = pageOn(phone, 'pages/word/pronunciation');
  await recordings.getByRole('button', { name: '取消收藏' }).waitFor();
  // Only one's own can be deleted.
  await recordings.getByRole('button', { name: '删除' }).waitFor();
});
