import { setTimeout as sleep } from 'node:timers/promises';
import type { AnswerReceipt, SessionRecord } from '../../contract/vocabulary/exercise';
import type { PreparationRecord } from '../../contract/vocabulary/learning';
import { pageOn, type Walk } from '../../e2e/kit/browser';
import { Install, type Learner, openAt } from '../../e2e/kit/install';
import { inTransaction } from '../../server/database/database';
import { catalogueBook, groupOf, newToken, ownBook, rightLetter } from '../../server/learning/testing';
import { median, percentile, row } from './figures';
import { timeToShow } from './timeToShow';

const LEARNERS = 10_000;
const MEASURED_LEARNERS = 40;
const GROUP_WORDS = 5;
/** Far more than any book that ships. */
const BOOK_WORDS = 7500;
const SLOW_NETWORK_MS = 300;

/** What a learner waits for in the exercise: on the server among many others, and on the phone over a slow network. */
export async function benchExercise(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  await benchServer(install);
  await benchVerdict(install.learner(), 'with the bundle');
  await benchVerdict(install.learner(), 'without');
}

async function benchServer(install: Install): Promise<void> {
  const { house } = install;
  const entryIds = house.wordBank
    .all()
    .slice(0, BOOK_WORDS)
    .toSorted((one, other) => one - other);
  const book = ownBook(house, install.learner().id, entryIds);
  house.db.prepare('UPDATE workbook SET is_public = 1 WHERE id = ?').run(book);
  const times = { task: [] as number[], session: [] as number[], right: [] as number[], wrong: [] as number[] };
  const timed = async <Result>(list: number[], call: () => Promise<Result>): Promise<Result> => {
    const startedAt = performance.now();
    return call().finally(() => list.push(performance.now() - startedAt));
  };
  const study = async (learner: Learner): Promise<void> => {
    await learner.post('/workbook/join', { workbook_id: book });
    const request = { workbook_id: book, client_token: newToken(), include_initial_data: 1 };
    const { task } = await timed(times.task, () =>
      learner.post<PreparationRecord>('/workbook/learningTaskPrepare', request),
    );
    const group = { ...groupOf(task!, task!.entry_ids.slice(0, GROUP_WORDS)), client_token: newToken() };
    const { session_id, questions } = await timed(times.session, () =>
      learner.post<SessionRecord>('/workbook/classicPracticeCreate', group),
    );
    for (const { id, question_content_revision } of questions) {
      const right = rightLetter(house, learner.id, session_id, id);
      const isWrong = id <= 2;
      const user_answer = isWrong ? (right === 'A' ? 'B' : 'A') : right;
      const answer = { session_id, question_id: id, question_content_revision, user_answer };
      const receipt = await timed(isWrong ? times.wrong : times.right, () =>
        learner.post<AnswerReceipt>('/workbook/classicPracticeAnswer', answer),
      );
      questions.push(...receipt.appended_questions);
    }
  };

  const model = install.learner();
  await study(model);
  row('the first task after a start, which sorts the dictionary', times.task[0]!, 'ms');
  copyLearner(install, model.id);
  for (const list of Object.values(times)) list.length = 0;
  for (let count = 0; count < MEASURED_LEARNERS; count += 1) await study(install.learner());

  console.log(`among ${LEARNERS} learners, in a book of ${house.workbooks.words(book).length} words, over HTTP:`);
  const names = {
    task: 'a task of 30 words with its cards',
    session: 'an exercise on 5 words',
    right: 'a right answer',
    wrong: 'a wrong answer, with its makeup question',
  };
  for (const [kind, list] of Object.entries(times) as [keyof typeof times, number[]][]) {
    row(`${names[kind]}, median`, median(list), 'ms');
    row(`${names[kind]}, 95 %`, percentile(list, 0.95), 'ms');
  }
}

/** Fills the database with learners who have each done what this one has. */
function copyLearner({ house: { db, accounts } }: Install, modelId: number): void {
  const copy = (table: string, owner = 'user_id') => {
    const columns = db
      .prepare<[string], string>(`SELECT name FROM pragma_table_info(?) WHERE name NOT IN ('id', '${owner}')`)
      .pluck()
      .all(table);
    return db.prepare(
      `INSERT INTO ${table} (${owner}, ${columns}) SELECT ?, ${columns} FROM ${table} WHERE ${owner} = ?`,
    );
  };
  const tables = 'workbook_member word_state learned_word word_review study_event learning_task task_preparation';
  const copies = tables.split(' ').map((table) => copy(table));
  const [copySession, copyQuestions] = [copy('exercise_session'), copy('exercise_question', 'session_id')];
  const modelSession = db.prepare('SELECT id FROM exercise_session WHERE user_id = ?').pluck().get(modelId);
  inTransaction(db, () => {
    for (let count = 0; count < LEARNERS; count += 1) {
      const id = accounts.create(`135${String(count).padStart(8, '0')}`);
      for (const statement of copies) statement.run(id, modelId);
      copyQuestions.run(copySession.run(id, modelId).lastInsertRowid, modelSession);
    }
  });
}

/** The cards prepare a bundle for their group; an exercise that is opened by its address has none. */
async function benchVerdict(learner: Learner, road: 'with the bundle' | 'without'): Promise<void> {
  const { house } = learner.install;
  const book = catalogueBook(house, 'n4');
  await learner.post('/workbook/join', { workbook_id: book });
  await learner.post('/study_setting/save', { guide_classic_errorbook: 1 });
  const phone = await learner.newPhone();
  const begun = phone.waitForResponse(/classicPracticeCardViewed/);
  if (road === 'without') {
    await openAt(phone, `/pages/learn/exercise?entry_ids=${house.workbooks.words(book).slice(0, GROUP_WORDS)}`);
  } else {
    const previewed = phone.waitForResponse(/classicPracticePreview/);
    const cards = await openAt(phone, `/pages/learn/classic?workbook_id=${book}`);
    await previewed;
    for (let card = 0; card < GROUP_WORDS; card += 1) {
      await cards.getByRole('button', { name: '下一词' }).click();
    }
  }
  const page = pageOn(phone, 'pages/learn/exercise');
  await begun;
  await phone.route('**/api/workbook/**', (route) =>
    sleep(SLOW_NETWORK_MS).then(() => route.continue().catch(() => {})),
  );

  const sessionId = house.db.prepare<[], number>('SELECT MAX(id) FROM exercise_session').pluck().get()!;
  const times: number[] = [];
  for (let no = 1; no < GROUP_WORDS * 2; no += 1) {
    await page.getByText(`第 ${no} 题`).waitFor();
    const verdict = timeToShow(phone, { text: '回答正确' });
    await page.getByRole('button', { name: `选项 ${rightLetter(house, learner.id, sessionId, no)}：` }).click();
    times.push(await verdict);
  }
  row(`choice to verdict ${road}, network ${SLOW_NETWORK_MS} ms, median`, median(times), 'ms');
}
