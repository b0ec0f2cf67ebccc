import assert from 'node:assert/strict';
import { setTimeout as pass } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { logInNewLearner, type Roads } from './browser';

/** The page on top; those below stay in the document. */
const page = (phone: Page, route: string) => phone.locator(`[data-route="${route}"]:not([inert])`);

export default {
  'a word is heard, kept, said aloud and found among the recordings of all': async (walk) => {
    const phone = await walk.openPhone(await walk.startServer());
    await phone.context().grantPermissions(['microphone']);
    await logInNewLearner(phone);
    const home = page(phone, 'pages/index/index');
    await home.getByRole('textbox', { name: '查词' }).click({ force: true });
    await home.getByRole('textbox', { name: '查词' }).fill('食べる');
    await home.getByRole('button', { name: '食べる' }).first().click();

    const card = page(phone, 'pages/word/detail');
    await card.getByRole('heading', { name: '食べる' }).waitFor();
    const speech = phone.waitForResponse(/\/api\/speech\/word\?/);
    await card.getByRole('button', { name: '播放读音' }).click();
    assert.ok((await speech).ok());
    // It sounds to its end, and is not given up.
    await card.locator('[aria-busy="true"]').waitFor();
    await card.locator('[aria-busy="true"]').waitFor({ state: 'detached' });
    assert.equal(await phone.getByText('读音加载失败').count(), 0);

    await card.getByRole('button', { name: '收藏', exact: true }).click();
    await card.getByText('已收藏至最近收藏夹').waitFor();

    await card.getByRole('button', { name: '录音', exact: true }).click();
    await card.getByRole('button', { name: '开始录音' }).click();
    await card.getByText('录音中').waitFor();
    await pass(1000);
    await card.getByRole('button', { name: '停止录音' }).click();
    await phone.getByText('录音已上传并展现').waitFor();

    await card.getByRole('button', { name: '大家的录音' }).click();
    const recordings = page(phone, 'pages/word/pronunciation');
    await recordings.getByRole('button', { name: '取消收藏' }).waitFor();
    // Only one's own can be deleted.
    await recordings.getByRole('button', { name: '删除' }).waitFor();
  },
} satisfies Roads;
