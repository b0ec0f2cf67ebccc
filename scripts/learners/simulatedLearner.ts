import { randomUUID } from 'node:crypto';
import type { ApiEnvelope } from '../../contract/envelope';
import type { PaperRow } from '../../contract/exam/results';
import type { ExamSessionRecord, SessionQuestions } from '../../contract/exam/session';
import type { RedeemOrderResult } from '../../contract/shop';
import {
  type AnswerReceipt,
  optionLetters,
  type QuestionRecord,
  type SessionRecord,
} from '../../contract/vocabulary/exercise';
import type { PreparationRecord } from '../../contract/vocabulary/learning';
import type { Random } from '../../server/questions/random';

type Fields = Record<string, unknown>;

/** Takes one request of a learner to the server and brings its answer. Whether it measures or repeats is its own affair. */
export type Send = (method: 'GET' | 'POST', path: string, fields: Fields) => Promise<ApiEnvelope>;

export const queryOf = (fields: Fields): URLSearchParams =>
  new URLSearchParams(Object.entries(fields).map(([name, value]) => [name, String(value)]));

/** One attempt over HTTP; it throws when no whole answer comes. */
export const overHttp =
  (address: string, token: string): Send =>
  async (method, path, fields) => {
    const response = await (method === 'GET'
      ? fetch(`${address}/api${path}?${queryOf(fields)}`, { headers: { token } })
      : fetch(`${address}/api${path}`, {
          method,
          headers: { token, 'content-type': 'application/json' },
          body: JSON.stringify(fields),
        }));
    return (await response.json()) as ApiEnvelope;
  };

/** All that the server has told a learner it has kept. */
export interface Confirmed {
  tasks: number[];
  exercises: { sessionId: number; answers: string[] }[];
  learned: number[];
  /** One for each wrong answer of an exercise. */
  missed: number[];
  /** The answers by the id of their item. */
  papers: { sessionId: number; answers: Record<number, string> }[];
  orders: number[];
}

const GROUP_WORDS = 5;
const RIGHT_SHARE = 0.8;

/** Studies, answers and redeems by the calls that the app makes. A refusal is thrown. */
export class SimulatedLearner {
  readonly confirmed: Confirmed = { tasks: [], exercises: [], learned: [], missed: [], papers: [], orders: [] };

  constructor(
    private readonly send: Send,
    private readonly random: Random,
  ) {}

  async get<Data>(path: string, query: Fields = {}): Promise<Data> {
    return dataOf(path, await this.send('GET', path, query));
  }

  async post<Data>(path: string, body: Fields = {}): Promise<Data> {
    return dataOf(path, await this.send('POST', path, body));
  }

  /** Takes one group of new words of a joined book through its exercise, until each has passed. */
  async studyGroup(bookId: number): Promise<void> {
    const { task } = await this.post<Required<PreparationRecord>>('/workbook/learningTaskPrepare', {
      workbook_id: bookId,
      client_token: randomUUID(),
      include_initial_data: 1,
      task_type: 'extra',
      extra_count: GROUP_WORDS,
    });
    if (task.status !== 'ready') return;
    this.confirmed.tasks.push(task.task_id);
    const group = {
      workbook_id: bookId,
      task_id: task.task_id,
      restart_generation: task.restart_generation,
      entry_ids: task.remaining_entry_ids,
      source: 'classic_interleave',
      preparation_token: randomUUID(),
    };
    await this.post('/workbook/classicPracticePrepare', group);
    await this.exercise(await this.post('/workbook/classicPracticeCreate', { ...group, client_token: randomUUID() }));
  }

  /** Answers every question of an exercise that has begun. `think` is awaited before each. */
  async exercise(
    { session_id: sessionId, questions, client_bundle: firstBundle }: SessionRecord,
    think?: (question: QuestionRecord) => Promise<unknown>,
  ): Promise<void> {
    const answers: string[] = [];
    this.confirmed.exercises.push({ sessionId, answers });
    let bundle = firstBundle;
    // Each wrong answer adds a question at the end.
    for (const question of questions) {
      await think?.(question);
      const right = bundle?.feedback.find(({ question_key: key }) => key === question.question_key)?.correct_option;
      const letter = right && this.random() < RIGHT_SHARE ? right : this.#anyOf(optionLetters);
      const receipt = await this.post<AnswerReceipt>('/workbook/classicPracticeAnswer', {
        session_id: sessionId,
        question_id: question.id,
        user_answer: letter,
        cost_ms: 3000,
        question_content_revision: question.question_content_revision,
      });
      answers.push(letter);
      if (!receipt.answer.is_right) this.confirmed.missed.push(question.entry_id);
      if (receipt.word_result.applied) this.confirmed.learned.push(question.entry_id);
      questions.push(...receipt.appended_questions.filter(({ id }) => id > questions.length));
      bundle = receipt.client_bundle ?? bundle;
    }
  }

  /** Begins a paper, guesses at its first choices, hands it in and looks at the score. */
  async sitPaper(choices: number): Promise<void> {
    const { list: papers } = await this.get<{ list: PaperRow[] }>('/practice/paperList');
    const scope = { mode: 'full', paper_id: this.#anyOf(papers).paper_id };
    const { session_id: sessionId } = await this.post<ExamSessionRecord>('/practice/sessionStart', scope);
    await this.answerPaper(sessionId, choices);
  }

  /** The same with a paper that has begun. */
  async answerPaper(sessionId: number, choices: number, think?: (itemId: number) => Promise<unknown>): Promise<void> {
    const session = { session_id: sessionId };
    const answers: Record<number, string> = {};
    this.confirmed.papers.push({ sessionId, answers });
    const { list } = await this.get<SessionQuestions>('/practice/sessionQuestions', session);
    for (const { question_item_id: id, options } of list.filter(({ options }) => options.length).slice(0, choices)) {
      await think?.(id);
      const { key } = this.#anyOf(options);
      await this.post('/practice/answerSubmitV2', {
        ...session,
        question_item_id: id,
        user_answer: key,
        cost_ms: 9000,
      });
      answers[id] = key;
    }
    await this.post('/practice/submit', session);
    await this.get('/practice/scoreDetail', session);
  }

  /** One piece of a virtual good. */
  async redeem(itemId: number): Promise<void> {
    await this.get(`/shop/items/id/${itemId}`);
    const request = { item_id: itemId, client_token: randomUUID() };
    this.confirmed.orders.push((await this.post<RedeemOrderResult>('/shop/orders/redeem', request)).order_id);
  }

  #anyOf<Item>(items: readonly Item[]): Item {
    return items[Math.floor(this.random() * items.length)]!;
  }
}

function dataOf<Data>(path: string, { code, msg, data }: ApiEnvelope): Data {
  if (code !== 1) throw new Error(`${path} was refused: ${msg}`);
  return data as Data;
}
