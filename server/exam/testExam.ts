import { expect } from 'vitest';
import type { CompiledPaper } from '../../contract/exam/paper';
import type { ExamSessionRecord, SessionQuestions } from '../../contract/exam/session';
import { compileTestPaper, testPaperText } from '../../scripts/content/papers/testPaper';
import type { Caller, TestServer } from '../testing';

export const TEST_PAPER = 900;

/** A JLPT paper of made-up vocabulary and reading questions, named `v1`… and `r1`…; the key of each is A. */
export function jlptPaperText(id: number, { vocabulary = 12, source = 'mock', year = 2026 } = {}): string {
  const item = (name: string) =>
    `? ${name} 問い　${id}の${name} | 问题\n+ あ | 对\n- い | 错\n- う | 错\n= 解析${name}`;
  const words = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, n) => item(`v${from + n}`));
  return [
    `id: ${id}\ntitle: ${year}年7月 JLPT N3 第${id}卷（Varnelo 自编）\ntype: N3\nyear: ${year}\nmonth: 7\nsource: ${source}`,
    `difficulty: 3\nminutes: 10\ntotal: ${vocabulary * 2 + 15}`,
    ...['# vocab 文字・語彙', 'points: 2', '## 問題1　読み方', ...words(1, vocabulary - 2)],
    ...['## 問題2　書き方', ...words(vocabulary - 1, vocabulary)],
    ...['# reading 読解', 'points: 5', '## 問題4　短文', '> 文です。 | 句子。', item('r1'), item('r2')],
    ...['##', '> 別の文です。 | 另一句。', item('r3')],
  ].join('\n');
}

/**
 * An N2 paper of listening alone, in units of about a minute. Its last unit has two questions, `pair1` and `pair2`, and the one before it
 * spoken options. The key of each question is A.
 */
export function listeningPaperText(id: number, { units = 10 } = {}): string {
  const dialogue = (unit: number) =>
    Array.from(
      { length: 8 },
      (_, n) => `${'FM'[n % 2]}: せりふ${n + 1}。${n === 7 ? `${id}の${unit}` : ''} | 台词${n + 1}。`,
    ).join('\n');
  const printed = (name: string) =>
    `? ${name} 何をしますか。 | 做什么？\n+ あ | 对\n- い | 错\n- う | 错\n- え | 错\n= 解析${name}`;
  const spoken = `? spoken どれですか。 | 哪个？\nheard: M\n+ はい。 | 是。 | 对\n- いいえ。 | 不。 | 错\n- さあ。 | 难说。 | 错\n= 解析`;
  return [
    `id: ${id}\ntitle: 2026年7月 JLPT N2 第${id}卷（Varnelo 自编）\ntype: N2\nyear: 2026\nmonth: 7\nsource: mock`,
    `difficulty: 3\nminutes: 30\ntotal: ${units + 1}\n# listening 聴解`,
    ...Array.from({ length: units - 2 }, (_, n) => `## 問題1　課題\n${dialogue(n + 1)}\n${printed(`task${n + 1}`)}`),
    `## 問題4　応答\n${dialogue(units - 1)}\n${spoken}`,
    `## 問題5　統合\nN: 場面。 | 场景。\n${dialogue(units)}\n${printed('pair1')}\n${printed('pair2')}`,
  ].join('\n');
}

/** The letter of the right answer. In the shipped papers chance has decided it. */
export const keyOf = ({ house }: Pick<TestServer, 'house'>, paperId: number, name: string): string =>
  house.exams.bank.require(paperId).questions.find(({ item }) => item.name === name)!.item.answers[0]!;

/** Offers papers on a test server, beside those it has, and lets a test correct or withdraw them while sessions run. */
export function testPapers({ house }: Pick<TestServer, 'house'>, texts = [testPaperText]) {
  const shipped = house.db.prepare<[], string>('SELECT record FROM exam_paper').pluck().all();
  const ids = texts.map(() => ({}));
  const offer = (offered: string[], correct = (paper: CompiledPaper) => paper): void => {
    const papers = offered.map((text, index) => correct(compileTestPaper(text, ids[index]).paper));
    house.exams.bank.replace([...shipped.map((record) => JSON.parse(record) as CompiledPaper), ...papers]);
  };
  offer(texts);
  return {
    offer,
    /** The id of an item of the first paper, or of another one. */
    itemId: (name: string, paperId = Number(/^id: (\d+)/m.exec(texts[0]!)![1])): number =>
      house.exams.bank.require(paperId).questions.find(({ item }) => item.name === name)!.item.id,
  };
}

/** Sits a session of one minute with these answers, one letter each or a list of texts, and hands it in. */
export async function finishExam(
  { clock }: Pick<TestServer, 'clock'>,
  learner: Caller,
  request: Record<string, unknown>,
  answers: Iterable<string>,
) {
  const exam = await sitExam(learner, request);
  await exam.answerInOrder([...answers]);
  clock.pass({ minutes: 1 });
  await exam.post('submit');
  return exam;
}

/** Starts a session as a page would, and does in it what a learner does. */
export async function sitExam(learner: Caller, request: Record<string, unknown>) {
  const started = await learner.post<ExamSessionRecord>('/practice/sessionStart', request);
  expect(started).toMatchObject({ code: 1 });
  const { session_id } = started.data;
  const get = <Data>(name: string, query = {}) => learner.get<Data>(`/practice/${name}`, { session_id, ...query });
  const post = (name: string, body = {}) => learner.post(`/practice/${name}`, { session_id, ...body });
  const questions = async (query = {}) => (await get<SessionQuestions>('sessionQuestions', query)).data;
  const answer = (question_item_id: number, user_answer: string, rest = {}) =>
    post('answerSubmitV2', { question_item_id, user_answer, cost_ms: 3000, ...rest });
  return {
    id: session_id,
    record: started.data,
    get,
    post,
    questions,
    answer,
    /** Answers the questions in their order, as far as there are answers. */
    async answerInOrder(answers: readonly string[]): Promise<void> {
      const { list } = await questions();
      for (const [index, text] of answers.entries()) await answer(list[index]!.question_item_id, text);
    },
  };
}
