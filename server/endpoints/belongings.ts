/*
 * Builds the data for tests of who may read or change what. The shared content is looked up in the
 * installed catalogue, and one learner's requests are wrapped into a maker that is handed from
 * helper to helper. Each helper creates rows by requests or directly through the house's services
 * and returns their ids, and these merge into one flat object. Order matters within the helpers,
 * because many ids are read as the learner's newest row in a table at that moment.
 */
import { readFileSync } from 'node:fs';
import { encode } from 'fast-png';
import { matchModes, type PkMatch } from '../../contract/duel';
import type { ExamSessionRecord, SessionMode } from '../../contract/exam/session';
import { aftersaleReasons, type RedeemOrderResult } from '../../contract/shop';
import type { SessionRecord } from '../../contract/vocabulary/exercise';
import type { PreparationRecord, WarmupRecord } from '../../contract/vocabulary/learning';
import { foundTeam, writeNote } from '../community/testing';
import type { House } from '../house';
import { catalogueBook, granted } from '../learning/testing';
import type { TestLearner } from '../testing';

/** For tests: gives a learner one of everything that is theirs alone to read or to change, by the calls that a phone makes. */

/** Every learner sends the same, so that a token that found another learner's record would show. */
const TOKEN = 'the-same-token-for-all';

/**
 * Serves both as the goal saved for the learner and as the length of firstWords, so the two stay
 * equal.
 */
const DAILY_GOAL = 5;

/** What everybody may name. */
export function commonGround(house: House) {
  // Counts on installed content: without a matching shop item, undefined would go on as the id,
  // and MIN(id) over an empty table gives null.
  const idOf = (sql: string): number => house.db.prepare<[], number>(sql).pluck().get()!;
  const books = { classicBook: catalogueBook(house, 'n5'), speedBook: catalogueBook(house, 'n4') };
  const papers = house.db.prepare<[], number>('SELECT id FROM exam_paper ORDER BY id').pluck().all();
  const questions = papers.flatMap((id) => house.exams.bank.require(id).questions);
  // Papers are read in the order of their ids, so this takes the section's first question from the
  // earliest paper that has one. It throws if no paper does.
  const itemOf = (code: string): number => questions.find(({ section }) => section.code === code)!.item.id;
  const firstWords = house.workbooks.words(books.classicBook).slice(0, DAILY_GOAL);
  return {
    ...books,
    token: TOKEN,
    firstWords,
    word: firstWords[0]!,
    speedWord: house.workbooks.words(books.speedBook)[0]!,
    items: {
      vocab: itemOf('vocab'),
      grammar: itemOf('grammar'),
      listening: itemOf('listening'),
      cloze: itemOf('cloze'),
    },
    article: idOf('SELECT MIN(id) FROM article'),
    parcel: idOf("SELECT id FROM shop_item WHERE name = 'kana-cards'"),
    coupon: idOf("SELECT id FROM shop_item WHERE name = 'coupon-universal'"),
  };
}

export type CommonGround = ReturnType<typeof commonGround>;

/**
 * What the helpers below share: the common content and one learner's way to send requests and find
 * the rows they made.
 */
interface Maker extends CommonGround {
  house: House;
  learner: TestLearner;
  /** Stands in every text that nobody else may read. */
  secret: string;
  /**
   * Data exists for the compiler alone, so a wrong type named by a caller shows up only where the
   * answer is used. The default suits answers of which just the id matters.
   */
  post<Data = { id: number }>(path: string, body: object): Promise<Data>;
  /** The id of the learner's latest row. */
  latest(table: string): number;
}

export type Belongings = Awaited<ReturnType<typeof giveBelongings>>;

/**
 * The helpers run one after another, so that latest in one cannot pick up a row that another is
 * still writing. A key returned by two of them would keep the value of the later one.
 */
export async function giveBelongings(house: House, learner: TestLearner, secret: string) {
  const maker: Maker = {
    ...commonGround(house),
    house,
    learner,
    secret,
    post: async <Data>(path: string, body: object) => granted(await learner.post<Data>(path, { ...body })),
    // A table's name cannot be a bound parameter, so it goes into the SQL text; callers pass fixed
    // names of tables that have id and user_id. If the learner has no row there, the result is
    // null.
    latest: (table) =>
      house.db.prepare<[number], number>(`SELECT MAX(id) FROM ${table} WHERE user_id = ?`).pluck().get(learner.id)!,
  };
  return {
    ...(await account(maker)),
    ...(await words(maker)),
    ...(await study(maker)),
    ...(await exams(maker)),
    ...(await orders(maker)),
    ...(await community(maker)),
  };
}

/** One black stroke on white: enough to be read as handwriting. */
function drawing(): Buffer {
  // Draws a diagonal band. Index 5052 is x 52, y 50, a difference of 2, and so black; 5060 is x
  // 60, y 50, and stays white. The limits on x keep the stroke away from the left and right edges.
  const data = Uint8Array.from({ length: 100 * 100 }, (_, at) => {
    const [x, y] = [at % 100, Math.floor(at / 100)];
    return Math.abs(x - y) < 4 && x > 15 && x < 85 ? 0 : 255;
  });
  return Buffer.from(encode({ width: 100, height: 100, channels: 1, data }));
}

async function account({ house, learner, secret, post, latest, word }: Maker) {
  house.sessions.begin(learner.id, { type: 'mobile', device: secret, ip: '127.0.0.1' });
  const picture = await house.uploads.keep(learner.id, drawing());
  // In use from here on, so that no request takes its file away.
  await post('/support/send', { content: secret, request_id: TOKEN, attachment_ids: [picture.id] });
  // Answers the message sent just above, which latest finds only as long as no other is sent in
  // between.
  house.support.answer(latest('support_message'), secret);
  await post('/feedback/submit', { type: 'bug', content: secret });
  await post('/study_setting/save', { daily_goal: DAILY_GOAL });
  await post('/reminder/settingSave', { remind_time: '06:15' });
  await post('/workbook/handwritingKanaSubmit', { entry_id: word, attachment_id: picture.id });
  // The picture is returned by id and by path, because some requests name an upload one way and
  // some the other.
  return {
    device: latest('session'),
    message: latest('notification'),
    handwriting: latest('handwriting_session'),
    pictureId: picture.id,
    picturePath: picture.path,
  };
}

async function words({ house, learner, secret, post, latest, word }: Maker) {
  const { id: folder } = house.favorites.create(learner.id, { name: secret, color: '#16a34a', type: 'custom' });
  await post('/favorite/setFolders', { entry_id: word, folder_ids: String(folder) });
  await post('/search/aiSuggest', { q: secret, source: 'search' });
  await post('/workbook/create', { title: secret, entry_ids: [word] });
  // Read before the next create, after which latest would give that book instead.
  const book = latest('workbook');
  await post('/workbook/submitMissingWords', { workbook_id: book, words: [secret] });
  await post('/workbook/join', { workbook_id: book });
  const items = [{ entry_id: word, familiarity: 1, mark_type: 'simple' }];
  // Holds a single word, so the one item saved below covers the whole book.
  await post('/workbook/create', { title: `${secret}二`, entry_ids: [word] });
  const finishedBook = latest('workbook');
  await post('/workbook/join', { workbook_id: finishedBook });
  await post('/workbook/batchSaveEntryState', { workbook_id: finishedBook, items });
  // Must stay the last workbook made here, since publicBook is read by latest in the return.
  await post('/workbook/create', { title: '公开词本', entry_ids: [word], is_public: 1, allow_collect: 1 });

  // The recording is the house's own speech for this word. Both the dictionary entry and the clip
  // have to exist, or this throws.
  const { kana } = house.dictionary.hitOf(word)!;
  const clip = readFileSync((await house.speech.find({ text: kana, entryId: word, pitch: '' }, ''))!);
  // The clip is kept twice: published is used up by the recording below, while take stays free for
  // ownRequests to publish.
  const [take, published] = [await house.uploads.keep(learner.id, clip), await house.uploads.keep(learner.id, clip)];
  await post('/pronunciation/create', { entry_id: word, attachment_id: published.id, audio_path: published.path });
  await post('/comment/create', { entry_id: word, content: '公开评论' });
  return {
    folder,
    lookUp: latest('search_history'),
    book,
    finishedBook,
    publicBook: latest('workbook'),
    takeId: take.id,
    takePath: take.path,
    recording: latest('pronunciation'),
    comment: latest('word_comment'),
  };
}

/**
 * The classic steps feed each other: the warm-up gives a prepare_id and entry ids, from which the
 * group's candidate token is made. A separate preparation then gives the task in which the
 * exercise is created.
 */
async function study({ house, learner, post, latest, classicBook, speedBook, word }: Maker) {
  for (const id of [speedBook, classicBook]) await post('/workbook/join', { workbook_id: id });
  await post('/workbook/learningTaskCreate', { workbook_id: speedBook, mode: 'speed', client_token: `${TOKEN}-speed` });
  const speedTask = latest('learning_task');
  const asked = { workbook_id: classicBook, client_token: TOKEN };
  // The later client_token replaces the one from asked, which keeps the warm-up apart from the
  // preparation below. ownRequests spells the same ending, so the two must change together.
  const warmUp = await post<WarmupRecord>('/workbook/learningTaskWarmup', { ...asked, client_token: `${TOKEN}-ahead` });
  const { candidate_token: candidateToken } = await post<{ candidate_token: string }>(
    '/workbook/learningTaskPrepareClassicGroup',
    { prepare_id: warmUp.prepare_id, ordered_entry_ids: warmUp.prepared_data.entry_ids },
  );
  const { prepare_id: preparation, task } = await post<PreparationRecord>('/workbook/learningTaskPrepare', asked);
  // Relies on the preparation having returned a task already. The same group goes to the prepare
  // and create calls, so both name one preparation_token.
  const group = { ...asked, task_id: task!.task_id, entry_ids: [word], preparation_token: TOKEN };
  await post('/workbook/classicPracticePrepare', group);
  const exercise = await post<SessionRecord>('/workbook/classicPracticeCreate', group);
  // Added directly, because no question of the exercise is answered here.
  house.wrongWords.add(learner.id, word, classicBook);
  return {
    speedTask,
    warmUp: warmUp.prepare_id,
    candidateToken,
    preparation,
    task: task!.task_id,
    exercise: exercise.session_id,
    questionRevision: exercise.questions[0]!.question_content_revision,
    wrongWord: latest('wrong_word'),
  };
}

async function exams({ house, secret, post, latest, items }: Maker) {
  // Starts a session on the paper that holds the section's item, then answers that item with the
  // secret.
  const sit = async (mode: SessionMode, section: keyof typeof items): Promise<number> => {
    const scope = { mode, paper_id: house.exams.bank.question(items[section])!.paper.id, section_code: section };
    const { session_id } = await post<ExamSessionRecord>('/practice/sessionStart', scope);
    await post('/practice/answerSubmitV2', { session_id, question_item_id: items[section], user_answer: secret });
    return session_id;
  };
  // Submitted before the return starts a second full session on the same paper, so that one is
  // ended and one is running.
  const endedPaper = await sit('full', 'vocab');
  await post('/practice/submit', { session_id: endedPaper });
  await post('/practice/favoriteAdd', { session_id: endedPaper, question_item_id: items.vocab });
  // Properties are evaluated from top to bottom. The reads by latest must stay above the calls of
  // sit, whose answers would otherwise be the newest in exam_answer.
  return {
    endedPaper,
    answer: latest('exam_answer'),
    wrongQuestion: latest('wrong_question'),
    keptQuestion: latest('exam_favorite'),
    runningPaper: await sit('full', 'vocab'),
    vocabSubject: await sit('subject', 'vocab'),
    grammarSubject: await sit('subject', 'grammar'),
    clozeSubject: await sit('subject', 'cloze'),
  };
}

async function orders({ house, learner, secret, post, latest, parcel, coupon }: Maker) {
  const { points, shop } = house;
  points.book(learner.id, { bizType: 'admin_manual_recharge', cause: 1, change: 5000, remark: secret });
  // The name becomes part of client_token, so each redemption needs a different one.
  const redeem = (name: string, item_id = parcel) =>
    post<RedeemOrderResult>('/shop/orders/redeem', {
      item_id,
      client_token: `${TOKEN}-${name}`,
      consignee: secret,
      mobile: learner.mobile,
      detail: secret,
    });
  // Three orders for three stages: the first is left as redeemed, the second is accepted and then
  // shipped, and the third is a coupon whose code the learner redeems.
  const [paid, shipped, delivered] = [await redeem('paid'), await redeem('shipped'), await redeem('code', coupon)];
  shop.orders.accept(shipped.order_id);
  shop.orders.ship(shipped.order_id, { company: secret, trackingNumber: secret });
  await post('/shop/couponRedeem', { code: delivered.fulfillment_credential });
  // Concerns the shipped order, which leaves the delivered one without a complaint for ownRequests
  // to apply with.
  const complaint = { order_id: shipped.order_id, type: 'refund', reason: aftersaleReasons[0], description: secret };
  await post('/aftersale/apply', complaint);
  await post('/shop/addressSave', { name: secret, phone: learner.mobile, region: '上海市', detail: `${secret}路1号` });
  await post('/shop/cartAdd', { item_id: parcel });
  await post('/shop/favoriteToggle', { item_id: parcel });
  return {
    paidOrder: paid.order_id,
    shippedOrder: shipped.order_id,
    deliveredOrder: delivered.order_id,
    address: latest('shop_address'),
    aftersale: latest('shop_aftersale'),
  };
}

async function community({ house, learner, secret, post, latest, article }: Maker) {
  const note = await writeNote(learner, { title: secret, content: secret });
  // The comment has to come before the update to is_public 0, since a private note takes none, as
  // hiddenRequests expects.
  await post('/note_community/commentCreate', { community_note_id: note, content: secret });
  await post('/note/update', { id: note, title: secret, content: secret, is_public: 0 });
  // The comment on this note is the later one, so noteComment stands for it and not for the one on
  // the private note.
  const publicNote = await writeNote(learner);
  await post('/note_community/commentCreate', { community_note_id: publicNote, content: '公开评论' });
  await post('/article/comment', { id: article, content: '公开评论' });
  await post('/article/togglefavorite', { id: article });
  // Against the trainer, matchmaking starts the battle within the same request, so battle_id is
  // there without polling.
  const beginDuel = () => post<PkMatch>('/pk/matchCreate', { mode: 'ai', match_mode: matchModes[0] });
  const { battle_id: endedBattle } = await beginDuel();
  // Skips as many times as the stored battle has questions: with 10, the state is read and the
  // question skipped 10 times, which plays the duel to its end.
  for (let left = house.battles.store.find(endedBattle)!.questions.length; left > 0; left -= 1) {
    granted(await learner.get('/pk/battleState', { battle_id: endedBattle }));
    await post('/pk/battleSkip', { battle_id: endedBattle });
  }
  // Begun after the first has been played out, and left running once its state has been read.
  const duel = await beginDuel();
  granted(await learner.get('/pk/battleState', { battle_id: duel.battle_id }));
  const team = await foundTeam(learner, { name: secret, is_public: 0 });
  return {
    note,
    publicNote,
    noteComment: latest('note_comment'),
    articleComment: latest('article_comment'),
    match: duel.match_id,
    battle: duel.battle_id,
    endedBattle,
    team,
    teamCode: house.teams.visible(learner.id, team).invite_code,
  };
}
