import type { Page } from '@playwright/test';
import { decode } from 'fast-png';
import jsQR from 'jsqr';
import { readFileSync } from 'node:fs';
import { isTold, pageOn } from './kit/browser';
import { drag } from './kit/drag';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { openDialogue } from './steps/shadowing';

interface Heard {
  src: string;
  from: number;
  to: number;
}

/** Notes every stretch that a sound element plays, from its `play` to its `pause`. */
const listenIn = (phone: Page) =>
  phone.addInitScript(() => {
    const heard: Heard[] = [];
    Object.assign(globalThis, { heard });
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      const [src, from] = [this.src, this.currentTime];
      this.addEventListener('pause', () => heard.push({ src, from, to: this.currentTime }), { once: true });
      return play.call(this);
    };
  });

const heardOn = (phone: Page) => phone.evaluate(() => (globalThis as unknown as { heard: Heard[] }).heard);

/** The loudest sample within each stretch of a file, as the browser decodes it. */
const peaksIn = (phone: Page, src: string, stretches: number[][]) =>
  phone.evaluate(
    async ({ src, stretches }) => {
      const sound = await new OfflineAudioContext(1, 1, 8000).decodeAudioData(await (await fetch(src)).arrayBuffer());
      const samples = sound.getChannelData(0).map(Math.abs);
      return stretches.map(([from, to]) => samples.slice(from! * 8000, to! * 8000).reduce((a, b) => Math.max(a, b), 0));
    },
    { src, stretches },
  );

test('a dialogue is heard line by line, spoken after, and found again on the tab', async ({ phone, learner }) => {
  await listenIn(phone);
  const tab = await openAt(phone, '/pages/listen/index');
  const player = await openDialogue(phone);
  const tap = (name: string | RegExp) => player.getByRole('button', { name, exact: true }).click();

  await tap('开始跟读录音');
  await player.getByText('录音中').waitFor();
  for (let step = 0; step < 3; step += 1) await tap(/^倍速/);
  await tap('播放');
  await expect.poll(async () => (await heardOn(phone)).length).toBeGreaterThanOrEqual(3);
  await tap('停止跟读录音');
  const [first, second, third] = (await heardOn(phone)) as [Heard, Heard, Heard];
  // Between what was heard lies nothing but silence: no line has lost its first or its last sound.
  const around = [
    [0, first.from + 0.1],
    [first.to, second.from + 0.1],
    [second.to, third.from + 0.1],
  ];
  expect(Math.max(...(await peaksIn(phone, first.src, around)))).toBeLessThan(0.01);
  expect((await peaksIn(phone, first.src, [[second.from, second.to]]))[0]).toBeGreaterThan(0.1);

  await tap(/^1 いらっしゃいませ/);
  await tap('播放第1句录音');
  await tap('暂停第1句录音');
  await expect.poll(async () => (await heardOn(phone)).at(-1)?.src).toMatch(/^blob:/);
  await tap(/^お弁当$/);
  await tap('加入生词本');
  await isTold(phone, '已加入生词本');
  expect(await learner.get('/dict_entry/myFavorites')).toMatchObject({ list: [{ headword: 'お弁当' }] });

  await tap('关闭词语详情');
  await tap('返回');
  await phone.getByRole('button', { name: '跟读', exact: true }).last().click();
  await expect(tab.getByRole('listitem')).toHaveText([/お弁当を買う.*进度 1\/9 句/]);
});

for (const by of ['finger', 'mouse'] as const) {
  test(`bar, mini player and word list of an article are dragged with a ${by}`, async ({ phone }) => {
    const page = await openAt(phone, '/pages/listen/article-player?id=5');
    await page.locator('#sent-49').waitFor();
    await drag(phone, by, page.getByRole('slider'), 90, 0);
    const current = page.locator('li[aria-current]');
    await expect(current).toHaveId(/^sent-4\d$/);
    await expect(current).toBeInViewport();

    await page.getByRole('button', { name: '播放', exact: true }).click();
    await expect(current.locator('button[aria-current]')).toBeVisible();
    const mini = page.getByRole('group', { name: '迷你播放器' });
    const before = (await mini.boundingBox())!;
    await drag(phone, by, mini, -100, -300);
    await expect.poll(() => mini.boundingBox()).toMatchObject({ x: before.x - 100, y: before.y - 300 });
    const words = page.getByRole('dialog', { name: '生词本' });
    // The mini player is deaf for a moment after a drag, and what it opens folds by itself when nobody touches it.
    await expect(async () => {
      if (await words.isVisible()) return;
      const name = (await mini.isVisible()) ? '展开完整播放器' : '打开生词本';
      await page.getByRole('button', { name }).click({ timeout: 5000 });
      await expect(words).toBeVisible({ timeout: 100 });
    }).toPass({ intervals: [100] });

    await drag(phone, by, words.locator('header'), 0, -100);
    await expect(pageOn(phone, 'pages/listen/article-vocab')).toContainText('共 14 个生词');
  });
}

test('the poster of an article carries the link that is copied', async ({ phone }) => {
  // As long as the short link of a public host, which makes the densest code.
  const short_url = 'https://varnelo.example/listen-share.html?page=0123456789abcdef';
  await phone.route('**/listen/shareCreate', (route) =>
    route.fulfill({ json: { code: 1, msg: '', data: { short_url } } }),
  );
  const page = await openAt(phone, '/pages/listen/article-player?id=12');
  await page.locator('#sent-0').waitFor();
  await page.getByRole('button', { name: '分享文章' }).click();
  const saving = phone.waitForEvent('download');
  await page.getByRole('button', { name: '保存海报' }).click();
  await phone.getByRole('button', { name: '继续', exact: true }).click();
  const { width, height, data } = decode(readFileSync(await (await saving).path()));
  expect([width, height]).toEqual([720, 1120]);

  await page.getByRole('button', { name: '复制跟读分享链接' }).click();
  await isTold(phone, '分享链接已复制');
  const copied = await phone.evaluate(() => navigator.clipboard.readText());
  expect([jsQR(Uint8ClampedArray.from(data), width, height)?.data, copied]).toEqual([short_url, short_url]);

  // Where the browser cannot share a picture, the poster is shown to be saved by hand.
  await phone.evaluate(() => void Object.assign(navigator, { canShare: () => false }));
  await page.getByRole('button', { name: '分享图片' }).click();
  await expect(phone.getByText('请长按保存海报后分享')).toBeVisible();
  await expect(phone.locator('img[src^="blob:"]')).toBeVisible();
});
