/*
 * Turns the server's data for one question into a checked explanation, and lock reasons and
 * failures into sentences for the learner. Data for another question, or open data without an
 * answer, throws; a doubtful detail such as an unverified label or a broken sentence split only
 * empties its own part. A locked explanation keeps no passage, stem or answer, even if the server
 * sent them. Within an answer the status of the option labels is settled first, because both the
 * options and the correct answer depend on it.
 */
import type { LockedExplanation, OpenExplanation } from '../../../../contract/exam/session';
import type { SnapshotOwner } from '../../../../contract/exam/snapshots';
import { type FieldsOf, isRecord, listOf, type NameIn, recordOf, recordsOf, trimmedText } from '../../records/fields';
import { textOf } from '../../text/textOf';
import { errorCodeOf } from '../examErrors';
import type { ExamFamily } from '../examFamilies';
import { type ExamQuestionOption, formatAnswerForDisplay } from '../questions/questionOptions';
import { oneOf } from '../routing/queryParams';
import { originalOptionLabel, validateOptionLabelSnapshot } from '../snapshots/optionLabels';
import type { SnapshotStatus } from '../snapshots/snapshotOwner';
import { examFamilyCodes, isWritingItem } from './explanationUrls';

interface ExplainedSentence {
  jpText: string;
  zhText: string;
}

export interface ExplainedOption extends ExamQuestionOption {
  explanation: string;
  /** Empty when the paper's own labels could not be verified. */
  label: string;
}

export interface ExplainedAnswer {
  correctAnswer: string;
  originalOptionLabelStatus: SnapshotStatus;
  referenceLabel: string;
  options: ExplainedOption[];
  sourceAnalysisStatus: SnapshotStatus;
  analysisHtml: string;
  analysis: string;
  keywords: string;
  solutionApproach: string;
}

export interface QuestionExplanation {
  source: ExamFamily;
  sectionCode: string;
  questionType: string;
  interactionType: string;
  questionNo: number;
  locked: boolean;
  lockReason: string;
  passage: {
    text: string;
    html: string;
    sentences: ExplainedSentence[];
    translationStatus: 'missing' | 'partial' | 'ready';
  };
  stem: { text: string; html: string; zhText: string };
  /** `null` when locked. */
  answer: ExplainedAnswer | null;
}

/** The question that was asked about; ids as decimal texts. */
export interface ExpectedQuestion {
  sessionId: string;
  itemId: string;
  paperId: string;
  questionNo: number;
}

/**
 * Their answer is a text of its own and not the key of an option. Either the question type or the
 * interaction type is enough to tell.
 */
const WRITTEN_QUESTIONS = ['fill_blank', 'fill', 'translation', 'translate', 'text_input', 'free_text'];
const WRITTEN_INTERACTIONS = ['fill_blank', 'free_text', 'text_input'];

type ExplanationFields = FieldsOf<OpenExplanation | LockedExplanation>;
type AnswerFields = FieldsOf<OpenExplanation['answer'], 'reference_label'>;

/**
 * Anything but a string becomes empty and is not converted: the number 5 gives an empty text, not
 * "5".
 */
function textAt<Row extends object>(record: Row, name: NameIn<Row>): string {
  const value: unknown = record[name];
  return typeof value === 'string' ? value : '';
}

/**
 * The zero-width space is named because `\s` does not cover it.
 */
const withoutBlanks = (text: string): string => text.replace(/[\s\u200b]/g, '');

/** Sentences are shown only when they add up to the passage: a split that lost or changed something would teach the wrong text. */
function readPassage(passage: FieldsOf<OpenExplanation['passage']>): QuestionExplanation['passage'] {
  const text = textAt(passage, 'text');
  const given = recordsOf<OpenExplanation['passage']['sentences'][number]>(passage.sentences)
    .map((sentence) => ({ jpText: trimmedText(sentence.jp_text), zhText: trimmedText(sentence.zh_text) }))
    .filter(({ jpText }) => jpText);
  // Blanks are ignored on both sides: "今日は" and "雨。" add up to "今日は 雨。", but without the final "。"
  // the whole list is dropped. The text of the passage stays in either case.
  const sentences =
    text && withoutBlanks(given.map(({ jpText }) => jpText).join('')) === withoutBlanks(text) ? given : [];
  const translated = sentences.filter(({ zhText }) => zhText).length;
  const extent = translated === sentences.length ? 'ready' : 'partial';
  // With no sentences, 0 of 0 would count as `ready`, so the test for at least one translation
  // decides first. Two translations for three sentences give `partial`.
  return { text, html: textAt(passage, 'html'), sentences, translationStatus: translated > 0 ? extent : 'missing' };
}

function optionLabelStatus(
  answer: AnswerFields,
  options: readonly ExamQuestionOption[],
  expected: ExpectedQuestion,
): SnapshotStatus {
  const claimed = answer.original_option_label_status;
  const owner = answer.original_option_label_owner;
  // The labels are checked here again; the server's own claim can make the result worse but never
  // better.
  const { status } = validateOptionLabelSnapshot(answer.original_option_labels, owner, options);
  if (claimed === 'invalid') return 'invalid';
  // A claim of `valid` that the check does not bear out counts as `invalid`, even where the labels
  // are merely absent. Without that claim the status of the check stands.
  if (status !== 'valid') return claimed === 'valid' ? 'invalid' : status;
  const { item_id: itemId, paper_id: paperId } = recordOf<SnapshotOwner>(owner);
  // Paper id "0" means that there is no paper to compare. The item must match in any case, so
  // well-formed labels of another question are still refused.
  const ownPaper = expected.paperId === '0' || textOf(paperId) === expected.paperId;
  return ownPaper && textOf(itemId) === expected.itemId ? 'valid' : 'invalid';
}

function readAnswer(answer: AnswerFields, question: ExplanationFields, expected: ExpectedQuestion): ExplainedAnswer {
  const given = listOf(answer.options)
    .map(recordOf<OpenExplanation['answer']['options'][number]>)
    .map((option) => ({
      key: textAt(option, 'key'),
      text: textAt(option, 'text'),
      html: textAt(option, 'html'),
      explanation: textAt(option, 'explanation'),
    }));
  // Must come before the options get their labels, since an invalid status empties every one of
  // them.
  const labelStatus = optionLabelStatus(answer, given, expected);
  const { original_option_labels: snapshot, original_option_label_owner: owner } = answer;
  // The position is handed on as well as the key, so entries must not be dropped or reordered
  // between `given` and here.
  const options = given.map((option, index) => ({
    ...option,
    label: labelStatus === 'invalid' ? '' : originalOptionLabel(option.key, index, snapshot, owner, given),
  }));

  const correctAnswer = (): string => {
    const key = textAt(answer, 'correct_answer');
    const types = {
      question_type: textAt(question, 'question_type'),
      interaction_type: textAt(question, 'interaction_type'),
    };
    if (WRITTEN_QUESTIONS.includes(types.question_type) || WRITTEN_INTERACTIONS.includes(types.interaction_type))
      return key;
    // Without verified labels a bare key could point the learner to the wrong option, so nothing
    // is shown.
    if (labelStatus === 'invalid') return '';
    // If the key is B and that option is labelled 2 on the paper, the answer reads 2. A key that
    // equals no single option goes to the formatter. An empty label stays empty, because `??`
    // replaces only a missing one.
    return options.find((option) => option.key === key)?.label ?? formatAnswerForDisplay(key, { ...types, options });
  };
  const isTranslation = ['translation', 'translate'].includes(textAt(question, 'section_code'));
  // Any value but these two counts as `absent`. The HTML is shown only when `valid`, the plain
  // analysis also when `absent`, and neither when `invalid`.
  const analysisStatus = oneOf(['valid', 'invalid'], answer.source_analysis_status) || 'absent';
  return {
    correctAnswer: correctAnswer(),
    originalOptionLabelStatus: labelStatus,
    referenceLabel: textAt(answer, 'reference_label') || (isTranslation ? '参考答案' : '正确答案'),
    options,
    sourceAnalysisStatus: analysisStatus,
    analysisHtml: analysisStatus === 'valid' ? textAt(answer, 'analysis_html') : '',
    analysis: analysisStatus === 'invalid' ? '' : textAt(answer, 'analysis'),
    keywords: textAt(answer, 'keywords'),
    solutionApproach: textAt(answer, 'solution_approach'),
  };
}

/** Throws "question_explanation_mismatch" for the explanation of anything but the expected question. */
export function normalizeQuestionExplanation(data: unknown, expected: ExpectedQuestion): QuestionExplanation {
  const record: ExplanationFields = recordOf(data);
  const { locked, answer } = record;
  const source = oneOf(examFamilyCodes, record.source);
  const sectionCode = textAt(record, 'section_code');
  const questionType = textAt(record, 'question_type');
  // Ids are compared as texts and the question number as a number, so 3 and "3" agree.
  const sameQuestion =
    textOf(record.session_id) === expected.sessionId &&
    textOf(record.question_item_id) === expected.itemId &&
    textOf(record.paper_id) === expected.paperId &&
    Number(record.question_no) === expected.questionNo;
  // `locked` must be a real boolean: a missing flag or a 0 is refused and not read as open. An
  // unknown family is refused too, with no fallback to `jlpt`.
  if (!sameQuestion || !source || typeof locked !== 'boolean' || isWritingItem({ questionType }, sectionCode)) {
    throw new Error('question_explanation_mismatch');
  }
  if (!locked && !isRecord(answer)) throw new Error('question_explanation_answer_missing');

  // A locked record is read as if it had no stem; the passage below is treated alike.
  const stem = recordOf<OpenExplanation['stem']>(locked ? {} : record.stem);
  return {
    source,
    sectionCode,
    questionType,
    interactionType: textAt(record, 'interaction_type'),
    questionNo: expected.questionNo,
    locked,
    lockReason: textAt(record, 'lock_reason'),
    passage: readPassage(locked ? {} : recordOf(record.passage)),
    stem: { text: textAt(stem, 'text'), html: textAt(stem, 'html'), zhText: trimmedText(stem.zh_text) },
    answer: locked ? null : readAnswer(recordOf(answer), record, expected),
  };
}

/**
 * An unknown or empty reason falls through to the general sentence at the end.
 */
export function lockText(reason: string): string {
  if (['submit_required', 'exam_in_progress', 'timed_in_progress', 'session_not_finished'].includes(reason)) {
    return '完整考试进行中，交卷后可查看本题翻译和解析。';
  }
  if (['answer_required', 'subject_answer_required'].includes(reason)) {
    return '请先返回题目完成作答并保存，再查看本题翻译和解析。';
  }
  return '本题详解暂不可查看，请返回题目确认作答状态。';
}

/**
 * The words may stand anywhere in a code, so "question_explanation_mismatch" is covered by its
 * last part. For these the learner is told to enter again and not to retry.
 */
const REFUSAL =
  /mismatch|not_in_session|not_found|not_owned|snapshot|permission|forbidden|session_mode|writing_not_supported/i;

export function questionExplanationErrorText(error: unknown): string {
  const text = errorCodeOf(error);
  if (REFUSAL.test(text)) return '当前题目的详解暂不可用，请返回题目重新进入。';
  // A short message with at least one Chinese character is taken as meant for the learner and
  // shown as it is. Any other text, such as "timeout", gives way to the general sentence.
  return /[\u4e00-\u9fff]/.test(text) && text.length < 100 ? text : '详解加载失败，请检查网络后重试。';
}
