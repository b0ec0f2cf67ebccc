/*
 * Measures listening under load: how fast the history and the hot order answer once 5,000 learners
 * have histories, and how soon a tapped sentence sounds. The histories are written straight into
 * the house, then one learner asks over HTTP and taps on a phone. That learner owns a share of the
 * rows, so the history asked for has content.
 */
import type { Page } from '@playwright/test';
import type { Walk } from '../../e2e/kit/browser';
import { Install, type Learner, openAt } from '../../e2e/kit/install';
import { Content } from '../../server/content';
import { inTransaction } from '../../server/database/database';
import { percentile, row } from './figures';
import { tapToSoundTimes } from './tapToSound';

const LEARNERS = 5000;
const ROWS_EACH = 20;
const ASKS = 500;

/** Every learner has practised 20 of the materials, as their events would have told it. */
function fillHistories({ house }: Install, asker: Learner): void {
  const { catalogue, history } = house.listen;
  const materials = [
    ...catalogue.all('media').map(({ id, lines }) => ({ target_type: 'scene', id, lines })),
    ...catalogue.all('article').map(({ id, lines }) => ({ target_type: 'article', id, lines })),
  ];
  // One transaction for all 5,000 × 20 = 100,000 events, as a commit for each would make the
  // filling far slower.
  inTransaction(house.db, () => {
    for (let count = 0; count < LEARNERS; count += 1) {
      // Number 0 is the learner who asks later; the others get accounts under numbers such as
      // 13500000001.
      const userId = count ? house.accounts.create(`135${String(count).padStart(8, '0')}`) : asker.id;
      for (let turn = 0; turn < ROWS_EACH; turn += 1) {
        // Each learner starts one material further on: learner 3 takes 3 to 22, wrapping round at
        // the end. The 20 differ as long as there are at least 20 materials.
        const { target_type, id, lines } = materials[(count + turn) % materials.length]!;
        const event = { event_id: '', event_name: 'listen_record_finish', occurred_at: 1_790_000_000 + turn };
        history.follow(userId, { ...event, target_type, target_id: String(id), props: { line_id: lines[0]!.id } });
      }
    }
  });
}

/**
 * One request after another, so each time is that of a single answer with no queue of its own
 * making.
 */
async function answerTimes(learner: Learner, path: string, query = {}): Promise<number[]> {
  const times: number[] = [];
  for (let count = 0; count < ASKS; count += 1) {
    const startedAt = performance.now();
    await learner.get(path, query);
    times.push(performance.now() - startedAt);
  }
  return times;
}

async function playArticle(phone: Page): Promise<void> {
  const page = await openAt(phone, '/pages/listen/article-player?id=5');
  await page.getByRole('button', { name: '播放', exact: true }).click();
  // The second sentence being current shows that playback is under way before the first tap is
  // timed.
  await page.locator('#sent-1[aria-current]').waitFor();
}

export async function benchShadowing(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  // Must come before the histories, which take their materials from the catalogue of this house.
  new Content(install.house).refresh();
  const learner = install.learner();
  fillHistories(install, learner);
  const rows = install.house.db.prepare<[], number>('SELECT COUNT(*) FROM listen_history').pluck().get()!;
  row('history rows', rows, '');
  row('/listen/history, 95th percentile', percentile(await answerTimes(learner, '/listen/history'), 0.95), 'ms');
  const hot = await answerTimes(learner, '/listen/sceneGroups', { order: 'hot' });
  row('/listen/sceneGroups?order=hot, 95th percentile', percentile(hot, 0.95), 'ms');
  // Steps of 17 jump about the article: taps 1, 2 and 3 go to sentences 17, 34 and 1. As 17 and 50
  // share no factor, the 20 taps hit 20 different sentences.
  const taps = await tapToSoundTimes(learner, playArticle, (tap) => `#sent-${(tap * 17) % 50}`);
  row('tap on a sentence to its sound, 95th percentile', percentile(taps, 0.95), 'ms');
}
