/*
 * Decides from a session record whether its clock counts down to a deadline or up from a start,
 * and gives that moment on the phone's clock. Fields are first read into milliseconds or plain
 * numbers, then tried in a fixed order, with cached times and the present moment as fallbacks.
 * Nothing is stored here: the caller passes in what it has cached.
 */
import type { ExamSessionRecord } from '../../../../contract/exam/session';
import { type FieldsOf, isRecord } from '../../records/fields';
import type { SessionId } from './answerQueue';

/** Times are those of the phone's own clock, however wrong that is. */
interface ExamDeadline {
  /** 0 when the clock counts up. */
  deadlineMs: number;
  /** 0 when it counts down. */
  startedAtMs: number;
  /** `false` when only what was cached, or the moment itself, was to go by. */
  serverAuthoritative: boolean;
  source:
    | 'expires_at'
    | 'started_at'
    | 'remaining_seconds'
    | 'duration_sec'
    | 'started_at_count_up'
    | 'cache_deadline'
    | 'cache_started_at'
    | 'local_started_at';
  remainingSeconds: number | null;
}

interface DeadlineOptions {
  nowMs?: number;
  /** When the record was asked for. */
  observedAtMs?: number;
  cachedDeadlineMs?: unknown;
  cachedStartedAtMs?: unknown;
}

/** Smaller times are seconds. */
const FIRST_TIME_IN_MS = 1_000_000_000_000;

export const examDeadlineKey = (sessionId: SessionId): string => `exam_deadline_${sessionId}`;
export const examStartKey = (sessionId: SessionId): string => `exam_start_${sessionId}`;

function numberOf(value: unknown): number | undefined {
  // `Number` would turn a blank text into 0 and `true` into 1, so both are kept out and count as
  // absent.
  const readable = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return readable && Number.isFinite(Number(value)) ? Number(value) : undefined;
}

/** 0 when absent. */
function timeOf(value: unknown): number {
  // A negative time becomes 0, which the callers take for absent. 1,700,000,000 is below the limit
  // and is multiplied by 1000.
  const time = Math.max(0, numberOf(value) ?? 0);
  return Math.floor(time >= FIRST_TIME_IN_MS ? time : time * 1000);
}

/** What the clock of a session counts, by its record; a bare number is the seconds left. */
export function resolveExamDeadline(payload: unknown, options: DeadlineOptions = {}): ExamDeadline {
  // A bare `null` becomes `undefined`, since a `null` in `time_left_sec` has a meaning of its own
  // below.
  const record: FieldsOf<ExamSessionRecord, 'remaining_seconds'> = isRecord<ExamSessionRecord>(payload)
    ? payload
    : { time_left_sec: payload ?? undefined };
  const { nowMs = Date.now(), observedAtMs = nowMs } = options;
  const expiresAt = timeOf(record.expires_at);
  const startedAt = timeOf(record.started_at);
  const serverNow = timeOf(record.server_now);
  const cachedStart = timeOf(options.cachedStartedAtMs);
  const cachedDeadline = timeOf(options.cachedDeadlineMs);
  const durationSec = numberOf(record.duration_sec);
  const timesLeft = [record.time_left_sec, record.remaining_seconds];
  const leftSec = numberOf(timesLeft[0]) ?? numberOf(timesLeft[1]);

  const down = (deadlineMs: number, source: ExamDeadline['source']): ExamDeadline => ({
    deadlineMs,
    startedAtMs: 0,
    serverAuthoritative: source !== 'cache_deadline',
    source,
    remainingSeconds: Math.max(0, Math.ceil((deadlineMs - nowMs) / 1000)),
  });
  const up = (startedAtMs: number, source: ExamDeadline['source'] = 'started_at_count_up'): ExamDeadline => ({
    deadlineMs: 0,
    startedAtMs,
    serverAuthoritative: source === 'started_at_count_up',
    source,
    remainingSeconds: null,
  });
  const after = (time: number, seconds: number) => time + Math.max(0, Math.floor(seconds * 1000));
  // With a server time, just the span up to the deadline is used: one 600 seconds after
  // `server_now` ends 600,000 ms after `observedAtMs`, whatever the phone's clock shows.
  const onOwnClock = (deadline: number) => (serverNow ? observedAtMs + Math.max(0, deadline - serverNow) : deadline);
  const ownStart = startedAt && serverNow ? observedAtMs - Math.max(0, serverNow - startedAt) : startedAt;

  // The first line that applies wins, so the order of these lines is the rule of precedence.
  if (expiresAt) return down(onOwnClock(expiresAt), 'expires_at');
  // Must precede the seconds left: a duration of 0 counts up even when `time_left_sec` is 90.
  if (durationSec !== undefined && durationSec <= 0) return up(ownStart || cachedStart || observedAtMs);
  if (durationSec && startedAt) return down(onOwnClock(after(startedAt, durationSec)), 'started_at');
  if (leftSec !== undefined) return down(after(observedAtMs, leftSec), 'remaining_seconds');
  if (durationSec) return down(after(observedAtMs, durationSec), 'duration_sec');
  // An explicit `null` says that no time limit is running. When the field is merely absent, a
  // cached deadline is tried before the start.
  if (startedAt && timesLeft.includes(null)) return up(ownStart);
  if (cachedDeadline) return down(cachedDeadline, 'cache_deadline');
  if (startedAt) return up(startedAt);
  return cachedStart ? up(cachedStart, 'cache_started_at') : up(observedAtMs, 'local_started_at');
}
