/*
 * Tests what a learner can do with the errors in the book: sit them again as a new session, or
 * mark one so that drills draw it first. `withErrors` fills the book from one full kaoyan paper,
 * and each test then works on those rows. The rows come in the order of the paper, which the tests
 * rely on when they take the first row together with the first key.
 */
import { expect, it } from 'vitest';
import type { WrongQuestionList } from '../../../contract/exam/results';
import type { ExamSessionRecord, SessionQuestions } from '../../../contract/exam/session';
import { testServer } from '../../testing';
import { finishExam, sitExam } from '../testExam';

const CLOZE_DRILL = { mode: 'special', exam_type_id: 7, section_code: 'cloze' };

/** A learner who has answered all choices of the kaoyan paper 71 wrongly. */
async function withErrors() {
  const server = await testServer({ shipped: true });
  const learner = server.learner();
  const keys = server.house.exams.bank.require(71).questions.map(({ item }) => item.answers[0]!);
  // Any letter but the key will do: a key of A is answered with B, a key of C with A.
  const answers = keys.map((key) => (key === 'A' ? 'B' : 'A'));
  const paper = await finishExam(server, learner, { mode: 'full', paper_id: 71 }, answers);
  const { list } = (await learner.get<WrongQuestionList>('/wrong/book/questionList')).data;
  // Without a body it names no session; the caller can be swapped to try it as somebody else.
  const redo = (body = {}, caller = learner) => caller.post<ExamSessionRecord>('/practice/redoWrongCreate', body);
  return { server, learner, keys, paper, rows: list, redo };
}

it('does again the errors of a session that are still in the book, or the twenty latest', async () => {
  const { learner, paper, rows, redo } = await withErrors();
  // One error leaves the book, so redoing the session must bring all the others and not this one.
  await learner.post('/wrong/book/batchDelete', { ids: [rows[0]!.id] });
  const { session_id, source } = (await redo({ session_id: paper.id })).data;
  const asked = { session_id, section_code: 'vocab' };
  const { list } = (await learner.get<SessionQuestions>('/practice/sessionQuestions', asked)).data;
  expect(source).toBe('kaoyan');
  // The order is that of the first sitting, which is also the order of the rows.
  expect(list.map((row) => row.question_item_id)).toEqual(rows.slice(1).map((row) => row.question_item_id));
  // Without a session the whole book is the source, cut at twenty questions.
  expect((await redo()).data.total_q).toBe(20);
});

it('lets nobody redo or mark the errors of another', async () => {
  const { server, paper, rows, redo } = await withErrors();
  const stranger = server.learner();
  // Knowing the id of another's session is not enough: errors are looked up by session and caller
  // together, so none are found.
  expect(await redo({ session_id: paper.id }, stranger)).toEqual({ code: 1, msg: '暂无可重做的错题', data: {} });
  // The mark is set only where both the row and its owner match, so this changes nothing and is
  // refused.
  expect(await stranger.post('/wrong/book/addToStrong', { id: rows[0]!.id })).toMatchObject({ code: 0 });
});

it('draws the set of a marked question first, until that is answered rightly', async () => {
  const { server, learner, keys, rows } = await withErrors();
  const marked = rows[0]!;
  // Starts a new drill on each call and looks at its first question alone.
  const drawsIt = async () =>
    (await (await sitExam(learner, CLOZE_DRILL)).questions()).list[0]!.question_item_id === marked.question_item_id;
  await learner.post('/wrong/book/addToStrong', { id: marked.id });
  // One draw could hit the question by chance, so three are made. Starting a drill must not use up
  // the mark.
  expect([await drawsIt(), await drawsIt(), await drawsIt()]).toEqual([true, true, true]);

  // The marked row is the paper's first question, so the first key answers it rightly. That clears
  // the mark, and the rest of the drill stays blank.
  await finishExam(server, learner, CLOZE_DRILL, keys.slice(0, 1));
  expect(await drawsIt()).toBe(false);
});
