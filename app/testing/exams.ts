import { finishExam, jlptPaperText, testPapers } from '../../server/exam/testExam';
import { newApp, type TestApp } from './openApp';

/** A mock paper of N3 from 2031: four words of 2 points and three readings of 5, whose key is always A. */
export const SMALL_PAPER = 931;

export const smallPaperText = (id = SMALL_PAPER, head = {}): string =>
  jlptPaperText(id, { vocabulary: 4, year: 2031, ...head });

interface ExamApp {
  app: TestApp;
  /** Sits the small paper, or what `request` asks for, and gives the id of the ended session. */
  finish(answers: Iterable<string>, request?: Record<string, unknown>): Promise<number>;
}

/** A phone whose app is not open yet, on a server that offers these papers beside the shipped ones. */
export async function newExamApp(papers = [smallPaperText()]): Promise<ExamApp> {
  const app = await newApp();
  testPapers(app.server, papers);
  return {
    app,
    finish: async (answers, request = {}) =>
      (await finishExam(app.server, app.learner, { mode: 'full', paper_id: SMALL_PAPER, ...request }, answers)).id,
  };
}

export const requestsTo = (app: TestApp, endpoint: string) =>
  app.phone.requests.filter(({ path }) => path.endsWith(endpoint));
