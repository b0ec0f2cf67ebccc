/*
 * Runs the lookup engine against a scripted back end on a fake clock, then checks the links and
 * the exact-match card made from its hits. `lookUp` gives a test its own engine, the log of
 * requests and the list of reported snapshots, so a test can compare what was asked with what was
 * shown. Timing is part of what is tested: dictionary answers arrive after 10 ms, the AI is asked
 * 600 ms later, at 610, and answers at 620.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { usePlatform } from '../../../../platform/current';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { createDictionaryLookup, type DictionaryLookupSnapshot, type LookupApi } from './lookup';
import { buildExactMatchCard } from './lookupCard';
import { buildWordDetailUrl, type DictionaryHit, normalizeDictionaryHit } from './lookupHit';

const { platform } = createFakePhone();

beforeEach(() => {
  vi.useFakeTimers();
  usePlatform(platform);
  platform.storage.set('token', 'token-1');
});
afterEach(() => vi.useRealTimers());

/**
 * The position id is ten times the entry id, so the two can't be mistaken for each other in an
 * expected link.
 */
const entry = (id: number, headword: string, more = {}) => ({ id, headword, matched_entry_pos_id: id * 10, ...more });
/**
 * The explicit false matters: the engine asks the AI only if each direction it asked says so.
 */
const unknown = { list: [], total: 0, has_exact_match: false };
const known = { list: [entry(1, '食べる')], total: 1, has_exact_match: true };
const proposal = (headword: string) => ({ headword, temporary: true, proposed: { entry: { headword } } });

type Reply = object | Error;

/** A back end that answers each direction and the AI as told, a moment later, and remembers what it was asked. */
function scriptedApi({ jp = unknown, zh = unknown, ai = { list: [] } }: { jp?: Reply; zh?: Reply; ai?: Reply } = {}) {
  const asked: [string, unknown][] = [];
  const reply = (name: string, answer: Reply) => async (params: unknown) => {
    // Logged before the wait, so a test can check the requests right after calling `search`,
    // without moving the clock.
    asked.push([name, params]);
    await new Promise((resolve) => setTimeout(resolve, 10));
    // A scripted failure arrives as late as an answer would.
    if (answer instanceof Error) throw answer;
    return { code: 1, msg: '', data: answer };
  };
  const api = { getSuggest: reply('jp', jp), getEntries: reply('zh', zh), aiSuggest: reply('ai', ai) } as LookupApi;
  return { api, asked, names: () => asked.map(([name]) => name) };
}

/** The engine with a list of everything that it reports. */
function lookUp(replies?: Parameters<typeof scriptedApi>[0]) {
  const back = scriptedApi(replies);
  const engine = createDictionaryLookup(back.api);
  const snapshots: DictionaryLookupSnapshot[] = [];
  const onResults = (snapshot: DictionaryLookupSnapshot) => void snapshots.push(snapshot);
  return { ...back, engine, snapshots, onResults };
}

const words = ({ list }: { list: DictionaryHit[] }) => list.map(({ word }) => word);

// Nothing is awaited before the check, which proves that the requests leave within the call to
// `search`. The text is trimmed, page 1 and size 10 are the defaults, and a search without a type
// asks both directions, Japanese first.
it('asks each direction of the search at once, page by page', async () => {
  const { engine, asked } = lookUp({ jp: known, zh: known });
  void engine.search({ q: ' たべる ', queryType: 'jp', page: 2 });
  void engine.search({ q: '吃', queryType: 'zh', pageSize: 20 });
  void engine.search({ q: '学生' });
  const page = { page: 1, page_size: 10 };
  expect(asked).toEqual([
    ['jp', { keyword: 'たべる', page: 2, page_size: 10 }],
    ['zh', { keyword: '吃', query_type: 'zh', page: 1, page_size: 20 }],
    ['jp', { keyword: '学生', ...page }],
    ['zh', { keyword: '学生', query_type: 'zh', ...page }],
  ]);
});

it('shows what a Chinese word means before the Japanese words that are written so', async () => {
  // One answer with `chinese_first` turns the order of both around; otherwise 写真 would lead, as
  // the Japanese direction is asked first.
  const { engine, snapshots, onResults } = lookUp({
    jp: { list: [entry(1, '写真')], has_exact_match: false, chinese_first: true },
    zh: { list: [entry(2, '書く')], has_exact_match: true },
  });
  void engine.search({ q: '写', onResults });
  await vi.runAllTimersAsync();
  expect(snapshots[0]!.list).toMatchObject([
    { word: '書く', mode: 'cn2jp' },
    { word: '写真', mode: 'jp2cn' },
  ]);
});

describe('the AI', () => {
  // Lacks `has_exact_match`, which is not the same as false: a direction that doesn't say keeps
  // the AI out.
  const silent = { list: [], total: 0 };
  it.each([
    ['nobody knows the text', { jp: unknown, zh: unknown }, 1, true],
    ['one direction knows it', { jp: unknown, zh: known }, 1, false],
    ['one direction does not say', { jp: unknown, zh: silent }, 1, false],
    ['it is a later page', { jp: unknown, zh: unknown }, 2, false],
  ])('when %s', async (_case, replies, page, isAsked) => {
    const { engine, snapshots, onResults, asked, names } = lookUp(replies);
    void engine.search({ q: '推し活', page, source: 'listen', onResults });
    // The dictionary answered at 10 ms, so the wait ends at 610 and the AI can't have been asked
    // yet. The 20 ms further down carry the clock past that point.
    await vi.advanceTimersByTimeAsync(600);
    expect(snapshots).toMatchObject([{ aiLoading: isAsked, aiError: false }]);
    expect(names()).not.toContain('ai');
    await vi.advanceTimersByTimeAsync(20);
    // The first two requests are the dictionary's, one for each direction.
    expect(asked.slice(2)).toEqual(isAsked ? [['ai', { q: '推し活', query_type: 'auto', source: 'listen' }]] : []);
  });

  // The total starts at 3 as counted by one direction plus 2, the list length of the other, which
  // sends no total; the repeated 推す is merged in the list but not subtracted. Of the AI's three, 活
  // is already listed and one has no headword, so a single word is added and the total becomes 6.
  it('adds what is new behind the dictionary, and leaves out what cannot be shown', async () => {
    const { engine, snapshots, onResults } = lookUp({
      jp: { list: [entry(1, '推す')], total: 3, has_exact_match: false },
      zh: { list: [entry(1, '推す'), entry(2, '活')], has_exact_match: false },
      ai: { list: [entry(2, '活'), proposal('推し活'), { temporary: true, proposed: { entry: {} } }] },
    });
    const last = engine.search({ q: '推し活', onResults });
    await vi.runAllTimersAsync();
    expect(snapshots.map((snapshot) => [words(snapshot), snapshot.total, snapshot.aiLoading])).toEqual([
      [['推す', '活'], 5, true],
      [['推す', '活', '推し活'], 6, false],
    ]);
    // The promise resolves to the very object that was last reported.
    expect(await last).toBe(snapshots[1]);
    expect(snapshots[1]?.list[2]).toMatchObject({ id: 0, mode: 'ai', temporary: true });
  });

  it('leaves the dictionary’s hits when it fails', async () => {
    // `has_exact_match` has to be overridden, or the AI would not be asked and could not fail. The
    // hits and their total survive the failure; only the flags change.
    const replies = { jp: { ...known, has_exact_match: false }, ai: new Error('timeout') };
    const { engine, snapshots, onResults } = lookUp(replies);
    void engine.search({ q: 'たべ', queryType: 'jp', onResults });
    await vi.runAllTimersAsync();
    expect(snapshots.at(-1)).toMatchObject({ list: [{ word: '食べる' }], total: 1, aiLoading: false, aiError: true });
  });
});

// The directions are awaited together, so one failure discards the other's hit. The promise
// resolves with undefined instead of rejecting, and the failure is told through `aiError`.
it('shows nothing of a search in which one direction failed', async () => {
  const { engine, snapshots, onResults } = lookUp({ jp: known, zh: new Error('request:fail') });
  const last = engine.search({ q: '学生', onResults });
  await vi.runAllTimersAsync();
  expect(snapshots).toEqual([{ list: [], total: 0, aiLoading: false, aiError: true }]);
  expect(await last).toBeUndefined();
});

it('answers the same search from memory, and asks again after a failure', async () => {
  const { engine, names, snapshots, onResults } = lookUp({ ai: new Error('timeout') });
  const replaced = vi.fn();
  void engine.search({ q: '推し活', queryType: 'jp', onResults: replaced });
  await vi.advanceTimersByTimeAsync(100);
  // At 100 ms the dictionary has answered and the AI is still to come. The same search joins the
  // running one: its listener takes the place of the first, hears the present state at once, and
  // no new request is sent. The replaced listener therefore heard just one snapshot.
  void engine.search({ q: '推し活', queryType: 'jp', onResults });
  expect(snapshots).toMatchObject([{ aiLoading: true }]);
  await vi.runAllTimersAsync();
  expect(snapshots).toHaveLength(2);
  expect(replaced).toHaveBeenCalledOnce();
  expect(names()).toEqual(['jp', 'ai']);

  // The remembered search ended with `aiError`, so it is not reused and the dictionary is asked
  // again.
  void engine.search({ q: '推し活', queryType: 'jp', onResults });
  expect(names()).toEqual(['jp', 'ai', 'jp']);
});

it.each<[string, (engine: ReturnType<typeof createDictionaryLookup>) => void]>([
  ['another search', (engine) => void engine.search({ q: '' })],
  ['a cancel', (engine) => engine.cancel()],
  ['another login', () => platform.storage.set('token', 'token-2')],
])('reports nothing more after %s', async (_case, drop) => {
  // One moment for each stage: 0 ms with the dictionary's answer pending, 300 during the wait
  // before the AI, 615 with the AI's answer pending. Only in the last has the AI been asked.
  for (const droppedAfterMs of [0, 300, 615]) {
    // The login case leaves another token behind, which must not carry over into the next round.
    platform.storage.set('token', 'token-1');
    const { engine, names, onResults, snapshots } = lookUp({ ai: { list: [proposal('推し活')] } });
    const last = engine.search({ q: '推し活', queryType: 'jp', onResults });
    await vi.advanceTimersByTimeAsync(droppedAfterMs);
    // What was reported before the drop stays; the count must not grow afterwards.
    const heard = snapshots.length;
    drop(engine);
    await vi.runAllTimersAsync();
    expect(snapshots).toHaveLength(heard);
    expect(await last).toBeUndefined();
    expect(names()).toEqual(droppedAfterMs > 600 ? ['jp', 'ai'] : ['jp']);
  }
});

it('leads to the word card, as long as there is one', () => {
  const hit = (item: object, mode?: DictionaryHit['mode']) => normalizeDictionaryHit(item, mode);
  // Without a position id the link carries the entry id alone.
  expect(buildWordDetailUrl(hit({ entry_id: 12, headword: '学生' }, 'cn2jp'))).toBe(
    `/pages/word/detail?word=${encodeURIComponent('学生')}&mode=cn2jp&id=12`,
  );
  // A hit from the AI that has an id opens as an ordinary entry in the jp2cn direction.
  // `matched_entry_pos_id` 30 is preferred to `entry_pos_id` 4, and the & is encoded so that it
  // doesn't split the query.
  expect(buildWordDetailUrl(hit({ ...entry(3, 'a&b'), entry_pos_id: 4 }, 'ai'))).toBe(
    '/pages/word/detail?word=a%26b&mode=jp2cn&id=3&entry_pos_id=30',
  );
  const proposed = hit(proposal('推し活'), 'ai');
  expect(buildWordDetailUrl(proposed)).toBe(`/pages/word/detail?preview_key=${proposed?.previewKey}`);
  // The link depends on the stored proposal, so it turns empty once the 15 minutes are over.
  vi.advanceTimersByTime(15 * 60_000);
  expect(buildWordDetailUrl(proposed)).toBe('');
  expect(buildWordDetailUrl(null)).toBe('');
});

it('finds the one word that was meant, or says what it may have been', () => {
  const list = Array.from({ length: 10 }, (_, at) =>
    normalizeDictionaryHit(entry(at + 1, `語${at}`, { kana: 'ご', romaji: `go${at}`, primary_gloss: '语' }))!,
  );
  // Full-width capitals and the trailing space are evened out before comparing: 'ＧＯ2 ' meets the
  // romaji go2, which belongs to the entry with id 3.
  expect(buildExactMatchCard({ list, total: 10 }, 'ＧＯ2 ')).toMatchObject({ text: '語2', entryId: 3, cn: '语' });
  const other = buildExactMatchCard({ list, total: 10 }, '本');
  expect(other).toMatchObject({ entryId: 0, loading: false, cn: '没有完全匹配，请选择关联词' });
  // Ten hits are given, of which the card offers eight.
  expect(other.candidates).toHaveLength(8);
  expect(other).not.toHaveProperty('text');
  // With no hits, the card's message depends on the AI: blank while it is being asked, an apology
  // once it has failed.
  expect(buildExactMatchCard({ list: [], total: 0, aiLoading: true }, '本')).toMatchObject({ cn: '', loading: true });
  expect(buildExactMatchCard({ list: [], total: 0, aiError: true }, '本').cn).toBe('AI 查询暂不可用，请稍后重试');
});
