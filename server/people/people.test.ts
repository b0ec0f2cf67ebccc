/*
 * Checks the made-up study history of the sample learners, first as pure arithmetic and then on
 * test servers whose clock is moved by hand. The past must add up to the figures in the people's
 * content, later days must come out alike on every install, and a steady real learner must be able
 * to overtake most of them.
 */
import { expect, it } from 'vitest';
import { businessDay } from '../clock';
import { testServer } from '../testing';
import { pastPractice, type StudyFigures } from './practice';
import { readPeople } from './sampleLearners';

it('spreads the figures of a sample learner over days that add up to them', () => {
  // People without study figures, such as the editors, drop out here.
  const learners = readPeople().filter((person): person is typeof person & StudyFigures => !!person.days);
  expect(learners.length).toBeGreaterThan(10);
  for (const person of learners) {
    const practice = pastPractice(person.id, person);
    const sum = (kind: 'words' | 'minutes' | 'points') => practice.reduce((total, day) => total + day[kind], 0);
    // Only the three sums replace fields of the person, so equality means that not one word,
    // minute or point was lost in rounding.
    expect({ ...person, words: sum('words'), minutes: sum('minutes'), points: sum('points') }).toEqual(person);
    const days = new Set(practice.map(({ daysAgo }) => daysAgo));
    expect(days.size).toBe(person.days);
    expect(Math.max(...days)).toBeLessThanOrEqual(person.joinedDaysAgo);
    for (let daysAgo = 1; daysAgo <= person.streak; daysAgo++) expect(days).toContain(daysAgo);
    // A streak of 3 means practice 1, 2 and 3 days ago and none 4 days ago; otherwise the streak
    // would really be longer.
    expect(days).not.toContain(person.streak + 1);
  }
});

it('lets sample learners go on learning, on every install alike and once a day', async () => {
  const install = async () => {
    const { learner, house, clock } = await testServer();
    house.sampleLearners.settle(readPeople());
    // The second call finds each person by id, so it only renames them and adds nobody.
    house.sampleLearners.settle(readPeople());
    const words = () =>
      house.leaderboard.board(0, 'words', 'all', 50).list.map(({ nickname, value }) => [nickname, value]);
    const start = words();
    clock.pass({ days: 3 });
    await learner().get('/user/index');
    const later = words();
    await learner().get('/user/index');
    // Another request on the same day must not write that day's practice again.
    expect(words()).toEqual(later);
    const today = house.db.prepare('SELECT COUNT(*) FROM study_event WHERE day = ?').pluck().get(businessDay(clock));
    return { start, later, today };
  };
  const { start, later, today } = await install();
  expect(Object.fromEntries(start)).toEqual(
    Object.fromEntries(readPeople().flatMap(({ nickname, words }) => (words ? [[nickname, words]] : []))),
  );
  expect(later).not.toEqual(start);
  expect(today).toBeGreaterThan(0);
  // Practice is drawn from hashes of person and day instead of random numbers, so a second install
  // arrives at the same board.
  expect((await install()).later).toEqual(later);
});

it('lets a learner who studies every day catch up with most of them in three months', async () => {
  const { learner, house, clock } = await testServer();
  house.sampleLearners.settle(readPeople());
  const me = learner();
  const place = (metric: 'words' | 'points') => house.leaderboard.board(me.id, metric, 'all', 1).my_rank;
  const places = [];
  // At 40 days a book, 91 days span more than two books, so fading zeal and long pauses both have
  // time to show.
  for (let day = 1; day <= 91; day += 1) {
    clock.pass({ days: 1 });
    house.sampleLearners.keepUp();
    house.studyEvents.add(me.id, { kind: 'words', amount: 10 });
    house.studyEvents.add(me.id, { kind: 'points', amount: 20 });
    // The first entry holds both ranks after one day, the second those after the last day.
    if (day === 1 || day === 91) places.push([place('words'), place('points')]);
  }
  expect(places[0]).toEqual([17, 17]);
  expect(Math.max(...places[1]!)).toBeLessThanOrEqual(6);
});
