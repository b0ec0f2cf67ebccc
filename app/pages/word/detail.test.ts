// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { offline, refuse, succeed } from '../../../platform/fake/fakePlatform';
import { settle } from '../../testing/openPage';
import { registerAiPreview } from '../../utils/dictionary/lookup/aiPreviewCache';
import { entryDetail, openWord, wordPhone } from './detail/testing';

// Tests move time on themselves with advanceTimersByTimeAsync, so delays of seconds cost nothing,
// and real timers come back after each test.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** An answer that comes when the test says so. */
function later() {
  // The executor of a Promise runs at once, so by the time of the return `arrive` is already the
  // function that resolves the answer, not this empty one.
  let arrive = (_data: object) => {};
  const answer = new Promise<ReturnType<typeof succeed>>((resolve) => {
    arrive = (data) => resolve(succeed(data));
  });
  // `answer` gives the same promise to each request, so requests made before and after `arrive`
  // all get the one answer.
  return { answer: () => answer, arrive };
}

describe('what is opened', () => {
  it('is the pending word, the proposal, the entry or the exact word, in this order', async () => {
    const phone = wordPhone();
    const key = registerAiPreview({ entry: { headword: '推し活' }, pos_items: [] });
    const preview = `preview_key=${key}`;
    // Each query also carries what should lose, and the number counts requests under
    // /dict/entries. A pending word, a proposal and an expired key need none, and the expired key
    // does not fall back to id=1. An id needs one and beats the word beside it. A bare word needs
    // two: the search, then the entry it found.
    const cases = [
      [`listen_pending=1&word=%E6%97%85&${preview}&id=1`, '旅待补充数据', 0],
      [`${preview}&id=1`, 'AI 参考 · 仅本次可见，正式收录前需人工审核 推し活', 0],
      ['preview_key=gone&id=1', '临时词卡已失效', 0],
      [`id=1&word=${encodeURIComponent('飲む')}`, '食べる的意思', 1],
      [`word=${encodeURIComponent('飲む')}`, '飲む的意思', 2],
    ] as const;
    for (const [query, shown, requests] of cases) {
      // The phone is shared by all cases, so its list is emptied to count only the requests of
      // this one.
      phone.requests.length = 0;
      const page = await openWord(phone, query);
      expect(page.text()).toContain(shown);
      expect(phone.requests.filter(({ path }) => path.startsWith('/dict/entries'))).toHaveLength(requests);
    }
  });

  it('asks for the wordbook material of the entry in the address only', async () => {
    const phone = wordPhone();
    const source = { status: 'available', workbook_id: 5, records: [{ gloss: '课本释义' }] };
    phone.answer('/dict/entries/id/1', entryDetail(1, '食べる', { source_content: source }));
    const page = await openWord(phone, 'id=1&workbook_id=5&entry_pos_id=10');
    expect(phone.asked('/dict/entries/id/1')[0]?.url).toContain('?entry_pos_id=10&workbook_id=5');
    expect(page.text()).toContain('课本释义');

    // The same wordbook number is in the address, but here the entry comes from a search for the
    // word, so the number must not go along. Index 1 is the second request for the entry, after
    // the one above.
    await openWord(phone, `word=${encodeURIComponent('食べる')}&workbook_id=5`);
    expect(phone.asked('/dict/entries/id/1')[1]?.url).not.toContain('workbook_id');
  });

  it('is looked up in Japanese, then in Chinese, and remembered so', async () => {
    const phone = wordPhone();
    // Both directions return a hit, but it has no headword to compare and only the Chinese answer
    // claims an exact match. The Japanese hit is therefore passed over and the search goes on.
    phone.answer('/dict/entries', ({ query }) =>
      succeed({ list: [{ id: 1, matched_entry_pos_id: 10 }], has_exact_match: query.get('query_type') === 'zh' }),
    );
    // A bare % is not a valid escape. The page has to keep it as typed and send it on as %25,
    // rather than fail while reading its address.
    await openWord(phone, 'word=100%&mode=auto');
    expect(phone.asked('/dict/entries').map(({ url }) => /keyword=(.*?)&query_type=(..)/.exec(url)?.slice(1))).toEqual([
      ['100%25', 'jp'],
      ['100%25', 'zh'],
    ]);
    // The history gets the direction that found the word, "zh", and not the mode "auto" from the
    // address.
    expect(phone.asked('/search/historyRecord')[0]?.body).toBe('{"entry_id":1,"query_type":"zh"}');
  });

  it('is the one written as the word that was tapped, before those better known that sound so', async () => {
    const phone = wordPhone();
    // Both sound せき and the answer claims an exact match, so taking the first hit would open 席.
    // Comparing the headword picks id 2, which the test phone answers with 飲む, hence the text
    // expected below.
    const list = [
      { id: 1, headword: '席', kana: 'せき' },
      { id: 2, headword: 'せき', kana: 'せき' },
    ];
    phone.answer('/dict/entries', { list, has_exact_match: true });
    const page = await openWord(phone, `word=${encodeURIComponent('せき')}&mode=jp2cn&source=example`);
    expect(page.text()).toContain('飲む的意思');
  });

  it('can be loaded again after a failure', async () => {
    const phone = wordPhone();
    phone.answer('/dict/entries/id/1', offline());
    // console.error is muted only while the failing load runs, so errors later in the test still
    // show.
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    const page = await openWord(phone);
    log.mockRestore();
    // The load_failed state has an empty text of its own. What follows its title here is the
    // message of the failure itself.
    expect(page.text()).toContain('词条加载失败网络连接失败，请检查网络后重试');
    phone.answer('/dict/entries/id/1', entryDetail(1, '食べる'));
    await page.tap('重新加载');
    expect(page.text()).toContain('食べる的意思');
  });
});

describe('a word that the dictionary does not hold', () => {
  const query = `word=${encodeURIComponent('推し')}`;

  it('leads to what was found for it, and is looked for again when the learner comes back', async () => {
    const phone = wordPhone();
    // Only the suggestions know something. Even with has_exact_match the page offers them for
    // choice and doesn't open the entry by itself.
    phone.answer('/dict/entries/suggest', { list: [{ id: 2, headword: '飲む' }], has_exact_match: true });
    const page = await openWord(phone, query);
    expect(page.text()).toContain('请选择上方搜索结果');
    await page.tap('飲む');
    expect(page.address()).toContain('&id=2');
    // Coming back starts the lookup again, so the suggestion has to be there once the answers have
    // settled.
    await page.stack.back();
    await settle();
    expect(page.text()).toContain('飲む');
  });

  it('is asked for anew when nothing was found', async () => {
    const phone = wordPhone();
    const page = await openWord(phone, query);
    expect(page.text()).toContain('正在查询词条收录状态…');
    // Until time moves on the page stays in its asking state. After these 700 ms it has given up
    // and shows request_failed.
    await vi.advanceTimersByTimeAsync(700);
    expect(page.text()).toContain('暂时无法查询该词条');
    phone.answer('/dict/entries/suggest', { list: [{ id: 2, headword: '飲む' }], has_exact_match: true });
    // The button is found by its actionLabel, which is longer than the visible 重新查询.
    await page.tap('重新查询词条收录状态');
    expect(page.text()).toContain('请选择上方搜索结果');
  });
});

describe('an answer that comes too late', () => {
  it('is dropped when the page was left, and the load begins anew on the way back', async () => {
    const phone = wordPhone();
    const slow = later();
    phone.answer('/dict/entries/id/1', slow.answer);
    const page = await openWord(phone);
    await page.stack.push('/pages/search/index');
    // The answer arrives while another page lies on top. It must leave wordData null, or the old
    // word would stand there on return.
    slow.arrive(entryDetail(1, '旧'));
    await settle();
    expect(page.state.wordData).toBeNull();

    // The new answer is set before going back, because the return itself sends the request.
    phone.answer('/dict/entries/id/1', entryDetail(1, '新'));
    await page.stack.back();
    await settle();
    expect(page.state.wordData?.word).toBe('新');
  });

  it('is not shown to another learner', async () => {
    const phone = wordPhone();
    const slow = later();
    phone.answer('/dict/entries/id/1', slow.answer);
    const page = await openWord(phone);
    // The login changes between request and answer. An answer asked for under the first token must
    // not fill the card under the second.
    phone.platform.storage.set('token', 'token-2');
    slow.arrive(entryDetail(1, '食べる'));
    await settle();
    expect(page.state.wordData).toBeNull();
  });
});

it('shows another part of speech, and keeps what is shown when that fails', async () => {
  const phone = wordPhone();
  const parts = [
    { id: 10, pos: '形容动词' },
    { id: 11, pos: '副词' },
  ];
  // The star comes from the folders, so it must survive a change of part: `collected` is still
  // true further down.
  phone.answer('/favorite/wordFolders', { folder_ids: [3] });
  // The gloss carries the number of the part, so the text of the page tells which answer is on
  // show.
  const part = (active: number) =>
    succeed(
      entryDetail(1, '大変', { pos_list: parts, active_pos_id: active, senses: [{ zh_gloss: `词性${active}` }] }),
    );
  phone.answer('/dict/entries/id/1', part(10));
  const page = await openWord(phone);

  // A refresh of the first part is still on its way when the learner chooses the second.
  let arriveLate = () => {};
  const late = new Promise<void>((resolve) => (arriveLate = resolve));
  // Part 11 is answered at once, while a request for any other part waits for `arriveLate`. The
  // older request thus ends last and would overwrite the choice if the page did not drop it.
  phone.answer('/dict/entries/id/1', async ({ query }) => {
    if (query.get('entry_pos_id') === '11') return part(11);
    await late;
    return part(10);
  });
  // Leaving the foreground and returning starts the refresh. It has to come before the tap, so
  // that the refresh is the older request.
  page.stack.setForeground(false);
  page.stack.setForeground(true);
  await page.tap('副词');
  arriveLate();
  await settle();
  expect(page.text()).toContain('词性11');
  expect(page.state.wordData).toMatchObject({ activePosId: 11, collected: true });

  phone.answer('/dict/entries/id/1', offline());
  // The record calls this part 形容动词, but the page labels it 二类形容词, and a tap goes by what is
  // shown.
  await page.tap('二类形容词');
  expect(phone.toasts.at(-1)).toBe('词性内容加载失败，请重试');
  expect(page.text()).toContain('词性11');
});

describe('the favourite star', () => {
  it('follows the folders, not the entry', async () => {
    const phone = wordPhone();
    // The entry says it is a favourite while the folders hold nothing, and the folders win. Only
    // when they cannot be read, as in the second half, does the entry's own flag count.
    phone.answer('/dict/entries/id/1', entryDetail(1, '食べる', { is_favorited: true }));
    expect((await openWord(phone)).state.wordData?.collected).toBe(false);
    phone.answer('/favorite/wordFolders', offline());
    expect((await openWord(phone)).state.wordData?.collected).toBe(true);
  });

  it('tells the folder for a while, and lets it be changed', async () => {
    const phone = wordPhone();
    phone.answer('/favorite/toggle', { is_favorited: true, folder: { name: '旅行' } });
    const page = await openWord(phone);
    await page.tap('收藏');
    expect(page.text()).toContain('已收藏至最近收藏夹旅行');
    await vi.advanceTimersByTimeAsync(2000);
    phone.answer('/favorite/toggle', { is_favorited: true, folder: { name: '工作' } });
    await page.tap('取消收藏');
    expect(phone.toasts.at(-1)).toBe('已取消收藏');
    await page.tap('收藏');
    // Now 4000 ms have passed since the first star and 2000 since the second. The second notice
    // must still stand, so a timer left from the first may not close it.
    await vi.advanceTimersByTimeAsync(2000);
    expect(page.text()).toContain('工作');
    await page.tap('更改');
    expect(page.address()).toBe('/pages/wordbook/folder-picker?entry_id=1');
  });

  it('goes out again when the server refuses', async () => {
    const phone = wordPhone();
    const page = await openWord(phone);
    // The server's own words are not passed on here. The learner sees a fixed text and the star
    // returns to its former state.
    phone.answer('/favorite/toggle', refuse('服务繁忙'));
    await page.tap('收藏');
    expect(phone.toasts.at(-1)).toBe('操作失败');
    expect(page.state.wordData?.collected).toBe(false);
  });
});

it('sends feedback with its types in the order of the form, and keeps it when it cannot be sent', async () => {
  const phone = wordPhone();
  phone.answer('/feedback/submit', refuse('今日反馈次数已用完'));
  const page = await openWord(phone);
  await page.tap('反馈问题');
  await page.tap('提交反馈');
  // An empty form is stopped before any request, which is why index 1 below is the second real
  // sending, after the refused one.
  expect(phone.toasts).toEqual(['请选择类型或填写留言']);
  // Tapped in reverse: 学习技巧 first, 音频 second. The text still lists 音频 first, and the empty message
  // becomes 无.
  await page.tap('学习技巧');
  await page.tap('音频');
  await page.tap('提交反馈');
  expect(phone.toasts.at(-1)).toBe('今日反馈次数已用完');
  expect(page.state.showFeedback).toBe(true);

  phone.answer('/feedback/submit', {});
  await page.tap('提交反馈');
  expect(phone.asked('/feedback/submit')[1]?.body).toContain(
    '【词条反馈】食べる（id=1）｜类型：音频、学习技巧｜留言：无',
  );
  expect(page.state.showFeedback).toBe(false);
});

it('plays the word by its reading, one sound at a time, and falls silent when the page is left', async () => {
  const phone = wordPhone();
  phone.answer('/dict/entries/id/1', entryDetail(1, '食べる', { examples: [{ id: 1, jp_text: '食べた。' }] }));
  const page = await openWord(phone);
  await page.tap('播放读音');
  expect(decodeURIComponent(phone.sounds[0]!.src)).toMatch(/\/speech\/word\?text=よみ&entry_id=1&entry_pos_id=10$/);
  await page.tap('播放例句');
  // Starting the example destroys the sound of the word, so two never play together.
  expect(phone.sounds.map(({ destroyed }) => destroyed)).toEqual([true, false]);
  await page.stack.push('/pages/search/index');
  await settle();
  expect(phone.sounds[1]?.destroyed).toBe(true);
});

it('goes on to the words of its examples, its relations and its other pages', async () => {
  const phone = wordPhone();
  const more = {
    examples: [{ id: 1, furigana_segments: [{ base: '食', ruby: 'た', lemma: '食べる' }] }],
    phrases: [{ phrase_jp: 'ご飯を食べる' }],
    related: [{ related_headword: '食う', relation_type: 'near' }],
  };
  phone.answer('/dict/entries/id/1', entryDetail(1, '食', more));
  // The last number is the depth of the page stack after the tap. At 3 a page was added on top;
  // the related word stays at 2 because it takes the place of the card it was tapped on.
  const roads = [
    ['食た', '/pages/word/detail?word=食べる&mode=jp2cn&source=example', 3],
    ['食う', '/pages/word/detail?word=食う', 2],
    ['添加例句', '/pages/word/comments?word=食&id=1&hint=example', 3],
    ['大家的录音', '/pages/word/pronunciation?word=食&id=1&entry_pos_id=10', 3],
    ['评论', '/pages/word/comments?word=食&id=1&entry_pos_id=10', 3],
  ] as const;
  for (const [control, address, depth] of roads) {
    // Each tap leaves the card, so every road starts from a newly opened one.
    const page = await openWord(phone);
    await page.tap(control);
    expect(decodeURIComponent(page.address())).toBe(address);
    expect(page.stack.pages()).toHaveLength(depth);
  }
});

it('takes a correction in while it is open, but not under the hands of somebody who types', async () => {
  const phone = wordPhone();
  const page = await openWord(phone);
  // Time passes before the correction exists, so the revision changes while the page is already
  // open.
  await vi.advanceTimersByTimeAsync(5000);
  phone.answer('/dict/entries/id/1', entryDetail(1, '食べる', { senses: [{ zh_gloss: '改正' }] }));
  phone.answer('/dict_entry/contentRevision', { content_revision: 'r2' });
  page.state.liveLearningInputFocused = true;
  await vi.advanceTimersByTimeAsync(5000);
  expect(page.text()).not.toContain('改正');
  // Leaving the input takes the held-back correction in at once: only pending answers are settled
  // here, and no further 5000 ms pass.
  page.state.onInputBlur();
  await settle();
  expect(page.text()).toContain('改正');
  // The reload is not a new lookup, so the history keeps its single record.
  expect(phone.asked('/search/historyRecord')).toHaveLength(1);
});
