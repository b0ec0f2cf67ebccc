/*
 * Supplies the queries for the pages on which exam questions are answered, reviewed or handed in.
 * Some pages do with a fixed string; for the others a session of paper 51 is started over the API
 * and its id goes into the query. The helpers that take a question number only return a function,
 * so nothing is posted before a page's query is asked for.
 */
import type { ExamSessionRecord, SessionQuestions } from '../../contract/exam/session';
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

async function startPaper(learner: Learner): Promise<number> {
  return (await learner.post<ExamSessionRecord>('/practice/sessionStart', { mode: 'full', paper_id: 51 })).session_id;
}

/** The reading section of the first paper, left at a question of the page's form. */
const readingAt = (target_question_no: number) => async (learner: Learner) => {
  const session_id = await startPaper(learner);
  // The query below names no question, so the place in the paper rests on this jump within the
  // session.
  await learner.post('/practice/jumpQuestion', { session_id, target_question_no });
  return `mode=full&source=jlpt&paper_id=51&section_code=reading&session_id=${session_id}`;
};

const reviewOf = (number: number) => async (learner: Learner) => {
  const session_id = await startPaper(learner);
  const { list } = await learner.get<SessionQuestions>('/practice/sessionQuestions', { session_id });
  await learner.post('/practice/submit', { session_id });
  // Question numbers start at 1 and the list at 0: number 44 reads list[43]. A number beyond the
  // list throws nothing but puts the word "undefined" into the query.
  return `mode=review&session_id=${session_id}&paper_id=51&question_item_id=${list[number - 1]?.question_item_id}&question_no=${number}`;
};

export default {
  'pages/exam/doing-vocab': 'mode=full&source=jlpt&paper_id=51&section_code=vocab',
  'pages/exam/doing-grammar': 'mode=special&source=jlpt&exam_type_id=5&section_code=grammar',
  'pages/exam/reading-stem': readingAt(41),
  'pages/exam/reading-fill': readingAt(40),
  'pages/exam/reading-image': readingAt(43),
  'pages/exam/listen-intro': 'mode=special&source=jlpt&exam_type_id=5',
  'pages/exam/listen-main': 'mode=special&source=jlpt&exam_type_id=5&section_code=listening',
  'pages/exam/listen-intensive': reviewOf(44),
  'pages/exam/modal-listen': 'source=jlpt&paper_id=51',
  'pages/exam/modal-kaoyan-submit': 'total=31&answered=20&unanswered=11',
  'pages/exam/modal-submit': async (learner) => `session_id=${await startPaper(learner)}`,
  'pages/exam/reading-detail': reviewOf(39),
} satisfies Addresses;
