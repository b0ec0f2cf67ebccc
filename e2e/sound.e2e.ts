import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import type { Roads, Walk } from './browser';
import { startDevApp } from './devApp';
import type * as speaker from './speak';

/** A phone that was tapped once, as browsers ask before any sound. */
async function openTappedPhone(walk: Walk, options = ''): Promise<Page> {
  const page = await walk.openPhone((await startDevApp(walk, await walk.startServer())) + options);
  await page.getByRole('button', { name: '同意并继续' }).waitFor();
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
  }, '/e2e/speak.ts');
}

export default {
  'a word is heard from the server, at the second try when the first is lost': async (walk) => {
    const page = await openTappedPhone(walk);
    assert.deepEqual(await hearWord(page), ['play 0.0', 'ended']);
    assert.deepEqual(await hearWord(page, { lost: [1] }), ['play 0.0', 'ended']);
    assert.deepEqual(await hearWord(page, { lost: [1, 2] }), ['failed']);
  },

  'on an iPhone a word whose stream breaks goes on from its file': async (walk) => {
    const page = await openTappedPhone(walk, '?device=ios&breakAudioAt=0.4');
    const [start, recovery, resumed = '', end] = await hearWord(page);
    assert.deepEqual([start, recovery, end], ['play 0.0', 'recovery', 'ended']);
    assert.match(resumed, /^play 0\.[4-7]$/);
    assert.deepEqual(await hearWord(page, { lost: [1] }), ['recovery', 'play 0.0', 'ended']);
    assert.deepEqual(await hearWord(page, { lost: [2] }), ['play 0.0', 'recovery', 'failed']);
  },
} satisfies Roads;
