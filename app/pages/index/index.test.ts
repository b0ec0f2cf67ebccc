// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { offline, succeed } from '../../../platform/fake/fakePlatform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import { fetchSupportUnread } from '../../utils/support/supportUnread';
import { detectQueryModes } from './index/detectQueryModes';
import DictionaryHomePage from './index.vue';

/**
 * Ids follow the position, starting at 1, and tests below rely on them in addresses. Without words
 * it is the answer of a dictionary that has found nothing.
 */
const found = (...words: string[]) => ({
  list: words.map((headword, at) => ({ id: at + 1, headword, kana: 'かな', pos: '名词', primary_gloss: '意思' })),
  total: words.length,
  has_exact_match: true,
});

/**
 * Opens the home page with an answer ready for each path it may ask. `setUp` runs after these
 * defaults, so that a test can replace one, and before the page opens, so that its first requests
 * already meet the replacement. Deleting a line of the history is offline by default.
 */
async function openHome(setUp: (phone: ReturnType<typeof newPhone>) => void = () => {}) {
  const phone = newPhone();
  phone.answer('/dict/hotSearch', { list: [{ entry_id: 906, keyword: '食べる' }] });
  phone.answer('/user/index', { userinfo: { nickname: '小林' } });
  phone.answer('/notification/unreadCount', { total: 0 });
  phone.answer('/support/unreadCount', { unread_count: 0 });
  phone.answer('/search/history', { list: [] });
  phone.answer('/search/historyDelete', offline());
  phone.answer('/search/historyClear', {});
  phone.answer('/dict/entries/suggest', found());
  phone.answer('/dict/entries', found());
  setUp(phone);
  const page = await openPage(phone, DictionaryHomePage, '/pages/index/index');
  const field = () => page.root()!.querySelector('input')!;
  const startSearching = async () => {
    field().click();
    await settle();
  };
  // Setting the value alone fires no event, so the input event has to be sent by hand for the page
  // to notice the text.
  const type = async (text: string) => {
    field().value = text;
    field().dispatchEvent(new Event('input'));
    await settle();
  };
  const leaveAndReturn = async () => {
    page.stack.setForeground(false);
    page.stack.setForeground(true);
    await settle();
  };
  return { phone, page, startSearching, type, leaveAndReturn };
}

// Kana, also half-width or mixed with Latin letters, and romaji with its apostrophe, hyphen or
// digits can only be Japanese. Characters shared with Chinese leave the direction open, and so
// does a letter like é.
it.each([
  ['たべる', 'jp'],
  ['ﾀﾍﾞﾙ', 'jp'],
  ['Tシャツ', 'jp'],
  ['kin’en ta-be 2', 'jp'],
  ['学生', 'auto'],
  ['吃饭', 'auto'],
  ['café', 'auto'],
])('looks "%s" up as %s', (text, modes) => {
  expect(detectQueryModes(text)).toBe(modes);
});

it('offers ten words that others look up, each once', async () => {
  const rows = Array.from({ length: 12 }, (_, at) => ({ entry_id: at + 1, keyword: ` 語${at + 1} ` }));
  // The id 0, the blank keyword and the repeated first row must all be dropped. Twelve words
  // remain, of which ten are shown, without their spaces.
  const list = [{ entry_id: 0, keyword: '零' }, { entry_id: 50, keyword: ' ' }, rows[0], ...rows];
  const { page } = await openHome((phone) => phone.answer('/dict/hotSearch', { list }));
  expect(page.state.hotTags.map(({ keyword }) => keyword)).toEqual(rows.slice(0, 10).map((_, at) => `語${at + 1}`));
  await page.tap('語2');
  expect(page.address()).toBe(`/pages/word/detail?id=2&word=${encodeURIComponent('語2')}&mode=jp2cn`);
});

it('asks for them again when they could not be had', async () => {
  // An answer without a list counts as a failure, not as an empty list.
  const { phone, page } = await openHome((phone) => phone.answer('/dict/hotSearch', {}));
  phone.answer('/dict/hotSearch', { list: [{ entry_id: 906, keyword: '食べる' }] });
  await page.tap('热搜加载失败，点击重试');
  expect(page.text()).toContain('食べる');
  expect(phone.toasts).toEqual([]);
});

it('finds words in both directions while the learner types, and leads to their cards', async () => {
  const { page, startSearching, type } = await openHome((phone) => {
    phone.answer('/dict/entries/suggest', found('学生'));
    // 学生 comes back from both directions but is listed only once, under the first, so the second
    // shows 生徒 alone. Its id is 2, as it is second in this answer.
    phone.answer('/dict/entries', found('学生', '生徒'));
  });
  await startSearching();
  expect(page.text()).toContain('暂无搜索历史');
  await type('学生');
  expect(page.text()).toMatch(/日译中结果学生.*中译日结果生徒/);
  // Both directions count 学生, but there is no more to show.
  expect(page.text()).not.toContain('完整结果');
  await page.tap('生徒');
  expect(page.address()).toBe(`/pages/word/detail?word=${encodeURIComponent('生徒')}&mode=cn2jp&id=2`);
});

it('says of words that are only guessed that none is just what was typed, once no more will come', async () => {
  const { page, startSearching, type } = await openHome((phone) => {
    // A guess, and the AI has nothing to add either. The heading may say that nothing matches only
    // after that second answer, so it first appears without the remark.
    phone.answer('/dict/entries/suggest', { ...found('水'), has_exact_match: false });
    phone.answer('/search/aiSuggest', { list: [] });
  });
  await startSearching();
  await type('みずをください');
  expect(page.text()).toContain('日译中结果水');
  // The remark comes later than `settle` waits for, so it is polled for up to three seconds.
  await vi.waitFor(() => expect(page.text()).toContain('日译中结果 · 没有完全匹配水'), { timeout: 3000 });
});

it('lists the next words as long as there are more', async () => {
  const words = Array.from({ length: 12 }, (_, at) => ({ id: at + 1, headword: `語${at + 1}` }));
  const { page, startSearching, type } = await openHome((phone) =>
    phone.answer('/dict/entries/suggest', async ({ query }) => {
      // Page 1 starts at 0 and gives ten words, page 2 starts at 10 and gives the last two. With
      // all 12 listed, the link to more must vanish.
      const start = (Number(query.get('page')) - 1) * 10;
      return succeed({ list: words.slice(start, start + 10), total: 12, has_exact_match: true });
    }),
  );
  await startSearching();
  await type('ご');
  await page.tap('查看「ご」的完整结果');
  expect(page.state.suggestList.map(({ word }) => word)).toEqual(words.map(({ headword }) => headword));
  expect(page.text()).not.toContain('完整结果');
});

it('shows the words of the last key only', async () => {
  const answers: (() => void)[] = [];
  const { page, startSearching, type } = await openHome((phone) =>
    phone.answer('/dict/entries/suggest', async ({ query }) => {
      // Holds every lookup until the test lets it go, so that the order of the answers can be
      // chosen.
      await new Promise<void>((resolve) => answers.push(resolve));
      return succeed(found(`${query.get('keyword')}る`));
    }),
  );
  await startSearching();
  await type('た');
  await type('たべ');
  // The answer for たべ comes first and the one for た last. The late たる must not replace たべる.
  answers.reverse().forEach((answer) => answer());
  await settle();
  expect(page.state.suggestList.map(({ word }) => word)).toEqual(['たべる']);
});

it('looks up again what was cut off when the app was left', async () => {
  const { phone, page, startSearching, type, leaveAndReturn } = await openHome((phone) =>
    phone.answer('/dict/entries/suggest', () => new Promise(() => {})),
  );
  await startSearching();
  await type('たべる');
  phone.answer('/dict/entries/suggest', found('食べる'));
  await leaveAndReturn();
  expect(page.text()).toContain('食べる');
  // The second return finds the words already there and must not ask again: one request for typing
  // and one for the first return make two.
  await leaveAndReturn();
  expect(phone.asked('/dict/entries/suggest')).toHaveLength(2);
});

it('says that nothing could be looked up, and tries again at the search key', async () => {
  const { phone, page, startSearching, type } = await openHome((phone) =>
    phone.answer('/dict/entries/suggest', offline()),
  );
  await startSearching();
  await type('たべる');
  expect(page.text()).toContain('未找到「たべる」AI 查询暂不可用，请重新搜索');
  phone.answer('/dict/entries/suggest', found('食べる'));
  // The text stays as it is and no input event is sent, so only the key can have started the new
  // lookup.
  page
    .root()!
    .querySelector('input')!
    .dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  await settle();
  expect(page.text()).toContain('食べる');
});

// A line with an entry opens that entry by its id. Without one, a Chinese word goes to the result
// list and other text to the word page, where "%" must be escaped as "%25".
it.each([
  ['食う', { entry_id: 3, entry_headword: '食う', query_type: 'zh' }, '/pages/word/detail?id=3&mode=cn2jp'],
  ['电脑', { query: '电脑', query_type: 'zh' }, `/pages/search/cnresult?word=${encodeURIComponent('电脑')}`],
  ['100%', { query: '100%' }, '/pages/word/detail?word=100%25&mode=jp2cn'],
])('opens %s, which was looked up before', async (word, row, address) => {
  const { page, startSearching } = await openHome((phone) => phone.answer('/search/history', { list: [row] }));
  await startSearching();
  await page.tap(word);
  expect(page.address()).toBe(address);
});

it('forgets the history line by line or as a whole', async () => {
  const list = [1, 2, 3].map((id) => ({ id, entry_id: id, entry_headword: `語${id}` }));
  const { phone, page, startSearching } = await openHome((phone) => phone.answer('/search/history', { list }));
  await startSearching();
  await page.tap('删除 語2');
  // The server cannot be reached for deleting here, and yet the line is gone from the list.
  expect(page.state.history.map(({ id }) => id)).toEqual([1, 3]);
  expect(phone.asked('/search/historyDelete')[0]?.body).toBe('{"id":2}');

  await page.tap('取消');
  await startSearching();
  // Leaving the search and starting it again uses the history already loaded. A new request would
  // bring 語2 back, since the answer still contains it.
  expect(phone.asked('/search/history')).toHaveLength(1);
  await page.tap('清空');
  page.state.confirmDlgOk();
  await settle();
  expect(page.text()).toContain('暂无搜索历史');
  // With nothing left to clear, no question is asked.
  await page.tap('清空');
  expect(page.state.confirmDlg.visible).toBe(false);
});

it('leaves the search, not the app, at the back key', async () => {
  const { page, startSearching, type } = await openHome();
  await startSearching();
  await type('たべる');
  // The first press is used up by closing the search and emptying the field; only the next one
  // leaves the app.
  expect(page.stack.pressBack()).toBe('consumed');
  await settle();
  expect(page.text()).toContain('近期热搜');
  expect(page.root()!.querySelector('input')!.value).toBe('');
  expect(page.stack.pressBack()).toBe('leave');
});

it('counts messages anew when support has answered, while it is seen', async () => {
  const { phone, page } = await openHome();
  const support = async (unread_count: number) => {
    const unreadCount = async () => ({ code: 1, msg: '', data: { unread_count } });
    await fetchSupportUnread({ unreadCount }, phone.platform.storage, { force: true });
    await settle();
  };
  phone.answer('/notification/unreadCount', { total: 2 });
  await support(1);
  // Two, not three: the unread answer from support is not added to the messages.
  expect(page.state.notificationAriaLabel).toBe('消息通知，2条未读');
  // In the background the page keeps its old count, although the server would now say 3.
  page.stack.setForeground(false);
  phone.answer('/notification/unreadCount', { total: 3 });
  await support(2);
  expect(page.state.unreadNotificationCount).toBe(2);
});
