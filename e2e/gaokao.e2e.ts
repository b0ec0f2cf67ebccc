/*
 * Checks two kinds of input that are easily lost on the exam pages: text from an input method just
 * before the page is loaded again, and a tap straight after a swipe.
 */
import { pageOn } from './kit/browser';
import { swipeFinger } from './kit/finger';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';

const ESSAY = '/pages/exam/gaokao-essay?mode=full&source=gaokao&paper_id=61&section_code=writing';

test('an essay composed with an input method survives a reload, and comes back as plain text', async ({ phone }) => {
  // Called a second time, this serves as the reload: the page is opened anew and its guide passed
  // again.
  const open = async () => {
    const page = await openAt(phone, ESSAY);
    await page.getByRole('button', { name: /进入答题/ }).click();
    return page.getByRole('textbox', { name: '我的作文' });
  };
  // Tags, an emoji and a line break must come back as the very same characters.
  await (await open()).fill('<b>🌸</b>\n');
  const inputMethod = await phone.context().newCDPSession(phone);
  // The composed やまだ is provisional, and the insertion replaces it; the value may hold 山田 but no
  // leftover kana.
  await inputMethod.send('Input.imeSetComposition', { text: 'やまだ', selectionStart: 3, selectionEnd: 3 });
  await inputMethod.send('Input.insertText', { text: '山田' });

  await expect(await open()).toHaveValue('<b>🌸</b>\n山田');
  await phone.getByRole('button', { name: '交卷', exact: true }).click();
  await phone.getByRole('button', { name: '确认交卷' }).click();
  await expect(pageOn(phone, 'pages/exam/score')).toContainText('得分与合格线按客观题 110 分计算');
});

test('the tap after a brisk swipe counts, on the guide and on a question', async ({ phone }) => {
  const page = await openAt(phone, '/pages/exam/gaokao-cloze1?mode=subject&source=kaoyan&paper_id=71');
  await page.getByRole('button', { name: /进入答题/ }).waitFor();
  for (const [distance, option] of [
    [200, /伴って/],
    [-200, /うちに/],
  ] as const) {
    const choice = page.getByRole('radio', { name: option });
    // A swipe that a busy machine has stretched too long is made again.
    await expect(async () => {
      // The path is centred on x 195: a distance of 200 runs from 95 to 295, one of -200 from 295
      // to 95.
      await swipeFinger(phone, { x: 195 - distance / 2, y: 330 }, distance);
      await choice.tap({ timeout: 5000 });
    }).toPass();
    await expect(choice).toBeChecked();
  }
});
