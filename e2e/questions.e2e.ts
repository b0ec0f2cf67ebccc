import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { beginN5Paper, enterSection, examPage, handIn, jumpToQuestion } from './steps/paper';
import { tap } from './steps/tap';

test('a paper is sat from the questions tab, shared as a picture and explained, and its error is kept', async ({
  learner,
}) => {
  const phone = await learner.newPhone({ reducedMotion: 'reduce' });
  const on = (page: string) => examPage(phone, page);
  const home = await openAt(phone, '/pages/quiz/index');
  await beginN5Paper(phone, '模拟训练');
  const vocab = await enterSection(phone, 'doing-vocab');
  await vocab.getByRole('radio', { name: /ごうこう/ }).click();
  await jumpToQuestion(vocab, 22);
  await handIn(await enterSection(phone, 'doing-grammar'));
  await expect(on('score').getByText('不合格')).toBeVisible();

  // This browser has no share sheet, and shows the picture instead.
  await on('score').getByRole('button', { name: '分享', exact: true }).click();
  await on('score').getByText('Varnelo · 成绩分享').waitFor();
  await on('score').getByRole('button', { name: '更多' }).click();
  const picture = phone.locator('img[src^="blob:"]');
  await expect(picture).toHaveJSProperty('naturalWidth', 640);
  await phone.keyboard.press('Escape');
  await expect(picture).toBeHidden();
  await on('score').getByRole('dialog').getByRole('button', { name: '关闭' }).click();

  await on('score').getByRole('button', { name: '错题解析' }).click();
  await expect(on('analysis').getByText(/你的答案：[A-D]/)).toBeVisible();
  await on('analysis').getByRole('button', { name: '题目详解' }).click();
  await on('reading-detail').getByText('第 1 题').waitFor();
  await tap(on('reading-detail'), '返回当前题目');
  await tap(on('analysis'), '返回');
  await tap(on('score'), '关闭');
  await expect(on('paper-list').getByRole('button', { name: /JLPT N5/ })).toContainText('已完成');

  await tap(on('paper-list'), '返回');
  await expect(home.getByText('1题错题数')).toBeVisible();
  await home.getByRole('button', { name: '错题本' }).click();
  await expect(on('error-stats').getByText('共 1 道错题')).toBeVisible();
});
