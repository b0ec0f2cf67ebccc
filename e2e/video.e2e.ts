/*
 * Plays real video in a browser and reads the state of the media element itself, beside what the
 * page shows. The first test goes from the video page to the A/B loop, narrows the loop to one
 * sentence, records over it, and opens the loop anew to find the stretch and the take again. The
 * second runs the iOS shape of the app through full screen and out of it by two ways. Nearly every
 * reading is polled, since playback and full screen change some time after the tap.
 */
import type { Locator, Page } from '@playwright/test';
import { isTold, pageOn } from './kit/browser';
import { openOnIPhone, startDevApp } from './kit/devApp';
import { drag } from './kit/drag';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { openVideo } from './steps/shadowing';

/**
 * Bound to one page first, then called with names. A string must match the whole name; a pattern
 * may match a part.
 */
const tapOn = (page: Locator) => (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();

/**
 * A picture and a sound must both have been decoded before `shown` is true, so a running clock
 * alone is not enough. The byte count is a browser extension that the DOM types lack, hence the
 * widened type.
 */
const videoOn = (page: Locator) =>
  page.locator('video').evaluate((video: HTMLVideoElement & { webkitAudioDecodedByteCount: number }) => ({
    time: video.currentTime,
    paused: video.paused,
    shown: video.getVideoPlaybackQuality().totalVideoFrames > 0 && video.webkitAudioDecodedByteCount > 0,
  }));

const isFullScreen = (phone: Page) => phone.evaluate(() => document.fullscreenElement !== null);

/** From here on, where each seek of the page's video has led. */
const watchSeeks = (page: Locator) =>
  page.locator('video').evaluateHandle((video: HTMLVideoElement) => {
    // The array stays in the page and goes on growing after this returns. The handle's
    // `jsonValue()` copies what it holds at that moment, in whole milliseconds: a seek to 1.2344 s
    // is noted as 1234.
    const seeks: number[] = [];
    video.addEventListener('seeking', () => seeks.push(Math.round(video.currentTime * 1000)));
    return seeks;
  });

test('a video is watched, spoken after and looped, and stretch and take outlive a reload', async ({
  phone,
  install,
}) => {
  await openAt(phone, '/pages/listen/index');
  const page = await openVideo(phone);
  const tap = tapOn(page);
  await tap('播放第 5 句');
  // It does not wait for a slow machine, which may find it some lines further.
  await expect(page.locator(':is(#sub-5, #sub-5 ~ *) button[aria-current]')).toBeVisible();
  await expect.poll(() => videoOn(page)).toMatchObject({ paused: false, shown: true });

  // While it plays, its picture is bare. One touch pauses it and brings the buttons back.
  const fullScreen = page.getByRole('button', { name: '全屏播放' });
  await expect(fullScreen.locator('..')).toHaveCSS('opacity', '0');
  await page.getByRole('button', { name: '暂停画面' }).tap();
  await expect.poll(() => videoOn(page)).toMatchObject({ paused: true });
  await fullScreen.click();
  await expect.poll(() => isFullScreen(phone)).toBe(true);
  await phone.evaluate(() => document.exitFullscreen());
  // Read while the video is paused, so the place can be compared after the share sheet has taken
  // the element away and Escape has brought it back.
  const { time } = await videoOn(page);
  await tap('分享视频');
  await expect(page.locator('video')).toHaveCount(0);
  await phone.keyboard.press('Escape');
  await expect.poll(async () => Math.abs((await videoOn(page)).time - time)).toBeLessThan(0.3);

  await tap('进入 A/B 循环');
  const loop = pageOn(phone, 'pages/listen/loop');
  const tapLoop = tapOn(loop);
  await loop.getByText('已选第 1–3 句').waitFor();
  // The end goes to sentence 12 first and the start follows it there, which leaves a loop of a
  // single sentence.
  await drag(phone, 'finger', loop.locator('#ab-handle-b'), 250, 0);
  await loop.getByText('已选第 1–12 句').waitFor();
  await drag(phone, 'mouse', loop.locator('#ab-handle-a'), 280, 0);
  await loop.getByText('已选第 12 句').waitFor();
  for (let step = 0; step < 3; step += 1) await tapLoop(/^倍速/);
  await tapLoop('开始跟读录音');
  await tapLoop('播放');
  const seeks = await watchSeeks(loop);
  // Three seeks show that the loop comes round by itself. As a set they must come down to one
  // value, the saved start; a single seek elsewhere would add a second member and fail.
  await expect.poll(async () => (await seeks.jsonValue()).length).toBeGreaterThanOrEqual(3);
  const saved = install.house.db.prepare('SELECT media_id, a_ms FROM listen_ab_setting').get() as Record<
    string,
    number
  >;
  expect(new Set(await seeks.jsonValue())).toEqual(new Set([saved['a_ms']]));
  await tapLoop('停止跟读录音');
  await isTold(phone, '录音已保存');

  // Opened by address with nothing but the video's id, so sentence 12 can only come from what was
  // saved.
  await openAt(phone, `/pages/listen/loop?id=${saved['media_id']}`);
  await loop.getByText('已选第 12 句').waitFor();
  await tapLoop('我的录音，查看和回放');
  await tapLoop('播放录音 1');
  await expect(loop.getByRole('button', { name: '停止录音 1' })).toBeVisible();
});

test('on iOS the frame guard locks and lets go, twice, and hiding the app leaves full screen', async ({
  walk,
  install,
  learner,
}) => {
  const phone = await learner.newPhone({}, await startDevApp(walk, install.address));
  const { list } = await learner.get<{ list: { id: number }[] }>('/listen/videos');
  const page = await openOnIPhone(phone, `/pages/listen/video?id=${list[0]!.id}`);
  // The lock shows as a `getBoundingClientRect` set on the element itself. Without it the method
  // is only inherited, and `hasOwn` answers false.
  const isLocked = () =>
    page.locator('[data-video-container]').evaluate((box) => Object.hasOwn(box, 'getBoundingClientRect'));
  const ways = [() => document.exitFullscreen(), () => void dispatchEvent(new Event('pagehide'))];
  // The second round starts from what the first has left, so it also shows that the guard can lock
  // again after letting go.
  for (const leave of ways) {
    await tapOn(page)('全屏播放');
    await expect.poll(() => isFullScreen(phone)).toBe(true);
    await expect.poll(isLocked).toBe(true);
    await phone.evaluate(leave);
    await expect.poll(() => isFullScreen(phone)).toBe(false);
    await phone.evaluate(() => dispatchEvent(new Event('pageshow')));
    await expect.poll(isLocked).toBe(false);
  }
});
