import type { Walk } from '../../e2e/kit/browser';
import { startDevApp, stopDevApps } from '../../e2e/kit/devApp';
import type * as InPage from '../../e2e/inPage/enterClassic';
import { Install, openAt } from '../../e2e/kit/install';
import { catalogueBook } from '../../server/learning/testing';
import { median, row } from './figures';

const ENTRIES = 9;

/** From the tap on the home to the first card of a task of 30 words. It takes the development build, whose modules can be called one by one. */
export async function benchFirstCard(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const learner = install.learner();
  await learner.post('/workbook/join', { workbook_id: catalogueBook(install.house, 'n5') });
  await learner.post('/study_setting/save', { guide_practice_goal: 1, guide_practice_mode: 1 });
  walk.afterwards(stopDevApps);
  const phone = await learner.newPhone({}, await startDevApp(walk, install.address));
  const confirmed = phone.waitForResponse(/learningTaskPrepareClassicGroup/);
  await openAt(phone, '/pages/practice/index');
  await confirmed;

  const enter = (entry: InPage.Entry): Promise<number> =>
    phone.evaluate(async ([module, given]) => ((await import(module)) as typeof InPage).enterClassic(given), [
      '/e2e/inPage/enterClassic.ts',
      entry,
    ] as const);
  // The first entry fetches the code of the page.
  await enter({ accelerated: true, latencyMs: 0 });

  for (const latencyMs of [0, 150]) {
    for (const accelerated of [true, false]) {
      const times: number[] = [];
      for (let entry = 0; entry < ENTRIES; entry += 1) times.push(await enter({ accelerated, latencyMs }));
      row(
        `first card ${accelerated ? 'with' : 'without'} accelerators, ${latencyMs} ms a request`,
        median(times),
        'ms',
      );
    }
  }
}
