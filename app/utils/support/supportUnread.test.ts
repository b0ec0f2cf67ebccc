import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ApiEnvelope } from '../../../contract/envelope';
import { newPhone } from '../../testing/openPage';
import {
  fetchSupportUnread,
  formatUnreadBadge,
  markSupportRead,
  resetSupportUnread,
  setSupportUnreadForeground,
  subscribeSupportUnread,
} from './supportUnread';

beforeEach(() => void vi.useFakeTimers());
// The reset comes first, so that a polling timer is cleared by the same fake clock that made it.
afterEach(() => {
  resetSupportUnread();
  vi.useRealTimers();
});

const answer = (unread_count: unknown, more = {}): ApiEnvelope => ({
  code: 1,
  msg: '',
  data: { unread_count, latest_reply_time: 5, latest_notification_id: 6, ...more },
});

/**
 * Subscribing tells the counts at once, which is why `heard` starts with a 0 in the tests below.
 */
function openSupport() {
  const { storage } = newPhone().platform;
  const api = { unreadCount: vi.fn(async () => answer(2)), markRead: vi.fn(async () => answer(0, { affected: 2 })) };
  const heard: number[] = [];
  const unsubscribe = subscribeSupportUnread(({ unreadCount }) => heard.push(unreadCount), storage);
  return { storage, api, heard, unsubscribe };
}

it('asks again after three seconds, at once when forced, and never twice at a time', async () => {
  const { storage, api } = openSupport();
  // Being forced does not start a second request while one for the same session is under way: both
  // calls share it.
  const [first, second] = [fetchSupportUnread(api, storage), fetchSupportUnread(api, storage, { force: true })];
  expect(await first).toEqual({ unreadCount: 2, latestReplyTime: 5, latestNotificationId: 6 });
  await second;
  // One millisecond short of the three seconds, so the counts are still fresh and the server is
  // not asked.
  vi.advanceTimersByTime(2999);
  await fetchSupportUnread(api, storage);
  expect(api.unreadCount).toHaveBeenCalledTimes(1);
  await fetchSupportUnread(api, storage, { force: true, sessionId: 'shop' });
  expect(api.unreadCount).toHaveBeenLastCalledWith({ session_id: 'shop' });
  // Exactly 3000 ms after the last answer the counts are no longer fresh, which makes the third
  // request.
  vi.advanceTimersByTime(3000);
  await fetchSupportUnread(api, storage);
  expect(api.unreadCount).toHaveBeenCalledTimes(3);
});

it('keeps its counts and asks again soon after a failure', async () => {
  const { storage, api } = openSupport();
  // Neither a rejection nor a code other than 1 counts as an answer, so the next unforced call
  // asks again without any wait.
  api.unreadCount.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce({ code: 0, msg: '', data: null });
  expect((await fetchSupportUnread(api, storage)).unreadCount).toBe(0);
  expect((await fetchSupportUnread(api, storage)).unreadCount).toBe(0);
  expect((await fetchSupportUnread(api, storage)).unreadCount).toBe(2);
});

it('tells listeners of changes only, and goes on when one of them fails', async () => {
  const { storage, api, heard, unsubscribe } = openSupport();
  // Silenced before the failing listener subscribes, since it already throws, and is logged, on
  // its first call.
  const complain = vi.spyOn(console, 'error').mockImplementation(() => {});
  const stopFailing = subscribeSupportUnread(() => {
    throw new Error('listener');
  }, storage);
  await fetchSupportUnread(api, storage);
  await fetchSupportUnread(api, storage, { force: true });
  // A negative count is read as 0. The forced fetch before it brought the same 2 again and so told
  // nobody.
  api.unreadCount.mockResolvedValueOnce(answer('-3'));
  await fetchSupportUnread(api, storage, { force: true });
  expect(heard).toEqual([0, 2, 0]);
  unsubscribe();
  await fetchSupportUnread(api, storage, { force: true });
  expect(heard).toHaveLength(3);
  stopFailing();
  complain.mockRestore();
});

it('shows nothing of the account before', async () => {
  const { storage, api, heard } = openSupport();
  await fetchSupportUnread(api, storage);
  // The login changes while the answer is on its way: the 9 belongs to the old token and is
  // dropped.
  api.unreadCount.mockImplementationOnce(async () => {
    storage.set('token', 'token-2');
    return answer(9);
  });
  expect((await fetchSupportUnread(api, storage, { force: true })).unreadCount).toBe(2);
  // The next fetch notices the new token, sets the counts to 0 and asks although it is not forced.
  // Hence the 0 and the 1 at the end of `heard`.
  api.unreadCount.mockResolvedValueOnce(answer(1));
  await fetchSupportUnread(api, storage);
  expect(heard).toEqual([0, 2, 0, 1]);
});

it('does not bring back replies that were read while a count was on its way', async () => {
  const { storage, api, heard } = openSupport();
  await fetchSupportUnread(api, storage);
  // Not awaited, so that marking as read overtakes it. Its answer of 2 must not replace the 0.
  const late = fetchSupportUnread(api, storage, { force: true });
  expect(await markSupportRead(api, storage, { upToId: '6' })).toMatchObject({ ok: true, affected: 2, unreadCount: 0 });
  expect(api.markRead).toHaveBeenCalledWith({ up_to_id: 6 });
  await late;
  expect(heard).toEqual([0, 2, 0]);

  api.markRead.mockResolvedValueOnce(answer(0, { affected: -2 }));
  expect(await markSupportRead(api, storage)).toMatchObject({ ok: true, affected: 0 });
  api.markRead.mockRejectedValueOnce(new Error('offline'));
  expect(await markSupportRead(api, storage)).toMatchObject({ ok: false, affected: 0 });
});

it('polls in the foreground until the login has gone', async () => {
  const { storage, api, heard } = openSupport();
  setSupportUnreadForeground(true, api, storage);
  // The second call replaces the first timer and shares its request. One request at once and two
  // from the timer, at 15 and 30 seconds, make three.
  setSupportUnreadForeground(true, api, storage);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(api.unreadCount).toHaveBeenCalledTimes(3);
  setSupportUnreadForeground(false, api, storage);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(api.unreadCount).toHaveBeenCalledTimes(3);

  setSupportUnreadForeground(true, api, storage);
  // The token goes before the new request is answered, so that answer is dropped. The next tick
  // finds no login, clears the counts and stops the timer.
  storage.remove('token');
  await vi.advanceTimersByTimeAsync(15_000);
  expect(heard).toEqual([0, 2, 0]);
  expect(vi.getTimerCount()).toBe(0);
});

// Fractions are cut off, not rounded, and text that is no number gives an empty badge.
it.each([
  [0, ''],
  [-3, ''],
  [2.7, '2'],
  [99, '99'],
  [100, '99+'],
  ['12', '12'],
  ['many', ''],
])('writes %j on a badge as "%s"', (count, text) => {
  expect(formatUnreadBadge(count)).toBe(text);
});
