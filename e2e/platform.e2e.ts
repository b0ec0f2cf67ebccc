import assert from 'node:assert/strict';
import type { Page } from 'playwright-core';
import { createServer } from 'vite';
import type { Roads, Walk } from './browser';

/** One server for all roads of this file; it ends with the process. */
let bareServer: Promise<string> | undefined;

async function startBareServer(): Promise<string> {
  const server = await createServer({
    server: { host: '127.0.0.1', port: 5390, hmr: false, watch: null },
    logLevel: 'error',
  });
  await server.listen();
  return server.resolvedUrls?.local[0] ?? '';
}

/** A page with nothing but the phone's sound and recorder. */
async function openBarePhone(walk: Walk, hash = ''): Promise<Page> {
  bareServer ??= startBareServer();
  const page = await walk.openPhone(`${await bareServer}e2e/phone.html${hash}`);
  await page.waitForFunction(() => 'phone' in globalThis);
  return page;
}

const allowMicrophone = (page: Page): Promise<void> => page.context().grantPermissions(['microphone']);

/** Records for a second and answers the take. */
function record(page: Page): Promise<{ tempFilePath: string; durationMs: number }> {
  return page.evaluate(async () => {
    phone.heard.length = 0;
    phone.recorder.start({});
    await phone.until(() => phone.heard.length > 0);
    await new Promise((resolve) => setTimeout(resolve, 1000));
    phone.recorder.stop();
    await phone.until(() => phone.heard.length > 1);
    if (phone.heard[1]?.event !== 'stop') throw new Error(JSON.stringify(phone.heard));
    return phone.heard[1].payload as { tempFilePath: string; durationMs: number };
  });
}

export default {
  'a voice is recorded and heard again': async (walk) => {
    const page = await openBarePhone(walk);
    await allowMicrophone(page);
    await page.click('button');
    const take = await record(page);
    assert.ok(take.durationMs >= 1000 && take.durationMs < 1500, `${take.durationMs} ms`);
    assert.ok((await page.evaluate((path) => phone.loudness(path), take.tempFilePath)) > 0.1);
    const { events, duration } = await page.evaluate((path) => phone.playThrough(path), take.tempFilePath);
    assert.deepEqual(events, ['canplay', 'play', 'ended']);
    assert.ok(duration > 0.8 && duration < 1.6, `${duration} s`);
  },

  'a take ends by itself at its duration': async (walk) => {
    const page = await openBarePhone(walk);
    await allowMicrophone(page);
    const heard = await page.evaluate(async () => {
      phone.recorder.start({ durationMs: 500 });
      await phone.until(() => phone.heard.length > 1);
      return phone.heard;
    });
    assert.deepEqual(
      heard.map(({ event }) => event),
      ['start', 'stop'],
    );
  },

  'a stop before the start cancels the take, and each stop is answered once': async (walk) => {
    const page = await openBarePhone(walk);
    await allowMicrophone(page);
    const heard = await page.evaluate(async () => {
      phone.recorder.start({});
      phone.recorder.stop();
      phone.recorder.stop();
      await new Promise((resolve) => setTimeout(resolve, 800));
      return phone.heard.map(
        ({ event, payload }) => `${event} ${(payload as { errMsg?: string } | undefined)?.errMsg}`,
      );
    });
    assert.equal(heard.length, 2);
    for (const answer of heard) assert.match(answer, /^error stop:fail/);
    await record(page);
  },

  'a microphone that was denied and then allowed records without a reload': async (walk) => {
    const page = await openBarePhone(walk);
    const heard = await page.evaluate(async () => {
      phone.recorder.start({});
      await phone.until(() => phone.heard.length > 0);
      return phone.heard;
    });
    assert.deepEqual(heard, [{ event: 'error', payload: { errMsg: 'start:fail auth deny' } }]);
    await allowMicrophone(page);
    await record(page);
  },

  'a microphone that is lost ends the take with an error and does not block the next': async (walk) => {
    const page = await openBarePhone(walk);
    await allowMicrophone(page);
    const heard = await page.evaluate(async () => {
      const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
      const streams: MediaStream[] = [];
      navigator.mediaDevices.getUserMedia = async (wish) => {
        const stream = await open(wish);
        streams.push(stream);
        return stream;
      };
      phone.recorder.start({});
      await phone.until(() => phone.heard.length > 0);
      for (const track of streams[0]?.getTracks() ?? []) track.stop();
      await phone.until(() => phone.heard.length > 1);
      return phone.heard.map(({ event }) => event);
    });
    assert.deepEqual(heard, ['start', 'error']);
    await record(page);
  },

  'a kept file is still there after a reload': async (walk) => {
    const page = await openBarePhone(walk);
    const path = await page.evaluate(() => phone.keep(phone.tone(0.3)));
    assert.match(path, /^_doc\/.+\.wav$/);
    await page.reload();
    await page.waitForFunction(() => 'phone' in globalThis);
    await page.click('button');
    const { events } = await page.evaluate((kept) => phone.playThrough(kept), path);
    assert.deepEqual(events, ['canplay', 'play', 'ended']);
  },

  'a sound is paused, sought, stopped and played on': async (walk) => {
    const page = await openBarePhone(walk);
    await page.click('button');
    const told = await page.evaluate(async () => {
      const { audio, events } = phone.openAudio(phone.tone(3));
      audio.play();
      audio.play();
      await phone.until(() => events.includes('play'));
      audio.pause();
      await phone.until(() => events.includes('pause'));
      audio.seek(1.5);
      await phone.until(() => events.includes('seeked'));
      const sought = audio.currentTime;
      audio.play();
      await phone.until(() => audio.currentTime > 1.6);
      audio.stop();
      await phone.until(() => events.includes('stop'));
      const stopped = audio.currentTime;
      audio.src = '';
      await new Promise((resolve) => setTimeout(resolve, 200));
      return { events, sought, stopped };
    });
    assert.equal(told.sought, 1.5);
    assert.equal(told.stopped, 0);
    assert.deepEqual(told.events.slice(0, 6), ['canplay', 'play', 'pause', 'seeked', 'play', 'stop']);
    assert.ok(!told.events.slice(6).some((event) => event !== 'seeked'), told.events.join());
  },

  'a sound that may not or cannot start is an error event': async (walk) => {
    const page = await openBarePhone(walk, '#untouched');
    const untouched = await page.evaluate(() => phone.untouched);
    assert.equal(untouched?.events[0], 'error');
    assert.ok(!untouched.events.includes('play'));
    const missing = await page.evaluate(() => phone.playThrough('blob:http://127.0.0.1/missing'));
    assert.deepEqual(missing.events, ['error']);
  },
} satisfies Roads;
