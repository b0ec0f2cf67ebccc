// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { newApp } from '../../testing/openApp';
import { newPhone, openPage, settle } from '../../testing/openPage';
import DictionarySearchPage from './index.vue';

// With fake timers the tests can step through waits of 700 milliseconds up to 15 minutes without
// spending that time.
beforeEach(() => vi.useFakeTimers());
// Real timers come back after each test, even a failed one, so that the fake clock does not leak.
afterEach(() => vi.useRealTimers());

const proposal = { temporary: true, headword: '推し活', proposed: { entry: { headword: '推し活' } } };

/**
 * The dictionary finds 食べる but no exact match, and the AI has one proposal, so both kinds can
 * stand in one list. The second hot search has the ids 3 and 31 that the address of the word must
 * carry.
 */
async function openSearch(query = '') {
  const phone = newPhone();
  const found = { list: [{ id: 1, headword: '食べる' }], total: 1, has_exact_match: false };
  phone.answer('/dict/hotSearch', {
    list: [
      { entry_id: 0, keyword: ' ' },
      { entry_id: 3, entry_pos_id: 31, query: '旅行' },
    ],
  });
  phone.answer('/search/history', { list: [{ id: 1, query: '电脑', query_type: 'zh' }] });
  phone.answer('/dict_entry/contentRevision', { content_revision: 'r1' });
  phone.answer('/dict/entries/suggest', found);
  phone.answer('/dict/entries', found);
  phone.answer('/search/aiSuggest', { list: [proposal] });
  const page = await openPage(phone, DictionarySearchPage, `/pages/search/index${query}`);
  return { phone, page };
}

it('looks up what its address brings, in one direction', async () => {
  // A lone percent sign is not valid URL encoding and makes decodeURIComponent throw, yet the
  // keyword has to arrive as it is.
  const { phone, page } = await openSearch('?q=100%&mode=cn2jp');
  expect(page.state.keyword).toBe('100%');
  expect(phone.asked('/dict/entries')[0]?.url).toContain('query_type=zh');
  // The direction is given, so the full results are asked for at once and no suggestions.
  expect(phone.asked('/dict/entries/suggest')).toEqual([]);
});

// Coming from a word, the search page is replaced by the next word, so the stack does not grow
// with each lookup. Otherwise it stays below the word for the way back.
it.each([
  ['?from=word', ['pages/index/index', 'pages/word/detail']],
  ['', ['pages/index/index', 'pages/search/index', 'pages/word/detail']],
])('opened with "%s", goes on to the word', async (query, routes) => {
  const { page } = await openSearch(query);
  await page.tap('旅行');
  expect(page.stack.pages().map(({ route }) => route)).toEqual(routes);
  expect(page.address()).toBe('/pages/word/detail?id=3&mode=jp2cn&entry_pos_id=31');
});

it('looks up a text of the history in its own direction', async () => {
  const { phone, page } = await openSearch();
  await page.tap('电脑');
  // The row of the history has the query type "zh", and the page changes its direction to match
  // before it looks up.
  expect(page.state.mode).toBe('cn2jp');
  expect(phone.asked('/dict/entries')).toHaveLength(1);
});

it('shows what the AI proposes until the dictionary is corrected', async () => {
  const { phone, page } = await openSearch('?q=oshikatsu');
  // The check at the opening has to wait for the AI.
  await vi.advanceTimersByTimeAsync(700);
  expect(page.text()).toContain('AI 参考结果仅本次可见，正式收录前需人工审核');
  page.state.onSearchBlur();
  // The revision is still "r1" during these five seconds, so the proposal stays although the input
  // has lost the focus.
  await vi.advanceTimersByTimeAsync(5000);
  expect(page.state.suggestList.map(({ word }) => word)).toEqual(['食べる', '推し活']);
  // A new revision means that the dictionary has changed. The check within the next five seconds
  // sees it and removes the proposal, but keeps the dictionary's own word.
  phone.answer('/dict_entry/contentRevision', { content_revision: 'r2' });
  await vi.advanceTimersByTimeAsync(5000);
  expect(page.state.suggestList.map(({ word }) => word)).toEqual(['食べる']);
});

it('keeps the cursor where it is while a proposal is pressed, so that it is still there for the tap', async () => {
  const { page } = await openSearch('?q=oshikatsu');
  await vi.advanceTimersByTimeAsync(700);
  const word = [...page.root()!.querySelectorAll('button')].find((button) => button.textContent?.includes('推し活'))!;
  // dispatchEvent returns false when a listener has prevented the default, which for a mousedown
  // is moving the focus. Without that the input would lose its focus before the tap arrives.
  expect(word.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }))).toBe(false);
});

it('says so when a proposal has been forgotten', async () => {
  const { phone, page } = await openSearch('?q=oshikatsu');
  await vi.advanceTimersByTimeAsync(700);
  page.state.liveLearningInputFocused = true;
  await vi.advanceTimersByTimeAsync(15 * 60_000);
  // The row can still be tapped after fifteen minutes. It is the tap that finds the proposal gone,
  // says so and empties the list.
  await page.tap('推し活');
  expect(phone.toasts).toEqual(['临时结果已失效，请重新搜索']);
  expect(page.state.suggestList).toEqual([]);
});

it('leads to the dictionary tab when there is no page to go back to', async () => {
  const { page } = await openSearch();
  // After the relaunch the search is the only page. The page has to consume the back press and
  // open the dictionary tab itself.
  await page.stack.relaunch('/pages/search/index');
  expect(page.stack.pressBack()).toBe('consumed');
  await settle();
  expect(page.address()).toBe('/pages/index/index');
});

it('says what could not be loaded, and loads it at a tap', async () => {
  const app = await newApp();
  await app.open('/pages/index/index');
  // The page looks for newer words by itself.
  app.network.fail('/dict/hotSearch', 'request-lost', 2);
  app.network.fail('/search/history');
  await app.open('/pages/search/index');
  // A list that failed to load must not be described as empty.
  expect(app.text()).not.toContain('暂无');
  await app.tap('热搜加载失败，点击重试');
  await app.tap('搜索历史加载失败，点击重试');
  expect(app.text()).not.toContain('加载失败');

  await app.fill('输入日语单词', 'た');
  const listed = app.state<{ suggestList: unknown[] }>().suggestList.length;
  // The first tap on the full results meets the failure, and the second has to ask again and bring
  // more rows than the suggestions had.
  app.network.fail('/dict/entries/suggest');
  await app.tap(/完整结果/);
  await app.tap(/完整结果/);
  expect(app.state<{ suggestList: unknown[] }>().suggestList.length).toBeGreaterThan(listed);
});
