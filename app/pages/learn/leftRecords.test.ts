// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { ClassicLearner } from '../../testing/classicLearner';
import { newStudy } from '../../testing/study';
import { newSpeedStudy } from './speed/testing';

/**
 * Several days in a row, so that records which pile up from day to day would show in the counts.
 */
const DAYS = 4;

it('leaves nothing of rounds of cards in the storage, whether they were finished or not', async () => {
  const study = await newStudy({ words: 20, daily_goal: 5 });
  const { app } = study;
  const roundKeys = () => app.storage.keys().filter((key) => /^classic_(progress|task|practice)/.test(key));
  const learner = new ClassicLearner(study);
  await app.open(study.classic);
  for (let day = 1; day <= DAYS; day += 1) {
    const cards = learner.cards.length;
    const stopsEarly = day === 2;
    // The callback stops the round of day 2 after two new cards, counted from that day's start. On
    // the other days it stays false and the round runs to its end.
    await learner.studies(() => stopsEarly && learner.cards.length === cards + 2);
    // The round left on day 2 may keep two records, but they must be gone once day 3 is finished.
    expect(roundKeys()).toHaveLength(stopsEarly ? 2 : 0);
    app.skip({ days: 1 });
    app.logIn(study.learner);
    await app.restart(study.classic);
  }
});

it('keeps one record of the speed rounds that were left unfinished', async () => {
  const { app, learner, speed, enter, keysOf } = await newSpeedStudy({ words: 30 });
  await enter();
  for (let day = 1; day <= DAYS; day += 1) {
    await app.tap('认识');
    // Progress stays at one record, however many rounds were left. The record of an ended task
    // first appears on day 2, after the round of day 1 was left, and it too stays single.
    expect([keysOf('speed_progress'), keysOf('speed_task_ended')].map(({ length }) => length)).toEqual([
      1,
      day > 1 ? 1 : 0,
    ]);
    app.skip({ days: 1 });
    app.logIn(learner);
    await app.restart(speed);
    await app.pass({ seconds: 1 });
  }
});
