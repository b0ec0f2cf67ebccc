/*
 * Plays learners through a test server and checks when achievements unlock, what they pay and
 * which content is refused. Study records are put straight into the house, and the answers of the
 * routes then tell what followed from them. Reading the achievement list is itself a step that
 * unlocks and books, so the order of reads matters: the first one after a record settles it. The
 * second block needs no server and holds the achievement catalogue and the frames against each
 * other.
 */
import { existsSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import type { UserIndexAnswer, UserStats } from '../../contract/account';
import type { FrameCatalogAnswer } from '../../contract/avatarFrame';
import type { LeaderboardAnswer } from '../../contract/leaderboard';
import type { PointsAccount } from '../../contract/points';
import { businessDay } from '../clock';
import { jlptPaperText, sitExam, testPapers } from '../exam/testExam';
import { frameCatalog, framePicture } from '../frames/catalog';
import { type TestLearner, testServer } from '../testing';
import type { AchievementRow } from '../../contract/achievement';
import { achievementCatalog, readAchievements } from './catalog';

const listOf = async (learner: TestLearner) =>
  (await learner.get<{ list: AchievementRow[] }>('/achievement/list')).data.list;

/**
 * Gives the targets, not the ids, of what is unlocked under one rule, in the order of the
 * catalogue. The request behind it settles the learner first.
 */
const unlockedBy = async (learner: TestLearner, rule: string) =>
  (await listOf(learner))
    .filter((row) => row.is_unlocked === 1 && row.rule_json.type === rule)
    .map((row) => row.rule_json.target);

describe('achievements', () => {
  it('are unlocked from earlier records before a balance, a level or a frame is shown, and pay once', async () => {
    const { house, clock, learner } = await testServer();
    // Three learners with the same record, because the first read of any kind settles a learner.
    // With a single one, the balance would unlock everything and the frame and the level would
    // prove nothing.
    const [byBalance, byFrames, byLevel] = [learner(), learner(), learner()];
    for (const { id } of [byBalance, byFrames, byLevel]) {
      house.studyEvents.add(id, { kind: 'words', amount: 1000, day: businessDay(clock, -40) });
    }
    const balance = async () => (await byBalance.get<PointsAccount>('/points/account')).data.balance;

    // The second read finds the rewards in the ledger and books nothing more: 405 stays 405 and
    // does not become 810.
    expect([await balance(), await balance()]).toEqual([405, 405]);
    expect((await byFrames.get<FrameCatalogAnswer>('/avatar_frame/catalog')).data.legacy_items).toMatchObject([
      { source: 'achievement', title: '词汇桂冠' },
    ]);
    expect((await byLevel.get<UserIndexAnswer>('/user/index')).data.userinfo).toMatchObject({
      level: 4,
      level_name: '日语学习中',
    });
    expect((await byLevel.get<UserStats>('/user/stats')).data).toMatchObject({
      achievement_count: 5,
      learned_words: 1000,
    });
    expect(await unlockedBy(learner(), 'words')).toEqual([]);
  });

  it('stay when their records go, and show the progress of the others', async () => {
    const { house, learner } = await testServer();
    const me = learner();
    const id = house.pronunciations.add({ entryId: 1, userId: me.id, audioPath: '/uploads/take.mp3' });
    house.comments.add({ entryId: 1, userId: me.id, content: '好' });
    // This read must come before the recording is removed, since it books the reward for target 1.
    // One recording and one comment also show as progress 1 towards the targets 20, 5 and 50.
    expect((await listOf(me)).filter(({ progress }) => progress > 0)).toMatchObject([
      { title: '初次开口', is_unlocked: 1 },
      { is_unlocked: 0, progress: 1, rule_json: { type: 'recordings', target: 20 } },
      { is_unlocked: 0, progress: 1, rule_json: { type: 'comments', target: 5 } },
      { is_unlocked: 0, progress: 1, rule_json: { type: 'comments', target: 50 } },
    ]);
    // The measure falls back to 0, but the ledger still names the achievement, so it is not
    // measured again.
    await house.pronunciations.remove(me.id, id);
    expect(await unlockedBy(me, 'recordings')).toEqual([1]);
  });

  it('count for the day on which they are credited, on the boards as in the ledger', async () => {
    const { house, clock, learner } = await testServer();
    const me = learner();
    // The words lie 40 days back, outside this week and this month. The 405 points can show up in
    // both only if they bear the day of their booking.
    house.studyEvents.add(me.id, { kind: 'words', amount: 1000, day: businessDay(clock, -40) });
    const board = { metric: 'points', period: 'week' };
    const { my_value: thisWeek } = (await me.get<LeaderboardAnswer>('/leaderboard/board', board)).data;
    const { month_earn: thisMonth } = (await me.get<PointsAccount>('/points/account')).data;
    expect([thisWeek, thisMonth]).toEqual([405, 405]);
  });

  it('count the longest streak, while the figures tell the one that runs', async () => {
    const { house, clock, learner } = await testServer();
    const me = learner();
    // Two runs: days 10, 9 and 8 make the longest streak of 3, days 2 and 1 the running one of 2.
    // Nothing is studied today, which does not break it yet; a day later the gap does, and the
    // figure is 0.
    for (const daysAgo of [10, 9, 8, 2, 1]) {
      house.studyEvents.add(me.id, { kind: 'reviews', amount: 1, day: businessDay(clock, -daysAgo) });
    }
    const streak = async () => (await me.get<UserStats>('/user/stats')).data.successions;
    expect([await unlockedBy(me, 'streak'), await streak()]).toEqual([[3], 2]);
    clock.pass({ days: 1 });
    expect(await streak()).toBe(0);
  });

  it('count a book with its last word, and a paper that was not handed in blank', async () => {
    const server = await testServer({ shipped: true });
    const { house } = server;
    const me = server.learner();
    const book = house.workbooks.join(me.id, 1);
    // One word is held back: a book counts once none of its words lacks a review, so all the
    // others together must still unlock nothing.
    const [last, ...others] = house.workbooks.words(book.id);
    const learn = (entryId: number) =>
      house.learnedWords.learn(me.id, book, { entryId, state: { familiarity: 1, mark_type: 'known' }, flawless: true });
    others.forEach(learn);
    expect(await unlockedBy(me, 'books')).toEqual([]);
    learn(last!);
    expect(await unlockedBy(me, 'books')).toContain(1);
    expect(house.profiles.record(me.id).level_name).toBe(`N${book.level} 学习中`);

    testPapers(server, [jlptPaperText(901)]);
    // Sits the whole paper once, with as many answers as are given, and tells which paper
    // achievements stand afterwards.
    const sit = async (answers: string[]) => {
      const exam = await sitExam(me, { mode: 'full', paper_id: 901 });
      await exam.answerInOrder(answers);
      await exam.post('submit');
      return unlockedBy(me, 'papers');
    };
    // The awaits run from left to right, so the blank sitting is over before the other begins. A
    // single answer that is not empty makes the second one count; whether it is right plays no
    // part.
    expect([await sit([]), await sit(['A'])]).toEqual([[], [1]]);
  });
});

describe('the content', () => {
  it.each([
    [{ rule: 'sleep' }, 'there is no rule "sleep"'],
    [{ frame: 'halo' }, 'There is no frame "halo"'],
    [{ frame: 'sakura' }, '"sakura" is for sale'],
    [{ points: 0 }, 'needs a target and points'],
    [{ id: 1 }, 'its id is taken'],
  ])('is refused with an achievement of %o', (fault, text) => {
    // The fault is laid over the second entry, while the first stays as it is, so that id 1 can
    // collide with it. The text about the missing frame comes out of frameNamed, the others from
    // readAchievements itself.
    const [first, second] = achievementCatalog;
    expect(() => readAchievements(JSON.stringify([first, { ...second, ...fault }]))).toThrow(text);
  });

  it('has a picture for each frame, and a way to come by it', () => {
    const { frames, categories } = frameCatalog;
    expect(new Set(frames.map(({ id }) => id)).size).toBe(frames.length);
    for (const frame of frames) {
      expect(existsSync(`public${framePicture(frame)}`), frame.name).toBe(true);
      const isSold = categories.some(({ id }) => id === frame.category) && Number(frame.points) > 0;
      const isEarned = achievementCatalog.some((achievement) => achievement.frame === frame.name);
      // Compared as a pair, so a frame that is both sold and earned fails just as one that its
      // source promises and nobody offers.
      expect([isSold, isEarned], frame.name).toEqual([frame.source === 'catalog', frame.source === 'achievement']);
    }
  });
});
