/*
 * Looks words up through the server's own endpoints and checks which entry leads, which gloss it
 * shows and whether it passes for a whole match. Ranking is tested against the shipped dictionary,
 * where the right word has to win over thousands of others; `filledServer` starts that server and
 * adds `lookUp`. Where one rule is to be seen by itself, a test puts a few entries of its own into
 * `house.dictionary` and asks for those. The expectations therefore hang on the shipped content as
 * well as on the code, and a change to either can move a word.
 */
import { expect, it } from 'vitest';
import type { ContentRevision, EntryDetailRecord, LookupAnswer, QueryType } from '../../contract/dictionary';
import { testServer } from '../testing';
import { testWord } from './testWord';

/** A back end with the dictionary that ships. */
async function filledServer() {
  const server = await testServer({ shipped: true });
  const lookUp = async (type: QueryType | '', keyword: string, page = 1, size = 10): Promise<LookupAnswer> => {
    // An empty type spreads to nothing, so the request carries no `query_type` and both languages
    // are searched.
    const query = { keyword, page, page_size: size, ...(type && { query_type: type }) };
    return (await server.guest.get<LookupAnswer>('/dict/entries', query)).data;
  };
  return { ...server, lookUp };
}

it('puts the word that was meant first', async () => {
  const { lookUp } = await filledServer();
  // The last member is written only where the match is a guess or a beginning; left out, it counts
  // as true.
  const queries: [type: QueryType, typed: string, first: string, isExact?: false][] = [
    ['jp', '食べる', '食べる'],
    ['jp', 'たべる', '食べる'],
    ['jp', 'taberu', '食べる'],
    ['jp', '食べました', '食べる'],
    ['jp', 'たべない', '食べる'],
    ['jp', 'tabemasu', '食べる'],
    ['jp', '行った', '行く'],
    ['jp', '開けます', '開ける'],
    ['jp', 'できます', 'できる'],
    ['jp', 'よければ', 'いい'],
    ['jp', '良くなかった', 'いい'],
    ['jp', '子ども', '子供'],
    ['jp', 'samishii', '寂しい'],
    ['jp', 'VTuber', 'VTuber'],
    ['jp', 'konnichiha', 'こんにちは'],
    ['jp', '食べたくなかった', '食べる'],
    ['jp', '飲んじゃった', '飲む'],
    ['jp', '行ってる', '行く'],
    ['jp', '静かに', '静か'],
    ['jp', 'したい', 'する'],
    ['jp', 'shitai', 'する'],
    ['jp', 'かって', '買う'],
    ['jp', 'いたい', '痛い'],
    ['jp', 'きたい', '期待'],
    ['jp', 'みたい', 'みたい'],
    ['jp', '行っとく', '行く'],
    ['jp', '食べようと思います', '食べる'],
    ['jp', '借りてもいいですか', '借りる'],
    ['jp', 'どこで', 'どこ'],
    ['jp', '～ながら', 'ながら'],
    ['jp', '…ながら', 'ながら'],
    ['jp', 'ば～ほど', 'ば〜ほど'],
    ['jp', '～ば…ほど', 'ば〜ほど'],
    ['jp', 'ば ほど', 'ば〜ほど'],
    ['jp', '〜も〜も', 'も'],
    ['jp', '「食べる」。', '食べる'],
    ['jp', '経済（けいざい）', '経済'],
    ['jp', '日本 語', '日本語'],
    ['jp', '教えていただけませんか', '教える'],
    ['jp', '食べ終わった', '食べる'],
    ['jp', 'しなければならない', 'なければならない'],
    ['jp', 'しなきゃ', 'なきゃ'],
    ['jp', '行かなくちゃ', '行く'],
    ['jp', '添付いたします', '添付'],
    ['jp', '分かりづらい', '分かる'],
    ['jp', '食べすぎ', '食べる'],
    ['jp', '何時', '何時'],
    ['jp', 'お疲れ様です', 'お疲れ様でした'],
    ['jp', 'benkyoshimasu', '勉強'],
    ['jp', 'ベット', 'ベッド'],
    ['jp', 'たべ', '食べる', false],
    ['jp', 'コーヒー', 'コーヒー'],
    ['jp', 'こーひー', 'コーヒー'],
    ['jp', 'ﾃﾚﾋﾞ', 'テレビ'],
    ['jp', ' Tシャツ ', 'Tシャツ'],
    ['jp', 'situmon', '質問'],
    ['jp', 'shin-bun', '新聞'],
    ['jp', 'Tōkyō', '東京'],
    ['jp', 'tokyo', '東京'],
    ['jp', '电车', '電車'],
    ['jp', '汽車', '汽車'],
    ['jp', '飲まされた', '飲む'],
    ['jp', 'tabetakunakatta', '食べる'],
    ['jp', 'とっても', 'とても'],
    ['jp', 'だいじょぶ', '大丈夫'],
    ['jp', 'すげえな', '凄い'],
    ['jp', 'どっか', 'どこか'],
    ['jp', 'もっかい', 'もう一回'],
    ['jp', 'つまんねえ', 'つまらない'],
    ['jp', '知らん', '知る'],
    ['jp', '歩', '歩く', false],
    ['jp', 'にほ', '日本', false],
    ['jp', '電車', '電車'],
    ['jp', '機會', '機会'],
    ['jp', '買物', '買い物'],
    ['jp', 'からかったです', '辛い'],
    ['jp', '机', '机'],
    ['jp', '髪', '髪'],
    ['jp', '学生', '学生'],
    ['zh', '学习', '勉強'],
    ['zh', '學習', '勉強'],
    ['zh', '吃', '食べる'],
    ['zh', '信', '手紙'],
    ['zh', '学生', '学生'],
    ['zh', '看', '見る'],
    ['zh', '飞机', '飛行機'],
    ['zh', '只', 'だけ'],
    ['zh', '非常', 'とても'],
    ['zh', '筷', '箸', false],
    ['zh', '很好吃', '美味しい'],
    ['zh', '太贵了', '高い'],
    ['zh', '下雨了', '雨'],
    ['zh', '我餓了', '空く'],
    ['zh', '不好吃', '美味しい'],
    ['zh', '我不懂', '分かる'],
    ['zh', '结婚证', '結婚証明書'],
    ['zh', '出生证明', '出生証明書'],
    ['zh', '我不知道', '知る'],
    ['zh', '打電話給你', '電話'],
    ['zh', '三个人', '人'],
    ['zh', '五樓', '階'],
    ['zh', '别人', '他人'],
    ['zh', 'T恤', 'Tシャツ'],
    ['zh', '鞋子', '靴'],
    ['zh', 'U盘', 'USBメモリ'],
    ['zh', '滑鼠', 'マウス'],
    ['zh', '越……越……', 'ば〜ほど'],
    ['zh', '“朋友”', '友達'],
  ];
  for (const [type, typed, first, isExact = true] of queries) {
    // One result is enough here, for `has_exact_match` speaks of the whole search and not of the
    // page.
    const answer = await lookUp(type, typed, 1, 1);
    // The typed text stands on both sides so that a failure names the query it belongs to.
    expect([typed, answer.list[0]?.headword, answer.has_exact_match]).toEqual([typed, first, isExact]);
  }
  // Without a direction both are asked, and a whole match still leads.
  expect((await lookUp('', '世界')).list[0]?.headword).toBe('世界');
});

it.each([
  ['三本', '本【ほん】 …支；…瓶；…把（细长的东西）'],
  ['さんぼん', '本【ほん】 …支；…瓶；…把（细长的东西）'],
  ['nijuppun', '分【ふん】 …分（钟）'],
  ['７時', '時【じ】 …点（钟）'],
  ['三人', '人【にん】 …个人'],
  ['いっこ', '個【こ】 …个（小而成块的东西）'],
  ['二十代', '代【だい】 年代；年龄段'],
  ['ひとはこ', '箱【はこ】 箱子；盒子'],
  ['三回目', '回目【かいめ】 第…次'],
  ['10日', '十日【とおか】 十号；十天'],
  ['十時15分', '時【じ】 …点（钟）'],
  ['２、３日', '日【にち】 …号；…日；…天'],
  ['十分間', '分【ふん】 …分（钟）'],
  ['五人乗り', '人【にん】 …个人'],
  ['三人とも', 'とも【とも】 …都；连…在内全部'],
  ['ビール二本', 'ビール【ビール】 啤酒'],
  ['一気に', '一気【いっき】 一口气'],
  ['道に迷って', '道【みち】 道に迷う：迷路'],
  ['みちにまよった', '道【みち】 道に迷う：迷路'],
  ['道にまよう', '道【みち】 道に迷う：迷路'],
  ['kasa wo sasu', '傘【かさ】 傘をさす：打伞'],
  ['傘を忘れた', '忘れる【わすれる】 落下；忘带'],
  ['写真撮って', '写真を撮る【しゃしんをとる】 拍照；照相'],
  ['花が高い', '高い【たかい】 高'],
  ['ちゃんと食べてる', '食べる【たべる】 吃；食用'],
  ['箱をあける', '開ける【あける】 打开；开（门、窗、盖）'],
  ['都合が悪くて', '都合【つごう】 都合が悪い：不方便；没空'],
])('shows for %s first what it is there: %s', async (typed, shown) => {
  const { lookUp } = await filledServer();
  const [first] = (await lookUp('jp', typed, 1, 1)).list;
  // The headword alone would not do: 人 is both にん, the counter, and ひと, and 本 is a book as well as
  // a counter. Reading and gloss together tell which entry, and which part of it, has come first.
  expect(`${first?.headword}【${first?.kana}】 ${first?.primary_gloss}`).toBe(shown);
});

it('finds common words as they stand in sentences, before rare ones and parts of words that look alike', async () => {
  const { lookUp } = await filledServer();
  // The key is the headword that must lead, the list holds what may be typed for it.
  const meant = {
    すみません: ['すみませんでした', 'すいませんでした', 'すまん'],
    会う: ['あえない', '会えなかった', 'あえる', 'あいにいく'],
    使う: ['つかえない', 'tsukaenai'],
    勝つ: ['かてない'],
    買う: ['かったら', '買っといて', 'かいたいです'],
    立つ: ['立ってる'],
    起きる: ['おきてる', 'おきてください', 'okitekudasai'],
    逃げる: ['にげたくない'],
    外す: ['外されました'],
    先生: ['せんせいです', 'せんせいには', 'senseidesu'],
    日本: ['にほんです', '日本が', 'にほんじゃなかった'],
    試験: ['しけんです'],
    靴: ['くつです'],
    私: ['わたしの', '私まで', 'watashino'],
    ホテル: ['ホテルの', 'ホテルからも'],
    アメリカ: ['アメリカの'],
    冬休み: ['冬休みの'],
    カレー: ['カレーです'],
    パン: ['パンだよ'],
    時間: ['じかんです'],
    階段: ['かいだんです'],
    動画: ['どうがです'],
    現金: ['げんきんです'],
    仕事: ['お仕事', 'おしごとは'],
    部屋: ['おへや'],
    お母さん: ['おかさん', 'okasan'],
    来る: ['きます', 'きてください', 'きたことがある'],
    話す: ['英語話して'],
    山田: ['やまださん'],
    元気: ['げんきない'],
    本当: ['ほんとです'],
    人: ['さんにん', 'ひとでは'],
    相談: ['そうだんしています'],
    もてる: ['モテない'],
    今日: ['今日は'],
    思い出: ['おもいでが', 'おもいでは'],
    年寄り: ['としよりは'],
    広さ: ['ひろさは', '広さは'],
    暇: ['ひまなとき'],
    取る: ['とりにいく'],
    食べる: [
      'たべにきた',
      '食べるかもしれません',
      '食べないように',
      '食べたりして',
      'たべるとき',
      '食べることができる',
    ],
    いる: ['いないです'],
    する: ['したことがある', 'しましたので', '何しに来たの'],
    そう: ['そうなんです'],
    海: ['うみにいく'],
    祭り: ['祭りに行く', 'お祭りに行く'],
    ご飯: ['ごはんをください', 'ごはんがある'],
    // What is spelled exactly, unless hardly anybody knows it.
    土: ['tsuchi'],
    ビル: ['biru'],
    納豆: ['natto'],
    やすい: ['〜やすい'],
    行く: ['いこう', 'いける', 'いくんです'],
    // What is a word as a whole, or is still being typed, is no form of another one.
    期待: ['きたい'],
    参考: ['さんこ'],
  };
  for (const [word, forms] of Object.entries(meant))
    for (const typed of forms)
      expect([typed, (await lookUp('jp', typed, 1, 1)).list[0]?.headword]).toEqual([typed, word]);
  // Here the whole list is compared, not just its head. 取った must find 取る and nothing else, while
  // 学校に行く finds the verb first and then the noun beside it.
  for (const [typed, ...found] of [
    // 取消 is no verb that has it among its forms.
    ['取った', '取る'],
    ['学校に行く', '行く', '学校'],
    ['カレーに行く', '行く', 'カレー'],
  ])
    expect((await lookUp('jp', typed!)).list.map(({ headword }) => headword)).toEqual(found);
});

// The right word leads in these cases, yet `has_exact_match` stays false. For 不去 the search goes
// by 去, and `ChineseSearch` sets `exact` to 0 when a single character was typed behind 不, since
// the two together may mean something else.
it('says that it only guesses which word of several is meant, or what is on its way', async () => {
  const { lookUp } = await filledServer();
  for (const [type, typed, first] of [
    ['jp', 'みずをください', '水'],
    ['jp', 'おみずをください', '水'],
    ['jp', 'がっこ', '学校'],
    ['jp', '時間ない', '時間'],
    ['zh', '不去', '行く'],
  ] as const)
    expect(await lookUp(type, typed, 1, 1)).toMatchObject({ list: [{ headword: first }], has_exact_match: false });
  // This may be 台 with the particle が, or だいがく with its last letter still to come. Neither can be
  // ruled out, so both have to be at the top.
  const headwords = (await lookUp('jp', 'だいが')).list.map(({ headword }) => headword);
  expect(headwords.slice(0, 2)).toEqual(['台', '大学']);
});

it('leads from what a phrase means to the card that prints it', async () => {
  const { lookUp } = await filledServer();
  const glosses = (await lookUp('zh', '打伞')).list.map((hit) => hit.primary_gloss);
  // A card for a phrase prints the phrase, a full-width colon and then its meaning, as in 傘をさす：打伞.
  // The pattern asks for that form, so a plain gloss of 打伞 would not pass.
  expect(glosses[0]).toMatch(/：打伞$/);
});

it.each([
  ['写', '書く', '写真'],
  ['便宜', '安い', '便宜'],
  ['大概', '多分', '大概'],
  ['汽车', '車', '汽車'],
  ['勉强', '無理', '勉強'],
  ['先生', '先生', 'さん'],
  ['国家', '国', '国家'],
  ['手紙', '手紙', 'ちり紙'],
  ['携帯', '携帯電話', '所持'],
  ['爱人', '妻', '愛人'],
])('puts what %s rather means, %s, before %s', async (typed, first, later) => {
  // No direction is given, so the Japanese and the Chinese matches are joined, and
  // `#isRatherChinese` decides which of them go first.
  const { lookUp } = await filledServer();
  const words = (await lookUp('', typed, 1, 50)).list.map(({ headword }) => headword);
  expect(words[0]).toBe(first);
  // The other reading must not be lost, only stand further down among the first 50.
  expect(words.slice(1)).toContain(later);
  // In this table the Chinese meaning leads just where the first word does not begin with the
  // typed text. 写 gives 書く, so true; 携帯 gives 携帯電話, so false, because it is a Japanese spelling.
  // The flag is also set when Japanese alone is asked for.
  expect((await lookUp('jp', typed)).chinese_first).toBe(!first.startsWith(typed));
});

// べき has 必须 as one of its meanings. 必ず does not, but lists it in `sought_by`. The gloss of 必須
// merely begins with it, in 必须有. The three must come in that order, although they are put in with
// べき last.
it('finds a word by the Chinese words that people look for it with, after those that mean them', async () => {
  const { guest, house } = await testServer();
  house.dictionary.replace([
    { ...testWord({ id: 1, headword: '必ず', kana: 'かならず', gloss: '一定' }), common: true, sought_by: ['必须'] },
    testWord({ id: 2, headword: '必須', kana: 'ひっす', gloss: '必须有；必需' }),
    testWord({ id: 3, headword: 'べき', kana: 'べき', gloss: '应该；必须' }),
  ]);
  const { data } = await guest.get<LookupAnswer>('/dict/entries', { keyword: '必须', query_type: 'zh' });
  expect(data.list.map(({ headword }) => headword)).toEqual(['べき', '必ず', '必須']);
});

it.each([
  ['こうり', '小売', '氷'],
  ['びよういん', '美容院', '病院'],
  ['ホーク', 'ホーク', 'フォーク'],
  ['ざし', '座敷', '雑誌'],
])('shows for %s, after %s, the well-known %s that may have been heard', async (typed, found, heard) => {
  const { lookUp } = await filledServer();
  const { list, total } = await lookUp('jp', typed, 1, 50);
  expect(list.slice(0, 2).map(({ headword }) => headword)).toEqual([found, heard]);
  // A word may be found both by its spelling and by its sound, and must be listed and counted
  // once. The comparison holds as long as all matches fit on this page of 50.
  expect(new Set(list.map(({ id }) => id)).size).toBe(total);
});

it.each([
  ['こうしょう', '交渉'],
  ['きかん', '期間'],
  ['たいしょう', '対象'],
  ['koushou', '交渉'],
])('lists all words that sound like %s before longer ones, the commonest first', async (typed, first) => {
  const { lookUp } = await filledServer();
  const { list } = await lookUp('jp', typed, 1, 50);
  expect(list[0]?.headword).toBe(first);
  // Marks each hit that is read like the first one.
  const soundsAlike = list.map(({ kana }) => kana === list[0]!.kana);
  expect(soundsAlike.filter(Boolean).length).toBeGreaterThan(1);
  // Sorting puts true before false. If that changes nothing, no longer word stands between those
  // that sound alike. The check before it makes sure that there are at least two of them, or this
  // one would prove little.
  expect(soundsAlike).toEqual(soundsAlike.toSorted((one, other) => Number(other) - Number(one)));
});

// Results are shown while somebody is still typing, so the word must not vanish halfway. For
// syukudai the loop asks for sy, syu, syuk and so on up to the whole, including beginnings that
// end in the middle of a syllable.
it('keeps finding a word while it is typed', async () => {
  const { lookUp } = await filledServer();
  for (const [typed, word] of [
    ['syukudai', '宿題'],
    ['zassi', '雑誌'],
    ['tyairo', '茶色'],
    ['食べました', '食べる'],
  ] as const) {
    for (let length = 2; length <= typed.length; length++) {
      const beginning = typed.slice(0, length);
      // Two letters begin a great many words, so it is enough to be among the first 100.
      const { list } = await lookUp('jp', beginning, 1, 100);
      expect([beginning, list.some(({ headword }) => headword === word)]).toEqual([beginning, true]);
    }
  }
});

it('pages through thousands of matches without a gap or a repeat', async () => {
  const { lookUp } = await filledServer();
  for (const typed of ['k', 'い']) {
    const seen: number[] = [];
    const { total, has_exact_match: isExact } = await lookUp('jp', typed);
    for (let page = 1; seen.length < total; page++) {
      const answer = await lookUp('jp', typed, page, 90);
      // The search is told how many matches will be shown, `offset + limit`, and so does different
      // work for each page. The total and the kind of match must not depend on it.
      expect(answer).toMatchObject({ total, has_exact_match: isExact });
      // Without this an empty page would leave `seen` as it is, and the loop would never end.
      expect(answer.list).not.toEqual([]);
      seen.push(...answer.list.map(({ id }) => id));
    }
    // More than 200 matches at 90 a page make three pages or more, so the seams between pages are
    // really tested.
    expect(seen.length).toBeGreaterThan(200);
    // The loop has gathered at least `total` ids. If exactly that many are different, none came
    // twice and none was left out.
    expect(new Set(seen).size).toBe(total);
  }
});

// 彼女 is 她 before all else, and its usual gloss would not explain to somebody who typed 女朋友 why it
// was found. `withAnsweringSense` exchanges the gloss for that of the sense that has the typed
// meaning.
it.each([
  ['女朋友', '彼女'],
  ['卫生巾', 'ナプキン'],
  ['夜店', 'クラブ'],
])('shows of the senses of a word the one that was typed in Chinese: %s', async (typed, word) => {
  const { lookUp } = await filledServer();
  const hit = (await lookUp('', typed)).list.find(({ headword }) => headword === word);
  expect(hit?.primary_gloss).toContain(typed);
});

it('matches the part of speech whose meaning was typed, and shows the entry from there', async () => {
  const { guest, learner, lookUp } = await filledServer();
  // 大変 has several parts of speech, and each has a hit of its own. The one found here has to be
  // the adverb, which means 非常.
  const hit = (await lookUp('zh', '非常')).list.find(({ headword }) => headword === '大変')!;
  expect(hit).toMatchObject({ pos: '副词', primary_gloss: '非常；很' });

  const phone = learner();
  await phone.post('/favorite/toggle', { entry_id: hit.id });
  const path = `/dict/entries/id/${hit.id}`;
  // The id of the part that matched goes along, so the entry opens at the adverb, with its senses
  // alone.
  const { data } = await phone.get<EntryDetailRecord>(path, { entry_pos_id: hit.matched_entry_pos_id });
  expect(data).toMatchObject({
    entry: { id: hit.id, headword: '大変', pos: '副词' },
    active_pos_id: hit.matched_entry_pos_id,
    senses: [{ zh_gloss: '非常；很' }],
    is_favorited: true,
  });
  // Without a part the first one is active. The guest also shows that the favorite belongs to the
  // learner and not to the entry.
  const first = (await guest.get<EntryDetailRecord>(path)).data;
  expect(first).toMatchObject({ active_pos_id: first.pos_list[0]!.id, is_favorited: false });
  expect(await guest.get('/dict/entries/id/1')).toMatchObject({ code: 0, msg: 'entry_not_found' });
});

// 太贵 stands whole in the remark on 手が出ない, but 高い means 贵 and must lead. 随便 is the whole of a
// meaning of 適当, while 放題 has it only with a gap behind. In both pairs the wanted entry is put in
// last, so their mere order would not pass.
it('takes a Chinese phrase for the word in it before a remark that has it whole', async () => {
  const { guest, house } = await testServer();
  house.dictionary.replace([
    testWord({ id: 1, headword: '手が出ない', kana: 'てがでない', gloss: '（太贵、太难）够不着' }),
    testWord({ id: 2, headword: '高い', kana: 'たかい', gloss: '贵' }),
    testWord({ id: 3, headword: '放題', kana: 'ほうだい', gloss: '随便……', parts: [{ pos: '接尾词' }] }),
    testWord({ id: 4, headword: '適当', kana: 'てきとう', gloss: '适当；随便' }),
  ]);
  const first = async (keyword: string) =>
    (await guest.get<LookupAnswer>('/dict/entries', { keyword, query_type: 'zh' })).data.list[0]?.headword;
  expect([await first('太贵'), await first('随便')]).toEqual(['高い', '適当']);
});

it('never finds a word by a sense that the editors have not reviewed', async () => {
  const { guest, house } = await testServer();
  // The tag on the first sense says that it still awaits review. It is deliberately the one with
  // the lowest `sense_no`: the entry must then show 海 from the second sense, not the draft.
  const senses = [
    { id: 1, sense_no: 1, zh_gloss: '草稿', jp_gloss: '', tags: ['补充待审核'] },
    { id: 2, sense_no: 2, zh_gloss: '海', jp_gloss: '', tags: [] },
  ];
  house.dictionary.replace([testWord({ id: 7, headword: '海', kana: 'うみ', gloss: '', parts: [{ senses }] })]);
  const search = (keyword: string) => guest.get('/dict/entries', { keyword, query_type: 'zh' });
  expect(await search('草稿')).toMatchObject({ data: { total: 0 } });
  expect(await search('海')).toMatchObject({ data: { list: [{ id: 7, primary_gloss: '海' }] } });
});

it('changes the revision of an entry with its content alone', async () => {
  const { learner, house } = await testServer();
  const phone = learner();
  const revisions = async () => {
    // Asked without an entry, the endpoint gives the revision of the whole dictionary; with one,
    // that of the entry.
    const ask = async (query = {}) =>
      (await phone.get<ContentRevision>('/dict_entry/contentRevision', query)).data.content_revision;
    return [await ask(), await ask({ entry_id: 1 }), await ask({ entry_id: 2 })];
  };
  // The gloss also serves as the version of the file. `update` compares it with the stored one
  // before it reads anything, so another gloss is needed for the entries to be taken in again.
  const edit = (gloss: string) =>
    house.dictionary.update(gloss, () =>
      [
        testWord({ id: 1, headword: '山', kana: 'やま', gloss }),
        testWord({ id: 2, headword: '川', kana: 'かわ', gloss: '河' }),
      ].map((entry) => Buffer.from(JSON.stringify(entry))),
    );
  edit('山');
  const before = await revisions();
  await phone.post('/favorite/toggle', { entry_id: 1 });
  await phone.post('/comment/create', { entry_id: 1, content: '很高' });
  // The same version again, so the entries are not even read. Favorites and comments lie outside
  // the content and must not touch a revision either.
  edit('山');
  expect(await revisions()).toEqual(before);

  edit('山；山峰');
  const after = await revisions();
  // The dictionary as a whole and entry 1 have changed; entry 2 was taken in anew with the same
  // content and keeps its revision.
  expect(after.map((revision, index) => revision === before[index])).toEqual([false, false, true]);
  // Suggestions must show the new gloss at once, with nothing kept from before the update.
  expect(await phone.get('/dict/entries/suggest', { keyword: 'やま' })).toMatchObject({
    data: { list: [{ primary_gloss: '山；山峰' }] },
  });
});

it('finds nothing for what is no word, and says so', async () => {
  const { app, guest, lookUp } = await filledServer();
  const nothing = { list: [], total: 0, has_exact_match: false, chinese_first: false };
  // Blanks, a wildcard and a quote of SQL, a zero character, half of a surrogate pair, an emoji
  // and a very long text: each must come back as an ordinary empty answer, not as an error.
  for (const typed of ['', '   ', '%', "' OR 1=1 --", '\0', '\ud800', '😀', '食'.repeat(10_000)]) {
    for (const type of ['jp', 'zh', ''] as const) expect(await lookUp(type, typed)).toEqual(nothing);
    expect(await guest.post('/search/aiSuggest', { q: typed })).toMatchObject({ code: 1, data: { list: [] } });
  }
  // Pages count from 1, so this is refused with code 0 instead of being answered with an empty
  // list.
  expect(await guest.get('/dict/entries', { keyword: '山', page: 0 })).toMatchObject({ code: 0 });

  // Taken apart as a whole, it would hold up everybody for many seconds.
  const startedAt = performance.now();
  // `lookUp` cuts a text to 200 characters before it searches. Kana is the costly case, since
  // forms and numbers are tried at many places in it.
  await lookUp('', 'た'.repeat(28_000));
  expect(performance.now() - startedAt).toBeLessThan(2000);

  // Through a real connection, which limits the length of addresses.
  const address = await app.listen({ host: '127.0.0.1', port: 0 });
  // Each 食 takes three bytes and so nine characters in an address, which makes about 90,000 in
  // all. Requests that are passed to the server directly would not meet that limit.
  const answer = await fetch(`${address}/api/dict/entries/suggest?keyword=${encodeURIComponent('食'.repeat(10_000))}`);
  expect(await answer.json()).toMatchObject({ code: 1, data: nothing });
});

it('answers the kana chart with its gaps', async () => {
  const { guest } = await testServer();
  const { data } = await guest.get<{ rows: { cells: unknown[] }[] }>('/workbook/kanaChart', { type: 'katakana' });
  expect(data.rows).toHaveLength(11);
  // Rows count from 0, so this is the row of ヤ. The places for i and e hold null instead of being
  // left out, which keeps the other kana in their columns.
  expect(data.rows[7]!.cells).toEqual([
    { kana: 'ヤ', romaji: 'ya' },
    null,
    { kana: 'ユ', romaji: 'yu' },
    null,
    { kana: 'ヨ', romaji: 'yo' },
  ]);
});
