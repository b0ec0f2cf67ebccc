import type { Page } from '@playwright/test';
import { CONTENT } from '../scripts/keptApp';
import type { ExamSessionRecord, SessionQuestions } from '../contract/exam/session';
import { pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { type Learner, openAt } from './kit/install';
import { buildNextVersion } from './kit/nextVersion';
import { backToFirstTab, insidePages, openFromFirstTab } from './kit/pages';
import { enterSection, handIn, jumpToQuestion } from './steps/paper';

/** The first pages stand, and the rest of the app has come after them. */
const appIsKept = (phone: Page) => phone.waitForFunction(() => navigator.serviceWorker.controller !== null);

async function phoneWithApp(learner: Learner): Promise<Page> {
  const phone = await learner.newPhone({ serviceWorkers: 'allow', reducedMotion: 'reduce' });
  await openAt(phone, '/pages/index/index');
  await appIsKept(phone);
  return phone;
}

/** How many files of which version a phone has. */
const keptFiles = (phone: Page) =>
  phone.evaluate(async () => {
    // These are numbers of files: one whose content was spoilt still counts.
    const sizes: Record<string, number> = {};
    for (const name of await caches.keys()) sizes[name] = (await (await caches.open(name)).keys()).length;
    return sizes;
  });

test('a half-answered paper lives through an upgrade that turns its options round, and the next start waits for no network that hangs', async ({
  install,
  learner,
  walk,
}) => {
  const phone = await learner.newPhone({ serviceWorkers: 'allow', reducedMotion: 'reduce' });
  await openAt(phone, '/pages/exam/doing-vocab?mode=full&source=jlpt&paper_id=51&section_code=vocab');
  const vocab = await enterSection(phone, 'doing-vocab');
  await vocab.getByRole('radio', { name: /こうこう/ }).click();
  await appIsKept(phone);
  const present = await keptFiles(phone);
  const { session_id } = await learner.get<ExamSessionRecord>('/practice/sessionOngoing', {
    mode: 'full',
    paper_id: 51,
  });

  await walk.stopServer(install.address);
  await jumpToQuestion(vocab, 2);
  // Chosen with the server down, so this answer lives on the phone until the next version is up.
  await vocab.getByRole('radio', { name: /ようか/ }).click();
  await walk.startServerAgain(install.address, await buildNextVersion(walk, 'n5-mock'));
  // The page looks for a corrected paper every five seconds, and then begins its section anew.
  await handIn(await enterSection(phone, 'doing-vocab'));
  const { list } = await learner.get<SessionQuestions>('/practice/sessionQuestions', { session_id });
  // A key may belong to another option in the next version, so the answers are compared by their
  // text. The third question was left open and finds no option, hence undefined.
  const chosen = list.map(({ options, user_answer }) => options.find(({ key }) => key === user_answer)?.text);
  expect(chosen.slice(0, 3)).toEqual(['こうこう', 'ようか', undefined]);
  // The running page stays at the old version through the upgrade; the new one comes with the next
  // opening.
  await expect(phone.locator('html')).not.toHaveAttribute('data-version');

  await openAt(phone, '/pages/index/index');
  await expect(phone.locator('html')).toHaveAttribute('data-version', 'next');
  await expect.poll(async () => Object.keys(await keptFiles(phone))).not.toContain(Object.keys(present)[0]);
  await walk.stopServer(install.address);
  await walk.standIn(install.address);
  // Waits just for the first response, as the load event may not come while the network hangs.
  await phone.goto('/', { waitUntil: 'commit' });
  await expect(pageOn(phone, 'pages/index/index')).toBeVisible();
  await expect(phone.locator('html')).toHaveAttribute('data-version', 'next');
});

test('a phone loses nothing to a foreign page, and mends what it has lost or cannot read', async ({
  install,
  learner,
  walk,
}) => {
  const phone = await phoneWithApp(learner);
  const whole = await keptFiles(phone);

  await walk.stopServer(install.address);
  const hotel = await walk.standIn(install.address, (_, answer) => {
    answer.setHeader('content-type', 'text/html');
    answer.end('<h1>Wi-Fi login</h1>');
  });
  await phone.goto('/');
  await expect(phone.getByText('Wi-Fi login')).toBeVisible();
  expect(await keptFiles(phone)).toEqual(whole);
  // close() alone turns away new connections but lets those in use go on, and the browser could
  // still get the login page through them.
  hotel.close();
  hotel.closeAllConnections();

  await phone.evaluate(async () => {
    // The login page has the app's origin, so a script run in it reaches the same caches. Their
    // names come in the order they were made: code first, pictures second.
    const [code, pictures] = await caches.keys();
    await caches.delete(pictures!);
    const kept = await caches.open(code!);
    const start = (await kept.keys()).find(({ url }) => /\/start-.*\.js$/.test(url))!;
    // A lone brace is no valid script, so the home can be drawn again only if this file is
    // replaced.
    await kept.put(start, new Response('{', { headers: { 'content-type': 'text/javascript' } }));
  });
  await walk.startServerAgain(install.address);
  await phone.goto('/', { waitUntil: 'commit' });
  await expect(pageOn(phone, 'pages/index/index')).toBeVisible();
  await expect.poll(() => keptFiles(phone)).toEqual(whole);
});

test('without a network the app starts, and pages never seen before open with their own pictures', async ({
  install,
  learner,
  walk,
}) => {
  const phone = await phoneWithApp(learner);
  await walk.stopServer(install.address);
  await phone.reload();
  await expect(pageOn(phone, 'pages/index/index')).toBeVisible();

  const broken: string[] = [];
  // Takes the pages whose path ends in /index, save pages/index/index, which is the first tab
  // itself.
  for (const path of insidePages.filter((one) => /(?<!pages\/index)\/index$/.test(one))) {
    await openFromFirstTab(phone, `/${path}`);
    // The function is sent to the browser as text and cannot see CONTENT there, so the pattern
    // travels as an argument.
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
  // decode() rejects for a broken picture. That is swallowed so that the others are still waited
  // for; the next line finds the broken one by its width of 0.
  await Promise.all(pictures.map((picture) => picture.decode().catch(() => {})));
  return pictures.filter(({ complete, naturalWidth }) => complete && naturalWidth === 0).map(({ src }) => src);
}
