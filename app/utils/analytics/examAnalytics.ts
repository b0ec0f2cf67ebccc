import type { ApiEnvelope } from '../../../contract/envelope';
import type { ExamSessionRecord, HandedIn, SessionQuestions } from '../../../contract/exam/session';
import { platform } from '../../../platform/current';
import type { ExamAnalytics } from '../exam/examAnalyticsHooks';
import type { QuestionFields } from '../exam/questions/questionFields';
import { type Fields, type FieldsOf, isRecord, recordOf } from '../records/fields';
import { nonNegative } from '../records/numbers';
import { positiveId } from '../records/positiveId';
import { textOf } from '../text/textOf';
import type { AnalyticsClient } from './analyticsClient';
import { type ExamType, type PageAnalyticsEntry, pageAnalyticsTable } from './pageAnalyticsTable';

type Entry = Pick<PageAnalyticsEntry, 'examType' | 'questionType'> | undefined;

/** Any of the answers by which a session is followed. */
type AnswerFields = FieldsOf<ExamSessionRecord | SessionQuestions | HandedIn, 'id' | 'exam_type' | 'category'>;

/** The route of a page that is open, else of the one on top. */
export function currentPageRoute(page?: object): string {
  const pages = platform.nav.pages();
  return (pages.find(({ state }) => state === page) ?? pages.at(-1))?.route ?? '';
}

/** Tried in this order. "203" is the number of the Japanese paper. */
const examTypes: readonly [ExamType, RegExp][] = [
  ['jlpt', /^n[1-5](?!\w)|jlpt|能力考/],
  ['gaokao', /gaokao|高考/],
  ['kaoyan', /kaoyan|考研|203/],
  ['others', /^others?$|其他/],
  ['daily', /^daily$/],
];

const questionTypes: readonly [string, RegExp][] = [
  ['vocab', /vocab|word/],
  ['grammar', /grammar/],
  ['reading', /read/],
  ['listening', /listen/],
  ['cloze', /cloze|use_of_japanese/],
  ['writing', /essay|writ/],
  ['translation', /translat/],
];

const MAX_TYPE_LENGTH = 32;

const normalized = (value: unknown): string => textOf(value).trim().toLowerCase();
const firstMatch = <Type extends string>(types: readonly [Type, RegExp][], text: string): Type | '' =>
  types.find(([, pattern]) => pattern.test(text))?.[0] ?? '';

/** The first thing known of the exam that names a family decides; names that say nothing are passed over. */
export function classifyExamType(params: Fields, data: AnswerFields, entry: Entry): ExamType | '' {
  const { exam_type: examType, category, level, source, paper_title: title } = data;
  const candidates = [examType, params['exam_type'], category, level, source, title, entry?.examType];
  return candidates.map((candidate) => firstMatch(examTypes, normalized(candidate))).find(Boolean) ?? '';
}

/** The first thing known of the questions decides, also when it is a type of its own. */
export function classifyQuestionType(params: Fields, data: AnswerFields, entry: Entry): string {
  const first: unknown = Array.isArray(data.list) ? data.list[0] : undefined;
  const question = isRecord<QuestionFields>(first)
    ? first.section_code || first.domain_code || first.question_type
    : '';
  const candidates = [data.section_code, params['section_code'], params['question_type'], question];
  const type = [...candidates, entry?.questionType].map(normalized).find(Boolean) ?? '';
  return firstMatch(questionTypes, type) || type.slice(0, MAX_TYPE_LENGTH);
}

const idText = (...candidates: unknown[]): string => String(candidates.map(positiveId).find(Boolean) ?? '');
const dataOf = ({ data }: ApiEnvelope): AnswerFields => recordOf(data);

/** Follows an exam session by the calls that the exam pages make anyway. */
export function createExamAnalytics(analytics: AnalyticsClient): Required<ExamAnalytics> {
  const currentEntry = () => pageAnalyticsTable[currentPageRoute()];
  const describe = (params: Fields, data: AnswerFields, mode: unknown) => {
    const entry = currentEntry();
    return {
      examType: classifyExamType(params, data, entry),
      mode: textOf(mode).trim(),
      paperId: idText(data.paper_id, params['paper_id']),
      questionType: classifyQuestionType(params, data, entry),
      pageKey: entry?.pageKey ?? '',
    };
  };

  return {
    onSessionStart(params, envelope) {
      const data = dataOf(envelope);
      const sessionId = idText(data.session_id || data.id);
      if (!sessionId) return;
      const session = describe(params, data, data.mode || params['mode'] || currentEntry()?.mode);
      analytics.startExamSession({ sessionId, ...session, answeredQ: nonNegative(data.answered_q) });
    },

    /** A session that is taken up again begins here; one that has just begun only learns what its questions are. */
    onSessionQuestions(params, envelope) {
      const data = dataOf(envelope);
      const sessionId = idText(params['session_id'] || data.session_id);
      if (!sessionId) return;
      const session = describe(params, data, data.mode || currentEntry()?.mode);
      const isOpen = analytics.getActiveExamSession()?.sessionId === sessionId;
      analytics.startExamSession({ sessionId, ...(isOpen ? { questionType: session.questionType } : session) });
    },

    onAnswerSubmit(params) {
      const questionType = classifyQuestionType(params, {}, currentEntry());
      analytics.recordExamAnswer({ sessionId: idText(params['session_id']), questionType });
    },

    onSessionSubmit(params, envelope) {
      const data = dataOf(envelope);
      const sessionId = idText(data.session_id || params['session_id']);
      // One that ran out of time is over before it is handed in, and still open here.
      const isToldAlready = data.was_ended === 1 && analytics.getActiveExamSession()?.sessionId !== sessionId;
      if (!sessionId || isToldAlready) return;
      const rightQ = nonNegative(data.right_q);
      const totalQ = Math.max(rightQ + nonNegative(data.wrong_q), nonNegative(data.total_q));
      const session = describe(params, data, data.mode || params['mode']);
      analytics.finishExamSession({ sessionId, ...session, totalQ, rightQ });
    },
  };
}
