import { pageOn } from './browser';
import { expect, test } from './fixtures';
import { openAt } from './install';

const ESSAY = '/pages/exam/gaokao-essay?mode=full&source=gaokao&paper_id=61&section_code=writing';

test('an essay composed with an input method survives a reload, and comes back as plain text', async ({ phone }) => {
  const open = async () => {
    const page = await openAt(phone, ESSAY);
    await page.getByRole('button', { name: /进入答题/ }).click();
    return page.getByRole('textbox', { name: '我的作文' });
  };
  await (await open()).fill('<b>🌸</b>\n');
  const inputMethod = await phone.context().newCDPSession(phone);
  await inputMethod.send('Input.imeSetComposition', { text: 'やまだ', selectionStart: 3, selectionEnd: 3 });
  await inputMethod.send('Input.insertText', { text: '山田' });

  await expect(await open()).toHaveValue('<b>🌸</b>\n山田');
  await phone.getByRole('button', { name: '交卷', exact: true }).click();
  await phone.getByRole('button', { name: '确认交卷' }).click();
  await expect(pageOn(phone, 'pages/exam/score')).toContainText('得分与合格线按客观题 110 分计算');
});
