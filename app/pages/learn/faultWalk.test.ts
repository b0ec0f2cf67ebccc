// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { seededRandom } from '../../../server/questions/random';
import { ClassicLearner } from '../../testing/classicLearner';
import { walkSeeds, walkWithFaults } from '../../testing/faultWalk';
import { newStudy } from '../../testing/study';

const WORDS = 12;

beforeEach(() => {
  for (const level of ['error', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

it.each(walkSeeds(12))(
  'classic study ends with just the answers given, whatever the network does: walk %i',
  async (seed) => {
    const study = await newStudy({ daily_goal: WORDS, sort_order: seed % 2 ? 'random' : 'asc' });
    const { app, server, entryIds } = study;
    // The seed picks the kind of walk: seed 6 studies a given list in ascending order, seed 7
    // restarts in random order, and remainders 0 and 1 open the plain address.
    const isList = seed % 4 === 2;
    const isRestarted = seed % 4 === 3;
    // Seeded, so that a repeated walk draws the same series; a draw below 0.2 is a mistake.
    const mistakes = seededRandom(`mistakes ${seed}`);
    const learner = new ClassicLearner(study);
    learner.errs = () => mistakes() < 0.2;

    await app.open('/pages/index/index');
    const address = isList ? `${study.classic}&entry_ids=${entryIds.slice(0, WORDS).join()}` : study.classic;
    // A walk that lands on the home page opens the study address again instead of ending there.
    const moves = { ...learner.moves, 'pages/index/index': () => app.open(address) };
    const faults = await walkWithFaults(
      app,
      { moves, ...(isRestarted && { restart: () => learner.reopen() }) },
      `classic ${seed}`,
    );

    // Without this a walk that met hardly any faults would pass and prove nothing.
    expect(faults).toBeGreaterThan(10);
    learner.expectAnswersStored();
    const count = (sql: string) => server.house.db.prepare(sql).pluck().get();
    expect(count('SELECT count(*) FROM learned_word')).toBe(WORDS);
    // The sum shows a word that was credited twice, which the count of learned words alone could
    // miss.
    expect(count(`SELECT sum(amount) FROM study_event WHERE kind = 'learned'`)).toBe(WORDS);
    // After a restart the result is of what was left, and the gate may stand in its place.
    if (!isList) expect(app.text()).toContain(`今日目标 ${WORDS} 词，已学习 ${WORDS} 词`);
    if (isRestarted) return;
    const answers = [...learner.storedAnswers().values()];
    const right = answers.filter(({ isRight }) => isRight).length;
    // `correct` counts words and so reaches the full number despite the mistakes, which show only
    // in `question_correct`.
    expect(app.address()).toContain(
      `learned=${WORDS}&total=${WORDS}&correct=${WORDS}&question_total=${answers.length}&question_correct=${right}&`,
    );
  },
);
