/*
 * Checks the ledger and the operator's commands against a test server with a clock that the tests
 * move. Bookings go straight to `house.points` or through `pointsCommands`, and the results are
 * read back over HTTP as a phone would see them, or from the ledger itself. The order of steps
 * matters within a test, since each balance builds on the entries before it.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { PointsAccount, PointsLogEntry } from '../../contract/points';
import { inTransaction } from '../database/database';
import { testServer, type TestLearner } from '../testing';
import { pointsCommands } from './commands';

const accountOf = async (learner: TestLearner) => (await learner.get<PointsAccount>('/points/account')).data;

const logOf = async (learner: TestLearner, type = 'all', page = 1, size = 20) =>
  (await learner.get<{ list: PointsLogEntry[] }>(`/points/log/type/${type}/page/${page}/page_size/${size}`)).data.list;

describe('the ledger', () => {
  it('books a cause once, and never more than the learner has', async () => {
    const { house, learner } = await testServer();
    const [me, other] = [learner(), learner()];
    const win = { bizType: 'pk_win', cause: 7, change: 20 } as const;

    // The second booking repeats learner and cause and is refused; the same cause for another
    // learner is a booking of its own.
    expect([me, me, other].map(({ id }) => house.points.book(id, win))).toEqual([true, false, true]);
    // 21 of 20 points: the refusal leaves no entry behind, so the same cause can be booked on the
    // next line.
    expect(() => house.points.book(me.id, { bizType: 'mall_redeem', cause: 1, change: -21 })).toThrow('积分不足');
    house.points.book(me.id, { bizType: 'mall_redeem', cause: 1, change: -20, remark: '笔记本' });

    expect(await logOf(me)).toMatchObject([
      { biz_type: 'mall_redeem', change: -20, balance_after: 0, remark: '笔记本' },
      { biz_type: 'pk_win', change: 20, balance_after: 20, remark: '' },
    ]);
    expect((await accountOf(other)).balance).toBe(20);
  });

  it('books nothing for a change that fails afterwards', async () => {
    const { house, learner } = await testServer();
    const me = learner();
    // The booking joins the transaction around it, so the later error must roll it back too.
    const failing = () => {
      house.points.book(me.id, { bizType: 'pk_win', cause: 1, change: 20 });
      throw new Error('no stock');
    };
    expect(() => inTransaction(house.db, failing)).toThrow('no stock');
    expect(await logOf(me)).toEqual([]);
  });

  it('counts months in UTC+8, and what comes back from a cancelled order as not spent', async () => {
    const { house, clock, learner } = await testServer();
    const me = learner();
    // The clock starts 20 hours before a business day ends, so this leads to the last minute of
    // the month and the next minute opens a new one.
    clock.pass({ days: 30, hours: 19, minutes: 59 });
    house.points.book(me.id, { bizType: 'pk_win', cause: 1, change: 100 });
    clock.pass({ minutes: 1 });
    house.points.book(me.id, { bizType: 'pk_win', cause: 2, change: 7 });
    house.points.book(me.id, { bizType: 'mall_redeem', cause: 1, change: -30 });
    house.points.book(me.id, { bizType: 'mall_cancel_refund', cause: 1, change: 30 });

    // 100 + 7 - 30 + 30 = 107. The 100 belong to the month before, and the refund cancels the
    // purchase in `month_spend` instead of raising `month_earn`.
    expect(await accountOf(me)).toEqual({ balance: 107, month_earn: 7, month_spend: 0 });
    const changes = async (type: string, page?: number, size?: number) =>
      (await logOf(me, type, page, size)).map(({ change }) => change);
    // Newest first, the log reads 30, -30, 7, 100, so the second page of three holds just the 100.
    // The refund is listed under what was spent.
    expect([await changes('earn'), await changes('spend'), await changes('all', 2, 3)]).toEqual([
      [7, 100],
      [30, -30],
      [100],
    ]);
    // The board counts what was earned, 100 + 7; a refund adds nothing to it.
    expect((await me.get('/leaderboard/board', { metric: 'points', period: 'all' })).data).toMatchObject({
      my_value: 107,
    });
  });
});

describe('the operator', () => {
  async function office() {
    const server = await testServer();
    const log = vi.spyOn(console, 'log').mockImplementation(() => {});
    onTestFinished(() => log.mockRestore());
    return {
      ...server,
      // Answers the last line that was logged. Where a command throws, the promise rejects before
      // that line is read, so an older record is never taken for its answer.
      operator: async (command: string, ...words: string[]): Promise<string> => {
        await pointsCommands[`points ${command}`]!.run(server.house, ...words);
        return String(log.mock.lastCall?.[0]);
      },
    };
  }

  it('names whom they credit, and takes a wrong credit back as far as it is not spent', async () => {
    const { house, clock, learner, operator } = await office();
    const [lin, other] = [learner(), learner()];
    const name = `${house.accounts.userInfo(lin.id).nickname} (${lin.id})`;
    house.points.book(lin.id, { bizType: 'pk_win', cause: 1, change: 20 });

    expect(await operator('grant', String(lin.id), '1000', '活动')).toBe(`Credited 1000 points to ${name}.`);
    clock.pass({ days: 1 });
    // The learner does have 20 points, but from a win, and only the operator's grants can be taken
    // back.
    await expect(operator('take', String(lin.id), '20')).rejects.toThrow(`${name} got no 20 points`);
    expect(await operator('take', lin.mobile, '1000')).toBe(`Taken back: 1000 points from ${name}.`);
    await expect(operator('take', String(lin.id), '1000')).rejects.toThrow('got no 1000 points');
    // Taking back lowers `earned` as well as the balance: 20 + 1000 - 1000. Otherwise the mistake
    // would go on counting towards the level.
    expect(house.points.totals(lin.id)).toEqual({ balance: 20, earned: 20 });
    expect(await accountOf(lin)).toEqual({ balance: 20, month_earn: 20, month_spend: 0 });
    const board = { metric: 'points', period: 'all' };
    expect((await lin.get('/leaderboard/board', board)).data).toMatchObject({ my_value: 20 });

    expect(await operator('grant', 'all', '100')).toBe('Credited 100 points to 2 learners.');
    house.points.book(other.id, { bizType: 'mall_redeem', cause: 1, change: -30 });
    // One learner holds 120 and gives back the full 100; the other has 70 left and gives those.
    // That makes 170 of 200, and 30 are spent.
    expect(await operator('take', 'all', '100')).toBe(
      'Taken back: 170 points from 2 learners. The other 30 are spent.',
    );
    expect([lin, other].map(({ id }) => house.points.balance(id))).toEqual([20, 0]);
  });

  it('credits the others when an account is deleted meanwhile', async () => {
    const { house, learner, operator } = await office();
    const [, gone] = [learner(), learner(), learner()];
    // Deletes the second learner as soon as a credit is written, which puts the deletion in the
    // middle of the command's run.
    house.db.exec(
      `CREATE TRIGGER meanwhile AFTER INSERT ON points_log BEGIN DELETE FROM user WHERE id = ${gone.id}; END`,
    );
    expect(await operator('grant', 'all', '5')).toBe('Credited 5 points to 2 learners.');
  });

  it('goes on by the same command with a gift to all, or its end, that broke off', async () => {
    const { house, clock, learner, operator } = await office();
    const [one, spender] = [learner(), learner()];
    // `late` is declared further down, so calling this before that line would throw.
    const points = (): number[] => [one, spender, late].map(({ id }) => house.points.balance(id));
    await operator('grant', 'all', '5', '元旦快乐');
    clock.pass({ days: 1 });
    await operator('grant', 'all', '5', '元旦快乐');
    const late = learner();
    // The same command on the same day: the first two learners have this cause already, and only
    // the newcomer is credited.
    await operator('grant', 'all', '5', '元旦快乐');
    expect(points()).toEqual([10, 10, 5]);
    await expect(operator('grant', 'all', '5', '元旦快乐')).rejects.toThrow('another remark');

    house.points.book(spender.id, { bizType: 'mall_redeem', cause: 1, change: -10 });
    await operator('take', String(one.id), '5');
    // Nothing is left to take, yet an undo of 0 points is booked, so the second day's gift no
    // longer stands with this learner.
    await operator('take', String(spender.id), '5');
    // The newest gift still stands with `late` alone. The others keep their gift of the first day,
    // because the command is bound to one cause.
    expect(await operator('take', 'all', '5')).toContain(`5 points from ${house.accounts.userInfo(late.id).nickname}`);
    expect(points()).toEqual([5, 0, 0]);
    // Now the first day's gift is the latest that stands, so the same command goes on to that one.
    await operator('take', 'all', '5');
    expect(points()).toEqual([0, 0, 0]);
  });
});
