/*
 * Tests teams through HTTP with a founder, a second member and a learner outside the team, all
 * built by one helper. Words are saved through studyForTeam, and the results are read back from
 * room, task and home, which must agree. Days pass only through the test clock, so the expected
 * totals depend on the order of studying and passing time.
 */
import { describe, expect, it } from 'vitest';
import type { TeamDetail, TeamHomeData, TeamSummary, TeamTaskToday } from '../../contract/team';
import { aTeam, foundTeam, studyForTeam } from '../community/testing';
import { type Caller, testServer } from '../testing';

/**
 * The fields replace settings of the founded team. The mate always joins with the code, which
 * works for private teams too.
 */
async function teamOfTwo(fields = {}) {
  const server = await testServer({ shipped: true });
  const [owner, mate, stranger] = [server.learner(), server.learner(), server.learner()];
  const team = { team_id: await foundTeam(owner, fields) };
  const room = async (who: Caller) => (await who.get<TeamDetail>('/team/detail', team)).data;
  // Read through the owner, because the code is blank for anyone who is not a member.
  const code = (await room(owner)).team.invite_code;
  await mate.post('/team/join', { ...team, invite_code: code });
  // The numbers are running totals: to 22 from 10 means twelve further words.
  const study = (who: Caller, to: number, from = 0) => studyForTeam(server.house, who, to, from);
  return { ...server, owner, mate, stranger, team, code, room, study };
}

describe('a team', () => {
  it('is found and entered only by its code while it is private', async () => {
    const { stranger, team, code } = await teamOfTwo({ is_public: 0 });
    const found = async (keyword: string) =>
      (await stranger.get<{ list: TeamSummary[] }>('/team/list', { keyword })).data.list.length;
    // An empty search, the name and a code without its first character all find nothing. Only the
    // whole code reveals a private team.
    expect(await Promise.all(['', '晨读', code.slice(1), code].map(found))).toEqual([0, 0, 0, 1]);
    expect((await stranger.get('/team/detail', team)).msg).toBe('小队不存在或已解散');
    expect((await stranger.post('/team/join', team)).msg).toBe('小队不存在或已解散');
    expect((await stranger.post('/team/join', { ...team, invite_code: code })).code).toBe(1);
  });

  it('keeps its code, its task and its seats from others, and its members from a second team', async () => {
    // Owner and mate fill both seats, so the team shows as studying and refuses the stranger.
    const { owner, stranger, team, room } = await teamOfTwo({ max_members: 2 });
    expect((await room(stranger)).team).toMatchObject({ invite_code: '', status: 'studying' });
    const answers = await Promise.all([
      stranger.get('/team/taskToday', team),
      stranger.post('/team/progressAdd', { ...team, delta_words: 1 }),
      stranger.post('/team/join', team),
      owner.post('/team/create', aTeam({ name: '夜读' })),
      stranger.post('/team/create', aTeam({ daily_target: 201 })),
      stranger.post('/team/create', aTeam({ name: '名'.repeat(21) })),
    ]);
    expect(answers.map(({ msg }) => msg)).toEqual([
      ...Array<string>(2).fill('你还不是该小队的成员'),
      '小队人数已满',
      '每人只能加入一个小队，请先退出当前小队',
      '小队设置超出了允许的范围',
      '小队名称最多 20 字',
    ]);
    // Still one team: the refused foundings left none behind, and a full team stays on the list.
    expect((await stranger.get<TeamHomeData>('/team/home')).data.hot_teams).toHaveLength(1);
  });

  it('goes to the longest member, and closes behind the last', async () => {
    const { house, owner, mate, stranger, team, room } = await teamOfTwo();
    await stranger.post('/team/join', team);
    await house.accountDeletions.remove(owner.id);
    // The owner is whoever has the oldest membership, so removing the first account passes the
    // role to the mate without a further step.
    expect((await room(mate)).members).toMatchObject([{ user_id: mate.id, role: 'owner' }, { role: 'member' }]);
    for (const member of [mate, stranger]) await member.post('/team/leave', team);
    expect(await room(mate)).toBeNull();
  });

  it('ends with its days, and lets its members go', async () => {
    const { clock, owner, mate, room } = await teamOfTwo({ duration_days: 7 });
    clock.pass({ days: 6 });
    expect(await room(mate)).not.toBeNull();
    // Seven days are now complete. A team counts as ended at the very second of its end time.
    clock.pass({ days: 1 });
    expect((await owner.post('/team/create', aTeam())).code).toBe(1);
    expect(await room(mate)).toBeNull();
  });

  it('counts each saved word once, whatever the phone reports, and only for the team of that time', async () => {
    const { owner, team, room, study } = await teamOfTwo();
    const done = async () => (await room(owner)).members.find(({ user_id: id }) => id === owner.id)?.done_words;
    await study(owner, 6);
    await owner.post('/team/progressAdd', { ...team, delta_words: 6 });
    // Starts again from the first word, so six of the eight are repeats. The total is 8, neither
    // 14 nor 20.
    await study(owner, 8);
    expect(await done()).toBe(8);

    await owner.post('/team/leave', team);
    // Saved while in no team, so these words count for none, and the new membership starts at 0.
    await study(owner, 9);
    await owner.post('/team/join', team);
    expect(await done()).toBe(0);
    // Nine less seven gives two words, counted for the new membership alone.
    await study(owner, 9, 7);
    expect(await done()).toBe(2);
  });

  it('shows both members the same days, in room, task and home', async () => {
    const { clock, owner, mate, team, room, study } = await teamOfTwo();
    // The tests begin on a Tuesday.
    await Promise.all([study(owner, 10), study(mate, 10)]);
    clock.pass({ days: 1 });
    await Promise.all([study(owner, 22, 10), study(mate, 14, 10)]);
    clock.pass({ days: 1 });
    await Promise.all([study(owner, 25, 22), study(mate, 17, 14)]);
    for (const member of [owner, mate]) {
      const task = (await member.get<TeamTaskToday>('/team/taskToday', team)).data;
      // The owner did 10, 12 and 3 words, the mate 10, 4 and 3. An unfinished today does not break
      // the owner's run of two, but the mate missed the target yesterday and has none.
      expect(task.members).toMatchObject([
        { done_words: 3, streak_days: 2 },
        { done_words: 3, streak_days: 0 },
      ]);
      // The words add up to 42. Three of six member days reached the target, which is 50 percent,
      // and the runs of 2 and 0 average 1. Monday is left out, as nobody was a member then.
      expect(task.week_stats).toEqual({ week_total_done_words: 42, week_completion_rate: 50, avg_streak_days: 1 });
      expect((await room(member)).members).toEqual(task.members);
      // Both rank first: only members with strictly more words count as ahead.
      expect((await member.get<TeamHomeData>('/team/home')).data.my_teams).toMatchObject([
        { my_done_words: 3, my_rank: 1 },
      ]);
    }
    const happened = (await room(mate)).feed.map(({ content }) => content.split(' ').at(-1));
    expect(happened).toEqual([...Array<string>(3).fill('完成了当日目标'), '加入了小队', '创建了小队']);
    // From Thursday to Monday, so a new week begins and the earlier words drop out.
    clock.pass({ days: 4 });
    expect((await owner.get<TeamTaskToday>('/team/taskToday', team)).data.week_stats.week_total_done_words).toBe(0);
  });
});
