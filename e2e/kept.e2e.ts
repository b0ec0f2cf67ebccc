import type { Page } from '@playwright/test';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { CONTENT } from '../scripts/keptApp';
import type { ExamSessionRecord, SessionQuestions } from '../contract/exam/session';
import { pageOn, type Walk } from './kit/browser';
import { passOn } from './kit/devApp';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { backToFirstTab, insidePages, openFromFirstTab } from './kit/pages';
import { enterSection, handIn } from './steps/paper';

/** The first pages stand, and the rest of the app has come after them. */
const appIsKept = (phone: Page) => phone.waitForFunction(() => navigator.serviceWorker.controller !== null);

/** The same server at another address, where it can pose as a new version: the code of the old one is gone, and its page is marked. */
async function openFront(walk: Walk, server: string) {
  let isUpgraded = false;
  const front = createServer(async (asked, answer) => {
    if (!isUpgraded || !/^\/(\?|$|assets|worker)/.test(asked.url!)) return passOn(asked, answer, server);
    if (!/^\/(\?|$)/.test(asked.url!)) return answer.writeHead(404).end();
    const page = await (await fetch(server)).text();
    answer.setHeader('content-type', 'text/html');
    answer.end(page.replace('<html', '<html data-version="next"').replace(/(?<=worker\.js\?)[^"]+/, 'other.names'));
  }).listen(0, '127.0.0.1');
  await once(front, 'listening');
  walk.afterwards(async () => {
    front.close();
    front.closeAllConnections();
  });
  const address = `http://127.0.0.1:${(front.address() as AddressInfo).port}`;
  return { address, upgrade: () => (isUpgraded = true) };
}

test('a paper that is being sat outlasts an upgrade of the server, and the next start has the new version', async ({
  install,
  learner,
  walk,
}) => {
  const front = await openFront(walk, install.address);
  const phone = await learner.newPhone({ serviceWorkers: 'allow', reducedMotion: 'reduce' }, front.address);
  await openAt(phone, '/pages/exam/doing-vocab?mode=full&source=jlpt&paper_id=51&section_code=vocab');
  const vocab = await enterSection(phone, 'doing-vocab');
  await appIsKept(phone);
  const { session_id } = await learner.get<ExamSessionRecord>('/practice/sessionOngoing', {
    mode: 'full',
    paper_id: 51,
  });

  front.upgrade();
  await vocab.getByRole('radio', { name: /こうこう/ }).click();
  await handIn(vocab);
  const { list } = await learner.get<SessionQuestions>('/practice/sessionQuestions', { session_id });
  expect(list[0]!.user_answer).toBe(install.house.exams.bank.require(51).questions[0]!.item.answers[0]);
  await expect(phone.locator('html')).not.toHaveAttribute('data-version');

  await openAt(phone, '/pages/index/index');
  await expect(phone.locator('html')).toHaveAttribute('data-version', 'next');
  expect(await phone.evaluate(() => caches.keys())).toHaveLength(1);
});

test('without a network the app starts, and pages never seen before open with their own pictures', async ({
  install,
  learner,
  walk,
}) => {
  const phone = await learner.newPhone({ serviceWorkers: 'allow', reducedMotion: 'reduce' });
  await openAt(phone, '/pages/index/index');
  await appIsKept(phone);
  await walk.stopServer(install.address);
  await phone.reload();
  await expect(pageOn(phone, 'pages/index/index')).toBeVisible();

  const broken: string[] = [];
  for (const path of insidePages.filter((one) => /(?<!pages\/index)\/index$/.test(one))) {
    await openFromFirstTab(phone, `/${path}`);
    broken.push(...(await phone.evaluate(brokenPictures, CONTENT.source)).map((picture) => `${path}: ${picture}`));
    await backToFirstTab(phone);
  }
  expect(broken).toEqual([]);
});

/** Runs in the browser. What the content names is no part of the app. */
async function brokenPictures(content: string): Promise<string[]> {
  const own = [...document.querySelectorAll<HTMLImageElement>('[data-route]:not([inert]) img[src^="/static/"]')];
  const pictures = own.filter(
    (picture) => !RegExp(content).test(picture.getAttribute('src')!.slice('/static/'.length)),
  );
  // Also those that would wait until they are scrolled near.
  for (const picture of pictures) picture.loading = 'eager';
  await Promise.all(pictures.map((picture) => picture.decode().catch(() => {})));
  return pictures.filter(({ complete, naturalWidth }) => complete && naturalWidth === 0).map(({ src }) => src);
}
