import { DAY_MS } from '../../../contract/businessDate';
import { businessDay } from '../../../server/clock';
import { inTransaction } from '../../../server/database/database';
import { type House, openHouse } from '../../../server/house';
import { catalogueBook, newToken } from '../../../server/learning/testing';
import { learnNext } from '../../../server/statistics/testing';

/** For how long each model has studied: most learners are new, a few of long standing. */
const DAYS_OF_MODELS = [1, 1, 1, 1, 2, 2, 2, 3, 3, 4, 4, 5, 6, 7, 9, 12, 15, 20, 40, 100];
const BOOKS = ['n5', 'n4', 'n3', 'n2', 'n1', 'gaokao', 'kaoyan'];
const WORDS_A_DAY = 10;
const REVIEWS_A_DAY = 10;
const DAYS_BETWEEN_PAPERS = 14;
const PAPER_ID = 51;

/** What a learner's past is made of, with the columns that hold ids of those rows. */
const TABLES: Record<string, string[]> = {
  workbook_member: [],
  learned_word: [],
  word_state: [],
  word_review: [],
  study_event: ['id'],
  points_log: ['id'],
  exam_session: ['id'],
  exam_answer: ['id', 'session_id'],
  exam_day: [],
  wrong_row: ['id'],
  wrong_question: ['id', 'answer_id'],
};

/** More than the models and the sample learners have rows in any table. */
const IDS_A_COPY = 100_000;

/** Adds learners with a past and answers their ids. A few have lived it through the stores; the others are copies of those. */
export function addLearnersWithHistory(house: House, count: number): number[] {
  return inTransaction(house.db, () => {
    const ids = Array.from({ length: count }, (_, at) => house.accounts.create(String(13_500_000_000 + at)));
    DAYS_OF_MODELS.forEach((days, at) => live(house, ids[at]!, days, BOOKS[at % BOOKS.length]!));
    copyModels(house, ids[0]!, Math.floor(count / DAYS_OF_MODELS.length));
    return ids;
  });
}

/** Up to yesterday. */
function live({ settings, db }: House, userId: number, days: number, book: string): void {
  let daysAgo = days;
  const house = openHouse(settings, { now: () => Date.now() - daysAgo * DAY_MS }, db);
  house.workbooks.join(userId, catalogueBook(house, book));
  for (; daysAgo > 0; daysAgo -= 1) {
    const due = house.reviews.queue(userId, { window_days: 0, limit: REVIEWS_A_DAY, page: 1, queue_token: '' }).list;
    for (const [at, { entry_id, task_key }] of due.entries()) {
      const judged = { entry_id, task_key, business_date: businessDay(house.clock) };
      house.reviews.submit(userId, newToken(), { ...judged, result: at % 5 ? 'known' : 'unknown' });
    }
    learnNext(house, userId, WORDS_A_DAY);
    if (daysAgo % DAYS_BETWEEN_PAPERS === 2) sitPaper(house, userId);
  }
  // Unlocks the achievements, as a look at the app would have.
  house.points.totals(userId);
}

function sitPaper({ exams }: House, userId: number): void {
  const scope = { mode: 'full', paperId: PAPER_ID, sectionCode: '', examTypeId: 0, level: '', source: '' } as const;
  const { id } = exams.sessions.start(userId, scope);
  for (const [at, { item }] of exams.bank.require(PAPER_ID).questions.entries())
    exams.sessions.answer(userId, id, { itemId: item.id, answer: at % 3 ? item.answers[0]! : 'A', costMs: 8000 });
  exams.sessions.submit(userId, id);
}

/** The accounts have consecutive ids, those of the models first. */
function copyModels({ db }: House, firstId: number, rounds: number): void {
  const models = DAYS_OF_MODELS.length;
  for (const [table, idColumns] of Object.entries(TABLES)) {
    const columns = db.prepare<[string], string>('SELECT name FROM pragma_table_info(?)').pluck().all(table);
    const copied = columns.map((column) => {
      if (column === 'user_id') return `user_id + :round * ${models}`;
      return idColumns.includes(column) ? `${column} + :round * ${IDS_A_COPY}` : column;
    });
    const copy = db.prepare(
      `INSERT INTO ${table} (${columns}) SELECT ${copied} FROM ${table} WHERE user_id BETWEEN :first AND :last`,
    );
    for (let round = 1; round < rounds; round += 1) copy.run({ round, first: firstId, last: firstId + models - 1 });
  }
}
