/*
 * Lets simulated learners study, sit papers and redeem goods while their server is killed and
 * restarted on the same data. Each learner records what was confirmed, and repeats a request whose
 * server died. Once the last server is dead, the data is opened directly and compared with those
 * records, with the points log and with the stock. Set-up and comparison both open the house
 * themselves, so they must stay outside the server's life.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { type Confirmed, overHttp, type Send, SimulatedLearner } from '../scripts/learners/simulatedLearner';
import { type House, openHouse } from '../server/house';
import { seededRandom } from '../server/questions/random';
import { readSettings } from '../server/settings';
import type { Walk } from './kit/browser';
import { expect, test } from './kit/fixtures';

/** A seed decides what the learners do and after how many answers the server dies. `KILL_SEEDS=50` walks more of them. */
const SEEDS = Number(process.env['KILL_SEEDS'] ?? 1);
const KILLS = 12;
const LEARNERS = 12;
const MOST_ANSWERS_A_LIFE = 150;
const GRANT = 100_000;
const STOCK = 10_000;

/** A server that dies without warning, and is started again on its data. */
class MortalServer {
  /**
   * Requests sent again because their server died.
   */
  repeats = 0;
  /**
   * The promise also marks the life of a server: a kill puts a new one in its place at once, and
   * senders wait on it until the restart is done.
   */
  #address: Promise<string>;
  #onAnswer = (): void => {};

  constructor(
    private readonly walk: Walk,
    private readonly dataFolder: string,
  ) {
    this.#address = walk.startServer(dataFolder);
  }

  /** Sends the same again until it is answered. An answer that is on its way when the server dies is lost with it. */
  senderFor(token: string): Send {
    return async (...request) => {
      for (; ; this.repeats += 1) {
        const life = this.#address;
        // allSettled holds a failure back until it is known whether the server was killed
        // meanwhile. If #address has changed, even an answer that arrived is dropped and the
        // request goes out again. A failure within the same life is a real one and is thrown.
        const [outcome] = await Promise.allSettled([overHttp(await life, token)(...request)]);
        if (life !== this.#address) continue;
        if (outcome.status === 'rejected') throw outcome.reason;
        this.#onAnswer();
        return outcome.value;
      }
    };
  }

  async killAfter(answers: number, delayMs: number): Promise<void> {
    const address = await this.#address;
    // Each accepted answer takes one off, and the count may be a fraction: 2.4 falls to 1.4, 0.4
    // and -0.6, so the third answer sets off the kill.
    await new Promise<void>((resolve) => (this.#onAnswer = () => void (--answers <= 0 && resolve())));
    await wait(delayMs);
    // Not awaited, so the address has changed before the errors of the dying server reach the
    // senders.
    this.#address = this.walk.stopServer(address, 'SIGKILL').then(() => this.walk.startServer(this.dataFolder));
  }

  async kill(): Promise<void> {
    await this.walk.stopServer(await this.#address, 'SIGKILL');
  }
}

/** Only while no server runs: a second connection would spare the next start its recovery. */
function inHouse<Result>(dataFolder: string, work: (house: House) => Result): Result {
  const house = openHouse(readSettings({ VARNELO_DATA: dataFolder }));
  try {
    return work(house);
  } finally {
    house.db.close();
  }
}

function setUp({ db, accounts, sessions, points, workbooks, shop }: House) {
  const bookId = db.prepare<[], number>("SELECT id FROM workbook WHERE key = 'n5'").pluck().get()!;
  const goodId = db.prepare<[], number>("SELECT id FROM shop_item WHERE name = 'coupon-universal'").pluck().get()!;
  shop.goods.setStock(goodId, STOCK);
  const logins = Array.from({ length: LEARNERS }, (_, index) => {
    const id = accounts.create(String(13_700_000_000 + index));
    workbooks.join(id, bookId);
    // Booked like other changes, so that the log adds up to the balance from its first entry.
    points.book(id, { bizType: 'admin_manual_recharge', cause: 'start', change: GRANT });
    return { id, token: sessions.begin(id, { type: 'mobile', device: 'Test', ip: '127.0.0.1' }) };
  });
  return { bookId, goodId, logins };
}

/**
 * Compares as numbers: the default order is that of text, with 10 before 9.
 */
const sorted = (ids: number[]): number[] => ids.toSorted((one, other) => one - other);

/**
 * Compares all of a learner's rows with what was confirmed, so a row too many fails just like a
 * missing one. Misses are counted first: the ids 7, 7 and 9 become 2 for 7 and 1 for 9, to match
 * wrong_count.
 */
function expectKeptOnce({ db }: House, userId: number, confirmed: Confirmed): void {
  const column = (sql: string, id = userId) => db.prepare(sql).pluck().all(id);
  const pairs = (sql: string, id = userId) => Object.fromEntries(db.prepare(sql).raw().all(id) as [string, unknown][]);
  const diary = (kind: string) =>
    column(`SELECT target_id FROM study_event WHERE user_id = ? AND kind = '${kind}' ORDER BY 1`);
  const learned = sorted(confirmed.learned);

  expect({
    tasks: column('SELECT id FROM learning_task WHERE user_id = ? ORDER BY id'),
    exercises: column('SELECT id FROM exercise_session WHERE user_id = ? ORDER BY id').map((id) => ({
      sessionId: id,
      answers: column('SELECT user_answer FROM exercise_question WHERE session_id = ? ORDER BY no', Number(id)),
    })),
    learned: column('SELECT entry_id FROM learned_word WHERE user_id = ? ORDER BY 1'),
    missed: pairs('SELECT entry_id, wrong_count FROM wrong_word WHERE user_id = ?'),
    papers: column('SELECT id FROM exam_session WHERE user_id = ? ORDER BY id').map((id) => ({
      sessionId: id,
      answers: pairs(
        "SELECT item_id, answer FROM exam_answer WHERE session_id = ? AND verdict IS NOT NULL AND answer <> ''",
        Number(id),
      ),
    })),
    orders: column('SELECT id FROM shop_order WHERE user_id = ? ORDER BY id'),
  }).toEqual({
    ...confirmed,
    learned,
    missed: Object.fromEntries(confirmed.missed.map((id) => [id, confirmed.missed.filter((one) => one === id).length])),
  });

  // What follows from each of them has followed once.
  const judged = confirmed.papers.flatMap(({ answers }) => Object.keys(answers)).length;
  // A request carried out twice would show here: as a second diary entry, a total above the number
  // of judged answers, a second payment, or an order that appears twice because two coupons join
  // it.
  expect({
    diary: [diary('learned'), diary('words')],
    toReview: column('SELECT entry_id FROM word_review WHERE user_id = ? ORDER BY 1'),
    judged: [
      ...column("SELECT TOTAL(amount) FROM study_event WHERE user_id = ? AND kind = 'answers'"),
      ...column('SELECT TOTAL(answered) FROM exam_day WHERE user_id = ?'),
    ],
    paidFor: column("SELECT cause + 0 FROM points_log WHERE user_id = ? AND biz_type = 'mall_redeem' ORDER BY id"),
    delivered: column(
      'SELECT o.id FROM shop_coupon c JOIN shop_order o ON o.id = order_id WHERE o.user_id = ? ORDER BY 1',
    ),
  }).toEqual({
    diary: [learned, learned],
    toReview: learned,
    judged: [judged, judged],
    paidFor: confirmed.orders,
    delivered: confirmed.orders,
  });
}

function expectPointsEqualLog({ points, studyEvents }: House, userId: number): void {
  const { list } = points.log(userId, 'all', { limit: -1, offset: 0 });
  let balance = 0;
  let earned = 0;
  // The log comes newest first, and a running balance needs the oldest first. After a grant of
  // 100000 and a spending of 300 the balance is 99700, while earned stays at 100000.
  for (const { change, balance_after: after } of list.reverse()) {
    balance += change;
    earned += Math.max(change, 0);
    expect(after).toBe(balance);
  }
  expect(points.totals(userId)).toEqual({ balance, earned });
  expect(studyEvents.sum(userId, 'points')).toBe(earned);
}

for (let seed = 1; seed <= SEEDS; seed += 1) {
  test(`a server that is killed again and again keeps all that it confirmed, once (seed ${seed})`, async ({ walk }) => {
    const dataFolder = await walk.newDataFolder();
    const { bookId, goodId, logins } = inHouse(dataFolder, setUp);
    const server = new MortalServer(walk, dataFolder);
    // Each learner has a random source of their own, so their choices do not depend on who is
    // answered first.
    const learners = logins.map(
      ({ id, token }) => new SimulatedLearner(server.senderFor(token), seededRandom(`${seed} ${id}`)),
    );

    let isOver = false;
    const killAgainAndAgain = async (): Promise<void> => {
      const random = seededRandom(String(seed));
      for (let kill = 0; kill < KILLS; kill += 1) await server.killAfter(random() * MOST_ANSWERS_A_LIFE, random() * 10);
      isOver = true;
    };
    const live = async (learner: SimulatedLearner, place: number): Promise<void> => {
      const redeemSome = async (): Promise<void> => {
        for (let piece = 0; piece < 6; piece += 1) await learner.redeem(goodId);
      };
      const pursuits = [() => learner.studyGroup(bookId), () => learner.sitPaper(5), redeemSome];
      // Place 0 starts with studying, 1 with the paper, 2 with redeeming, 3 with studying again.
      // After one turn of each, learners go on while kills are still to come: killAfter waits for
      // answers and would never end without them.
      for (let turn = 0; turn < pursuits.length || !isOver; turn += 1)
        await pursuits[(place + turn) % pursuits.length]!();
    };
    await Promise.all([killAgainAndAgain(), ...learners.map(live)]);
    await server.kill();

    // Kills that interrupted no request would prove nothing about repeated ones.
    expect(server.repeats).toBeGreaterThanOrEqual(KILLS);
    inHouse(dataFolder, (house) => {
      expect(house.db.pragma('quick_check', { simple: true })).toBe('ok');
      logins.forEach(({ id }, place) => {
        expectKeptOnce(house, id, learners[place]!.confirmed);
        expectPointsEqualLog(house, id);
      });
      const sold = learners.flatMap(({ confirmed }) => confirmed.orders).length;
      // If all learners together had 72 orders confirmed, 9928 pieces must be left.
      expect(house.shop.goods.get(goodId).stock_available).toBe(STOCK - sold);
    });
  });
}
