/*
 * Measures how the listening pages keep up with a playing video. Each measurement opens a phone of
 * its own, starts playback with a click, waits for a mark in the page, and then takes its times
 * inside the page with a script passed as text, so that the way between test and browser is not
 * counted. The loop settings go to the server before the loop page is opened. The last function
 * runs the three in turn on the first video listed.
 */
import type { Page } from '@playwright/test';
import type { ListenMaterial } from '../../contract/listening';
import type { Walk } from '../../e2e/kit/browser';
import { Install, type Learner, openAt } from '../../e2e/kit/install';
import { Content } from '../../server/content';
import { percentile, row } from './figures';

const TAPS = 20;
const PASSES = 20;
const MANY_LINES = 200;
const WATCH_MS = 15_000;

/**
 * Source text, pasted into the scripts below and run in the browser. It picks the video of the
 * page that is not inert, as other pages may still be in the document.
 */
const VIDEO = `document.querySelector('[data-route]:not([inert]) video')`;

const play = (phone: Page) => phone.getByRole('button', { name: '播放', exact: true }).click();

/** From the tap until the video runs at the new place. */
async function tapTimes(learner: Learner, { id, lines }: ListenMaterial): Promise<number[]> {
  const phone = await learner.newPhone();
  const page = await openAt(phone, `/pages/listen/video?id=${id}`);
  await page.locator('#sub-0').waitFor();
  await play(phone);
  // Once the second line is lit, playback is under way, so the first tap does not also measure the
  // start.
  await page.locator('#sub-1[aria-current]').waitFor();
  const times: number[] = [];
  for (let tap = 1; tap <= TAPS; tap += 1) {
    const time = await phone.evaluate<number>(`(async () => {
      const [video, startedAt] = [${VIDEO}, performance.now()];
      document.querySelector('#sub-${(tap * 7) % lines.length} > div').click();
      const from = video.currentTime;
      while (video.seeking || video.currentTime < from + 0.01) await new Promise((next) => setTimeout(next, 2));
      return performance.now() - startedAt;
    })()`);
    times.push(time);
  }
  await phone.close();
  return times;
}

/** How far past B each pass of the shortest line has run. */
async function overruns(learner: Learner, { id, lines }: ListenMaterial): Promise<number[]> {
  // The shortest line makes the passes quick. `toSorted` leaves the material's own order alone; an
  // empty list of lines would throw here.
  const [{ start_ms, end_ms }] = lines.toSorted(
    (one, other) => one.end_ms - one.start_ms - (other.end_ms - other.start_ms),
  ) as [(typeof lines)[number]];
  await learner.post('/listen/abSetting', { media_id: id, a_ms: start_ms, b_ms: end_ms });
  const phone = await learner.newPhone();
  await (await openAt(phone, `/pages/listen/loop?id=${id}`)).getByText(/^已选第 \d+ 句$/).waitFor();
  await play(phone);
  // Looks every 4 ms. A step back of more than half a second counts as a turn, so the line must be
  // longer than that, and `last` is then the furthest place seen in that pass. `push` returns the
  // new length, which ends the wait at the twentieth turn.
  const ends = await phone.evaluate<number[]>(`new Promise((done) => {
    const [video, ends] = [${VIDEO}, []];
    let last = 0;
    setInterval(() => {
      if (video.currentTime < last - 0.5 && ends.push(last * 1000) === ${PASSES}) done(ends);
      last = video.currentTime;
    }, 4);
  })`);
  await phone.close();
  // With B at 3200 ms and a last look at 3.231 s this gives 31. It is negative when the last look
  // fell before B.
  return ends.map((end) => end - end_ms);
}

/** The longest time for which the page did not answer, while the highlight ran through a long material. */
async function longestTask(learner: Learner, { id, lines, duration_ms }: ListenMaterial): Promise<number> {
  const detail = await learner.get<object>('/listen/videoDetail', { id });
  // Rounded down, so the lines never run past the end: 60,500 ms make 200 lines of 302 ms, the
  // last ending at 60,400.
  const each = Math.floor(duration_ms / MANY_LINES);
  const subtitles = Array.from({ length: MANY_LINES }, (_, at) => ({
    ...lines[at % lines.length],
    id: at + 1,
    start_ms: at * each,
    end_ms: (at + 1) * each,
  }));
  await learner.post('/listen/abSetting', { media_id: id, a_ms: 0, b_ms: duration_ms });
  const phone = await learner.newPhone();
  // Has to be in place before the page opens. Only this phone sees the 200 lines; the server keeps
  // its own.
  await phone.route('**/listen/videoDetail*', (route) =>
    route.fulfill({ json: { code: 1, msg: '', data: { ...detail, subtitles } } }),
  );
  const page = await openAt(phone, `/pages/listen/loop?id=${id}`);
  await page.getByText(`已选第 1–${MANY_LINES} 句`).waitFor();
  await play(phone);
  await page.locator('button[aria-current]').waitFor();
  // A blocked page runs its timers late, so the longest gap between two runs shows the longest
  // block. The right side is worked out before `last` is set anew. Browsers stretch such short
  // intervals to about 4 ms, so even an idle page does not read 0.
  return phone.evaluate<number>(`new Promise((done) => {
    let [last, longest] = [performance.now(), 0];
    setInterval(() => ([last, longest] = [performance.now(), Math.max(longest, performance.now() - last)]), 1);
    setTimeout(() => done(longest), ${WATCH_MS});
  })`);
}

export async function benchVideo(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  new Content(install.house).refresh();
  const learner = install.learner();
  const { list } = await learner.get<{ list: { id: number }[] }>('/listen/videos');
  // The list is used for its id alone; lines and duration come from the catalogue.
  const video = install.house.listen.catalogue.require('media', list[0]!.id);
  row('tap on a line to playing there, 95th percentile', percentile(await tapTimes(learner, video), 0.95), 'ms');
  row(`loop turns back after B, latest of ${PASSES} passes`, Math.max(...(await overruns(learner, video))), 'ms');
  row(`longest task of the clock, ${MANY_LINES} lines`, await longestTask(learner, video), 'ms');
}
