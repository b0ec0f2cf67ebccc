/*
 * Gives the result, error, favourite and history pages something to report by taking a paper or a
 * drill over the API. A finished session's id goes to the pages that show that one session;
 * overview pages get a fixed query after one paper and one drill. The session must be started
 * before its questions can be fetched, and handed in after the answers.
 */
import type { ExamSessionRecord, SessionQuestions } from '../../contract/exam/session';
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

const PAPER = { mode: 'full', paper_id: 51 };
const DRILL = { mode: 'special', exam_type_id: 5, section_code: 'grammar' };

/** Answers the first questions with A, keeps two of them and hands in. */
export async function finished(learner: Learner, request: object): Promise<string> {
  const { session_id } = await learner.post<ExamSessionRecord>('/practice/sessionStart', { ...request });
  const { list } = await learner.get<SessionQuestions>('/practice/sessionQuestions', { session_id });
  // Answers at most 26 questions, and all of a shorter list. The same answer throughout needs no
  // knowledge of the key; at 9 seconds each, 26 answers add up to 234 seconds.
  for (const [index, { question_item_id }] of list.slice(0, 26).entries()) {
    await learner.post('/practice/answerSubmitV2', { session_id, question_item_id, user_answer: 'A', cost_ms: 9000 });
    // Places 0 and 1 are kept as favourites, which gives the favourites page its content.
    if (index < 2) await learner.post('/practice/favoriteAdd', { session_id, question_item_id });
  }
  await learner.post('/practice/submit', { session_id });
  return `session_id=${session_id}`;
}

/**
 * Runs the paper to its end before the drill begins, so the learner never has both open at once
 * through this helper.
 */
const afterPractice = (query: string) => async (learner: Learner) => {
  await finished(learner, PAPER);
  await finished(learner, DRILL);
  return query;
};

export default {
  'pages/exam/paper-list': afterPractice('source=jlpt&level=N5&exam_type_id=5&kind=mock'),
  'pages/exam/paper-detail': afterPractice('source=jlpt&paper_id=51'),
  'pages/exam/paper-records': async (learner) => {
    // Two sessions of one paper: this one is handed in, and the next is left open, so the records
    // hold both kinds.
    await finished(learner, PAPER);
    await learner.post('/practice/sessionStart', PAPER);
    return 'paper_id=51';
  },
  'pages/exam/score': (learner) => finished(learner, PAPER),
  'pages/exam/special-result': (learner) => finished(learner, DRILL),
  'pages/exam/analysis': async (learner) => `${await finished(learner, PAPER)}&wrong=true`,
  'pages/exam/error-stats': afterPractice('theme=jlpt'),
  'pages/exam/wrong-paper-detail': afterPractice('paper_id=51&tab=section'),
  'pages/exam/favorites': afterPractice(''),
  'pages/quiz/stats': afterPractice('category=jlpt'),
  'pages/quiz/history': afterPractice(''),
  'pages/quiz/index': afterPractice('source=jlpt'),
  'pages/exam/practice-result': (learner) => finished(learner, DRILL),
  'pages/exam/result': (learner) => finished(learner, PAPER),
  'pages/exam/jlpt': afterPractice('paper_id=51'),
  'pages/exam/card-vocab': 'paper_id=51',
  'pages/exam/card-reading': 'mode=special&exam_type_id=3',
  'pages/test/index': afterPractice(''),
  'pages/test/doing': async (learner) => {
    // Only started and not handed in, because the page is for answering. The 1800 seconds in the
    // query are half an hour.
    const { session_id } = await learner.post<ExamSessionRecord>('/practice/sessionStart', DRILL);
    return `session_id=${session_id}&duration_sec=1800`;
  },
  'pages/test/result': (learner) => finished(learner, DRILL),
} satisfies Addresses;
