// @vitest-environment happy-dom
import { defineComponent, h } from 'vue';
import { afterEach, expect, it } from 'vitest';
import PracticePage from '../pages/practice/index.vue';
import QuizPage from '../pages/quiz/index.vue';
import { newPhone, openPage } from '../testing/openPage';
import { analytics } from '../utils/analytics/analytics';
import { resetSupportUnread } from '../utils/support/supportUnread';
import TabBar from './TabBar.vue';

// The unread count outlives a page, so it is reset before the next test opens one.
afterEach(resetSupportUnread);

/**
 * The answer has to be in place before a page is opened with this phone. By default nothing is
 * unread.
 */
function newSupportedPhone(unread_count = 0, learner = {}) {
  const phone = newPhone(learner);
  phone.answer('/support/unreadCount', { unread_count });
  return phone;
}

// With 3 unread answers the label names the number, while the practice tab stays the current one.
it('marks the news tab while the customer service has answered', async () => {
  const page = await openPage(newSupportedPhone(3), PracticePage, '/pages/practice/index');
  expect(page.root()?.querySelector('[aria-label="3条未读客服消息"]')).not.toBeNull();
  expect(page.root()?.querySelector('[aria-current="page"]')?.textContent?.trim()).toBe('刷词');
  await page.tap('资讯');
  expect(page.address()).toBe('/pages/shop/home');
});

// Going to the exam tab from another tab sets `quiz_restore`. Tapping it while already there
// removes both keys, so the page that was left is not opened again.
it('reopens the exam page that was left, unless the learner taps the tab they are on', async () => {
  const phone = newSupportedPhone();
  const { storage } = phone.platform;
  await (await openPage(phone, PracticePage, '/pages/practice/index')).tap('刷题');
  expect(storage.get('quiz_restore')).toBe('1');
  // Stands for an exam page that the learner left earlier.
  storage.set('quiz_last_page', '/pages/exam/jlpt');
  await (await openPage(phone, QuizPage, '/pages/quiz/index')).tap('刷题');
  expect([storage.get('quiz_restore'), storage.get('quiz_last_page')]).toEqual([undefined, undefined]);
});

it('opens a tab even when the storage is full', async () => {
  const phone = newSupportedPhone();
  const page = await openPage(phone, PracticePage, '/pages/practice/index');
  // Set after the page is open, so that just the writes of the tap fail.
  phone.storageFull = true;
  await page.tap('刷题');
  expect(page.address()).toBe('/pages/quiz/index');
});

// A row holds the current tab, the label tapped, the targets expected and a learner's id. From tab
// 0 the word tab counts as 'vocab' and the news tab as nothing; from tab 1 even the exam tab
// counts nothing.
it.each([
  [0, '刷词', ['vocab'], 201],
  [0, '跟读', ['listen'], 202],
  [0, '资讯', [], 203],
  [1, '刷题', [], 204],
])('counts the ways from the dictionary home: from tab %i to %s it is %j', async (current, label, keys, id) => {
  // A page with nothing but the bar, so that `current` can be chosen freely.
  const page = defineComponent({ render: () => h(TabBar, { current }) });
  const { tap } = await openPage(newSupportedPhone(0, { id }), page, '/pages/index/index');
  await tap(label);
  const clicks = analytics.getQueue().filter((event) => event.event_name === 'home_entry_click');
  expect(clicks.map((event) => event.target_id)).toEqual(keys);
});
