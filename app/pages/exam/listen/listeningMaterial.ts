/*
 * Fetches the one question a listening page was opened for and refuses it, with an error code,
 * when the server's answer does not fit the entry. The mode picks the route: a review asks for a
 * single question of a finished session, while a subject or special run reads the ongoing session
 * first and then the questions of its section. Both routes check through demand, and the two
 * functions at the end sort errors by matching patterns against their codes. The wording of a code
 * therefore decides how its error is treated, so codes and patterns have to change together.
 */
import type { ExamSessionRecord, ReviewListeningMaterial } from '../../../../contract/exam/session';
import { practiceApi } from '../../../api/practiceApi';
import { type FieldsOf, recordOf, textIn } from '../../../utils/records/fields';
import { errorCodeOf } from '../../../utils/exam/examErrors';
import { type ExamQuestion, normalizeSessionQuestions } from '../../../utils/exam/questions/examQuestion';
import { isListeningQuestion } from '../../../utils/exam/questions/listeningAudio';
import { adaptLegacyListeningUnit } from '../../../utils/exam/listening/segments';

/** The question that the intensive page was opened for. Subject and drill may know it by its number alone. */
export interface ListeningEntry {
  mode: 'subject' | 'special' | 'full' | 'review';
  sessionId: string;
  paperId: string;
  itemId: string;
  questionNo: number;
  sectionCode: string;
}

interface ListeningMaterial {
  question: ExamQuestion;
  /** The family as the server names it; may be empty. */
  source: string;
}

const SILENT = { silent: true };

/**
 * The assertion signature narrows the checked value for the lines that follow, which is why data
 * and question are used there without further null checks. Falsy values such as 0 and '' are
 * refused as well.
 */
function demand(holds: unknown, code: string): asserts holds {
  if (!holds) throw new Error(code);
}

/**
 * Ids are compared as text, so a numeric 51 from the server equals '51' in the entry, but '051'
 * does not.
 */
const isOfSession = (
  record: FieldsOf<ExamSessionRecord | ReviewListeningMaterial>,
  { sessionId, paperId }: ListeningEntry,
): boolean => String(record.session_id) === sessionId && String(record.paper_id) === paperId;

async function fetchReviewed(entry: ListeningEntry): Promise<ListeningMaterial> {
  const asked = { session_id: entry.sessionId, question_item_id: entry.itemId };
  const { data } = await practiceApi.reviewListeningMaterial(asked, SILENT);
  demand(data, 'session_review_unavailable');
  const material = recordOf<ReviewListeningMaterial>(data);
  demand(material.status === 'finished' && isOfSession(material, entry), 'session_review_mismatch');
  // Wrapping the question in a list of one gives it the same shape as the questions of a running
  // section.
  const question = normalizeSessionQuestions({ list: [material.question] }).list[0]!;
  const { question_item_id, question_no, section_code } = question;
  // The item id is compared as text but the number strictly, so question_no has to be a number
  // after normalizing. Both must agree; a right id with another number is refused.
  const isAsked = String(question_item_id) === entry.itemId && question_no === entry.questionNo;
  demand(isAsked, 'session_review_question_mismatch');
  // Judged by the section code alone, whereas fetchRunning passes the whole question.
  demand(isListeningQuestion({ section_code }), 'session_review_not_listening');
  return { question, source: textIn(material, 'source') };
}

async function fetchRunning(entry: ListeningEntry): Promise<ListeningMaterial> {
  const { mode, sessionId: session_id, paperId: paper_id, sectionCode: section_code } = entry;
  const record = recordOf<ExamSessionRecord>(
    (await practiceApi.sessionOngoing({ session_id, paper_id, mode, section_code }, SILENT)).data,
  );
  // A special entry accepts a session recorded as either 'special' or 'free'; a subject entry
  // accepts only 'subject'.
  const modes = mode === 'special' ? ['special', 'free'] : ['subject'];
  // A missing id becomes NaN, and NaN > 0 is false, so a session without an entry section fails
  // the check below.
  const sectionId = Number(record.entry_section_id);
  const isAsked = modes.includes(textIn(record, 'mode')) && isOfSession(record, entry) && sectionId > 0;
  demand(isAsked, 'subject_session_mismatch');

  const { data } = await practiceApi.sessionQuestions({ session_id, section_code }, SILENT);
  demand(data, 'subject_questions_unavailable');
  const question = normalizeSessionQuestions(data).list.find(({ question_no }) => question_no === entry.questionNo);
  // This also covers a number that was not found: section_id of undefined is undefined, which
  // cannot equal the positive sectionId.
  demand(question?.section_id === sectionId, 'subject_question_out_of_scope');
  demand(isListeningQuestion(question), 'subject_question_not_listening');
  // An entry that came without an item id skips this check and relies on number and section.
  demand(!entry.itemId || String(question.question_item_id) === entry.itemId, 'subject_question_mismatch');
  return {
    question: mode === 'special' ? adaptLegacyListeningUnit(question) : question,
    source: textIn(record, 'source'),
  };
}

/** Rejects unless the server's question is the very one of the entry. A whole paper that runs gives no material. */
export async function fetchListeningMaterial(entry: ListeningEntry): Promise<ListeningMaterial | null> {
  // Answered before any request is sent, so callers must expect null as well as a rejection.
  if (entry.mode === 'full') return null;
  return entry.mode === 'review' ? fetchReviewed(entry) : fetchRunning(entry);
}

/** The question is not this learner's to see, so its explanation is not asked for either. */
export const isMaterialDenied = (error: unknown): boolean =>
  /mismatch|session_not_|question_not_in_session|out_of_scope|not_listening|permission|forbidden|login|vip/i.test(
    errorCodeOf(error),
  );

export function materialErrorText(error: unknown, { mode }: ListeningEntry): string {
  // The prefixes cover the codes thrown above; an error that matches nothing here is worded as a
  // network problem. The unavailable codes count as a refusal here, although isMaterialDenied does
  // not match them.
  const isRefusal = /^(?:subject|session|question)_|permission|forbidden|login|vip/i.test(errorCodeOf(error));
  if (!isRefusal) return '加载失败，请检查网络后重试。';
  return mode === 'review'
    ? '当前题目的听力复盘暂不可用，请返回解析后重新进入。'
    : '当前练习不可用，请返回题目后重新进入。';
}
