import { setTimeout as pass } from 'node:timers/promises';
import type { Locator, Page } from '@playwright/test';
import { isTold, logInNewLearner, openWord, pageOn, type Walk } from './kit/browser';
import { expect, test } from './kit/fixtures';

/** Has comments, and no recording yet. */
const WORD = '傘';

async function newLearner(walk: Walk, app: string): Promise<Page> {
  const phone = await walk.openPhone(app, { permissions: ['microphone', 'clipboard-read', 'clipboard-write'] });
  await logInNewLearner(phone);
  return phone;
}

async function openComments(phone: Page): Promise<Locator> {
  const card = await openWord(phone, WORD);
  await card.getByRole('button', { name: '评论', exact: true }).click();
  return pageOn(phone, 'pages/word/comments');
}

async function openRecordings(phone: Page): Promise<Locator> {
  const card = await openWord(phone, WORD);
  await card.getByRole('button', { name: '大家的录音' }).click();
  return pageOn(phone, 'pages/word/pronunciation');
}

async function write(page: Locator, text: string): Promise<void> {
  await page.getByRole('textbox').fill(text);
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /发布|发送/ })
    .click();
}

async function confirmDeletion(page: Locator): Promise<void> {
  await page.getByRole('button', { name: '删除' }).click();
  await page.page().getByRole('alertdialog').getByRole('button', { name: '删除' }).click();
}

test('two learners talk about a word, and each deletes only what is theirs', async ({ walk }) => {
  const server = await walk.startServer();
  const [asker, answerer] = [await newLearner(walk, server), await newLearner(walk, server)];
  const [question, answer] = ['下雨天才想起来背这个词', '带伞的日子从来不下雨'];
  const thread = (page: Locator) => page.getByRole('listitem').filter({ hasText: question }).first();

  let page = await openComments(asker);
  await page.getByRole('button', { name: '写下你的评论' }).click();
  await write(page, question);
  await expect(thread(page).getByRole('button', { name: '删除' })).toBeVisible();

  page = await openComments(answerer);
  await thread(page).getByRole('button', { name: '点赞 0' }).click();
  await expect(thread(page).getByRole('button', { name: '点赞 1' })).toBeVisible();
  await expect(thread(page).getByRole('button', { name: '删除' })).toHaveCount(0);
  await thread(page).getByText(question).click();
  await write(page, answer);
  await expect(thread(page).getByRole('button', { name: '删除' })).toBeVisible();

  page = await openComments(asker);
  await expect(thread(page).getByText(answer)).toBeVisible();
  await expect(thread(page).getByRole('button', { name: '点赞 1' })).toBeVisible();
  await confirmDeletion(page);
  await thread(page).waitFor({ state: 'detached' });

  page = await openComments(answerer);
  await expect(page.getByRole('listitem').first()).toBeVisible();
  await expect(page.getByText(question)).toHaveCount(0);
});

test('one learner says a word, another hears and likes it and cannot delete it', async ({ walk }) => {
  const server = await walk.startServer();
  const [speaker, listener] = [await newLearner(walk, server), await newLearner(walk, server)];

  let page = await openRecordings(speaker);
  await expect(page.getByText('还没有人录音')).toBeVisible();
  await page.getByRole('button', { name: '录音', exact: true }).click();
  const card = pageOn(speaker, 'pages/word/detail');
  await card.getByRole('button', { name: '开始录音' }).click();
  await expect(card.getByRole('button', { name: '停止录音' })).toBeVisible();
  await pass(1000);
  await card.getByRole('button', { name: '停止录音' }).click();
  await isTold(speaker, '录音已上传并展现');

  page = await openRecordings(listener);
  await page.getByRole('button', { name: '点赞 0' }).click();
  await expect(page.getByRole('button', { name: '点赞 1' })).toBeVisible();
  await expect(page.getByRole('button', { name: '删除' })).toHaveCount(0);
  await page.getByRole('button', { name: /^播放.+的录音$/ }).click();
  await expect(page.getByRole('button', { name: /^停止.+的录音$/ })).toBeVisible();
  await expect(page.getByRole('button', { name: /^播放.+的录音$/ })).toBeVisible();
  await expect(listener.getByText('播放失败')).toHaveCount(0);

  page = await openRecordings(speaker);
  await confirmDeletion(page);
  await expect(page.getByText('还没有人录音')).toBeVisible();
});

test('an article is found by its level, read with its readings, shared and commented on', async ({ walk }) => {
  const phone = await newLearner(walk, await walk.startServer());
  await phone.getByRole('button', { name: '资讯' }).click();
  await phone.getByRole('button', { name: '精选文章' }).click();
  const list = pageOn(phone, 'pages/article/index');
  await list.getByRole('tab', { name: '初级' }).click();
  await expect(list.getByText('没有更多了')).toBeVisible();
  await list.getByRole('listitem').first().getByRole('button').click();

  const article = pageOn(phone, 'pages/article/detail');
  await expect(article.locator('ruby rt').first()).toBeVisible();

  // This browser has no share sheet of its own.
  await article.getByRole('button', { name: '分享' }).click();
  await phone.getByRole('dialog').getByRole('button', { name: '复制' }).click();
  await isTold(phone, '已复制');
  const title = await article.getByRole('heading', { level: 1 }).last().innerText();
  expect((await phone.evaluate(() => navigator.clipboard.readText())).startsWith(title)).toBeTruthy();

  await article.getByRole('button', { name: '发表评论' }).click();
  await phone.getByRole('alertdialog').getByRole('textbox').fill('<b>读完了</b>');
  await phone.getByRole('alertdialog').getByRole('button', { name: '确定' }).click();
  await expect(article.getByText('<b>读完了</b>')).toBeVisible();
  await expect(article.getByRole('heading', { name: '评论 (1)' })).toBeVisible();
});
