/*
 * Plays a speed round and a review in the browser, then holds the figures on the pages against
 * those of the server. The round is judged by drags and buttons, reloaded, left and opened anew,
 * so its verdicts must come from what was kept. The review schedules two words and lets two tabs
 * of one phone work on the same session.
 */
import type { Locator, Page } from '@playwright/test';
import type { FavoriteFolder } from '../contract/favorite';
import type { LearningDashboard } from '../contract/vocabulary/workbook';
import { catalogueBook } from '../server/learning/testing';
import { firstWords, scheduleWords } from '../server/review/testing';
import { pageOn } from './kit/browser';
import { lookAtWhatIsNew, swipeFinger } from './kit/finger';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';

/**
 * The name must match in full: 认识 is also a part of 不认识 and 全部不认识.
 */
const button = (within: Locator, name: string): Locator => within.getByRole('button', { name, exact: true });

const rowOf = (page: Locator, index: number): Locator => page.getByRole('listitem').nth(index);

/** From the word of a row, so far to the right. */
async function drag(phone: Page, row: Locator, by: 'finger' | 'mouse', distance: number): Promise<void> {
  // A trial click presses nothing, but waits until the row stands still and can be hit. A box
  // measured while the row moves would send the drag elsewhere.
  await row.click({ trial: true });
  const box = (await row.boundingBox())!;
  const [x, y] = [box.x + 130, box.y + box.height / 2];
  if (by === 'mouse') {
    await phone.mouse.move(x, y);
    await phone.mouse.down();
    await phone.mouse.move(x + distance, y, { steps: 5 });
    return phone.mouse.up();
  }
  await swipeFinger(phone, { x, y }, distance);
}

test('a speed round is judged by finger and mouse, and outlasts a reload and an exit', async ({
  install,
  learner,
  phone,
}) => {
  const book = catalogueBook(install.house, 'n5');
  await learner.post('/workbook/join', { workbook_id: book });
  await learner.post('/study_setting/save', { daily_goal: 8, guide_speed: 1 });
  const page = await openAt(phone, '/pages/learn/speed');
  await rowOf(page, 0).waitFor();
  await lookAtWhatIsNew(phone);

  // Distance decides: 200 to the right judges a word as known, 90 as unknown, and 40 or 10 judge
  // nothing. Hence two of eight words are done after four drags. 90 to the left opens the word's
  // page instead.
  await drag(phone, rowOf(page, 0), 'finger', 200);
  // The tap that follows a brisk swipe counts.
  await page.getByRole('switch', { name: '自动下一组' }).tap();
  await expect(page.getByRole('switch', { name: '自动下一组' })).toBeChecked();
  await page.getByRole('switch', { name: '自动下一组' }).click();
  await drag(phone, rowOf(page, 1), 'mouse', 90);
  await drag(phone, rowOf(page, 2), 'mouse', 40);
  await drag(phone, rowOf(page, 2), 'finger', 10);
  await expect(page.getByText('进度 2/8')).toBeVisible();
  // Six rows make the first group, and none shows its meaning: the short drags did not count as
  // taps.
  await expect(page.getByText('点击显示词义')).toHaveCount(6);
  await drag(phone, rowOf(page, 1), 'finger', -90);
  await pageOn(phone, 'pages/word/detail').waitFor();

  await phone.reload();
  await expect(rowOf(page, 0)).toHaveAttribute('data-verdict', 'known');
  await expect(rowOf(page, 1)).toHaveAttribute('data-verdict', 'unknown');
  await button(page, '跳过本组').click();
  await page.getByText('第 2 组').waitFor();
  await button(page, '退出').click();
  await button(page, '确定').click();
  await page.waitFor({ state: 'detached' });

  await openAt(phone, '/pages/learn/speed');
  await rowOf(page, 0).waitFor();
  await button(page, '全部不认识').click();
  await button(page, '上一组').click();
  await page.getByText('第 1 组').waitFor();
  await lookAtWhatIsNew(phone);
  // Rows 0 and 1 have their verdicts from before the exit, so these four complete the group.
  for (const index of [2, 3, 4, 5]) await button(rowOf(page, index), '认识').tap();
  await button(page, '下一组').click();
  await button(page, '完成').click();
  await expect(pageOn(phone, 'pages/learn/finish').getByText('今日目标 8 词，已学习 8 词')).toBeVisible();
  expect(await learner.get<LearningDashboard>('/workbook/current')).toMatchObject({
    today_plan: { new_done: 8, need_review: 0 },
    workbook: { user_state: { progress: 8 } },
  });
  // Unknown words land in this folder: row 1 and the two words of the second group, 1 + 2 = 3.
  const { list } = await learner.get<{ list: FavoriteFolder[] }>('/favorite/folders');
  expect(list).toMatchObject([{ name: '极速模式', word_count: 3 }]);
});

test('a review far from China is of the same day as the server, and a second tab counts nothing twice', async ({
  install,
  learner,
}) => {
  const { house } = install;
  scheduleWords(house, learner.id, firstWords(house, 2));
  // Pago Pago is 19 hours behind China, so for most of the day its calendar shows the date before.
  const phone = await learner.newPhone({ timezoneId: 'Pacific/Pago_Pago' });
  const wait = await openAt(phone, '/pages/review/wait');
  await button(wait, '今日可复习 2 词').click();
  await button(wait, '开始复习').click();
  const session = pageOn(phone, 'pages/review/session');
  await rowOf(session, 0).waitFor();
  await button(session, '全部不认识').click();
  // A page in the same context shares the login and the storage of the first tab.
  const otherTab = await openAt(await phone.context().newPage(), '/pages/review/session');
  await expect(otherTab.getByText('进度 2/4')).toBeVisible();

  await phone.bringToFront();
  await button(rowOf(session, 0), '认识').click();
  await button(session, '完成').click();
  await expect(pageOn(phone, 'pages/review/done').getByText('还有 1 个词没完全记住')).toBeVisible();
  await otherTab.page().bringToFront();
  // This tab still holds the session as it was before the other one finished it, so its judgement
  // must be refused.
  await button(otherTab, '完成').click();
  await expect(otherTab.getByText('复习任务已更新，请重新加载后判断')).toBeVisible();
  await button(otherTab, '重新加载').click();
  await expect(otherTab.getByText('进度 0/1')).toBeVisible();
  expect(house.schedules.today(learner.id)).toMatchObject({ due: 1, done: 2 });
});
