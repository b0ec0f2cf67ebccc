/*
 * Records the browser's microphone through the app's own voice capture and measures what comes
 * back. Each test starts its own server and app, opens a phone, and loads a helper module into the
 * page, whose `learner` object records and listens. Both then walk the same road of refusal, loss
 * and a good take, with the error texts of their platform. The Android test goes on to compare a
 * quiet take before and after its gain, and to hear it again after a reload.
 */
import type { Page } from '@playwright/test';
import type { VoiceCaptureResult } from '../app/utils/voiceCapture/take';
import type { Walk } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { startDevApp } from './kit/devApp';
import { TONE_HZ } from './kit/tone';

/** Browsers take a steady tone for noise, and turn it down. */
const MIN_LOUDNESS = 0.02;

const openPhone = async (walk: Walk, device = ''): Promise<Page> =>
  walk.openPhone((await startDevApp(walk, await walk.startServer())) + device);

/** Browsers ask for a tap before any sound. */
async function takePhone(page: Page): Promise<void> {
  // The page must stand before the tap, and the module must be loaded before `learner` is called.
  // A reload drops the module, so this has to run again after one.
  await expect(page.locator('[data-route]').first()).toBeVisible();
  await page.mouse.click(195, 40);
  await page.evaluate((module) => import(module), '/e2e/inPage/record.ts');
}

async function record(page: Page, loudness = 1): Promise<VoiceCaptureResult> {
  const take = await page.evaluate((options) => learner.record(options), { loudness });
  // A failed take comes back as its error text, a good one as an object. Tests that expect a
  // failure call `learner.record` directly.
  if (typeof take === 'string') throw new Error(take);
  return take;
}

const hear = (page: Page, path = '') => page.evaluate((sound) => learner.hear(sound), path);

/** The microphone is refused, allowed, lost and back again, and the last take is the tone that it heard. */
async function recordThroughTroubles(page: Page, refusal: string, loss: string): Promise<void> {
  await takePhone(page);
  expect(await page.evaluate(() => learner.record())).toBe(refusal);
  // Granted only now, since the refusal before it needs a browser without the permission.
  await page.context().grantPermissions(['microphone']);
  expect(await page.evaluate(() => learner.record({ unplug: true }))).toBe(loss);
  const { tempFilePath, duration } = await record(page);
  const { seconds, hertz, loudness } = await hear(page, tempFilePath);
  // `duration` counts milliseconds and `seconds` seconds: a take of 2000 ms may sound for more
  // than 1 s and less than 2.2 s.
  expect(duration).toBeGreaterThanOrEqual(1000);
  // A busy machine drops parts of a take.
  expect(seconds > duration / 2000 && seconds < duration / 1000 + 0.2, `${seconds} s of ${duration} ms`).toBeTruthy();
  // The pitch may be off by less than 5 percent either way.
  expect(Math.abs(hertz / TONE_HZ - 1) < 0.05, `${hertz} Hz`).toBeTruthy();
  expect(loudness > MIN_LOUDNESS, `a loudness of ${loudness}`).toBeTruthy();
}

test('a voice is heard again, also after the microphone was refused and lost', async ({ walk }) =>
  recordThroughTroubles(await openPhone(walk), 'start:fail auth deny', 'record:fail the microphone was lost'));

test('so it is on an Android phone, where a quiet voice comes back louder and is kept', async ({ walk }) => {
  const page = await openPhone(walk, '?device=android');
  await page.getByRole('button', { name: '同意并继续' }).click();
  await recordThroughTroubles(page, 'microphone_permission_denied', 'native_recording_failed');
  const { tempFilePath, originalTempFilePath, level } = await record(page, 0.1);
  expect(level?.reason).toBe('gain_applied');
  const [louder, original] = [await hear(page, tempFilePath), await hear(page, originalTempFilePath)];
  // The ratio of two loudnesses in decibels: twice as loud is about 6 dB, which passes the floor
  // of 3. The gain that the take reports must agree within 0.1 dB.
  const gainDb = 20 * Math.log10(louder.loudness / original.loudness);
  expect(gainDb > 3 && Math.abs(gainDb - level!.gainDb) < 0.1, `${gainDb} dB`).toBeTruthy();
  await page.reload();
  await takePhone(page);
  // All the measured figures must be the same as before the reload, so the file itself has
  // outlived the page.
  expect(await hear(page, tempFilePath)).toEqual(louder);
});
