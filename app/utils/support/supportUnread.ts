/*
 * Keeps the unread counts of customer service for the current login in one module-wide state and
 * tells listeners when they change. Fetching, marking as read and subscribing first compare the
 * stored token with the owner of the counts, and a change of login clears them. Each request
 * remembers the token and `epoch` it started with, and its answer is applied only if both still
 * hold. Polling is a timer that forces a fetch while the app is in the foreground.
 */
import type { ApiEnvelope } from '../../../contract/envelope';
import type { SupportReadAnswer, SupportUnread } from '../../../contract/support';
import type { KeyValueStore } from '../../../platform/platform';
import { readToken } from '../login/storedLogin';
import { type FieldsOf, isRecord } from '../records/fields';
import { wholePart } from '../records/numbers';

/** What the store asks of the server: `supportApi`, or a test's own. */
interface SupportUnreadApi {
  /**
   * Both calls are optional. Without this one a fetch answers with the counts at hand; without
   * `markRead`, marking fails.
   */
  unreadCount?(params: Record<string, unknown>): Promise<ApiEnvelope>;
  markRead?(body: Record<string, unknown>): Promise<ApiEnvelope>;
}

interface SupportUnreadSnapshot {
  unreadCount: number;
  latestReplyTime: number;
  latestNotificationId: number;
}

interface SupportMarkReadResult extends SupportUnreadSnapshot {
  ok: boolean;
  /** Messages that the server marked read. */
  affected: number;
}

type Listener = (snapshot: SupportUnreadSnapshot) => void;

const POLL_INTERVAL_MS = 15_000;
/** An answer this young serves the next unforced question. */
const FRESH_MS = 3000;

/** Unread replies of the customer service. The counts belong to one login; every answer of an older `epoch` is ignored. */
const supportUnreadState = {
  ownerToken: '',
  counts: { unreadCount: 0, latestReplyTime: 0, latestNotificationId: 0 } as SupportUnreadSnapshot,
  epoch: 0,
  lastFetchedAt: 0,
  inFlight: null as { token: string; sessionId: string; epoch: number; result: Promise<SupportUnreadSnapshot> } | null,
  foreground: false,
  pollTimer: undefined as ReturnType<typeof setInterval> | undefined,
};

export const supportUnreadListeners = new Set<Listener>();

/**
 * A copy, so that a listener or caller who changes it does not change the shared counts.
 */
const snapshot = (): SupportUnreadSnapshot => ({ ...supportUnreadState.counts });

/**
 * A listener that throws is logged and must not keep the others from hearing, nor break the fetch
 * that brought the counts.
 */
function tell(listener: Listener): void {
  try {
    listener(snapshot());
  } catch (error) {
    console.error('[supportUnread] a listener failed', error);
  }
}

function setCounts(counts: SupportUnreadSnapshot): void {
  // The new counts are stored before anyone is told, because `tell` takes its snapshot from the
  // state.
  const before = supportUnreadState.counts;
  supportUnreadState.counts = counts;
  const changed = (Object.keys(counts) as (keyof SupportUnreadSnapshot)[]).some(
    (field) => counts[field] !== before[field],
  );
  if (changed) supportUnreadListeners.forEach(tell);
}

function stopPolling(): void {
  clearInterval(supportUnreadState.pollTimer);
  supportUnreadState.pollTimer = undefined;
}

function resetSupportUnreadOwner(token: string): void {
  // The raised `epoch` makes requests under way worthless, and `lastFetchedAt` of 0 lets the next
  // unforced fetch ask at once. All this is set before the counts, since listeners may call back
  // into the store.
  Object.assign(supportUnreadState, {
    ownerToken: token,
    lastFetchedAt: 0,
    inFlight: null,
    epoch: supportUnreadState.epoch + 1,
  });
  setCounts({ unreadCount: 0, latestReplyTime: 0, latestNotificationId: 0 });
}

/** Gives the token that the counts belong to from now on. */
function checkSupportUnreadOwner(storage: KeyValueStore): string {
  const token = readToken(storage);
  if (token && token !== supportUnreadState.ownerToken) resetSupportUnreadOwner(token);
  if (!token) {
    stopPolling();
    const { ownerToken, counts } = supportUnreadState;
    // Without this condition, each call while logged out would raise `epoch` again with nothing
    // left to clear.
    if (ownerToken || counts.unreadCount || counts.latestNotificationId) resetSupportUnreadOwner('');
  }
  return token;
}

function applySupportUnread(data: FieldsOf<SupportUnread>): void {
  // Callers must have checked token and `epoch` before. Failed requests never get here, so they do
  // not count as fresh.
  supportUnreadState.lastFetchedAt = Date.now();
  setCounts({
    unreadCount: wholePart(data.unread_count),
    latestReplyTime: wholePart(data.latest_reply_time),
    latestNotificationId: wholePart(data.latest_notification_id),
  });
}

/** The listener hears the counts at once and whenever they change. Answers with the way to stop. */
export function subscribeSupportUnread(listener: Listener, storage: KeyValueStore): () => void {
  supportUnreadListeners.add(listener);
  // The listener is already added, so if this clears the counts of another login it hears the
  // change here and the same counts once more below.
  checkSupportUnreadOwner(storage);
  tell(listener);
  return () => void supportUnreadListeners.delete(listener);
}

/** Never fails: whatever goes wrong, the counts stay as they are. */
export async function fetchSupportUnread(
  api: SupportUnreadApi,
  storage: KeyValueStore,
  options: { force?: boolean; sessionId?: string; minIntervalMs?: number } = {},
): Promise<SupportUnreadSnapshot> {
  const token = checkSupportUnreadOwner(storage);
  if (!token || !api.unreadCount) return snapshot();
  const { force = false, sessionId = '', minIntervalMs = FRESH_MS } = options;
  // Read after the owner check, which may have raised `epoch` and dropped the request under way.
  const { inFlight, epoch, lastFetchedAt } = supportUnreadState;
  // Holds for forced calls too. Another session starts a request of its own.
  if (inFlight?.token === token && inFlight.sessionId === sessionId && inFlight.epoch === epoch) return inFlight.result;
  // A negative interval becomes 0, so no answer is fresh; NaN or Infinity falls back to the
  // default.
  const minimum = Number.isFinite(minIntervalMs) ? Math.max(0, minIntervalMs) : FRESH_MS;
  // 2999 ms after an answer the counts are still given as they are; at 3000 ms the server is
  // asked.
  if (!force && lastFetchedAt > 0 && Date.now() - lastFetchedAt < minimum) return snapshot();

  const ask = async (): Promise<SupportUnreadSnapshot> => {
    try {
      const answer = await api.unreadCount?.(sessionId ? { session_id: sessionId } : {});
      // Checked after the wait, since a new login or a marking as read may have come in between.
      const isCurrent = readToken(storage) === token && supportUnreadState.epoch === epoch;
      if (isCurrent && answer?.code === 1 && isRecord<SupportUnread>(answer.data)) applySupportUnread(answer.data);
    } catch {
      // The next fetch tells.
    }
    // A later fetch may have taken the place by now; only its own entry may be cleared.
    if (supportUnreadState.inFlight === fetch) supportUnreadState.inFlight = null;
    return snapshot();
  };
  // `ask` starts a step later, when `fetch` exists and is registered. Started directly, a call
  // that threw at once would reach `fetch` before it was set.
  const fetch = { token, sessionId, epoch, result: Promise.resolve().then(ask) };
  supportUnreadState.inFlight = fetch;
  return fetch.result;
}

export async function markSupportRead(
  api: SupportUnreadApi,
  storage: KeyValueStore,
  { sessionId = '', upToId }: { sessionId?: string; upToId?: number | string } = {},
): Promise<SupportMarkReadResult> {
  // A function, so that the counts are those at the moment of failure, not at the start.
  const failed = (): SupportMarkReadResult => ({ ok: false, affected: 0, ...snapshot() });
  const token = checkSupportUnreadOwner(storage);
  if (!token || !api.markRead) return failed();
  // A fetch that is under way would bring back the counts of before.
  const epoch = ++supportUnreadState.epoch;
  // The next fetch must ask anew rather than join a request whose answer will be ignored.
  supportUnreadState.inFlight = null;
  try {
    // A limit of 0 still counts as one; only a missing or empty one is left out. Text such as "6"
    // is sent as the number 6.
    const hasLimit = upToId !== undefined && upToId !== '';
    const answer = await api.markRead({
      ...(sessionId && { session_id: sessionId }),
      ...(hasLimit && { up_to_id: Number(upToId) }),
    });
    // Of two markings that overlap, the earlier one ends as failed, because the later one raised
    // `epoch`.
    const isCurrent = readToken(storage) === token && supportUnreadState.epoch === epoch;
    if (!isCurrent || answer.code !== 1 || !isRecord<SupportReadAnswer>(answer.data)) return failed();
    applySupportUnread(answer.data);
    // A negative or unreadable number of messages is reported as 0.
    return { ok: true, affected: Math.max(0, Number(answer.data.affected) || 0), ...snapshot() };
  } catch {
    return failed();
  }
}

/** Polls while the app is in the foreground. */
export function setSupportUnreadForeground(
  on: boolean,
  api: SupportUnreadApi,
  storage: KeyValueStore,
  { pollIntervalMs = POLL_INTERVAL_MS, sessionId }: { pollIntervalMs?: number; sessionId?: string } = {},
): void {
  supportUnreadState.foreground = on;
  // The old timer goes first, so calling this repeatedly leaves one timer at most.
  stopPolling();
  if (!on) return;

  const fetch = () => void fetchSupportUnread(api, storage, { force: true, ...(sessionId && { sessionId }) });
  fetch();
  // An interval of 0 or less means a single fetch without polling; one that is not finite gives
  // the default.
  const interval = Number.isFinite(pollIntervalMs) ? Math.max(0, pollIntervalMs) : POLL_INTERVAL_MS;
  if (interval === 0) return;
  supportUnreadState.pollTimer = setInterval(() => {
    // When the login has gone, the owner check itself stops the timer and clears the counts, so
    // nothing more is fetched.
    if (!supportUnreadState.foreground) stopPolling();
    else if (checkSupportUnreadOwner(storage)) fetch();
  }, interval);
}

/**
 * Listeners stay subscribed and hear the counts drop to 0. `epoch` goes on counting rather than
 * starting over, so answers from before the reset cannot match.
 */
export function resetSupportUnread(): void {
  stopPolling();
  supportUnreadState.foreground = false;
  resetSupportUnreadOwner('');
}

/** The number on a badge; empty for none. */
export function formatUnreadBadge(count: unknown): string {
  const whole = Math.floor(Number(count) || 0);
  if (whole <= 0) return '';
  return whole > 99 ? '99+' : String(whole);
}
