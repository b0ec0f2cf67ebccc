/*
 * Checks which field of a session record decides its clock, and when a question list may be
 * counted. The phone and the server get times far apart, so a result on the wrong clock shows at
 * once.
 */
import { expect, it } from 'vitest';
import { summarizeSubmission } from './answerSheet';
import { resolveExamDeadline } from './examDeadline';

const NOW = 1_800_000_000_000;
const SERVER = 1_700_000_000;

// `server_now` comes in milliseconds in the first row and in seconds in the second. Both must give
// a time on the phone's clock.
it.each([
  [{ expires_at: SERVER + 600, server_now: SERVER * 1000 }, 'expires_at', NOW + 600_000, 0],
  [{ expires_at: SERVER, server_now: SERVER + 9 }, 'expires_at', NOW, 0],
  [{ started_at: SERVER, duration_sec: 1800 }, 'started_at', SERVER * 1000 + 1_800_000, 0],
  [{ time_left_sec: '', remaining_seconds: '90', duration_sec: 1800 }, 'remaining_seconds', NOW + 90_000, 0],
  [90, 'remaining_seconds', NOW + 90_000, 0],
  [{ duration_sec: 60, time_left_sec: true }, 'duration_sec', NOW + 60_000, 0],
  [{ duration_sec: 0, time_left_sec: 90 }, 'started_at_count_up', 0, NOW - 7],
  [{ started_at: SERVER, server_now: SERVER + 30, time_left_sec: null }, 'started_at_count_up', 0, NOW - 30_000],
  [{ started_at: SERVER }, 'cache_deadline', NOW + 5, 0],
])('a session of %j is timed by %s', (record, source, deadlineMs, startedAtMs) => {
  // The cache is offered to each row, yet its deadline decides just the last one. Its start serves
  // the row with a duration of 0, which has no `started_at`.
  const options = { nowMs: NOW, cachedDeadlineMs: NOW + 5, cachedStartedAtMs: NOW - 7 };
  expect(resolveExamDeadline(record, options)).toMatchObject({ source, deadlineMs, startedAtMs });
});

it('counts up from the moment when nothing says more', () => {
  expect(resolveExamDeadline(null, { nowMs: NOW })).toMatchObject({ startedAtMs: NOW, serverAuthoritative: false });
});

it('counts the answers of a session only from a whole list', () => {
  // 'B' and the number 0 count as answers; the empty text, the blanks and `null` do not, hence 2
  // and 3.
  const list = ['B', '', '  ', null, 0].map((user_answer, at) => ({
    question_no: at + 1,
    question_item_id: at + 11,
    user_answer,
  }));
  const summarize = (rows: object[], total_q = rows.length) =>
    summarizeSubmission({ code: 1, msg: '', data: { list: rows, total_q } });
  expect(summarize(list)).toEqual({ total: 5, answered: 2, unanswered: 3 });
  expect(() => summarize(list, 6)).toThrow('exam_submission_summary_unavailable');
  expect(() => summarize([list[0]!, list[0]!])).toThrow('exam_submission_summary_invalid');
  expect(() => summarize([{ question_no: 1, question_item_id: 1 }])).toThrow('exam_submission_summary_invalid');
});
