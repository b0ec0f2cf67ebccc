/*
 * Drives a bare page through its global `phone`, which offers sound, recorder, files and single
 * components without the app. The tests run code inside the page, where events gather in
 * `phone.heard` or `phone.told`, and mostly compare them as whole lists, so that an extra or
 * misplaced event fails as much as a missing one. Each test opens its own page with openBarePhone
 * before it grants the microphone or uses `phone`.
 */
import type { Page } from '@playwright/test';
import type { Walk } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { startDevApp } from './kit/devApp';

/** A page with nothing but the phone's sound and recorder. */
async function openBarePhone(walk: Walk, hash = ''): Promise<Page> {
  // The path is appended as it is, so the address of the app has to end with a slash.
  const page = await walk.openPhone(`${await startDevApp(walk)}e2e/inPage/phone.html${hash}`);
  // The global appears once the page's module has run; an evaluate before that would find no
  // `phone`.
  await page.waitForFunction(() => 'phone' in globalThis);
  return page;
}

const allowMicrophone = (page: Page): Promise<void> => page.context().grantPermissions(['microphone']);

/** Records for a second and answers the take. */
function record(page: Page): Promise<{ tempFilePath: string; durationMs: number }> {
  return page.evaluate(async () => {
    // Emptied in place, because the recorder's listeners hold this very array. The waits below
    // count from zero, also after a take that failed earlier on the same page.
    phone.heard.length = 0;
    phone.recorder.start({});
    // The second is counted from the first event and not from the call, as opening the microphone
    // takes time.
    await phone.until(() => phone.heard.length > 0);
    await new Promise((resolve) => setTimeout(resolve, 1000));
    phone.recorder.stop();
    await phone.until(() => phone.heard.length > 1);
    // An error in place of the stop is thrown with all events, so that the failure names its
    // cause.
    if (phone.heard[1]?.event !== 'stop') throw new Error(JSON.stringify(phone.heard));
    return phone.heard[1].payload as { tempFilePath: string; durationMs: number };
  });
}

test('a voice is recorded and heard again', async ({ walk }) => {
  const page = await openBarePhone(walk);
  await allowMicrophone(page);
  await page.click('button');
  const take = await record(page);
  expect(take.durationMs).toBeGreaterThanOrEqual(1000);
  const { loudness } = await page.evaluate((path) => phone.listenTo(path), take.tempFilePath);
  expect(loudness > 0.02, `${loudness}`).toBeTruthy();
  const { events, duration } = await page.evaluate((path) => phone.playThrough(path), take.tempFilePath);
  expect(events).toEqual(['canplay', 'play', 'ended']);
  // The duration is in seconds, the take in milliseconds. A take of 1000 ms may play for more than
  // 0.5 s and less than 1.6 s, as encoding and the end of a recording shift its length.
  expect(
    duration > take.durationMs / 2000 && duration < take.durationMs / 1000 + 0.6,
    `${duration} s of ${take.durationMs} ms`,
  ).toBeTruthy();
});

test('a take ends by itself at its duration', async ({ walk }) => {
  const page = await openBarePhone(walk);
  await allowMicrophone(page);
  const heard = await page.evaluate(async () => {
    phone.recorder.start({ durationMs: 500 });
    // Nobody calls stop here: the second event can only come from the limit of 500 ms.
    await phone.until(() => phone.heard.length > 1);
    return phone.heard;
  });
  expect(heard.map(({ event }) => event)).toEqual(['start', 'stop']);
});

test('a stop before the start cancels the take, and each stop is answered once', async ({ walk }) => {
  const page = await openBarePhone(walk);
  await allowMicrophone(page);
  const heard = await page.evaluate(async () => {
    phone.recorder.start({});
    // Both stops run before the page gets back to its event loop, so the microphone can't have
    // been opened yet.
    phone.recorder.stop();
    phone.recorder.stop();
    // That nothing more comes can't be waited for by a condition. A late start or a third answer
    // would show up within this time.
    await new Promise((resolve) => setTimeout(resolve, 800));
    return phone.heard.map(({ event, payload }) => `${event} ${(payload as { errMsg?: string } | undefined)?.errMsg}`);
  });
  expect(heard.length).toBe(2);
  for (const answer of heard) expect(answer).toMatch(/^error stop:fail/);
  // A whole take afterwards proves that the cancelled one left nothing open.
  await record(page);
});

test('a microphone that was denied and then allowed records without a reload', async ({ walk }) => {
  const page = await openBarePhone(walk);
  const heard = await page.evaluate(async () => {
    phone.recorder.start({});
    await phone.until(() => phone.heard.length > 0);
    return phone.heard;
  });
  expect(heard).toEqual([{ event: 'error', payload: { errMsg: 'start:fail auth deny' } }]);
  // Granted to the context while the page stays as it is, so the recorder has to ask anew and may
  // not remember the refusal.
  await allowMicrophone(page);
  await record(page);
});

test('a microphone that is lost ends the take with an error and does not block the next', async ({ walk }) => {
  const page = await openBarePhone(walk);
  await allowMicrophone(page);
  const heard = await page.evaluate(async () => {
    // Bound, because the browser's method throws when it is called without its object.
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    const streams: MediaStream[] = [];
    // Passes the wish on unchanged and keeps the stream, which gives the test the very tracks that
    // the recorder uses.
    navigator.mediaDevices.getUserMedia = async (wish) => {
      const stream = await open(wish);
      streams.push(stream);
      return stream;
    };
    phone.recorder.start({});
    await phone.until(() => phone.heard.length > 0);
    // Tracks that a script stops fire no `ended` event themselves, so the recorder has to learn of
    // the loss in another way.
    for (const track of streams[0]?.getTracks() ?? []) track.stop();
    await phone.until(() => phone.heard.length > 1);
    return phone.heard.map(({ event }) => event);
  });
  expect(heard).toEqual(['start', 'error']);
  await record(page);
});

test('a kept file is still there after a reload', async ({ walk }) => {
  const page = await openBarePhone(walk);
  // The path is carried over the reload by the test, since everything in the page's memory is gone
  // by then.
  const path = await page.evaluate(() => phone.keep(phone.tone(0.3)));
  expect(path).toMatch(/^_doc\/.+\.wav$/);
  await page.reload();
  await page.waitForFunction(() => 'phone' in globalThis);
  await page.click('button');
  const { events } = await page.evaluate((kept) => phone.playThrough(kept), path);
  expect(events).toEqual(['canplay', 'play', 'ended']);
});

test('a sound is paused, sought, stopped and played on', async ({ walk }) => {
  const page = await openBarePhone(walk);
  await page.click('button');
  const told = await page.evaluate(async () => {
    const { audio, events } = phone.openAudio(phone.tone(3));
    audio.play();
    // The second call must not be told again: the list below has one `play` before the `pause`.
    audio.play();
    await phone.until(() => events.includes('play'));
    audio.pause();
    await phone.until(() => events.includes('pause'));
    // Sought while paused, so the position stands still and can be compared exactly with 1.5.
    audio.seek(1.5);
    await phone.until(() => events.includes('seeked'));
    const sought = audio.currentTime;
    audio.play();
    // Passing 1.6 shows that it plays on from 1.5 and has not merely been told to.
    await phone.until(() => audio.currentTime > 1.6);
    audio.stop();
    await phone.until(() => events.includes('stop'));
    const stopped = audio.currentTime;
    audio.src = '';
    await new Promise((resolve) => setTimeout(resolve, 200));
    return { events, sought, stopped };
  });
  expect(told.sought).toBe(1.5);
  expect(told.stopped).toBe(0);
  expect(told.events.slice(0, 6)).toEqual(['canplay', 'play', 'pause', 'seeked', 'play', 'stop']);
  // A `seeked` may follow when the stop takes the position back to 0. Anything else, such as an
  // `error`, fails.
  expect(!told.events.slice(6).some((event) => event !== 'seeked'), told.events.join()).toBeTruthy();
});

test('a sound that may not or cannot start is an error event', async ({ walk }) => {
  const page = await openBarePhone(walk, '#untouched');
  // The page began this sound by itself while loading, as the hash asks, with no tap before it.
  // Evaluate waits for the promise and answers what was heard.
  const untouched = await page.evaluate(() => phone.untouched);
  expect(untouched?.events[0]).toBe('error');
  expect(!untouched?.events.includes('play')).toBeTruthy();
  const missing = await page.evaluate(() => phone.playThrough('blob:http://127.0.0.1/missing'));
  expect(missing.events).toEqual(['error']);
});

test('HTML from outside is shown without what could do harm', async ({ walk }) => {
  const page = await openBarePhone(walk);
  const show = (html: string) =>
    page.evaluate((given) => {
      // Read right after drawing, so the component must have rendered by the time `draw` returns.
      phone.draw('RichText', { html: given });
      return document.querySelector('.rich-text')?.innerHTML;
    }, html);
  // Pairs of what is given and what is left. A script goes with its content, while an image or
  // link loses only the harmful attribute. Of the styles the colour stays and the position goes,
  // along with class and id. The last pair must come through unchanged. The space in `color: red;`
  // comes from the browser, which writes styles anew.
  for (const [html, shown] of [
    ['<p>文</p><script>alert(1)</script>', '<p>文</p>'],
    ['<img src="/a.png" onerror="alert(1)">', '<img src="/a.png">'],
    ['<a href="javascript:alert(1)">链接</a>', '<a>链接</a>'],
    ['<iframe src="https://a.example"></iframe><form><input name="a"></form>文', '文'],
    [
      '<div style="position:fixed;inset:0;color:red" class="fixed" id="x">文</div>',
      '<div style="color: red;">文</div>',
    ],
    [
      '<p style="text-indent: 1em;"><ruby>食<rt>た</rt></ruby>べる</p>',
      '<p style="text-indent: 1em;"><ruby>食<rt>た</rt></ruby>べる</p>',
    ],
  ] as const) {
    expect(await show(html)).toBe(shown);
  }
});

test('taps on pictures and links are told and lead nowhere by themselves', async ({ walk }) => {
  const page = await openBarePhone(walk);
  const address = page.url();
  // The queries tell two copies of one file apart.
  const pictures =
    '<img src="/static/app-icon-1024.png?1" width="80"><img src="/static/app-icon-1024.png?2" width="80">';
  // `void` keeps the result of `draw` in the page, as evaluate would try to send it back.
  await page.evaluate(
    (html) => void phone.draw('RichText', { html }),
    `${pictures}<a href="/pages/a?id=1"><b>链接</b></a>`,
  );
  await page.click('img:nth-of-type(2)');
  // The tap lands on an element inside the link, and the link must be told all the same.
  await page.click('b');
  const told = await page.evaluate(() => phone.told);
  const urls = [1, 2].map((id) => new URL(`/static/app-icon-1024.png?${id}`, address).href);
  expect(told).toEqual([
    ['imageTap', { index: 1, urls }],
    ['linkTap', '/pages/a?id=1'],
  ]);
  expect(page.url()).toBe(address);
});

test('a card that peeks in comes into place, and the page can send it back', async ({ walk }) => {
  const page = await openBarePhone(walk);
  const told = await page.evaluate(async () => {
    const props = phone.draw('Swiper', { index: 0, before: 12, after: 28 }, ['一', '二', '三']);
    const cards = document.querySelectorAll('button');
    cards[1]?.click();
    await phone.until(() => phone.told.length > 0);
    // `index` is still 0 here, yet the card has come into place, so this click is a tap and no
    // second change.
    cards[1]?.click();
    props['index'] = 1;
    await new Promise((resolve) => setTimeout(resolve, 50));
    props['index'] = 0;
    // 12 is the `before` given above: the first card is back where it started. Neither move by the
    // page may be told as a change.
    await phone.until(() => cards[0]?.getBoundingClientRect().left === 12);
    await new Promise((resolve) => setTimeout(resolve, 300));
    return phone.told;
  });
  expect(told).toEqual([
    ['change', 1],
    ['tap', '二'],
  ]);
});

test('a list keeps its position while its page is covered', async ({ walk }) => {
  const page = await openBarePhone(walk);
  const position = await page.evaluate(async () => {
    phone.draw('ScrollArea', { scrollTop: 250 }, ['一', '二', '三']);
    const main = document.querySelector('main') as HTMLElement;
    // Hidden in this way, the contents are no longer laid out, which can cost a list its scroll
    // position.
    main.style.cssText += ';visibility:hidden;content-visibility:hidden;contain:strict';
    // Gives the browser time to render the hidden state; shown again at once, it would never have
    // been hidden.
    await new Promise((resolve) => setTimeout(resolve, 100));
    main.style.visibility = main.style.contentVisibility = '';
    await new Promise((resolve) => setTimeout(resolve, 100));
    return main.firstElementChild?.scrollTop;
  });
  expect(position).toBe(250);
});

test('a drag is followed beyond the edge, and a tap still reaches the button', async ({ walk }) => {
  const page = await openBarePhone(walk);
  await page.evaluate(() => phone.drawPoints());
  const area = (await page.locator('main > div').boundingBox()) ?? { x: 0, y: 0 };
  await page.mouse.move(area.x + 50, area.y + 100);
  await page.mouse.down();
  await page.mouse.move(area.x + 150, area.y + 100);
  await page.mouse.move(area.x + 300, area.y + 100);
  await page.mouse.up();
  // Positions count from the left edge of the area: the mouse at area.x + 150 is told as 150.
  expect(await page.evaluate(() => phone.told)).toEqual([
    ['start', 50],
    ['move', 150],
    ['move', 300],
    ['end', 300],
  ]);
  await page.click('main button');
  expect(await page.evaluate(() => phone.told.at(-1))).toEqual(['tap']);
});
