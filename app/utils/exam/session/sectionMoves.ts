/*
 * Moves a session to the section after or before its own and tells the caller which page to open.
 * Both directions read the paper's question numbers, pick a target beside the session's own
 * section, and build a URL only once the server has confirmed the jump. A refused jump comes back
 * as an outcome rather than a rejection. When the question list cannot be had, the current
 * question number stands in for the section's edge.
 */
import type { SessionQuestions } from '../../../../contract/exam/session';
import type { practiceApi } from '../../../api/practiceApi';
import { type FieldsOf, recordOf } from '../../records/fields';
import { isPositionError } from '../examErrors';
import { type ExamQuestion, normalizeSessionQuestions } from '../questions/examQuestion';
import { logicalSectionCode } from '../routing/examSections';
import { buildFullSessionQuestionUrl, type ExamUrlQuery } from '../routing/examUrls';
import { queuePositionSync } from './positionQueue';

type Api = Pick<typeof practiceApi, 'sessionQuestions' | 'jumpQuestion' | 'sessionOngoing'>;

export type SectionMoveResult =
  /** The session stands at another question now, whose page is `url`. */
  | { outcome: 'moved'; url: string }
  /** The paper ends here, or begins. */
  | { outcome: 'terminal' }
  | { outcome: 'failed'; error: unknown };

const SILENT = { silent: true };

/** The questions of the whole paper by number, and the numbers of the session's section; none of either when they cannot be had. */
async function readPaper(
  api: Api,
  session: ExamUrlQuery,
  silent: boolean,
): Promise<{ all: ExamQuestion[]; own: number[] }> {
  const answer = await api.sessionQuestions({ session_id: session.sessionId }, { silent }).catch(() => null);
  const { list, questions }: FieldsOf<SessionQuestions, 'questions'> = recordOf(answer?.data);
  // Callers rely on the ascending order: `at(-1)` must be the highest number and `own[0]` the
  // section's first.
  const all = normalizeSessionQuestions({ list: list ?? questions })
    .list.filter(({ question_no }) => question_no > 0)
    .sort((a, b) => a.question_no - b.question_no);
  const section = logicalSectionCode(session.sectionCode);
  // Without the check on `section`, a session that lacks a code could match questions that lack
  // one too.
  const own = all.filter(({ section_code }) => section && logicalSectionCode(section_code) === section);
  return { all, own: own.map(({ question_no }) => question_no) };
}

/** `null` when that is not known. */
export async function hasLaterSection(api: Api, session: ExamUrlQuery): Promise<boolean | null> {
  if (!session.sessionId || !logicalSectionCode(session.sectionCode)) return null;
  const { all, own } = await readPaper(api, session, true);
  // A section ending at 30 in a paper ending at 60 gives true; in the last section both ends are
  // equal, which gives false.
  return own.length > 0 ? own.at(-1)! < all.at(-1)!.question_no : null;
}

/** Rejects unless the server has moved the session to this question. */
export async function confirmSectionJump(api: Api, session: ExamUrlQuery, questionNo: number): Promise<void> {
  if (!session.sessionId) throw new Error('jump_question_failed');
  const result = await queuePositionSync(session.sessionId, questionNo, (position) =>
    api.jumpQuestion(position, SILENT),
  );
  // A result that is not ok still passes when the last number the server confirmed is this very
  // question.
  if (!result.ok && result.confirmed_question_no !== questionNo)
    throw result.error ?? new Error('jump_question_failed');
}

const refused = (error: unknown): SectionMoveResult =>
  isPositionError(error) ? { outcome: 'terminal' } : { outcome: 'failed', error };

async function moveTo(
  api: Api,
  session: ExamUrlQuery,
  questionNo: number,
  all: ExamQuestion[],
): Promise<SectionMoveResult> {
  const question = all.find(({ question_no }) => question_no === questionNo);
  return confirmSectionJump(api, session, questionNo).then(
    () => ({ outcome: 'moved', url: buildFullSessionQuestionUrl(session, questionNo, question) }),
    refused,
  );
}

export async function advanceToNextSection(
  api: Api,
  session: ExamUrlQuery,
  currentNo: number,
): Promise<SectionMoveResult> {
  const { all, own } = await readPaper(api, session, false);
  // A section that ends at 30 leads to 31. The number is not looked up in `all`: the server
  // decides whether it exists, and its position error becomes `terminal`.
  const target = (own.at(-1) ?? currentNo) + 1;
  const first = await moveTo(api, session, target, all);
  if (first.outcome !== 'terminal' || !session.paperId) return first;

  // A session that has lain long may not know its later questions until it is opened again.
  return api
    .sessionOngoing({ paper_id: session.paperId, mode: 'full', session_id: session.sessionId }, SILENT)
    .then(() => moveTo(api, session, target, all), refused);
}

export async function retreatToPreviousSection(
  api: Api,
  session: ExamUrlQuery,
  currentNo: number,
): Promise<SectionMoveResult> {
  const { all, own } = await readPaper(api, session, true);
  const first = own[0] ?? currentNo;
  // A section that starts at 31 leads back to the nearest lower number, such as 30, so the learner
  // lands at the end of the previous section. Without a list, question 1 gives 0, which ends as
  // `terminal` below.
  const target = all.length > 0 ? all.findLast(({ question_no }) => question_no < first)?.question_no : first - 1;
  return target ? moveTo(api, session, target, all) : { outcome: 'terminal' };
}
