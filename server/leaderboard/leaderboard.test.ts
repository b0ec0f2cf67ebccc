import { expect, it } from 'vitest';
import type { LeaderboardAnswer } from '../../contract/leaderboard';
import { businessDay, seconds } from '../clock';
import { testServer } from '../testing';

it('ranks learners by their diaries of the week, the month and all time', async () => {
  // A Tuesday, the first of the month.
  const { learner, house, clock } = await testServer();
  const [first, second, third, idle] = [learner(), learner(), learner(), learner()];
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
  expect(all).toMatchObject({ my_rank: 2, my_value: 15, beat_percent: 50 });
  expect(places(await board({ period: 'week', limit: 1 }))).toEqual([[first.id, 1, 15]]);
  expect(await board({ period: 'month' })).toMatchObject({ my_rank: 2, my_value: 5, beat_percent: 0 });
  // Each study day of today and yesterday has earned 5.
  expect(places(await board({ metric: 'points' }))).toEqual([
    [first.id, 1, 10],
    [second.id, 2, 5],
    [third.id, 3, 3],
  ]);
  expect(await board({}, idle)).toMatchObject({ my_rank: 0, my_value: 0, beat_percent: null });
  expect(await first.get('/leaderboard/preview', { limit: 4 })).toMatchObject({ code: 0 });
});
