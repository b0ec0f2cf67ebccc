/*
 * Times an account's pages against a database in a temporary folder, where one learner has 10,000
 * rows of each kind and 9,999 others have ten. One function writes a learner's rows through the
 * house's own stores, the other calls it for everybody, begins a session and asks for each path 40
 * times. Requests are injected into the app, so no network time is in the figures. The folder is
 * removed even when a request fails.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ApiEnvelope } from '../../contract/envelope';
import { buildApp } from '../../server/app';
import { businessDay } from '../../server/clock';
import { inTransaction } from '../../server/database/database';
import { type House, openHouse } from '../../server/house';
import { readSettings } from '../../server/settings';
import { median, percentile, row } from './figures';

const LEARNERS = 10_000;
const ROWS = 10_000;
const ROWS_OF_OTHERS = 10;
const ROUNDS = 40;

/**
 * The keys are printed as labels. Half of the 10,000 bookings are spent points, so 5000 rows at 20
 * a page end on page 250.
 */
const answers = {
  'points, the account': '/points/account',
  'points, the first page of the log': '/points/log/type/all/page/1/page_size/20',
  'points, the last page of what was spent': '/points/log/type/spend/page/250/page_size/20',
  'messages, the first page': '/notification/list?category=all',
  'messages, the last page of replies': '/notification/list?category=reply&page=250',
  'messages, the unread counts': '/notification/unreadCount',
  achievements: '/achievement/list',
};

/** Days lie apart, so that the achievements for streaks stay locked and are measured at every request. */
function fill({ clock, comments, notifications, points, studyEvents }: House, userId: number, rows: number): void {
  for (let at = 0; at < rows; at++) {
    const isEven = at % 2 === 0;
    // Steps of two days over 500 values: row 0 lies at -2, row 499 at -1000, and row 500 at -2
    // again.
    const day = businessDay(clock, -2 - 2 * (at % 500));
    points.book(userId, { bizType: 'pk_win', cause: at, change: isEven ? 2 : 0 });
    notifications.add(userId, { category: isEven ? 'reply' : 'notice', bizType: 'notice', content: '消息'.repeat(30) });
    comments.add({ entryId: 1, userId, content: `评论 ${at}` });
    for (const kind of ['words', 'reviews', 'answers', 'listened'] as const)
      studyEvents.add(userId, { kind, day, amount: 1 });
  }
}

/** One learner of many years among many others. */
export async function benchAccount(): Promise<void> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'varnelo-bench-'));
  const house = openHouse(readSettings({ VARNELO_DATA: dataFolder }));
  const app = await buildApp(house);
  try {
    const learner = house.accounts.create('13900000001');
    inTransaction(house.db, () => {
      fill(house, learner, ROWS);
      // Written as credits first: each booking that spends looks at all achievements.
      house.db.prepare('UPDATE points_log SET change = -1 WHERE change = 0').run();
      // Has to come after the update, which touches every row with a change of 0: the odd rows of
      // these learners stay at 0.
      for (let count = 1; count < LEARNERS; count++) fill(house, house.accounts.create(null), ROWS_OF_OTHERS);
    });
    const token = house.sessions.begin(learner, { type: 'mobile', device: 'Bench', ip: '127.0.0.1' });

    for (const [name, path] of Object.entries(answers)) {
      const times = [];
      for (let round = 0; round < ROUNDS; round++) {
        const startedAt = performance.now();
        const { code, msg } = (await app.inject({ url: `/api${path}`, headers: { token } })).json<ApiEnvelope>();
        // An error may be answered sooner than a page, and would pass for a good time.
        if (code !== 1) throw new Error(`${path}: ${msg}`);
        times.push(performance.now() - startedAt);
      }
      row(`${name}, median`, median(times), 'ms');
      row(`${name}, 95 of 100`, percentile(times, 0.95), 'ms');
    }
  } finally {
    await app.close();
    house.db.close();
    rmSync(dataFolder, { recursive: true });
  }
}
