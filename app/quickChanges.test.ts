// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { answerTo, askQuestion, writeNote } from '../server/community/testing';
import { finishExam } from '../server/exam/testExam';
import { catalogueBook, ownBook } from '../server/learning/testing';
import type { AbSetting } from '../contract/listeningAnswers';
import type { ListenKind } from '../server/listen/catalogue';
import { choose, chosenLetter, passGuide, paperAddress, questionsOnServer } from './pages/exam/doing/testing';
import type { HomeDashboard } from './pages/practice/index/dashboard';
import { newApp, type TestApp } from './testing/openApp';

/**
 * Either does something or reads something. It may answer at once or with a promise, so the tests
 * await every step, and what a reading gives is compared with `end`, `before` or `after`.
 */
type Step = (app: TestApp) => unknown;

/** Something that a learner changes, and at once changes again. */
interface Change {
  what: string;
  /**
   * A function where the address holds an id that is known only once the server runs or `prepare`
   * has made its data.
   */
  address: string | ((app: TestApp) => string);
  /** What is on the server before. */
  prepare?: Step;
  /** What the learner does before. */
  enter?: Step;
  /**
   * Must lead away from `end`. The same app goes through all delays in turn, so from the second
   * delay on this step starts where `second` has left things.
   */
  first: Step;
  second: Step;
  /**
   * Reads the open page, or opens another page itself where the change shows elsewhere.
   */
  shown: Step;
  onServer: Step;
  /** What screen and server have after the second. */
  end: unknown;
  /** The page opens only when all has arrived. */
  opensLate?: true;
}

/** Whether a control is pressed in, switched on or ticked; a star or switch may say so in its name. */
const isOn =
  (name: string | RegExp, index = 0): Step =>
  (app) => {
    // A control that is not there makes the next line throw, so a missing button fails the test
    // and does not pass for one that is off.
    const control = app.controls(name)[index]!;
    const isSet = ['aria-pressed', 'aria-checked'].some((state) => control.getAttribute(state) === 'true');
    // The name decides only if neither attribute says "true": 取消收藏 counts as on, 收藏 as off. The
    // text of the control stands in where it has no `aria-label`.
    return isSet || /^(取消|已|当前公开)/.test(control.getAttribute('aria-label') ?? control.textContent);
  };

/** Whether the first field of this name in the server's answer is set, however deep it lies. */
const isSaid =
  (path: Change['address'], field: string): Step =>
  async (app) => {
    // As one string the answer can be searched without knowing where the field lies. The quotes in
    // the pattern keep `liked` from matching inside `my_liked`, which matters for a question and
    // its answers.
    const answer = JSON.stringify(await app.learner.get(typeof path === 'string' ? path : path(app)));
    // `"liked":1` and `"liked":true` give true, 0 and false give false. A field that is absent
    // throws, since `exec` then finds nothing.
    return ['true', '1'].includes(new RegExp(`"${field}":(\\w+)`).exec(answer)![1]!);
  };

/** A heart, star or tick that is set and taken back: the control `at` this place among those of its name. */
const mark = (
  what: string,
  address: Change['address'],
  button: RegExp,
  onServer: Step,
  { at = 0, ...more }: Partial<Change> & { at?: number } = {},
): Change => {
  // One step serves as both taps, because the same control sets and takes back. It is found by its
  // name again at each tap, so `button` has to match in both states.
  const tap: Step = (app) => app.tap(button, at);
  // `more` comes last and so can replace anything here. A control that is on at the start needs
  // `end: true`, because two taps bring it back to on.
  return { what, address, onServer, first: tap, second: tap, shown: isOn(button, at), end: false, ...more };
};

const aNote: Step = ({ learner }) => writeNote(learner);
/**
 * The question has to exist first, as the answer is given to what `askQuestion` returns.
 */
const anAnswer: Step = async ({ learner }) => answerTo(learner, await askQuestion(learner));
/**
 * Comment, voice, folders and addresses all take their word from here, so that the prepared data
 * belongs to the page that is opened.
 */
const aWord = ({ server }: TestApp): number => server.house.dictionary.named('犬', 'いぬ')!.id;
const aComment: Step = (app) => app.learner.post('/comment/create', { entry_id: aWord(app), content: '好' });
/**
 * Put straight into the server's store, with no request from the app.
 */
const aVoice: Step = (app) =>
  app.server.house.pronunciations.add({ entryId: aWord(app), userId: app.learner.id, audioPath: '/a.mp3' });
const goods =
  (...ids: number[]): Step =>
  async ({ learner }) => {
    // Each is awaited before the next, so the goods are added in the order of `ids`.
    for (const item_id of ids) await learner.post('/shop/cartAdd', { item_id, qty: 1 });
  };

const heard = ({ server }: TestApp, kind: ListenKind): number => server.house.listen.catalogue.all(kind)[0]!.id;
/**
 * Asks only whether the learner has any star of this kind. That is enough while a test taps a
 * single one, and it spares the step from knowing which item `at` has picked.
 */
const isStarred =
  (kind: Exclude<ListenKind, 'group'>): Step =>
  ({ server, learner }) =>
    server.house.listen.stars.of(learner.id, kind).size > 0;

/** Opens a page, and taps these one after the other. */
const visit =
  (address: Change['address'], ...names: (string | RegExp)[]): Step =>
  async (app) => {
    await app.open(typeof address === 'string' ? address : address(app));
    // One at a time, since a later name may belong to something that an earlier tap brings up,
    // such as the button that confirms a choice.
    for (const name of names) await app.tap(name);
  };

/** What a page says that is opened for it. */
const seen =
  (address: Change['address'], look: Step): Step =>
  async (app) => {
    await visit(address)(app);
    // Read before going back, because `look` works on the page that is open.
    const result = await look(app);
    await app.pressBack();
    return result;
  };

const cartOf = ({ server, learner }: TestApp) => server.house.shop.cart.read(learner.id).list;

const bookPage =
  (key: string) =>
  ({ server }: TestApp): string =>
    `/pages/wordbook/index?selection_mode=today&selection_action=select&id=${catalogueBook(server.house, key)}`;
/**
 * Without a current book the id is undefined, which gives false and not an error.
 */
const isN4 = ({ server: { house } }: TestApp, id?: number): boolean => id === catalogueBook(house, 'n4');
const aPlan: Step = ({ server, learner }) =>
  learner.post('/workbook/join', { workbook_id: catalogueBook(server.house, 'n5') });

/**
 * The list of words taken out of today's task is empty as long as the word is in it: `[]` gives
 * true, `[7]` gives false. So the first tap takes the word out and the second puts it back.
 */
const isInTask: Step = async ({ learner }) =>
  /"excluded_entry_ids":\[\]/.test(JSON.stringify(await learner.get('/workbook/current')));

const book = ({ server }: TestApp): string => `workbook_id=${catalogueBook(server.house, 'n5')}`;
/** The only book of the learner's own. */
const ownedBook = ({ server, learner }: TestApp): string =>
  `workbook_id=${server.house.db.prepare('SELECT id FROM workbook WHERE user_id = ?').pluck().get(learner.id)}`;
/**
 * Gives the learner a book with up to 20 words of the N5 book. `ownedBook` looks its id up, so
 * this has to run before an address is built with it.
 */
const anOwnBook: Step = ({ server: { house }, learner }) =>
  ownBook(house, learner.id, house.workbooks.words(catalogueBook(house, 'n5')).slice(0, 20));

/**
 * Leaves an ended session behind, which the analysis page then opens as session 1.
 */
const aResult: Step = ({ server, learner }) => finishExam(server, learner, { mode: 'full', paper_id: 51 }, 'ABCD');

const picker = (app: TestApp): string => `/pages/wordbook/folder-picker?entry_id=${aWord(app)}`;
const goals = '/pages/practice/settings';
const shadowing = '/pages/listen/follow-setting';
/**
 * The id is written out as 1: every change gets a new app, in which `prepare` writes a single note
 * or asks a single question.
 */
const note = '/note_community/detail?id=1';
const question = '/qa/questionDetail?id=1';
const questionPage = '/pages/community/question-detail?id=1';
/**
 * Runs after each opening of the paper, also when a test opens it anew, so that the questions can
 * be reached.
 */
const exam = { enter: passGuide } as const;

/**
 * A mark that starts off goes on and off again, one with `end: true` goes off and on again. The
 * other entries choose a first value and then the one in `end`. `at: 1` takes the second control
 * that matches.
 */
const changes: Change[] = [
  mark('the heart of a note in the feed', '/pages/community/notes', /^点赞/, isSaid(note, 'liked'), { prepare: aNote }),
  mark('the star of a note in the feed', '/pages/community/notes', /^收藏/, isSaid(note, 'favorited'), {
    prepare: aNote,
  }),
  mark('the heart of a note', '/pages/notes/detail?communityId=1', /^点赞/, isSaid(note, 'liked'), { prepare: aNote }),
  mark('the heart of a question', questionPage, /^点赞/, isSaid(question, 'my_liked'), {
    prepare: anAnswer,
  }),
  mark('the heart of an answer', questionPage, /^赞/, isSaid(question, 'liked'), {
    prepare: anAnswer,
  }),
  mark(
    'the heart of a comment',
    (app) => `/pages/word/comments?id=${aWord(app)}`,
    /^点赞|赞/,
    isSaid((app) => `/comment/list?entry_id=${aWord(app)}`, 'is_liked'),
    { prepare: aComment },
  ),
  mark(
    'the heart of a voice',
    (app) => `/pages/word/pronunciation?id=${aWord(app)}`,
    /^点赞|赞/,
    isSaid((app) => `/pronunciation/list?entry_id=${aWord(app)}`, 'is_liked'),
    { prepare: aVoice },
  ),
  mark('the heart of a reading', '/pages/article/detail?id=1', /^点赞/, isSaid('/article/detail?id=1', 'is_liked')),
  mark('the star of a reading', '/pages/article/detail?id=1', /收藏/, isSaid('/article/detail?id=1', 'is_favorited')),
  mark('the star of a good', '/pages/shop/detail?id=1', /^收藏/, isSaid('/shop/items/id/1', 'is_faved')),
  mark(
    'the star of a word',
    (app) => `/pages/word/detail?id=${aWord(app)}`,
    /收藏$/,
    isSaid((app) => `/dict/entries/id/${aWord(app)}`, 'is_favorited'),
  ),
  mark(
    'the star of a study card',
    (app) => `/pages/learn/classic?${ownedBook(app)}`,
    /收藏/,
    async ({ learner }) => /"headword"/.test(JSON.stringify(await learner.get('/dict_entry/myFavorites'))),
    { prepare: anOwnBook },
  ),
  mark(
    'the star of a scene',
    (app) => `/pages/listen/scene-list?group_id=${heard(app, 'group')}`,
    /收藏$/,
    isStarred('scene'),
    { at: 1 },
  ),
  mark(
    'the star of a dialogue in its list',
    (app) => `/pages/listen/scene-topics?scene_id=${heard(app, 'scene')}`,
    /收藏$/,
    isStarred('topic'),
    { at: 1 },
  ),
  mark(
    'the star of a dialogue',
    (app) => `/pages/listen/record?topic_id=${heard(app, 'topic')}`,
    /收藏$/,
    isStarred('topic'),
  ),
  mark('the star of a film in the list', '/pages/listen/video-list', /收藏$/, isStarred('media'), { at: 1 }),
  mark('the star of a film', (app) => `/pages/listen/video?id=${heard(app, 'media')}`, /收藏$/, isStarred('media')),
  mark(
    'the star of an article',
    (app) => `/pages/listen/article-player?id=${heard(app, 'article')}`,
    /收藏$/,
    isStarred('article'),
  ),
  mark(
    'the mark of an exam question',
    paperAddress('vocab'),
    /^标记$/,
    async (app) => (await questionsOnServer(app))[0]!.is_marked === 1,
    exam,
  ),
  mark(
    'the star of an exam question',
    paperAddress('vocab'),
    /收藏$/,
    async (app) => (await questionsOnServer(app))[0]!.is_favorited === 1,
    exam,
  ),
  mark(
    'the star of an analysed question',
    '/pages/exam/analysis?session_id=1&wrong=true',
    /收藏$/,
    isSaid('/practice/scoreDetail?session_id=1&with_all=1', 'is_practice_favorited'),
    { prepare: aResult },
  ),
  mark(
    'the star of a wordbook',
    (app) => `/pages/wordbook/index?${book(app)}`,
    /收藏词本$/,
    isSaid((app) => `/workbook/current?${book(app)}`, 'is_collected'),
  ),
  mark(
    'whether others see a wordbook',
    (app) => `/pages/wordbook/index?${ownedBook(app)}`,
    /^当前/,
    isSaid((app) => `/workbook/current?${ownedBook(app)}`, 'is_public'),
    { prepare: anOwnBook },
  ),
  mark('a tick in the cart', '/pages/shop/cart', /^选择/, (app) => cartOf(app)[0]!.selected === 1, {
    prepare: goods(1),
    end: true,
  }),
  mark('the study reminder', '/pages/profile/remind', /^每日提醒/, isSaid('/reminder/settingGet', 'is_enabled')),
  mark(
    'a notification',
    '/pages/profile/notify-settings',
    /^官方回复/,
    isSaid('/notification/settingGet', 'official_reply'),
    { end: true },
  ),
  mark('a word of today', '/pages/learn/today', /^今日学习/, isInTask, {
    prepare: aPlan,
    end: true,
  }),
  {
    ...mark('all ticks of the cart', '/pages/shop/cart', /全选/, (app) =>
      cartOf(app).every(({ selected }) => selected),
    ),
    prepare: goods(1, 2, 3),
    end: true,
  },
  {
    what: 'an amount in the cart',
    address: '/pages/shop/cart',
    prepare: goods(1),
    // From 1 to 2, and with the next step back to 1, so every delay starts from the same amount.
    first: (app) => app.tap(/^增加/),
    second: (app) => app.tap(/^减少/),
    shown: (app) => app.state<{ cart: { rows: { qty: number }[] } }>().cart.rows[0]!.qty,
    onServer: (app) => cartOf(app)[0]!.qty,
    end: 1,
  },
  {
    what: 'the stretch of a film that is repeated',
    address: (app) => `/pages/listen/loop?id=${heard(app, 'media')}`,
    // From the second delay on, sentences 2 to 5 are chosen already. This tap has to break that
    // stretch up, or the check after the first step fails.
    first: (app) => app.tap(/^第 2 句，/),
    second: (app) => app.tap(/^第 5 句，/),
    shown: (app) => app.text().includes('已选第 2–5 句'),
    onServer: async (app) => {
      const [media] = app.server.house.listen.catalogue.all('media');
      const { data } = await app.learner.get<AbSetting>(`/listen/abSetting?media_id=${media!.id}`);
      // Sentence 5 is `lines[4]`, as the lines count from 0. Only the end of the stretch is
      // compared.
      return data.b_ms === media!.lines[4]!.end_ms;
    },
    end: true,
    opensLate: true,
  },
  {
    what: 'a setting of shadowing',
    address: shadowing,
    // The comma runs both in order: the tap is awaited, then the page is left, and the caller
    // awaits the way back.
    first: async (app) => (await visit(shadowing, '1.5x')(app), app.pressBack()),
    second: async (app) => (await visit(shadowing, '2.0x')(app), app.pressBack()),
    shown: seen(shadowing, (app) => app.state<{ setting: { speed: number } }>().setting.speed),
    onServer: ({ server, learner }) => server.house.listen.followSettings.of(learner.id).speed,
    end: 2,
  },
  {
    what: 'the book that is learned',
    address: bookPage('n5'),
    first: visit(bookPage('n5'), '确认词书'),
    second: visit(bookPage('n4'), '确认词书'),
    shown: async (app) => {
      await app.open('/pages/practice/index');
      const { isBusy, currentBook } = app.state<{ dashboard: HomeDashboard }>().dashboard;
      // While the dashboard is busy this text is neither true nor false, so a page that never
      // finishes loading cannot pass for the right end.
      return isBusy ? 'not known yet' : isN4(app, currentBook?.id);
    },
    onServer: (app) => isN4(app, app.server.house.workbooks.current(app.learner.id)?.id),
    end: true,
  },
  {
    what: 'the answer to an exam question',
    address: paperAddress('vocab'),
    ...exam,
    opensLate: true,
    // When a later delay begins, B is still chosen from the one before, and A has to replace it on
    // the screen first.
    first: (app) => choose(app, 'A'),
    second: (app) => choose(app, 'B'),
    shown: chosenLetter,
    onServer: async (app) => (await questionsOnServer(app))[0]!.user_answer,
    end: 'B',
  },
];

/**
 * Only what changes something is held or lost. Reading goes on as usual, and a POST to
 * `/analytics` is passed over, so that it cannot take the place of the request under test.
 */
const CHANGES = /^POST (?!\/analytics)/;

/** What may happen to the first request, and whether the page is opened anew before the second tap. The second request is quick. */
const delays: { what: string; held: 'request' | 'answer'; loss?: 'request-lost' | 'answer-lost'; reopens?: boolean }[] =
  [
    { what: 'takes long to arrive', held: 'request' },
    { what: 'is answered late', held: 'answer' },
    { what: 'is lost', held: 'request', loss: 'request-lost' },
    { what: 'arrives, and its answer is lost', held: 'answer', loss: 'answer-lost' },
    { what: 'is on its way when the page is opened anew', held: 'request', reopens: true },
  ];

// One app goes through all delays of a change, and the ends are gathered first and compared
// together, so that a failure shows every delay that went wrong.
it.each(changes)('$what ends as the second tap says, whatever happens to the first request', async (change) => {
  const { first, second, shown, onServer, end, opensLate } = change;
  const app = await newApp();
  await change.prepare?.(app);
  // Built after `prepare`, because an address may ask for a row that `prepare` has only just made.
  const address = typeof change.address === 'string' ? change.address : change.address(app);
  await app.open(address);
  await change.enter?.(app);
  await app.pass({ seconds: 1 });
  // A page that opens only when all has arrived would not be there for the second tap while the
  // first request is still held, so it is spared that delay: four remain of five.
  const cases = delays.filter(({ reopens }) => !reopens || !opensLate);
  const ends: Record<string, unknown> = {};
  for (const { what, held, loss, reopens } of cases) {
    // Has to be in place before the first tap, which may send its request at once.
    const release = app.network.hold(CHANGES, held);
    if (loss) app.network.fail(CHANGES, loss);
    await first(app);
    // The screen has to follow the tap while the request is still held. This also proves that the
    // first step did something, without which the final comparison would mean little.
    expect(await shown(app)).not.toBe(end);
    await app.pass({ seconds: 1 });
    if (reopens) {
      await app.open(address);
      await change.enter?.(app);
    }
    await second(app);
    await app.pass({ seconds: 3 });
    // Let go only after the second change has had three seconds, so that the older request or
    // answer comes last, where it could overwrite the newer one.
    release();
    await app.pass({ seconds: 2 });
    ends[what] = [await shown(app), await onServer(app)];
  }
  // Screen and server are compared separately: for a heart, every delay has to give `[false,
  // false]`.
  expect(ends).toEqual(Object.fromEntries(cases.map(({ what }) => [what, [end, end]])));
});

/** What a learner changes by these taps, who then leaves the page at once and opens it again. */
interface Save {
  what: string;
  address: Change['address'];
  prepare?: Step;
  /**
   * The last tap is the one that saves; the page is left right after it.
   */
  taps: (string | RegExp)[];
  shown: Step;
  onServer: Step;
  /**
   * What both show if the save is lost. It is also the state at the start, since the lost round
   * comes first.
   */
  before: unknown;
  after: unknown;
}

const saves: Save[] = [
  {
    what: 'the daily goal',
    address: goals,
    taps: ['10 词', '保存设置'],
    shown: (app) => app.state<{ goals: { daily_goal: number } }>().goals.daily_goal,
    onServer: ({ server, learner }) => server.house.studySettings.of(learner.id).daily_goal,
    before: 30,
    after: 10,
  },
  {
    what: 'how words are drilled',
    address: '/pages/learn/drill-setting',
    taps: [/^自动发音/, '保存设置'],
    shown: isOn(/^自动发音/),
    // Made a boolean, so that one expected value fits both the server and the switch on the
    // screen.
    onServer: ({ server, learner }) => server.house.studySettings.of(learner.id).auto_pronounce === 1,
    before: true,
    after: false,
  },
  {
    what: 'the folders of a word',
    address: picker,
    // The word is a favourite beforehand, so the tap on 我的收藏 takes it out of that folder and 确定
    // saves this.
    prepare: (app) => app.learner.post('/favorite/toggle', { entry_id: aWord(app) }),
    taps: ['我的收藏', '确定'],
    shown: isOn('我的收藏'),
    onServer: isSaid((app) => `/dict/entries/id/${aWord(app)}`, 'is_favorited'),
    before: true,
    after: false,
  },
  {
    what: 'a word of today',
    address: '/pages/learn/today',
    prepare: aPlan,
    taps: [/^今日学习/],
    shown: isOn(/^今日学习/),
    onServer: isInTask,
    before: true,
    after: false,
  },
];

it.each(saves)('a page that is opened while $what is being saved shows what became of it', async (save) => {
  const app = await newApp();
  await save.prepare?.(app);
  const open = () => visit(save.address)(app);
  await open();
  // The lost save goes first because it leaves everything at `before`, from where the second round
  // can make the same taps. The other way round, they would start from `after`.
  for (const [isLost, end] of [
    [true, save.before],
    [false, save.after],
  ]) {
    const release = app.network.hold(CHANGES, 'request');
    // Some are sent twice.
    if (isLost) app.network.fail(CHANGES, 'request-lost', 2);
    for (const name of save.taps) await app.tap(name);
    await app.pressBack();
    // The request is still held here, so the page opens while the server has the old value, and
    // has to show the outcome later without being opened again.
    await open();
    await app.pass({ seconds: 10 });
    release();
    await app.pass({ seconds: 2 });
    // A page that sent its change only once leaves one of the two losses unused, and that must not
    // hit the save of the next round.
    app.network.mend();
    // On the daily goal, the lost round has to give `[30, 30]` and the other `[10, 10]`.
    expect([await save.shown(app), await save.onServer(app)]).toEqual([end, end]);
  }
});
