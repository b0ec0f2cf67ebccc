/*
 * Checks the boards against a test server with small diaries whose sums can be done by hand.
 * Events go straight into `studyEvents`, and the results are read over HTTP, or from
 * `house.leaderboard` where only the turn of a week matters. The three tests cover periods and
 * metrics, ties and learners who drop out, and the second at which a week begins.
 */
import { expect, it } from 'vitest';
import type { LeaderboardAnswer } from '../../contract/leaderboard';
import { businessDay, seconds } from '../clock';
import { testServer } from '../testing';

it('ranks learners by their diaries of the week, the month and all time', async () => {
  // A Tuesday, the first of the month.
  const { learner, house, clock } = await testServer();
  const [first, second, third, idle] = [learner(), learner(), learner(), learner()];
  // With today a Tuesday and the first, one day ago is this week but last month, and two days ago
  // is a Sunday of last week. The 100 words of `third` therefore count for all time only.
  const learned = (who: { id: number }, amount: number, daysAgo: number) =>
    house.studyEvents.add(who.id, { kind: 'words', amount, day: businessDay(clock, -daysAgo) });
  learned(first, 5, 0);
  learned(first, 10, 1);
  learned(second, 7, 0);
  learned(third, 100, 2);
  house.studyEvents.add(third.id, { kind: 'points', amount: 3 });

  const board = async (query: object, who = first) =>
    (await who.get<LeaderboardAnswer>('/leaderboard/board', { ...query })).data;
  const places = ({ list }: LeaderboardAnswer) => list.map(({ user_id, rank, value }) => [user_id, rank, value]);

  const all = await board({});
  expect(all).toMatchObject({ metric: 'words', period: 'all', source_status: 'ready', snapshot_as_of: seconds(clock) });
  expect(places(all)).toEqual([
    [third.id, 1, 100],
    [first.id, 2, 15],
    [second.id, 3, 7],
  ]);
  // Of the two others with words one is behind, hence 50; `idle` has no total and is not counted.
  expect(all).toMatchObject({ my_rank: 2, my_value: 15, beat_percent: 50 });
  expect(places(await board({ period: 'week', limit: 1 }))).toEqual([[first.id, 1, 15]]);
  // Only today's words are of this month: 7 against 5, so nobody is behind.
  expect(await board({ period: 'month' })).toMatchObject({ my_rank: 2, my_value: 5, beat_percent: 0 });
  // Each study day of today and yesterday has earned 5, and the first ten words of the one who asks 15.
  expect(places(await board({ metric: 'points' }))).toEqual([
    [first.id, 1, 25],
    [second.id, 2, 5],
    [third.id, 3, 3],
  ]);
  // Without a value there is no place, which is rank 0 and no percentage rather than 0 percent.
  expect(await board({}, idle)).toMatchObject({ my_rank: 0, my_value: 0, beat_percent: null });
  expect(await first.get('/leaderboard/preview', { limit: 4 })).toMatchObject({ code: 0 });
});

it('gives equal values one rank, and leaves out who is locked or gone', async () => {
  const { learner, house } = await testServer();
  const [first, second, third] = [learner(), learner(), learner()];
  [9, 9, 4].forEach((amount, at) => house.studyEvents.add([first, second, third][at]!.id, { kind: 'words', amount }));
  const board = async () => (await third.get<LeaderboardAnswer>('/leaderboard/board')).data;

  expect(await board()).toMatchObject({ list: [{ rank: 1 }, { rank: 1 }, { rank: 3, is_me: true }], my_rank: 3 });
  // The limit shortens the list, not the count: one learner is level and one behind, so 1 of 2 is
  // beaten.
  expect((await second.get('/leaderboard/board', { limit: 1 })).data).toMatchObject({ my_rank: 1, beat_percent: 50 });
  house.accounts.setLocked(first.id, true);
  expect(await board()).toMatchObject({ list: [{ user_id: second.id }, { rank: 2 }], my_rank: 2, beat_percent: 0 });
  house.db.prepare('DELETE FROM user WHERE id = ?').run(second.id);
  // With no others left the percentage is null, as there is nothing to divide by.
  expect(await board()).toMatchObject({ my_rank: 1, my_value: 4, beat_percent: null });
});

it('begins a week at midnight before Monday in UTC+8', async () => {
  // The last second of a Sunday. The week still holds 3 + 4 = 7; one second later it holds just
  // the new 1, while the month goes on to 8.
  let now = Date.parse('2026-12-27T23:59:59+08:00');
  const { learner, house } = await testServer({ now: () => now });
  const { id } = learner();
  const value = (period: 'week' | 'month') => house.leaderboard.board(id, 'words', period, 1).my_value;
  house.studyEvents.add(id, { kind: 'words', amount: 3, day: '2026-12-21' });
  house.studyEvents.add(id, { kind: 'words', amount: 4 });
  expect(value('week')).toBe(7);
  now += 1000;
  house.studyEvents.add(id, { kind: 'words', amount: 1 });
  expect([value('week'), value('month')]).toEqual([1, 8]);
});
