/*
 * Checks which study earns points, when and how often. Tests record study through the stores or
 * over HTTP, which sets off the listeners of `rewardStudy`, and then compare the learner's log
 * with short labels such as `checkin 5`. Reading the log first books what is due, so a reward may
 * come from the study itself or from the look at it; some tests move the clock in between to tell
 * the two apart.
 */
import { describe, expect, it } from 'vitest';
import type { PointsLogEntry } from '../../contract/points';
import { seconds } from '../clock';
import { jlptPaperText, sitExam, testPapers } from '../exam/testExam';
import { firstWords, reviewQueue, reviewWord, scheduleWords } from '../review/testing';
import { learnNext } from '../statistics/testing';
import type { StudyKind } from '../study/studyEvents';
import { testServer, type TestSettings } from '../testing';

async function learnerOn(settings?: TestSettings) {
  const server = await testServer(settings);
  const { house } = server;
  const me = server.learner();
  return {
    ...server,
    me,
    // Writes to the diary directly, without a day, so the entry counts for the current business
    // day.
    study: (kind: StudyKind, amount = 1) => house.studyEvents.add(me.id, { kind, amount }),
    /** Oldest first, without achievements. */
    async rewards(learner = me): Promise<string[]> {
      const { data } = await learner.get<{ list: PointsLogEntry[] }>('/points/log/type/all/page/1/page_size/100');
      // The log lists the newest first, hence the reversal. Only kinds with this prefix stay,
      // which drops achievements.
      const rewards = data.list.filter(({ biz_type: kind }) => kind.startsWith('point_reward_')).reverse();
      // The third part of the kind names the reward: `point_reward_quiz_daily` with 5 points
      // becomes `quiz 5`.
      return rewards.map(({ biz_type: kind, change }) => `${kind.split('_')[2]} ${change}`);
    },
  };
}

describe('daily rewards', () => {
  it('come once a business day, the one for answers with the fifth', async () => {
    const { study, rewards, clock } = await learnerOn();
    study('seconds', 600);
    expect(await rewards()).toEqual([]);
    study('answers', 4);
    expect(await rewards()).toEqual(['checkin 5']);
    study('answers');
    clock.pass({ hours: 19, minutes: 59 });
    // Well past five answers again, but the day is the cause of the booking, so neither reward
    // comes twice.
    study('answers', 9);
    expect(await rewards()).toEqual(['checkin 5', 'quiz 5']);
    clock.pass({ minutes: 1 });
    // A new day starts from nothing: one answer brings the check-in, while the five for the quiz
    // have to be reached anew.
    study('answers');
    expect(await rewards()).toEqual(['checkin 5', 'quiz 5', 'checkin 5']);
  });

  // The task asks for the plan, but for no more than ten words: min(30, 10) = 10 and min(4, 10) =
  // 4.
  it.each([
    { goal: 30, needed: 10 },
    { goal: 4, needed: 4 },
  ])('for the task of new words come with word $needed of a plan of $goal', async ({ goal, needed }) => {
    const { house, me, rewards } = await learnerOn({ shipped: true });
    const book = house.workbooks.join(me.id, 1);
    house.studySettings.save(me.id, { daily_goal: goal });
    const learn = (entryId: number) =>
      house.learnedWords.learn(me.id, book, { entryId, state: { familiarity: 1, mark_type: 'known' }, flawless: true });
    const words = house.workbooks.words(book.id);

    // One word short of the task.
    words.slice(0, needed - 1).forEach(learn);
    expect(await rewards()).toEqual(['checkin 5']);
    // The first of these four words completes the task; the other three must not pay for it again.
    words.slice(needed - 1, needed + 3).forEach(learn);
    expect(await rewards()).toEqual(['checkin 5', 'learning 10']);
  });

  it('for the task of new words count those of every book', async () => {
    const { house, me, rewards } = await learnerOn({ shipped: true });
    house.workbooks.join(me.id, 1);
    learnNext(house, me.id, 6);
    house.workbooks.join(me.id, 2);
    learnNext(house, me.id, 3);
    expect(await rewards()).toEqual(['checkin 5']);
    // The tenth word after 6 and 3. The diary sums learned words without regard to the book, so
    // changing books loses none of them.
    learnNext(house, me.id, 1);
    expect(await rewards()).toEqual(['checkin 5', 'learning 10']);
  });

  it('for the task of reviews come when the last word that was due is reviewed', async () => {
    const { house, me, rewards } = await learnerOn({ shipped: true });
    scheduleWords(house, me.id, firstWords(house, 2));
    const seen = [];
    for (const row of (await reviewQueue(me)).list) {
      await reviewWord(me, row);
      seen.push(await rewards());
    }
    // With two words due the task needs both, min(2, 10) = 2, so the first review brings the
    // check-in alone.
    expect(seen).toEqual([['checkin 5'], ['checkin 5', 'learning 10']]);
  });

  it('for the task of reviews come with the second pass of a forgotten word, whether or not anybody looks that day', async () => {
    const { house, me, rewards, clock } = await learnerOn({ shipped: true });
    scheduleWords(house, me.id, firstWords(house, 1));
    await reviewWord(me, (await reviewQueue(me)).list[0]!, 'unknown');
    expect(await rewards()).toEqual(['checkin 5']);
    await reviewWord(me, (await reviewQueue(me)).list[0]!);
    // The reward has to be booked by the second pass itself. A look on the next day settles only
    // that day's task, and would come too late.
    clock.pass({ days: 1 });
    expect(await rewards()).toEqual(['checkin 5', 'learning 10']);
  });

  it('for the task of new words come when the plan shrinks to what is learned', async () => {
    const { house, me, rewards } = await learnerOn({ shipped: true });
    house.workbooks.join(me.id, 1);
    learnNext(house, me.id, 5);
    expect(await rewards()).toEqual(['checkin 5']);
    // No word is learned here; the goal falls to the five that are done. The reward is booked when
    // the log is read, which settles the task first.
    await me.post('/study_setting/save', { daily_goal: 5 });
    expect(await rewards()).toEqual(['checkin 5', 'learning 10']);
  });

  // Each path is asked on a server of its own, as the first request after the time ran out, so
  // none can rely on another having settled the paper.
  it.each([
    { path: '/points/account', shown: { balance: 40 } },
    { path: '/leaderboard/board', shown: { my_value: 40 } },
    {
      path: '/achievement/list',
      shown: { list: expect.arrayContaining([expect.objectContaining({ title: '初入考场', is_unlocked: 1 })]) },
    },
  ])('for a paper whose time ran out days ago, and its achievement, are in $path at once', async (asked) => {
    const { house, me, clock } = await learnerOn();
    testPapers({ house }, [jlptPaperText(31)]);
    await (await sitExam(me, { mode: 'full', paper_id: 31 })).answerInOrder([...'AAAAA']);
    // Longer ago than yesterday, which is the limit for other kinds of study; answers are exempt
    // from it.
    clock.pass({ days: 3 });
    expect((await me.get(asked.path, { metric: 'points' })).data).toMatchObject(asked.shown);
  });

  it('for listening come at two minutes, however often a batch is sent, and not for days long past', async () => {
    const { me, clock, rewards } = await learnerOn();
    const slice = (event_id: string, duration_ms: unknown, daysAgo = 0) => ({
      event_id,
      event_name: 'listen_play_slice',
      occurred_at: seconds(clock) - daysAgo * 86_400,
      duration_ms,
    });
    // Only the first slice counts for today: a length that is no number and one below 0 both count
    // as 0, and the last is dated before yesterday. Were the repeated batch counted, 2 × 119
    // seconds would pass the two minutes.
    const events = [slice('a', 119_000), slice('b', 'long'), slice('c', -5000), slice('d', 600_000, 2)];
    for (let time = 0; time < 2; time++) await me.post('/analytics/batch', { events });
    expect(await rewards()).toEqual([]);
    // One second more makes exactly 120,000 ms. The slice dated nine days ahead is moved back to
    // now, so it adds to today and claims no future day.
    await me.post('/analytics/batch', { events: [slice('e', 1000), slice('f', 600_000, -9)] });
    expect(await rewards()).toEqual(['shadow 5']);
    // A phone that was without a network tells of yesterday.
    await me.post('/analytics/batch', { events: [slice('g', 600_000, 1)] });
    // The second reward is yesterday's; today's is not paid again.
    expect(await rewards()).toEqual(['shadow 5', 'shadow 5']);
  });

  it('do not go to sample learners, whose points are written with their practice', async () => {
    const { house, me, clock } = await learnerOn({ shipped: true, samples: true });
    clock.pass({ days: 1 });
    await me.get('/user/stats');
    // Counts the rows of all users, so a single reward for any sample learner would show.
    expect(house.db.prepare('SELECT COUNT(*) FROM points_log').pluck().get()).toBe(0);
  });
});

it("a like earns the recording's owner a point: once a liker, never their own, and ten a day", async () => {
  const { house, me, learner, clock, rewards } = await learnerOn();
  const id = house.pronunciations.add({ entryId: 1, userId: me.id, audioPath: '/uploads/take.mp3' });
  // Without an argument each call makes a new learner, so that every such like comes from somebody
  // else.
  const like = (liker = learner()) => house.pronunciations.toggleLike(liker.id, id);

  const fickle = learner();
  // The owner's own like earns nothing. The other learner likes, takes it back and likes again,
  // which is one cause and thus one point.
  for (const liker of [me, fickle, fickle, fickle]) like(liker);
  expect(await rewards()).toEqual(['pronunciation 1']);
  for (let likes = 0; likes < 11; likes++) like();
  // One point came before the loop, so nine of its eleven likes are paid and two fall to the day's
  // limit.
  expect(await rewards()).toHaveLength(10);
  clock.pass({ days: 1 });
  like();
  expect(await rewards()).toHaveLength(11);
  expect(await rewards(fickle)).toEqual([]);
});
