/*
 * Checks suggestions, search history and the hot list through the server's own routes, so that
 * storing and answering are tested together. The first four tests run on the shipped dictionary,
 * the last on six words of its own. Each call of learner() stands for another person, while guest
 * is nobody in particular and has no history. Time moves by clock.pass, which the hot list needs
 * because its answer is kept for a minute.
 */
import { expect, it } from 'vitest';
import type { SearchHistoryRow, SuggestionAnswer } from '../../contract/dictionary';
import { testServer } from '../testing';
import { testWord } from './testWord';

const filledServer = () => testServer({ shipped: true });

it('suggests what somebody may have meant, and nothing where nothing fits', async () => {
  const { guest } = await filledServer();
  // The whole list is compared, in order. 忙しし has four letters, one of them a kanji, so #misspelt
  // allows floor(4 / 3) = 1 wrong letter, and 忙しい is one away.
  const queries: [typed: string, suggested: string[]][] = [
    ['がくせえ', ['学生']],
    ['ともだぢ', ['友達']],
    ['忙しし', ['忙しい']],
    ['けこん', ['結婚']],
    ['てんしゃ', ['電車']],
    ['つずく', ['続く']],
    ['ニュウス', ['ニュース']],
    ['ヴァージョン', ['バージョン']],
    ['がっこ', []],
    ['夥しい', []],
    ['銜える', []],
    ['コーヒーカップ', ['コーヒー', 'カップ']],
    ['明日学校に行きます', ['明日', '学校', '行く']],
    ['ひこき', ['飛行機']],
    ['スーパーマケット', ['スーパー']],
    ['読めば読むほど', ['ば〜ほど', '読む']],
    ['お待ちになります', ['お〜になる', '待つ']],
    ['もし～たら', ['もし', 'たら']],
    ['早点睡', ['眠る']],
    ['吃不下', ['食べる']],
    ['我要喝牛奶', ['飲む', '牛乳']],
    ['あいうえお', []],
    ['tabe', []],
    ['hello', []],
  ];
  for (const [typed, suggested] of queries) {
    const { data } = await guest.post<SuggestionAnswer>('/search/aiSuggest', { q: typed, query_type: 'auto' });
    // The typed text stands on both sides so that a failure shows which query it belongs to.
    expect([typed, ...data.list.map(({ headword }) => headword)]).toEqual([typed, ...suggested]);
  }
});

it('proposes a whole card for a new word that is no entry yet', async () => {
  const { guest } = await filledServer();
  for (const typed of ['蛙化現象', 'かえるかげんしょう']) {
    const { data } = await guest.post<SuggestionAnswer>('/search/aiSuggest', { q: typed, query_type: 'auto' });
    // Proposals go before known words, and id 0 marks a word that has no entry to open.
    expect(data.list[0]).toMatchObject({ id: 0, headword: '蛙化現象', temporary: true });
    const { entry, pos_items: parts } = data.list[0]!.proposed!;
    expect(entry).toMatchObject({ headword: '蛙化現象', kana: 'かえるかげんしょう' });
    expect(parts[0]!.examples[0]).toMatchObject({ sense_no: parts[0]!.senses[0]!.sense_no });
    // Proposing a word must not put it into the dictionary: the reserve stays apart from it.
    expect(await guest.get('/dict/entries', { keyword: typed })).toMatchObject({ data: { has_exact_match: false } });
  }
});

it('keeps what each learner looked up, newest first, each word once', async () => {
  const { house, learner, guest } = await filledServer();
  const [phone, other] = [learner(), learner()];
  const idOf = (word: string) => house.dictionary.exactly('jp', word)!.id;
  const record = (word: string, type = 'jp') =>
    phone.post('/search/historyRecord', { entry_id: idOf(word), query_type: type });
  const rows = async (from = phone) => (await from.get<{ list: SearchHistoryRow[] }>('/search/history')).data.list;
  const words = async () => (await rows()).map((row) => row.query);

  for (const word of ['猫', '犬', '猫']) await record(word);
  await record('学生', 'zh');
  // The second 猫 takes the place of the first and moves ahead of 犬, so four look-ups leave three
  // rows.
  expect(await words()).toEqual(['学生', '猫', '犬']);
  expect((await rows())[1]).toMatchObject({ entry_headword: '猫', entry_kana: 'ねこ', query_type: 'jp' });

  // Every pause in typing asks for suggestions: only the last text stays, and only a Chinese one.
  for (const q of ['量', '量子', '量子计', '量子计算', 'ryoushi']) {
    await phone.post('/search/aiSuggest', { q, query_type: 'auto', source: 'search' });
  }
  // Each text begins with the one before, and recordMissed removes the latest missed row in that
  // case, so four Chinese texts leave one row. 学生 and the others have an entry and are not
  // touched.
  expect((await rows())[0]).toMatchObject({ entry_id: 0, query: '量子计算', query_type: 'zh' });
  expect(await words()).toEqual(['量子计算', '学生', '猫', '犬']);

  const [, student] = await rows();
  // The id is real but belongs to phone. remove also asks for the user's own id, so nothing goes
  // and all four rows stay.
  await other.post('/search/historyDelete', { id: student!.id });
  expect(await rows(other)).toEqual([]);
  expect(await words()).toHaveLength(4);
  await phone.post('/search/historyDelete', { id: student!.id });
  expect(await words()).toEqual(['量子计算', '猫', '犬']);
  await phone.post('/search/historyClear');
  expect(await words()).toEqual([]);
  expect(await guest.get('/search/history')).toMatchObject({ code: 401 });
});

it('shows what several people look up, and fills up with words worth a look', async () => {
  const { house, learner, guest, clock } = await filledServer();
  const { id } = house.dictionary.exactly('jp', '猫')!;
  const hot = async () =>
    (await guest.get<{ list: { entry_id: number; keyword: string }[] }>('/dict/hotSearch', { limit: 10 })).data.list;
  // Nobody has searched yet, so this is the list of popular words alone, and the measure for what
  // follows.
  const usual = await hot();
  expect(new Set(usual.map((row) => row.entry_id)).size).toBe(10);

  // One learner is below HOT_FROM_LEARNERS, so 犬 must not show up; three different ones are just
  // enough for 猫.
  await learner().post('/search/historyRecord', { entry_id: house.dictionary.exactly('jp', '犬')!.id });
  for (const phone of [learner(), learner(), learner()]) await phone.post('/search/historyRecord', { entry_id: id });
  // The first call of hot() fixed the list for 60,000 ms. Without this step the old list would
  // come back and the look-ups would not show.
  clock.pass({ minutes: 1 });
  expect((await hot()).map(({ keyword }) => keyword).slice(0, 2)).toEqual(['猫', usual[0]!.keyword]);
  // Eight days put the look-ups outside the week that #findHot reads, and the kept list has run
  // out as well.
  clock.pass({ days: 8 });
  expect(await hot()).toEqual(usual);
});

it('never takes a loanword to pieces that are no words of it, nor for a word of another kind', async () => {
  const { guest, house } = await testServer();
  // Chosen to tempt: カウント is the end of アカウント, ちゃんと is close to チャット, and あれる begins like アレルギー.
  const words = {
    ケース: '盒子',
    カウント: '计数',
    エレベーター: '电梯',
    うんと: '很多',
    ちゃんと: '好好地',
    あれる: '变粗糙',
  };
  house.dictionary.replace(
    Object.entries(words).map(([kana, gloss], at) => testWord({ id: at + 1, headword: kana, kana, gloss })),
  );
  const suggested = async (q: string) =>
    (await guest.post<SuggestionAnswer>('/search/aiSuggest', { q })).data.list.map(({ headword }) => headword);
  for (const typed of ['コミュニケーション', 'アカウント', 'チャット', 'アレルギー'])
    expect(await suggested(typed)).toEqual([]);
  // ペ for ベ and the missing ー at the end both vanish in soundOf, so the two words sound the same.
  expect(await suggested('エレペータ')).toEqual(['エレベーター']);
  // ケース and カウント cover all 3 + 4 = 7 letters. In アカウント the ア would be left over, and #parts then
  // gives up what it found.
  expect(await suggested('ケースカウント')).toEqual(['ケース', 'カウント']);
});
