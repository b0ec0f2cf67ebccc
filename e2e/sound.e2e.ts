import type { Page } from '@playwright/test';
import type { Walk } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { startDevApp } from './kit/devApp';
import type * as speaker from './inPage/speak';

/** A phone that was tapped once, as browsers ask before any sound. */
async function openTappedPhone(walk: Walk, options = ''): Promise<Page> {
  const page = await walk.openPhone((await startDevApp(walk, await walk.startServer())) + options);
  await expect(page.getByRole('button', { name: '同意并继续' })).toBeVisible();
  await page.mouse.click(195, 40);
  return page;
}

/** What is heard of a word while the network loses some of the requests for it, counted from 1. */
async function hearWord(page: Page, { lost = [] as number[] } = {}): Promise<string[]> {
  let asked = 0;
  await page.unrouteAll();
  await page.route('**/api/speech/word?**', (route) => {
    asked += 1;
    return lost.includes(asked) ? route.abort() : route.continue();
  });
  return page.evaluate(async (module) => {
    const { speak } = (await import(module)) as typeof speaker;
    return speak('ありがとうございます');
  }, '/e2e/inPage/speak.ts');
}

test('a word is heard from the server, at the second try when the first is lost', async ({ walk }) => {
  const page = await openTappedPhone(walk);
  expect(await hearWord(page)).toEqual(['play 0.0', 'ended']);
  expect(await hearWord(page, { lost: [1] })).toEqual(['play 0.0', 'ended']);
  expect(await hearWord(page, { lost: [1, 2] })).toEqual(['failed']);
});

test('on an iPhone a word whose stream breaks goes on from its file', async ({ walk }) => {
  const page = await openTappedPhone(walk, '?device=ios&breakAudioAt=0.4');
  const [start, recovery, resumed = '', end] = await hearWord(page);
  expect([start, recovery, end]).toEqual(['play 0.0', 'recovery', 'ended']);
  expect(resumed).toMatch(/^play 0\.[4-7]$/);
  expect(await hearWord(page, { lost: [1] })).toEqual(['recovery', 'play 0.0', 'ended']);
  expect(await hearWord(page, { lost: [2] })).toEqual(['play 0.0', 'recovery', 'failed']);
});
