import assert from 'node:assert/strict';
import { setTimeout as pass } from 'node:timers/promises';
import type { Locator, Page } from 'playwright-core';
import { logInNewLearner, openWord, pageOn, type Roads, type Walk } from './browser';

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

export default {
  'two learners talk about a word, and each deletes only what is theirs': async (walk) => {
    const server = await walk.startServer();
    const [asker, answerer] = [await newLearner(walk, server), await newLearner(walk, server)];
    const [question, answer] = ['下雨天才想起来背这个词', '带伞的日子从来不下雨'];
    const thread = (page: Locator) => page.getByRole('listitem').filter({ hasText: question }).first();

    let page = await openComments(asker);
    await page.getByRole('button', { name: '写下你的评论' }).click();
    await write(page, question);
    await thread(page).getByRole('button', { name: '删除' }).waitFor();

    page = await openComments(answerer);
    await thread(page).getByRole('button', { name: '点赞 0' }).click();
    await thread(page).getByRole('button', { name: '点赞 1' }).waitFor();
    assert.equal(await thread(page).getByRole('button', { name: '删除' }).count(), 0);
    await thread(page).getByText(question).click();
    await write(page, answer);
    await thread(page).getByRole('button', { name: '删除' }).waitFor();

    page = await openComments(asker);
    await thread(page).getByText(answer).waitFor();
    await thread(page).getByRole('button', { name: '点赞 1' }).waitFor();
    await confirmDeletion(page);
    await thread(page).waitFor({ state: 'detached' });

    page = await openComments(answerer);
    await page.getByRole('listitem').first().waitFor();
    assert.equal(await page.getByText(question).count(), 0);
  },

  'one learner says a word, another hears and likes it and cannot delete it': async (walk) => {
    const server = await walk.startServer();
    const [speaker, listener] = [await newLearner(walk, server), await newLearner(walk, server)];

    let page = await openRecordings(speaker);
    await page.getByText('还没有人录音').waitFor();
    await page.getByRole('button', { name: '录音', exact: true }).click();
    const card = pageOn(speaker, 'pages/word/detail');
    await card.getByRole('button', { name: '开始录音' }).click();
    await card.getByRole('button', { name: '停止录音' }).waitFor();
    await pass(1000);
    await card.getByRole('button', { name: '停止录音' }).click();
    await speaker.getByText('录音已上传并展现').waitFor();

    page = await openRecordings(listener);
    await page.getByRole('button', { name: '点赞 0' }).click();
    await page.getByRole('button', { name: '点赞 1' }).waitFor();
    assert.equal(await page.getByRole('button', { name: '删除' }).count(), 0);
    await page.getByRole('button', { name: /^播放.+的录音$/ }).click();
    await page.getByRole('button', { name: /^停止.+的录音$/ }).waitFor();
    await page.getByRole('button', { name: /^播放.+的录音$/ }).waitFor();
    assert.equal(await listener.getByText('播放失败').count(), 0);

    page = await openRecordings(speaker);
    await confirmDeletion(page);
    await page.getByText('还没有人录音').waitFor();
  },

  'an article is found by its level, read with its readings, shared and commented on': async (walk) => {
    const phone = await newLearner(walk, await walk.startServer());
    await phone.getByRole('button', { name: '资讯' }).click();
    await phone.getByRole('button', { name: '精选文章' }).click();
    const list = pageOn(phone, 'pages/article/index');
    await list.getByRole('tab', { name: '初级' }).click();
    await list.getByText('没有更多了').waitFor();
    await list.getByRole('listitem').first().getByRole('button').click();

    const article = pageOn(phone, 'pages/article/detail');
    await article.locator('ruby rt').first().waitFor();

    // This browser has no share sheet of its own.
    await article.getByRole('button', { name: '分享' }).click();
    await phone.getByRole('dialog').getByRole('button', { name: '复制' }).click();
    await phone.getByText('已复制').waitFor();
    const title = await article.getByRole('heading', { level: 1 }).last().innerText();
    assert.ok((await phone.evaluate(() => navigator.clipboard.readText())).startsWith(title));

    await article.getByRole('button', { name: '发表评论' }).click();
    await phone.getByRole('alertdialog').getByRole('textbox').fill('<b>读完了</b>');
    await phone.getByRole('alertdialog').getByRole('button', { name: '确定' }).click();
    await article.getByText('<b>读完了</b>').waitFor();
    await article.getByRole('heading', { name: '评论 (1)' }).waitFor();
  },
} satisfies Roads;
