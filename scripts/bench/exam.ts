/*
 * Times the exam pages over HTTP on a server with about a million stored answers. One learner sits
 * 500 sessions through the real exam code while a clock of the bench's own moves through two
 * years. The sessions of the others are then copied in SQL from the first of these. One more
 * session is started and left open for the calls that need a running one, and each call is
 * repeated 300 times.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { Agent } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { CompiledPaper } from '../../contract/exam/paper';
import { buildApp } from '../../server/app';
import { inTransaction } from '../../server/database/database';
import type { Session } from '../../server/exam/sessions/sessionStore';
import { type House, openHouse } from '../../server/house';
import { readSettings } from '../../server/settings';
import { answerTime, median, percentile, row } from './figures';

const LEARNERS = 10_000;
const STORED_ANSWERS = 1_000_000;
/**
 * Must not exceed the number of sessions, as each round asks for the score of another ended one.
 */
const ROUNDS = 300;

/** The one learner whose pages are timed: 500 sessions over two years, 20,000 answers, and 40 errors in each of 25 papers. */
const PAPERS = 25;
const SESSIONS = 500;
const ANSWERS_A_SESSION = 40;
/**
 * 500 steps of 35 hours make 17,500 hours, or about 729 days.
 */
const BETWEEN_SESSIONS_MS = 35 * 3_600_000;

/** Times what the exam pages ask of a server that many have long been using, over HTTP. */
export async function benchExam(): Promise<void> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'varnelo-bench-'));
  // Begins 500 steps back, so that the last session falls on the moment the bench was started. The
  // house reads this variable through its clock, and sees each change.
  let now = Date.now() - SESSIONS * BETWEEN_SESSIONS_MS;
  const house = openHouse(readSettings({ VARNELO_DATA: dataFolder }), { now: () => now });
  const agent = new Agent({ keepAlive: true });
  const app = await buildApp(house);
  try {
    const { db, exams } = house;
    exams.bank.replace(copiesOfFirstPaper());
    const learner = house.accounts.create('13900000000');
    const ended = inTransaction(db, () =>
      Array.from({ length: SESSIONS }, (_, count) => {
        now += BETWEEN_SESSIONS_MS;
        // Papers go round: sessions 0 and 25 both sit paper 1, so each paper is sat 20 times.
        return exams.sessions.submit(learner, sit(house, learner, 1 + (count % PAPERS)).id);
      }),
    );
    addOtherLearners(house, ended[0]!);
    // Never submitted, so that it can still take answers while it is measured.
    const running = sit(house, learner, 1);
    const item = running.current_item_id;
    // Takes a table's name, with or without a condition after it.
    const count = (table: string): number => db.prepare<[], number>(`SELECT COUNT(*) FROM ${table}`).pluck().get()!;
    row('exam, stored answers', count(`exam_answer WHERE answer <> ''`), '');
    // The whole table belongs to the one learner, because the copied sessions bring no rows into
    // it.
    row("exam, rows in the learner's error book", count('wrong_question'), '');

    const address = `${await app.listen({ host: '127.0.0.1', port: 0 })}/api`;
    const headers = { token: house.sessions.begin(learner, { type: 'mobile', device: 'Bench', ip: '127.0.0.1' }) };
    // Each call gets its round, to vary what it asks for: the answer alternates between A and B,
    // so that it differs from the one before.
    const calls: Record<string, (round: number) => [path: string, body?: object]> = {
      'an answer': (round) => [
        'practice/answerSubmitV2',
        { session_id: running.id, question_item_id: item, user_answer: 'AB'[round % 2] },
      ],
      'the revision poll': () => [`practice/sessionContentRevision?session_id=${running.id}`],
      'the questions of a whole paper': () => [`practice/sessionQuestions?session_id=${running.id}`],
      statistics: () => ['practice/stats?range=all&category=jlpt'],
      // Ten pages of 50 cover the 500 ended sessions.
      history: (round) => [`practice/history?page_size=50&page=${1 + (round % 10)}`],
      'a page of the error book': (round) => [`wrong/book/questionList?tab=section&page=${1 + (round % 20)}`],
      'a score with all questions': (round) => [`practice/scoreDetail?with_all=1&session_id=${ended[round]!.id}`],
    };
    for (const [name, call] of Object.entries(calls)) {
      const times: number[] = [];
      for (let round = 0; round < ROUNDS; round++) {
        const [path, body] = call(round);
        times.push(await answerTime(`${address}/${path}`, agent, { headers, body }));
      }
      row(`exam, ${name}: median`, median(times), 'ms');
      row(`exam, ${name}: 95th percentile`, percentile(times, 0.95), 'ms');
    }
  } finally {
    agent.destroy();
    await app.close();
    house.db.close();
    rmSync(dataFolder, { recursive: true });
  }
}

/** Papers 1, 2, 3…, each with ids of its own. */
function copiesOfFirstPaper(): CompiledPaper[] {
  // Replaces the leading 51 of every id in the text: 5107 would become 307 in paper 3. This needs
  // JSON without a space after the colon.
  const compiled = readFileSync('content/compiled/papers/n5-mock/paper.json', 'utf8');
  return Array.from(
    { length: PAPERS },
    (_, index) => JSON.parse(compiled.replaceAll('"id":51', `"id":${index + 1}`)) as CompiledPaper,
  );
}

/** Starts a paper and answers its first questions, all wrongly: the most work for the error book. */
function sit({ exams }: House, learner: number, paperId: number): Session {
  const session = exams.sessions.start(learner, {
    mode: 'full',
    paperId,
    sectionCode: '',
    examTypeId: 0,
    level: '',
    source: '',
  });
  for (const { item } of exams.bank.require(paperId).questions.slice(0, ANSWERS_A_SESSION)) {
    // Where A is right it answers B, and otherwise A, so a right answer of C also gets A.
    const answer = item.answers[0] === 'A' ? 'B' : 'A';
    exams.sessions.answer(learner, session.id, { itemId: item.id, answer, costMs: 8000 });
  }
  return session;
}

/** Their sessions are copies of one that has ended, which is quicker than sitting them. */
function addOtherLearners({ db, accounts }: House, model: Session): void {
  // Without the id, SQLite gives each copy a new one. The names of the model's fields serve as
  // column names and must match them.
  const columns = Object.keys(model).filter((name) => name !== 'id');
  const addSession = db.prepare(
    `INSERT INTO exam_session (${columns.join()}) VALUES (${columns.map((name) => `:${name}`).join()})`,
  );
  // Copies only questions that were answered, under the new session and its learner.
  const addAnswers = db.prepare(
    `INSERT INTO exam_answer (session_id, user_id, item_id, answer, cost_ms, no, question_id, verdict)
     SELECT ?, ?, item_id, answer, cost_ms, no, question_id, verdict FROM exam_answer WHERE session_id = ? AND answer <> ''`,
  );
  inTransaction(db, () => {
    // Numbering starts at 1, because the number that ends in eight zeros belongs to the timed
    // learner.
    const learners = Array.from({ length: LEARNERS - 1 }, (_, index) =>
      accounts.create(`139${String(index + 1).padStart(8, '0')}`),
    );
    // Starts at 500, as the timed learner's sessions count towards the total: 1,000,000 / 40 =
    // 25,000 sessions, of which 24,500 are copies, two or three for each learner.
    for (let count = SESSIONS; count < STORED_ANSWERS / ANSWERS_A_SESSION; count++) {
      const user_id = learners[count % learners.length];
      // The session is inserted first, and its new row id then goes to its answers.
      addAnswers.run(addSession.run({ ...model, user_id }).lastInsertRowid, user_id, model.id);
    }
  });
}
