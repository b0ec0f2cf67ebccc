// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { type Random, seededRandom } from '../../../server/questions/random';
import { tapAny, walkSeeds, walkWithFaults } from '../../testing/faultWalk';
import { judgeRow, shownVerdicts } from '../../testing/judging';
import type { TestApp } from '../../testing/openApp';
import type { ReviewSession } from './session/reviewSession';
import { newSpeedStudy, SUBMIT } from '../learn/speed/testing';
import { newReview } from './testing';

const WORDS = 14;

/**
 * One move of a learner who judges every word, changes their mind, goes back a group and leaves in between. `onTaken` hears of each verdict
 * that the page has taken, as "k" or "u".
 */
async function judgeOrMove(app: TestApp, random: Random, onTaken: (row: number, sign: string) => void): Promise<void> {
  // An open dialog is answered before anything else, by leaving or by trying again at even odds,
  // since it would block the other moves.
  if (await tapAny(app, random() < 0.5 ? /^暂存并退出$/ : /^继续重试$/, /^确定$/)) return;
  // One draw decides among the moves below: under 0.06 leaves, up to 0.1 goes back a group, up to
  // 0.3 judges a row at random.
  const chance = random();
  if (chance < 0.06) return app.tap(/^退出$/);
  if (await tapAny(app, /^(重新加载|重试保存)$/)) return;
  if (chance < 0.1 && (await tapAny(app, '上一组'))) return;
  const shown = shownVerdicts(app);
  // A random row may already have a verdict, which is how the learner changes their mind.
  // Otherwise the first unjudged row is taken.
  const row = chance < 0.3 ? Math.floor(random() * shown.length) : shown.indexOf('-');
  // With every row judged `indexOf` gives -1, and no row is found there, so the walk moves on to
  // the next group.
  if (!shown[row]) return void (await tapAny(app, /^(下一组|完成)$/));
  const verdict = random() < 0.35 ? 'unknown' : 'known';
  await judgeRow(app, row, verdict);
  // Reported only if the page now shows the verdict. One that it refused must not be expected on
  // the server later.
  if (shownVerdicts(app)[row] === verdict[0]) onTaken(row, verdict[0]!);
}

it.each(walkSeeds(8))(
  'speed study ends with the last judgement of each word, once, whatever the network does: walk %i',
  async (seed) => {
    const { app, speed, entryIds, saved, learnedCount } = await newSpeedStudy({ daily_goal: WORDS });
    // Seeded by the number of the walk, so a failing walk can be repeated move by move.
    const random = seededRandom(`speed learner ${seed}`);
    // The last sign for each word, in the order of `entryIds`; a later verdict overwrites the
    // earlier one, and "-" stands for a word never judged.
    const given = Array<string>(WORDS).fill('-');
    const page = () => app.state<{ words: { id: number }[]; dailyGateVisible: boolean }>();
    // A round asks so little that chance alone would often spare its batches.
    app.network.fail(SUBMIT, seed % 2 ? 'answer-lost' : 'request-lost', 1 + (seed % 3));
    await app.open('/pages/index/index');
    await walkWithFaults(
      app,
      {
        moves: {
          'pages/index/index': () => app.open(speed),
          'pages/learn/finish': async () => 'done',
          'pages/learn/speed': async () =>
            page().dailyGateVisible
              ? 'done'
              : judgeOrMove(app, random, (row, sign) => (given[entryIds.indexOf(page().words[row]!.id)] = sign)),
        },
        restart: () => app.restart(speed),
      },
      `speed ${seed}`,
    );
    expect(saved(WORDS)).toBe(given.join(''));
    // Words without a verdict must not count as learned, and no word may count twice after a
    // repeated request.
    expect(learnedCount()).toBe(given.filter((sign) => sign !== '-').length);
    // Keeps the test from passing on a walk that ended before it judged much: at least 8 of the 14
    // words are needed.
    expect(learnedCount()).toBeGreaterThan(WORDS / 2);
  },
);

it.each(walkSeeds(8))(
  'reviews end with the last judgement of each pass, once, whatever the network does: walk %i',
  async (seed) => {
    const { app, house, learner, entryIds, booked } = await newReview(WORDS);
    const random = seededRandom(`review learner ${seed}`);
    const address = '/pages/review/session?count=8';
    // A word can be judged twice in a day, so each pass is remembered by itself.
    const given = new Map(entryIds.map((id) => [id, { first: '', second: '' }]));
    // A first pass changed to known removes the need for a second, so its sign is cleared: "uk"
    // becomes "k". A first pass changed to unknown leaves the second as it was.
    const remember = (row: number, sign: string): void => {
      const { entryId, taskKind } = app.state<{ session: ReviewSession }>().session.words[row]!;
      const passes = given.get(entryId)!;
      if (taskKind === 'same_day_second') passes.second = sign;
      else Object.assign(passes, { first: sign }, sign === 'k' && { second: '' });
    };
    await app.open('/pages/index/index');
    const faults = await walkWithFaults(
      app,
      {
        moves: {
          'pages/index/index': () => app.open(address),
          'pages/review/done': () => app.pressBack(),
          'pages/review/session': async () =>
            app.text().includes('今日无待复习单词') ? 'done' : judgeOrMove(app, random, remember),
        },
        restart: () => app.restart(address),
      },
      `review ${seed}`,
    );
    // A walk in which no fault struck would prove nothing about the network.
    expect(faults).toBeGreaterThan(0);
    // One group of signs for each word, so a pass booked twice or lost shows up as a longer or
    // shorter group.
    expect(booked()).toBe([...given.values()].map(({ first, second }) => first + second).join(' '));
    // The schedule has to agree as well: nothing left for today and each word done once.
    expect(house.schedules.today(learner.id)).toMatchObject({ due: 0, done: WORDS });
  },
);
