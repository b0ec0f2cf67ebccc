import type { PointsAccount, PointsBizType, PointsLogEntry, PointsLogType } from '../../contract/points';
import { businessDay, seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import type { StudyEvents } from '../study/studyEvents';

interface Booking {
  bizType: PointsBizType;
  /** What it is booked for, such as a day or the id of an order. With the kind, it is booked once. */
  cause: string | number;
  /** Below 0 for what is spent. */
  change: number;
  /** Shown in place of the kind's name. */
  remark?: string;
}

/** What the operator credits by hand. */
const grants = [
  'admin_manual_recharge',
  'batch_campaign_reward',
  'feedback_reward',
  'point_reward_qa_best_answer',
] as const satisfies PointsBizType[];

type Grant = (typeof grants)[number];

/** SQL for a grant `l` that has not been taken back. */
const STANDS = `NOT EXISTS (
  SELECT 1 FROM points_log u WHERE u.user_id = l.user_id AND u.biz_type = l.biz_type AND u.cause = 'undo ' || l.cause)`;

interface Totals {
  balance: number;
  earned: number;
}

/** SQL: a purchase, or what comes back when it is cancelled. All else is earned, and so is what the operator takes back of that. */
const SPENT = "(biz_type = 'mall_cancel_refund' OR (change < 0 AND cause NOT LIKE 'undo %'))";

const filters = { all: '', earn: `AND NOT ${SPENT}`, spend: `AND ${SPENT}` } as const satisfies Record<
  PointsLogType,
  string
>;

/** The ledger. A balance is nothing but the newest row of the log, so the two cannot disagree. */
export class Points {
  readonly #settlers: ((userId: number) => void)[] = [];
  readonly #newest;
  readonly #booked;

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly studyEvents: StudyEvents,
  ) {
    this.#newest = db.prepare<[number], Totals>(
      'SELECT balance_after AS balance, earned_after AS earned FROM points_log WHERE user_id = ? ORDER BY id DESC LIMIT 1',
    );
    this.#booked = db.prepare('SELECT 1 FROM points_log WHERE user_id = ? AND biz_type = ? AND cause = ?');
  }

  /** For credits that nobody claims: `settle` books what is due before a learner's points are shown or spent. */
  beforeReading(settle: (userId: number) => void): void {
    this.#settlers.push(settle);
  }

  /** Books what is due, for whoever shows points without reading them here. */
  settle(userId: number): void {
    for (const settle of this.#settlers) settle(userId);
  }

  /** The one way in which points change; a part of the caller's transaction. `false` when this cause has been booked before. */
  book(userId: number, booking: Booking): boolean {
    return inTransaction(this.db, () => {
      const { bizType, cause, change } = booking;
      if (this.isBooked(userId, bizType, cause)) return false;
      this.#enter(userId, booking, change > 0 && bizType !== 'mall_cancel_refund' ? change : 0);
      return true;
    });
  }

  /**
   * Undoes the learner's latest grant of just so many points, as far as they are not spent, also on the boards of its day. Answers how many went;
   * nothing where there is no such grant that still stands. `gift`: only the one of `latestGift`.
   */
  takeBack(userId: number, granted: number, gift?: string): number | undefined {
    return inTransaction(this.db, () => {
      const grant = this.db
        .prepare<object, { bizType: Grant; cause: string; day: string }>(
          `SELECT biz_type AS bizType, cause, day FROM points_log l
           WHERE user_id = :userId AND biz_type IN ('${grants.join("', '")}') AND change = :granted
             AND cause = COALESCE(:gift, cause) AND ${STANDS} ORDER BY id DESC LIMIT 1`,
        )
        .get({ userId, granted, gift });
      if (!grant) return undefined;
      const taken = Math.min(granted, this.balance(userId));
      const { bizType, cause, day } = grant;
      this.#enter(userId, { bizType, cause: `undo ${cause}`, change: -taken, remark: '撤回误发的积分' }, -taken, day);
      return taken;
    });
  }

  /** What the latest grant of so many points to all is booked for, while it stands with anybody. */
  latestGift(granted: number): string | undefined {
    return this.db
      .prepare<[number], string>(
        `SELECT cause FROM points_log l WHERE biz_type = 'batch_campaign_reward' AND change = ? AND ${STANDS} ORDER BY id DESC LIMIT 1`,
      )
      .pluck()
      .get(granted);
  }

  /** `gain`: how much more was earned. `day`: for which it counts, here and on the boards. */
  #enter(userId: number, booking: Booking, gain: number, day = businessDay(this.clock)): void {
    const { bizType, cause, change, remark = '' } = booking;
    // What is due counts before anything is spent. A credit may come from a settler, and settles nothing.
    if (change < 0) this.settle(userId);
    const { balance, earned } = this.#totals(userId);
    if (balance + change < 0) throw new Refusal('积分不足');
    this.db
      .prepare(
        `INSERT INTO points_log (user_id, biz_type, cause, change, balance_after, earned_after, remark, day, createtime)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(userId, bizType, String(cause), change, balance + change, earned + gain, remark, day, seconds(this.clock));
    this.studyEvents.add(userId, { kind: 'points', amount: gain, day });
  }

  isBooked(userId: number, bizType: PointsBizType, cause: Booking['cause']): boolean {
    return this.#booked.get(userId, bizType, String(cause)) !== undefined;
  }

  /** What this kind has been booked for. */
  causes(userId: number, bizType: PointsBizType): string[] {
    return this.db
      .prepare<unknown[], string>('SELECT cause FROM points_log WHERE user_id = ? AND biz_type = ?')
      .pluck()
      .all(userId, bizType);
  }

  /** How often this kind has been booked today. */
  countToday(userId: number, bizType: PointsBizType): number {
    return this.db
      .prepare<unknown[], number>('SELECT COUNT(*) FROM points_log WHERE user_id = ? AND day = ? AND biz_type = ?')
      .pluck()
      .get(userId, businessDay(this.clock), bizType)!;
  }

  /** `earned`: all that was ever credited, without refunds. */
  totals(userId: number): Totals {
    this.settle(userId);
    return this.#totals(userId);
  }

  /** 0 for a guest. */
  balance(userId: number): number {
    return userId ? this.totals(userId).balance : 0;
  }

  account(userId: number): PointsAccount {
    const balance = this.balance(userId);
    const month = this.db
      .prepare<unknown[], Omit<PointsAccount, 'balance'>>(
        `SELECT MAX(0, TOTAL(change) FILTER (WHERE NOT ${SPENT})) AS month_earn, MAX(0, -TOTAL(change) FILTER (WHERE ${SPENT})) AS month_spend
         FROM points_log WHERE user_id = ? AND day >= ?`,
      )
      .get(userId, `${businessDay(this.clock).slice(0, 8)}01`)!;
    return { balance, ...month };
  }

  log(userId: number, type: PointsLogType, { limit, offset }: Slice): { list: PointsLogEntry[] } {
    this.settle(userId);
    const list = this.db
      .prepare<unknown[], PointsLogEntry>(
        `SELECT id, biz_type, change, balance_after, remark, createtime FROM points_log
         WHERE user_id = ? ${filters[type]} ORDER BY id DESC LIMIT ? OFFSET ?`,
      )
      .all(userId, limit, offset);
    return { list };
  }

  #totals(userId: number): Totals {
    return this.#newest.get(userId) ?? { balance: 0, earned: 0 };
  }
}
