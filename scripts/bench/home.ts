import { Agent } from 'node:http';
import type { Walk } from '../../e2e/kit/browser';
import { Install } from '../../e2e/kit/install';
import { businessDay } from '../../server/clock';
import { inTransaction } from '../../server/database/database';
import { type House, openHouse } from '../../server/house';
import { catalogueBook } from '../../server/learning/testing';
import { learnNext } from '../../server/statistics/testing';
import { answerTime, median, percentile, row } from './figures';

const LEARNERS = 10_000;
const EVENTS_OF_OTHERS = 200;
const EVENTS = 10_000;
const DAY_MS = 86_400_000;
const ROUNDS = 60;

/** Others have words and points on each of the last hundred days. */
function addOthers({ db, clock }: House): void {
  db.prepare(
    `WITH RECURSIVE count (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM count WHERE n < ?)
     INSERT INTO user (nickname, createtime, updatetime) SELECT 'bench', 0, 0 FROM count`,
  ).run(LEARNERS);
  db.prepare(
    `WITH RECURSIVE count (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM count WHERE n < ?)
     INSERT INTO study_event (user_id, day, kind, amount)
     SELECT id, date(?, '-' || (n / 2) || ' days'), IIF(n % 2, 'words', 'points'), 1 + (id * 7919 + n * id) % 53
     FROM user CROSS JOIN count WHERE nickname = 'bench'`,
  ).run(EVENTS_OF_OTHERS, businessDay(clock));
}

/** Ten new words and thirty reviews a day, through one book after the other. */
function study({ settings, db }: House, userId: number): void {
  let daysAgo = EVENTS / 50;
  const house = openHouse(settings, { now: () => Date.now() - daysAgo * DAY_MS }, db);
  const books = ['n5', 'n4', 'n3'];
  const known: number[] = [];
  for (let fresh: number[] = []; daysAgo-- > 0; known.push(...fresh)) {
    if (fresh.length < 10 && books.length > 0) house.workbooks.join(userId, catalogueBook(house, books.shift()!));
    fresh = learnNext(house, userId, 10);
    for (let review = 0; review < 30; review += 1) {
      const targetId = known[(daysAgo * 30 + review) % known.length] ?? fresh[0];
      house.studyEvents.add(userId, { kind: 'reviews', amount: 1, targetId });
    }
  }
}

/** What the home, the statistics and the leaderboard ask, over HTTP, for a learner of long standing among many. */
export async function benchHome(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const { house } = install;
  const { id, token } = install.learner();
  inTransaction(house.db, () => {
    study(house, id);
    addOthers(house);
  });
  const count = (where: string) => Number(house.db.prepare(`SELECT COUNT(*) FROM study_event ${where}`).pluck().get());
  row('events of the learner', count(`WHERE user_id = ${id}`), '');
  row('events of all', count(''), '');

  const paths = [
    '/workbook/current',
    '/workbook/my?page_size=3',
    '/learning/stats',
    '/learning/dashboard',
    `/learning/calendar?month=${businessDay(house.clock).slice(0, 7)}`,
    '/user/stats',
    '/leaderboard/preview',
    '/leaderboard/board',
    '/leaderboard/board?metric=points&period=week',
  ];
  const agent = new Agent({ keepAlive: true });
  walk.afterwards(async () => agent.destroy());
  for (const path of paths) {
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1)
      times.push(await answerTime(`${install.address}/api${path}`, agent, { headers: { token } }));
    row(`${path}, median`, median(times), 'ms');
    row(`${path}, 95 of 100`, percentile(times, 0.95), 'ms');
  }
}
