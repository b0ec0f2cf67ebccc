/*
 * Times speed study and review against a house started for the run, and reports a median and a
 * 95th percentile for each kind of wait. Taps are timed on a phone page, batches and the queue by
 * requests over HTTP. Each part first brings a learner into the state it needs, outside the
 * timing, then collects milliseconds that go to the same report. All three share one house, and
 * the queue part replaces its dictionary.
 */
import { readFileSync } from 'node:fs';
import type { CompiledEntry } from '../../contract/content';
import { MAX_TASK_WORDS, type LearningTaskRecord } from '../../contract/vocabulary/learning';
import type { ReviewQueuePage } from '../../contract/vocabulary/review';
import type { Walk } from '../../e2e/kit/browser';
import { Install, type Learner, openAt } from '../../e2e/kit/install';
import { testWord } from '../../server/dictionary/testWord';
import { catalogueBook, newToken } from '../../server/learning/testing';
import { scheduleWords } from '../../server/review/testing';
import { replaceDictionary } from './dictionary';
import { median, percentile, row } from './figures';
import { timeToShow } from './timeToShow';

const SCHEDULED_WORDS = 10_000;
const ROUNDS = 40;
const BATCHES = 15;

/** What a learner waits for in a review and in speed study: over HTTP, and from a tap to its colour. */
export async function benchReview(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  await benchTaps(install.learner());
  // The queue comes last, because it swaps the dictionary of the shared house; the two parts
  // before it study a catalogue book with the entries the house started with.
  await benchBatches(install);
  await benchQueue(install.learner());
}

/**
 * A call that fails rejects here too, so it ends the run and leaves no time behind.
 */
async function timed(call: () => Promise<unknown>): Promise<number> {
  const startedAt = performance.now();
  await call();
  return performance.now() - startedAt;
}

function report(name: string, times: number[]): void {
  row(`${name}, median`, median(times), 'ms');
  row(`${name}, 95 %`, percentile(times, 0.95), 'ms');
}

async function benchQueue(learner: Learner): Promise<void> {
  const { house } = learner.install;
  const shipped = JSON.parse(readFileSync('content/compiled/dictionary.json', 'utf8')) as CompiledEntry[];
  // Invented entries are numbered from just above the highest shipped id, so none can take the
  // place of a real one.
  const firstFreeId = Math.max(...shipped.map(({ id }) => id)) + 1;
  // Fills up to the wanted size: 8,000 shipped entries would get 2,000 invented ones. With 10,000
  // or more shipped there is no padding, and the slice below schedules just the first 10,000.
  const padding = Array.from({ length: Math.max(0, SCHEDULED_WORDS - shipped.length) }, (_, at) =>
    testWord({ id: firstFreeId + at, headword: `語${at}`, kana: 'ご', gloss: `词${at}` }),
  );
  const entries = [...shipped, ...padding];
  replaceDictionary(house, entries);
  // All are due: nothing makes the queue longer to sort.
  scheduleWords(
    house,
    learner.id,
    entries.slice(0, SCHEDULED_WORDS).map(({ id }) => id),
  );

  const page = (query: Record<string, string | number>) =>
    learner.get<ReviewQueuePage>('/workbook/learningReviewQueue', { window_days: 7, ...query });
  // This untimed first answer supplies both loops: its token goes along with each page asked for,
  // and its list holds the tasks to submit.
  const { list, queue_token } = await page({});
  const [pages, submissions]: [number[], number[]] = [[], []];
  for (let number = 1; number <= ROUNDS; number += 1)
    pages.push(await timed(() => page({ page: number, queue_token })));
  // Every fourth answer, from the first on, is unknown: 0, 4, 8 and so on, ten of forty. A list
  // shorter than ROUNDS gives fewer submissions. Each has a new client token, so no two share one.
  for (const [at, { entry_id, task_key, business_date }] of list.slice(0, ROUNDS).entries()) {
    const body = { entry_id, task_key, business_date, result: at % 4 ? 'known' : 'unknown', client_token: newToken() };
    submissions.push(await timed(() => learner.post('/workbook/learningReviewSubmit', body)));
  }
  report(`a page of the queue, ${SCHEDULED_WORDS} words due`, pages);
  report('one review of that learner', submissions);
}

/**
 * Raises the daily goal to the largest task, so that a full-sized round can be asked for, and
 * returns the book's id for the request that creates the task.
 */
async function joinWithFullDay(learner: Learner): Promise<number> {
  const book = catalogueBook(learner.install.house, 'n4');
  await learner.post('/workbook/join', { workbook_id: book });
  await learner.post('/study_setting/save', { daily_goal: MAX_TASK_WORDS, guide_speed: 1 });
  return book;
}

async function benchBatches(install: Install): Promise<void> {
  const times: number[] = [];
  for (let count = 0; count < BATCHES; count += 1) {
    // A new learner for each batch, so that none meets a book already begun. Joining and creating
    // the task stay outside the measured time.
    const learner = install.learner();
    const request = { workbook_id: await joinWithFullDay(learner), client_token: newToken() };
    const task = await learner.post<LearningTaskRecord>('/workbook/learningTaskCreate', { ...request, mode: 'speed' });
    // Items 0, 3, 6 and so on become starred new words, the other two thirds simple ones, so a
    // batch mixes both kinds.
    const items = task.entry_ids.map((entry_id, at) =>
      at % 3
        ? { entry_id, mark_type: 'simple', is_star: 0, familiarity: 3 }
        : { entry_id, mark_type: 'newword', is_star: 1, familiarity: 0 },
    );
    times.push(
      await timed(() => learner.post('/workbook/speedSessionSubmit', { ...request, task_id: task.task_id, items })),
    );
  }
  report(`a speed batch of ${MAX_TASK_WORDS} words`, times);
}

/** In the last groups, where the draft that each tap writes holds the rows of all the others. */
async function benchTaps(learner: Learner): Promise<void> {
  await joinWithFullDay(learner);
  const phone = await learner.newPhone();
  const page = await openAt(phone, '/pages/learn/speed');
  const times: number[] = [];
  for (let group = 1; group <= 33; group += 1) {
    // Waiting for the group's heading keeps the taps from landing on the group before.
    await page.getByText(`第 ${group} 组`).waitFor();
    if (group <= 30) await page.getByRole('button', { name: '全部不认识' }).click();
    // Groups 1 to 30 are marked with one button and not timed; groups 31 to 33 are tapped row by
    // row, which gives 3 × 6 = 18 times.
    for (let index = 0; group > 30 && index < 6; index += 1) {
      // The watch starts before the tap, so a quick change of colour is not missed. Rows count
      // from 1 in the selector, but from 0 in nth().
      const shown = timeToShow(phone, { selector: `li:nth-child(${index + 1})[data-verdict="known"]` });
      await page.getByRole('button', { name: '认识', exact: true }).nth(index).click();
      times.push(await shown);
    }
    await page.getByRole('button', { name: '下一组', exact: true }).click();
  }
  report(`tap to coloured row, round of ${MAX_TASK_WORDS} words`, times);
}
