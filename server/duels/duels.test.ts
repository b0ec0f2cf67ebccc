/*
 * Tests the scoring rules by calling them directly, and searches and battles through the requests
 * that a page would make to a test server. Each of the latter sets up its own server with two
 * learners and moves the clock by hand, so that waiting and silence take no real time. A battle is
 * played by pairing the learners, then reading the state and sending an answer for each question.
 */
import { describe, expect, it } from 'vitest';
import type { PkAnswerResult, PkBattleResult, PkBattleState, PkHome, PkMatch } from '../../contract/duel';
import { duelLetter } from '../community/testing';
import { granted } from '../learning/testing';
import { type TestLearner, testServer } from '../testing';
import { type Answer, gainsOf, lead, ratingAfter, tierOf } from './rules';

async function arena() {
  const server = await testServer({ shipped: true });
  const [one, other] = [server.learner(), server.learner()];
  const search = async (who: TestLearner, mode = 'random', match_mode = 'ranked') =>
    granted(await who.post<PkMatch>('/pk/matchCreate', { mode, match_mode }));
  const poll = async (who: TestLearner, { match_id }: PkMatch) =>
    granted(await who.get<PkMatch>('/pk/matchStatus', { match_id }));
  // The first search has to be finished before the second starts, which then finds it waiting and
  // brings the battle's id.
  const pair = async () => (await search(one).then(() => search(other))).battle_id;
  const state = async (who: TestLearner, battle_id: number) =>
    granted(await who.get<PkBattleState>('/pk/battleState', { battle_id }));
  // Gives back the whole reply, so that a test can also look at a refused answer.
  const send = (who: TestLearner, battle_id: number, right = true) =>
    who.post<PkAnswerResult>('/pk/battleAnswer', {
      battle_id,
      selected_option: duelLetter(server.house, battle_id, who.id, right),
      cost_ms: 1000,
    });
  /** One question for each sign: + right, - wrong. */
  async function play(who: TestLearner, battle: number, signs: string) {
    // The state is read before each answer because that serves the question; without it the answer
    // is refused.
    for (const sign of signs) await state(who, battle).then(async () => granted(await send(who, battle, sign === '+')));
  }
  // Not passed through granted, since one test expects null where there is no result yet.
  const result = async (who: TestLearner, battle_id: number) =>
    (await who.get<PkBattleResult>('/pk/battleResult', { battle_id })).data;
  const home = async (who: TestLearner) => (await who.get<PkHome>('/pk/home')).data;
  return { ...server, one, other, search, poll, pair, state, send, play, result, home };
}

const ALL_RIGHT = '++++++++++';

describe('the rules', () => {
  const right = (ms: number): Answer => ({ verdict: 'right', ms });
  const wrong: Answer = { verdict: 'wrong', ms: 1000 };

  it('give 10, 20 in a row and 5 more within 3 s', () => {
    // 10 + 5 at exactly 3000 ms, 20 without the extra at 3001, nothing for the wrong one, 10 as
    // the row starts anew, then 20 + 5.
    expect(gainsOf([right(3000), right(3001), wrong, right(9000), right(1)])).toEqual([15, 20, 0, 10, 25]);
  });

  it('break a tie by right answers, then by time', () => {
    const slow = right(5000);
    // Both have 30 points, as 10 + 10 + 10 and as 10 + 20, but three right answers beat two.
    expect(lead([slow, wrong, slow, wrong, slow], [slow, slow, wrong, wrong, wrong])).toBeGreaterThan(0);
    expect(lead([slow], [right(4000)])).toBeLessThan(0);
  });

  it('know the tiers, and no rating below 0', () => {
    expect([99, 100, 300, 600, 1000].map(tierOf)).toEqual(['青铜', '白银', '黄金', '铂金', '钻石']);
    // A loss costs 12, so 8 stops at 0 instead of reaching -4.
    expect([ratingAfter(20, false), ratingAfter(8, false)]).toEqual([8, 0]);
  });
});

describe('a search', () => {
  it('meets only another learner of the same mode who is still there', async () => {
    const { clock, learner, one, other, search, poll } = await arena();
    const older = await search(one);
    const newer = await search(one);
    // Searching again cancels the learner's own earlier search.
    expect([newer.status, (await poll(one, older)).status]).toEqual(['searching', 'cancelled']);
    expect((await search(learner(), 'random', 'normal')).status).toBe('searching');
    // After six seconds without a poll the first learner no longer counts as there, so the next
    // search finds nobody.
    clock.pass({ seconds: 6 });
    const waiting = await search(other);
    expect([waiting.status, (await poll(one, newer)).status]).toEqual(['searching', 'cancelled']);
    const { battle_id } = await search(one);
    expect(await poll(other, waiting)).toMatchObject({ status: 'matched', battle_id, is_ai: 0 });
    // A learner who is not in the battle is told that it does not exist.
    expect((await learner().get('/pk/battleState', { battle_id })).msg).toBe('对战不存在');
  });

  it('gets the trainer after 15 s', async () => {
    const { clock, one, search, poll } = await arena();
    const match = await search(one);
    const seen = [];
    // Polling every five seconds also keeps the search alive until the trainer steps in.
    for (let step = 0; step < 3; step += 1) {
      clock.pass({ seconds: 5 });
      seen.push((await poll(one, match)).is_ai);
    }
    expect(seen).toEqual([0, 0, 1]);
  });
});

describe('a battle', () => {
  it('is settled once, with opposite results', async () => {
    const { house, one, other, pair, state, play, result, home } = await arena();
    const battle = await pair();
    const { question } = await state(one, battle);
    expect((await state(other, battle)).question).toEqual(question);
    // The right option must not be among what is sent.
    expect(Object.keys(question!)).toEqual(['prompt', 'options', 'limit_sec']);
    expect(new Set(Object.values(question!.options)).size).toBe(4);
    await play(one, battle, ALL_RIGHT);
    // Whoever has finished first gets no further question while the other still plays.
    expect(await state(one, battle)).toEqual({
      battle: expect.objectContaining({ status: 'running' }),
      opponent: { answered: false },
    });
    // Every answer takes 1000 ms, so eight in a row give 15 + 7 × 25 = 190, and ten give 15 + 9 ×
    // 25 = 240.
    await play(other, battle, '++++++++--');
    await result(one, battle);
    // The second reading must equal the first: reading a result again must not add to the rating
    // or points.
    expect(await result(one, battle)).toEqual({
      result: 'win',
      my_score: 240,
      opponent_score: 190,
      score_delta: 20,
      point_reward: 5,
      wrong_words: [],
    });
    // The loser starts without a rating and cannot fall below 0, so the change is 0.
    expect(await result(other, battle)).toMatchObject({
      result: 'lose',
      my_score: 190,
      score_delta: 0,
      point_reward: 0,
    });
    expect(await home(one)).toEqual({
      rating: { score: 20, tier: '青铜' },
      stats: { wins: 1, losses: 0, win_rate: 100, max_score: 240 },
    });
    expect(house.wrongWords.list(other.id, 'active', { limit: 9, offset: 0 }).stats.total_wrong).toBe(2);
  });

  it('takes no answer twice, and times by its own clock', async () => {
    const { clock, one, pair, state, send } = await arena();
    const battle = await pair();
    const readTwice = async () => {
      await state(one, battle);
      clock.pass({ seconds: 5 });
      await state(one, battle);
      return (await send(one, battle)).data.last_answer.score_gain;
    };
    // Reading the first question again restarts its time, so the claimed 1000 ms stand and earn
    // the extra 5.
    expect(await readTwice()).toBe(15);
    expect((await send(one, battle)).code).toBe(0);
    // A later question keeps its first serving: 5000 - 1000 = 4000 ms is too slow for the extra,
    // and the second in a row gives 20.
    expect(await readTwice()).toBe(20);
  });

  it('is forfeited after 20 s of silence, and gives nothing if one never answered', async () => {
    const { clock, one, other, pair, state, play, result, home } = await arena();
    const battle = await pair();
    await play(one, battle, ALL_RIGHT);
    clock.pass({ seconds: 19 });
    expect((await state(one, battle)).battle.status).toBe('running');
    clock.pass({ seconds: 1 });
    // The silent learner's own home page ends the battle. The loss counts, but there is no tier,
    // as the duel was not contested.
    expect(await home(other)).toMatchObject({ rating: { tier: '' }, stats: { losses: 1 } });
    expect(await result(one, battle)).toMatchObject({ result: 'win', score_delta: 0, point_reward: 0 });
  });

  it('is cancelled when nobody has touched it for ten minutes', async () => {
    const { clock, one, pair, state, play, home } = await arena();
    const battle = await pair();
    await play(one, battle, '++');
    clock.pass({ minutes: 10 });
    // Neither learner has finished, so this is no forfeit. The call itself does not save the
    // battle, because silence is checked before the call is noted.
    expect((await state(one, battle)).battle.status).toBe('cancelled');
    expect((await home(one)).stats).toMatchObject({ wins: 0, losses: 0 });
  });

  it("ends although the opponent's account is deleted", async () => {
    const { house, one, other, pair, play, result } = await arena();
    const battle = await pair();
    await house.accountDeletions.remove(other.id);
    // Only one player is left in the battle, so it ends with that player's last answer.
    await play(one, battle, ALL_RIGHT);
    expect((await result(one, battle)).result).toBe('win');
  });

  it('with the trainer is kept only while it is one of the latest twenty; none with another learner goes so', async () => {
    const { house, one, other, search, pair, play, state, result } = await arena();
    const battle = await pair();
    await play(one, battle, '-');
    for (let duel = 0; duel < 25; duel += 1) await search(one, 'ai');
    const count = (table: string) => house.db.prepare(`SELECT COUNT(*) FROM ${table}`).pluck().get();
    // Twenty duels with the trainer remain, and the one between the two learners.
    expect(['pk_battle', 'pk_match'].map(count)).toEqual([21, 21]);
    await play(other, battle, ALL_RIGHT);
    // The clock has not moved, so the learner with nine questions left is not yet silent for too
    // long.
    expect((await state(one, battle)).battle.status).toBe('running');
    expect(await result(other, battle)).toBeNull();
  });

  it('earns points five times a day, and no rating unless it is ranked', async () => {
    const { house, one, search, play, result, home } = await arena();
    const rewards = [];
    for (let duel = 0; duel < 6; duel += 1) {
      const { battle_id } = await search(one, 'ai', 'normal');
      await play(one, battle_id, ALL_RIGHT);
      rewards.push((await result(one, battle_id)).point_reward);
    }
    // Six wins on one day, of which the sixth is neither rewarded nor booked.
    expect([rewards, house.points.countToday(one.id, 'pk_win')]).toEqual([[5, 5, 5, 5, 5, 0], 5]);
    expect((await home(one)).rating).toEqual({ score: 0, tier: '' });
  });
});
