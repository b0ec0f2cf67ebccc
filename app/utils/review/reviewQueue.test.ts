/*
 * Exercises the review queue walk and the receipt check against answers built in memory, so no
 * server or storage takes part. A fake API hands out prepared pages in order and records the
 * queries it was sent, which lets a test check both the collected words and the requests behind
 * them. The receipt cases echo one submission back with some fields changed, then expect either a
 * confirmed judgement or a refusal.
 */
import { describe, expect, it } from 'vitest';
import type { ApiEnvelope } from '../../../contract/envelope';
import type { Parameters } from '../../api/request/request';
import { collectReviewQueue } from './reviewQueue';
import { readReviewReceipt } from './reviewReceipt';

const DAY = '2026-12-01';
const granted = (data: object) => ({ code: 1, msg: '', data }) as ApiEnvelope;
const row = (entry_id: number, fields = {}) => ({ entry_id, engine: 'v1', task_key: `k${entry_id}`, ...fields });
const recovery = { engine: 'legacy_recovery', task_kind: 'legacy_recovery', business_date: DAY, due: 1 };

function queueOf(...pages: object[]) {
  const asked: Parameters[] = [];
  const learningReviewQueue = async (query: Parameters = {}) => {
    // `push` returns the new length, so with three pages the first two calls say that more follows
    // and the third does not. The page's own fields are spread last and can override these
    // defaults.
    const has_more = asked.push(query) < pages.length;
    return granted({ engine_enabled: 1, business_date: DAY, queue_token: 't', has_more, ...pages[asked.length - 1] });
  };
  return { asked, learningReviewQueue };
}

describe('the walk over the queue', () => {
  it('takes each word once, and asks for no page more than the count needs', async () => {
    // The empty third page keeps `has_more` true on the second: the walk must stop because it
    // holds three words, not because the pages ran out.
    const api = queueOf({ list: [row(1), row(2)], v1_due_count: 9 }, { list: [row(2), row(3), row(4)] }, {});
    expect(await collectReviewQueue(api, { count: 3 })).toMatchObject({
      v1_due_count: 9,
      list: [1, 2, 3].map((id) => row(id)),
    });
    expect(api.asked.map((query) => [query['page'], query['queue_token']])).toEqual([
      [1, ''],
      [2, 't'],
    ]);
  });

  it('passes over words of an older schedule that cannot be answered', async () => {
    const list = [row(1, { engine: 'legacy' }), row(2, { ...recovery, task_kind: 'other' }), row(3, recovery), row(4)];
    const queue = await collectReviewQueue(queueOf({ list }), { count: 'all', actionableOnly: true });
    expect(queue.list).toEqual(list.slice(2));
  });

  // A trailing page makes the one before it announce more, without which the pagination cases
  // would simply end well.
  it.each([
    ['learning_v1_disabled', [{ engine_enabled: 0 }]],
    ['review_business_date_changed', [{ list: [row(1)] }, { business_date: '2026-12-02' }]],
    ['review_pagination_invalid', [{ list: [] }, {}]],
    ['review_pagination_invalid', [{ list: [row(1)], queue_token: '' }, {}]],
    ['review_recovery_task_invalid', [{ list: [row(1, { ...recovery, due: 0 })] }]],
  ])('fails with %s', async (code, pages) => {
    await expect(collectReviewQueue(queueOf(...pages), { actionableOnly: true })).rejects.toThrow(code);
  });

  it('drops an answer that arrives for another login', async () => {
    const api = queueOf({ list: [row(1)] });
    // True before the request and false once it is recorded, so the check after the answer is the
    // one that fails.
    const guard = () => api.asked.length === 0;
    await expect(collectReviewQueue(api, { guard })).rejects.toThrow('review_context_changed');
  });
});

describe('a receipt', () => {
  const sent = { entry_id: 7, result: 'unknown', task_key: 'k7', business_date: DAY } as const;

  it.each([
    [
      { entry_id: '7', requeue_same_day: 1, next_task_key: 'again' },
      { nextTaskKey: 'again', nodeCompleted: false },
    ],
    [
      { next_task_key: 'unasked', outcome: 'review_stage_completed' },
      { nextTaskKey: '', nodeCompleted: true },
    ],
    [{ counted_as_review_completed_today: 1 }, { outcome: '', nodeCompleted: true }],
  ])('with %o confirms the judgement', (fields, confirmed) => {
    expect(readReviewReceipt(granted({ ...sent, ...fields }), sent)).toMatchObject(confirmed);
  });

  // The last case asks for a second pass but names no task for it.
  it.each([
    { entry_id: 8 },
    { result: 'known' },
    { task_key: 'k8' },
    { business_date: '2026-12-02' },
    { requeue_same_day: 1 },
  ])('with %o confirms nothing', (fields) => {
    expect(() => readReviewReceipt(granted({ ...sent, ...fields }), sent)).toThrow('review_receipt_invalid');
  });
});
