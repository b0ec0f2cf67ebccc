import { logInNewLearner, pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';

test('the right word leads, however it is typed, and the history keeps it', async ({ walk }) => {
  const phone = await walk.openPhone(await walk.startServer());
  await logInNewLearner(phone);
  const home = pageOn(phone, 'pages/index/index');
  const field = home.getByRole('textbox', { name: '查词' });
  const firstWord = home.locator('[lang="ja"] > b').first();

  await field.click({ force: true });
  await expect(home.getByText('暂无搜索历史')).toBeVisible();
  for (const [typed, word] of [
    ['たべる', '食べる'],
    ['食べる', '食べる'],
    ['taberu', '食べる'],
    ['食べました', '食べる'],
    ['タクシ', 'タクシー'],
    ['电车', '電車'],
    ['苹果', 'りんご'],
  ] as const) {
    await field.fill(typed);
    await expect(home.locator('b', { hasText: word }).first()).toBeVisible();
    await expect(firstWord, typed).toHaveText(word);
  }

  await field.fill('食べました');
  await home.getByRole('button', { name: '食べる' }).first().click();
  await expect(pageOn(phone, 'pages/word/detail').getByText('吃').first()).toBeVisible();
  await phone.goBack();
  await home.getByRole('button', { name: '清空输入' }).click();
  await expect(home.getByRole('button', { name: '删除 食べる' })).toBeVisible();
});
