import { randomUUID } from 'node:crypto';
import type { ApiEnvelope } from '../../contract/envelope';
import type { AnswerReceipt, SessionRecord } from '../../contract/vocabulary/exercise';
import type { LearningTaskRecord, PreparationRecord } from '../../contract/vocabulary/learning';
import type { House } from '../house';
import type { Caller } from '../testing';

/** Helps tests to study as a phone does. */

type Learner = Caller & { id: number };

export const newToken = (): string => randomUUID();

/** The data of an answer that must be no refusal. */
export function granted<Data>({ code, msg, data }: ApiEnvelope<Data>): Data {
  if (code !== 1) throw new Error(`Refused: ${msg}`);
  return data;
}

/** The id of a book of the catalogue, such as "n5". */
export const catalogueBook = ({ db }: House, key: string): number =>
  db.prepare<[string], number>('SELECT id FROM workbook WHERE key = ?').pluck().get(key)!;

/** A private book of a learner. */
export function ownBook({ db, workbooks }: House, userId: number, entryIds: number[]): number {
  const id = Number(
    db.prepare(`INSERT INTO workbook (user_id, title, createtime, updatetime) VALUES (?, '我的词本', 0, 0)`).run(userId)
      .lastInsertRowid,
  );
  const add = db.prepare('INSERT INTO workbook_word (workbook_id, position, entry_id) VALUES (?, ?, ?)');
  entryIds.forEach((entryId, index) => add.run(id, index + 1, entryId));
  workbooks.recount(id);
  return id;
}

/** Begins the next round of a book that the learner has joined. */
export function restartBook({ db }: House, userId: number, bookId: number): void {
  db.prepare('UPDATE workbook_member SET generation = generation + 1 WHERE user_id = ? AND workbook_id = ?').run(
    userId,
    bookId,
  );
}

export async function classicTask(learner: Caller, bookId: number, fields = {}): Promise<LearningTaskRecord> {
  const request = { workbook_id: bookId, mode: 'classic', client_token: newToken(), ...fields };
  return granted(await learner.post<PreparationRecord>('/workbook/learningTaskPrepare', request)).task!;
}

/** What names a group of a task's words in the calls of the exercise. */
export const groupOf = (task: LearningTaskRecord, entryIds: number[]) => ({
  workbook_id: task.workbook_id,
  entry_ids: entryIds,
  source: 'classic_interleave',
  chapter_id: 0,
  task_id: task.task_id,
  restart_generation: task.restart_generation,
});

export const beginExercise = (learner: Caller, fields: object): Promise<ApiEnvelope<SessionRecord>> =>
  learner.post('/workbook/classicPracticeCreate', { client_token: newToken(), ...fields });

/** The letter of the right option, which no phone is told beforehand outside a bundle. */
export const rightLetter = (house: House, userId: number, sessionId: number, questionNo: number): string =>
  house.exerciseSessions.get(userId, sessionId).queue[questionNo - 1]!.question.correct;

export function answerQuestion(
  house: House,
  learner: Learner,
  sessionId: number,
  questionNo: number,
  how: 'right' | 'wrong' = 'right',
): Promise<ApiEnvelope<AnswerReceipt>> {
  const { revision, question } = house.exerciseSessions.get(learner.id, sessionId).queue[questionNo - 1]!;
  const wrong = question.correct === 'A' ? 'B' : 'A';
  return learner.post('/workbook/classicPracticeAnswer', {
    session_id: sessionId,
    question_id: questionNo,
    question_content_revision: revision,
    user_answer: how === 'right' ? question.correct : wrong,
  });
}

/** Takes words of a task through an exercise without a mistake. */
export async function passWords(
  house: House,
  learner: Learner,
  task: LearningTaskRecord,
  entryIds = task.remaining_entry_ids,
): Promise<void> {
  const session = granted(await beginExercise(learner, groupOf(task, entryIds)));
  for (const { id } of session.questions) granted(await answerQuestion(house, learner, session.session_id, id));
}
