/*
 * Drives the preparation runner against a scripted server and a fake clock. Both endpoints draw
 * from one queue of answers and log their name and the time, so a test can compare the whole
 * sequence of calls with exact milliseconds. A failed run is turned into a plain value, which lets
 * one expectation cover tasks and errors alike.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PreparationRunner, type PreparationRunnerOptions } from './preparationRunner';
import { newPreparationReference } from './requestReference';

// The clock starts at 0, so the times in the call log are milliseconds since the run began.
beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const busy = { statusCode: 503 };
const state = (name: string, changes = {}) => ({
  code: 1,
  msg: '',
  data: { prepare_id: 7, attempt_no: 2, state: name, ...changes },
});
const ready = state('ready', { task: { task_id: 1 } });

/** The server gives these answers in turn; one without `data` is a failure. */
function run(answers: object[], options: Partial<PreparationRunnerOptions> = {}) {
  const calls: string[] = [];
  const endpoint = (name: string) => async () => {
    // Logged before the answer is looked at, so calls that fail are in the list too.
    calls.push(`${name} at ${Date.now()}`);
    const answer = answers.shift()!;
    if (!('data' in answer)) throw answer;
    return answer as typeof ready;
  };
  const runner = new PreparationRunner({
    api: { learningTaskPrepare: endpoint('prepare'), learningTaskPreparationState: endpoint('poll') },
    assertCurrent: () => {},
    onProgress: () => {},
    onReference: () => {},
    ...options,
  });
  const request = { key: 'k', token: 'daily_token', extraCount: 0 };
  const reference = newPreparationReference(request, { businessDate: '', restartGeneration: 0 });
  // The catch is attached at once; otherwise a failure during the timer runs would count as an
  // unhandled rejection.
  const outcome = runner.run({}, reference).catch((failure: unknown) => failure);
  return { runner, calls, outcome, end: () => vi.runAllTimersAsync().then(() => outcome) };
}

it('polls at the pace that the server asks for, within bounds, until the task is there', async () => {
  // 50 is raised to 500, 10000 is cut to 3000, and 0 counts as no wish and becomes 1000. Added up,
  // the polls fall at 500, 3500 and 4500.
  const waits = [50, 10_000, 0].map((retry_after_ms) => state('preparing', { retry_after_ms }));
  const { calls, end } = run([...waits, ready]);
  expect(await end()).toEqual({ task_id: 1 });
  expect(calls).toEqual(['prepare at 0', 'poll at 500', 'poll at 3500', 'poll at 4500']);
});

it('tries a failing network three times, and counts anew after each answer', async () => {
  // The retries wait 800 and then 1600. The queued answer at 2400 resets the count and brings a
  // wait of 1000, so polling starts at 3400 and gets its own three tries. The last answer is not
  // reached.
  const { calls, end } = run([busy, busy, state('queued'), busy, busy, busy, ready]);
  expect(await end()).toBe(busy);
  expect(calls).toEqual([
    'prepare at 0',
    'prepare at 800',
    'prepare at 2400',
    'poll at 3400',
    'poll at 4200',
    'poll at 5800',
  ]);
});

it('takes an answer that is already on its way in the place of its first request, once', async () => {
  // The early request does not pass through the endpoints and so is not logged. Its failure uses
  // up the first try, and the first logged call is the retry after 800.
  const { calls, end } = run([ready], { firstResponse: Promise.reject(busy) });
  await end();
  expect(calls).toEqual(['prepare at 800']);
});

it('asks nothing while its page is hidden, and at once when it shows again', async () => {
  const { runner, calls, end } = run([state('queued'), ready]);
  // Stops 400 into a wait of 1000. After the resume at 10400 the poll goes out immediately,
  // without the remaining 600.
  await vi.advanceTimersByTimeAsync(400);
  runner.pause();
  await vi.advanceTimersByTimeAsync(10_000);
  runner.resume();
  await end();
  expect(calls).toEqual(['prepare at 0', 'poll at 10400']);
});

it('ends at once when its page is gone', async () => {
  const { runner, outcome } = run([state('queued'), ready]);
  await vi.advanceTimersByTimeAsync(400);
  runner.dispose();
  // No timer is advanced after the dispose, so the outcome can only settle if dispose itself wakes
  // the wait.
  expect(await outcome).toMatchObject({ message: '学习页面已变化，请重新进入' });
});

it.each([
  [{ code: 0, msg: 'workbook_not_found' }, { msg: 'workbook_not_found' }],
  [state('preparing', { prepare_id: 8 }), { message: '学习准备状态已变化，请返回重新进入' }],
  [state('preparing', { attempt_no: 1 }), { message: '学习准备状态已变化，请返回重新进入' }],
  [state('ready'), { message: '学习准备结果暂不可用，请重试' }],
  [state('preparing', { processed_count: -1 }), { message: '学习准备进度暂不可用，请重试' }],
  [
    state('failed', { retryable: 1 }),
    { message: '本轮单词准备失败，请点击重新加载', code: 'learning_preparation_failed' },
  ],
  [state('superseded', { error_code: 'newer' }), { message: '已开始新的学习任务，请返回重新进入', code: 'newer' }],
])('gives up after %j', async (answer, failure) => {
  // The queued answer makes preparation 7, attempt 2 the known one, which the rows are measured
  // against. The ready answer at the end would give a task if the runner wrongly went on.
  expect(await run([state('queued'), answer, ready]).end()).toMatchObject(failure);
});
