/*
 * Checks that costly jobs on learners' files are bounded and shared out fairly. The first two
 * tests run real threads through `inWorkroom`; the last drives `Turns` alone, with a clock that it
 * moves by hand.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { toneWav } from '../../e2e/kit/tone';
import { worstRecording } from '../../scripts/bench/hostile/worstFiles';
import { Turns } from './turns';
import { inWorkroom } from './workroom';

it('gives up a file that takes longer than any real one, and goes on with the next', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-workroom-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [worst, tone] = [join(folder, 'worst'), join(folder, 'tone')];
  writeFileSync(worst, worstRecording(20));
  writeFileSync(tone, toneWav(60));
  // This must come before the job, whose time limit is then set on the faked clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const length = inWorkroom(1, 'soundLength', worst);
  // The timer is set only once a thread is up and gets the order; moving the clock sooner would
  // end nothing.
  await expect.poll(() => vi.getTimerCount()).toBe(1);
  vi.advanceTimersByTime(10_000);
  await expect(length).rejects.toThrow('请稍后再试');
  // The ended thread is not among the idle ones, so this job gets a new one.
  expect(await inWorkroom(1, 'soundLength', tone)).toBe(60);
});

it('measures what a whole school has recorded at the same moment', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-workroom-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const take = join(folder, 'take');
  writeFileSync(take, toneWav(2));
  // Each take has its own learner, since one learner may have only three waiting.
  const lengths = Array.from({ length: 100 }, (_, at) => inWorkroom(1 + at, 'soundLength', take));
  expect(new Set(await Promise.all(lengths))).toEqual(new Set([2]));
});

it('does one thing at a time for each learner and few at once, and first what those want who have had least', async () => {
  let now = 0;
  const turns = new Turns(2, 4, () => now);
  const done: string[] = [];
  let most = 0;
  let underWay = 0;
  const work = (whose: string) =>
    turns
      .take(whose, async () => {
        most = Math.max(most, (underWay += 1));
        await new Promise(setImmediate);
        now += 100;
        underWay -= 1;
        done.push(whose);
      })
      .catch((error: Error) => error.message);
  const busy = '现在人太多了，请稍后再试';
  // The first begins at once and three wait, so the fifth is refused.
  const flood = ['a', 'a', 'a', 'a', 'a'].map(work);
  expect(await flood[4]).toBe(busy);
  // The line is full with the second of these, and the last one of the flood makes room.
  const others = ['b', 'c', 'd'].map(work);
  expect(await flood[3]).toBe(busy);
  // `b` takes the free second place. When `d` comes, nobody has held anything yet, so the three
  // waiting of `a` weigh 3 against 1, and the last of them goes.
  await Promise.all([...flood, ...others]);
  expect([done.join(''), most]).toEqual(['abcdaa', 2]);
  // `a` has had turns by now, so `f` overtakes the three of `a` that wait before it.
  const again = ['a', 'a', 'a', 'e', 'a', 'f'].map(work);
  await Promise.all(again);
  expect(done.join('')).toBe('abcdaaaefaaa');
});
