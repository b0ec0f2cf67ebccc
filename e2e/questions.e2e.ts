import { pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';

test('a paper is sat from the questions tab, shared as a picture and explained, and its error is kept', async ({
  learner,
}) => {
  const phone = await learner.newPhone({ reducedMotion: 'reduce' });
  const on = (page: string) => pageOn(phone, `pages/exam/${page}`);
  const home = await openAt(phone, '/pages/quiz/index');
  await home.getByRole('button', { name: 'N5' }).click();
  await home.getByRole('button', { name: '模拟训练' }).click();
  const paper = on('paper-list').getByRole('button', { name: /JLPT N5/ });
  await paper.click();
  await on('paper-detail')
    .getByText(/共 \d 大题/)
    .first()
    .waitFor();
  await on('paper-detail')
    .getByRole('button', { name: /开始考试/ })
    .click();

  await on('doing-vocab')
    .getByRole('button', { name: /进入答题/ })
    .click();
  await on('doing-vocab').getByRole('radio').first().click();
  await on('doing-vocab').getByRole('button', { name: '答题卡' }).click();
  await on('doing-vocab')
    .getByRole('button', { name: /第 22 题/ })
    .click();
  await on('doing-grammar')
    .getByRole('button', { name: /进入答题/ })
    .click();
  await on('doing-grammar').getByRole('button', { name: '交卷' }).click();
  await on('modal-submit').getByRole('button', { name: '确认交卷' }).click();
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
  await expect(on('analysis').getByText('你的答案：A')).toBeVisible();
  await on('analysis').getByRole('button', { name: '题目详解' }).click();
  await on('reading-detail').getByText('第 1 题').waitFor();
  await on('reading-detail').getByRole('button', { name: '返回当前题目' }).click();
  // By key: a tap on the same spot so soon would count as the second half of a double tap.
  await on('analysis').getByRole('button', { name: '返回' }).press('Enter');
  await on('score').getByRole('button', { name: '关闭' }).press('Enter');
  await expect(paper).toContainText('已完成');

  await on('paper-list').getByRole('button', { name: '返回' }).press('Enter');
  await expect(home.getByText('1题错题数')).toBeVisible();
  await home.getByRole('button', { name: '错题本' }).click();
  await expect(on('error-stats').getByText('共 1 道错题')).toBeVisible();
});
