/*
 * Puts nginx with HTTPS before the server and walks through what a proxy can spoil: login, sound
 * in parts, a recording and an upload. A small HTTP server stands in for the message gateway and
 * collects the texts, from which the login code is read. Violations of the content policy are
 * gathered all along and judged at the end.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as pass } from 'node:timers/promises';
import { json } from 'node:stream/consumers';
import { isTold, logInNewLearner, openWord, pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { freePort, provideNginx, startNginx } from './kit/nginx';

test('behind a proxy a learner logs in, hears an article, records a take and uploads a picture', async ({ walk }) => {
  const nginx = provideNginx();
  test.skip(!nginx, 'no nginx can be had here');

  const texts: string[] = [];
  const gateway = createServer(async (request, response) => {
    texts.push(((await json(request)) as { text: string }).text);
    response.end();
  }).listen(0, '127.0.0.1');
  await once(gateway, 'listening');
  walk.afterwards(async () => gateway.close());

  // Chosen before the server starts, because the server is told its public origin, port included.
  const port = await freePort();
  const server = await walk.startServer(undefined, {
    VARNELO_ORIGIN: `https://localhost:${port}`,
    VARNELO_TRUSTED_PROXY: '127.0.0.1',
    VARNELO_MESSAGE_GATEWAY: `http://127.0.0.1:${(gateway.address() as AddressInfo).port}`,
  });
  await startNginx(walk, nginx!, { from: port, to: Number(new URL(server).port) });

  const phone = await walk.openPhone('about:blank', {
    baseURL: `https://localhost:${port}`,
    ignoreHTTPSErrors: true,
    permissions: ['microphone'],
  });
  // What the app's own policy blocks fails without a word to the learner.
  const blocked: string[] = [];
  phone.on('console', (message) => {
    if (message.text().includes('Content Security Policy')) blocked.push(message.text());
  });
  // Tried again until nginx answers.
  await expect(async () => void (await phone.goto('/'))).toPass();
  await logInNewLearner(phone, async () => {
    await expect.poll(() => texts).toHaveLength(1);
    // The code is the first run of six digits in the only text sent.
    return /\d{6}/.exec(texts[0]!)![0];
  });

  const article = await openAt(phone, '/pages/listen/article-player?id=5');
  await article.locator('#sent-0').waitFor();
  // Listens before the click, or a quick response would be missed.
  const sound = phone.waitForResponse(/\/api\/listen\/media\/.+\.mp3$/);
  await article.getByRole('button', { name: '播放', exact: true }).click();
  // 206 is partial content: the request for a range and its answer have both passed the proxy.
  expect((await sound).status()).toBe(206);
  await expect(article.locator('li[aria-current]#sent-1')).toBeVisible();

  await phone.goto('/');
  const card = await openWord(phone, '傘');
  await card.getByRole('button', { name: '大家的录音' }).click();
  await pageOn(phone, 'pages/word/pronunciation').getByRole('button', { name: '录音', exact: true }).click();
  await card.getByRole('button', { name: '开始录音' }).click();
  await expect(card.getByRole('button', { name: '停止录音' })).toBeVisible();
  // Gives the take a second of sound.
  await pass(1000);
  await card.getByRole('button', { name: '停止录音' }).click();
  await isTold(phone, '录音已上传并展现');

  const editor = await openAt(phone, '/pages/profile/edit');
  const chooser = phone.waitForEvent('filechooser');
  for (const name of ['头像', '从相册选择', '继续']) await phone.getByRole('button', { name, exact: true }).click();
  await (await chooser).setFiles('docs/screens.png');
  // The preview shows that the picture has been taken over; saving earlier could leave it out.
  await editor.locator('img[src^="blob:"]').waitFor();
  await editor.getByRole('button', { name: '保存' }).click();
  await isTold(phone, '保存成功');
  // Checked last, so it covers every step above.
  expect(blocked).toEqual([]);
});
