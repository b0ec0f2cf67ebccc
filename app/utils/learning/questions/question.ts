/*
 * Turns the questions of a server into one checked shape for the exercise page.
 * `normalizeQuestions` hands each entry with its place in the queue to `normalizeQuestion`, which
 * reads the common fields, returns early for a makeup question still to be made, and otherwise
 * checks options, type, stage, prompt, audio and answers in that order. The first fault is thrown,
 * so one bad question fails the whole list, while something that is no list gives an empty one.
 * Answers leave here as keys of the question's own options, whatever form they came in.
 */
import { normalizeOptionText, optionLetters, type QuestionRecord } from '../../../../contract/vocabulary/exercise';
import { type FieldsOf, isRecord, numberIn, recordOf, textIn, wordIn } from '../../records/fields';
import { hasRepeats } from '../entryIds';
import { isQuestionType, isStage } from './vocabulary';

/** With the names that older servers have for some fields, and those of makeup questions that a server makes later: ours never does. */
export type QuestionFields = FieldsOf<
  QuestionRecord,
  | 'question_id'
  | 'questionNo'
  | 'entryId'
  | 'questionType'
  | 'generatorVersion'
  | 'attemptNo'
  | 'pending_generation'
  | 'generation_pending'
  | 'generation_state'
  | 'stem'
  | 'question'
  | 'contextZh'
  | 'audioUrl'
  | 'inputMode'
  | 'userAnswer'
  | 'correctAnswer'
  | 'answer_key'
  | 'is_right'
  | 'correct'
>;

type OptionFields = FieldsOf<QuestionRecord['options'][number], 'option_key' | 'option_text' | 'label' | 'content'>;

interface QuestionOption {
  key: string;
  text: string;
}

export interface ClassicExerciseQuestion {
  id: number;
  /** Its key in the bundle; empty without one. */
  questionKey: string;
  /** Goes back to the server with the answer. */
  contentRevision: string;
  questionNo: number;
  entryId: number;
  questionType: string;
  generatorVersion: number;
  stage: string;
  prompt: string;
  contextZh: string;
  options: QuestionOption[];
  audioUrl: string;
  inputMode: string;
  /** The server has the answer. */
  answered: boolean;
  /**
   * The key of one of `options`, or empty as long as the question is unanswered; the same holds
   * for `correctAnswerKey`.
   */
  selectedKey: string;
  correctAnswerKey: string;
  isCorrect: boolean;
  /** Makes up for a wrong answer. */
  isMakeup: boolean;
  attemptNo: number;
  singleTypePair: boolean;
  /** A makeup question that the server has yet to make, and how that stands. */
  pendingGeneration: boolean;
  generationState: string;
}

/**
 * Spreading this copies the reference to `options`, so pending questions share this very array.
 * Replace it, never push to it.
 */
export const blankQuestion: ClassicExerciseQuestion = {
  id: 0,
  questionKey: '',
  contentRevision: '',
  questionNo: 0,
  entryId: 0,
  questionType: '',
  generatorVersion: 2,
  stage: '',
  prompt: '',
  contextZh: '',
  options: [],
  audioUrl: '',
  inputMode: 'choice',
  answered: false,
  selectedKey: '',
  correctAnswerKey: '',
  isCorrect: false,
  isMakeup: false,
  attemptNo: 1,
  singleTypePair: false,
  pendingGeneration: false,
  generationState: '',
};

/** Attempts 1 and 2 are a word's own two questions. */
export const FIRST_MAKEUP_ATTEMPT = 3;

/**
 * Strict on purpose of the two forms: the string '1' is not a yes.
 */
export const isYes = (value: unknown): boolean => value === true || value === 1;

export const questionIdOf = (question: QuestionFields): number => numberIn(question, 'id', 'question_id');

/**
 * Accepts only absolute http or https addresses without blanks inside; anything else becomes
 * empty, which the caller tells apart from a missing one.
 */
const normalizeAudioUrl = (url: string): string => (/^https?:\/\/\S+$/i.test(url.trim()) ? url.trim() : '');

/** Servers name an option by its key, its text, its position or its letter. */
export function resolveOptionKey(value: unknown, options: readonly QuestionOption[]): string {
  // An exact key wins over a text, and a text over a position. With the keys A to D, '2' gives the
  // third option and 'b' the second; with the keys 1 to 4, '2' is the key of the second.
  const named = String(value ?? '');
  // The check of the length matters: `indexOf` finds an empty string at 0, so a question without
  // an answer would seem to have chosen the first option.
  const position = named.length === 1 ? Math.max('0123'.indexOf(named), 'ABCD'.indexOf(named.toUpperCase())) : -1;
  const option =
    options.find(({ key }) => key === named) ?? options.find(({ text }) => text === named) ?? options[position];
  return option?.key ?? '';
}

/**
 * An option may be a bare text or a record without a key; it then gets the letter of its position.
 * Past the last letter the key is empty, which the caller refuses.
 */
function readOption(raw: unknown, position: number): QuestionOption {
  const letter = optionLetters[position] ?? '';
  if (typeof raw === 'string') return { key: letter, text: raw.trim() };
  const option: OptionFields = recordOf(raw);
  return {
    key: (textIn(option, 'key', 'option_key') || letter).trim(),
    text: wordIn(option, 'text', 'option_text', 'label', 'content'),
  };
}

/** Fails with a sentence for the learner. `position` counts from 0. */
export function normalizeQuestion(value: unknown, position: number): ClassicExerciseQuestion {
  const fault = (text: string): Error => new Error(`第 ${position + 1} 题${text}`);
  if (!isRecord(value)) throw fault('数据无效');
  const raw: QuestionFields = value;
  // Read before any check, because a pending makeup question has only these fields to show.
  const head = {
    ...blankQuestion,
    id: questionIdOf(raw),
    entryId: numberIn(raw, 'entry_id', 'entryId'),
    questionNo: numberIn(raw, 'question_no', 'questionNo') || position + 1,
    questionType: textIn(raw, 'question_type', 'questionType'),
    stage: textIn(raw, 'stage'),
    generatorVersion: numberIn(raw, 'generator_version', 'generatorVersion') || blankQuestion.generatorVersion,
    attemptNo: Math.max(1, numberIn(raw, 'attempt_no', 'attemptNo')),
  };
  // Such a question has no options or prompt yet, so it must leave before they are demanded. Its
  // attempt is raised to at least 3: a missing number, read as 1, becomes 3.
  if (numberIn(raw, 'pending_generation', 'generation_pending') === 1) {
    return {
      ...head,
      isMakeup: true,
      attemptNo: Math.max(FIRST_MAKEUP_ATTEMPT, head.attemptNo),
      pendingGeneration: true,
      generationState: textIn(raw, 'generation_state') || 'waiting',
    };
  }

  const options = Array.isArray(raw.options) ? raw.options.map(readOption) : [];
  if (options.length !== optionLetters.length || options.some(({ key, text }) => !key || !text))
    throw fault('不是有效的四选一题目');
  // Keys and texts are each compared after normalizing, so two options that differ only in what
  // `normalizeOptionText` evens out count as the same.
  if ((['key', 'text'] as const).some((field) => hasRepeats(options.map((one) => normalizeOptionText(one[field])))))
    throw fault('包含重复选项');
  if (!isQuestionType(head.questionType)) throw fault('类型暂不支持');
  if (!isStage(head.stage)) throw fault('学习阶段无效');
  const prompt = wordIn(raw, 'prompt', 'stem', 'question');
  if (!prompt) throw fault('缺少题干');

  // The address as sent is kept beside the checked one, to tell none from a bad one. Dictation
  // can't do without audio and fails on both; other types fail only on a bad address.
  const namedAudio = wordIn(raw, 'audio_url', 'audioUrl');
  const audioUrl = normalizeAudioUrl(namedAudio);
  if (!audioUrl && head.questionType === 'dictation') throw fault('缺少已审核的绝对音频地址');
  if (!audioUrl && namedAudio) throw fault('音频地址无效');

  // `??` passes over null and missing fields but stops at an empty string, which here means no
  // answer.
  const userAnswer = raw.user_answer ?? raw.userAnswer ?? '';
  const correctAnswer = raw.correct_answer ?? raw.correctAnswer ?? raw.answer_key ?? '';
  // An answer counts even when the flag is missing.
  const answered = isYes(raw.answered) || userAnswer !== '';
  // A question still open must not carry its solution, or the page would hold it before the
  // learner has chosen.
  if (!answered && correctAnswer !== '') throw fault('在作答前返回了答案');
  const selectedKey = resolveOptionKey(userAnswer, options);
  const correctAnswerKey = resolveOptionKey(correctAnswer, options);
  // Both answers must match an option. A question with `answered: true` and a chosen 'A' but no
  // correct answer ends here.
  if (answered && !(selectedKey && correctAnswerKey)) throw fault('的已答状态不完整');

  return {
    ...head,
    prompt,
    options,
    audioUrl,
    answered,
    selectedKey,
    correctAnswerKey,
    questionKey: textIn(raw, 'question_key'),
    contentRevision: textIn(raw, 'question_content_revision'),
    contextZh: wordIn(raw, 'context_zh', 'contextZh'),
    inputMode: textIn(raw, 'input_mode', 'inputMode') || 'choice',
    isCorrect: [raw.is_correct, raw.is_right, raw.correct].some(isYes),
    isMakeup: isYes(raw.is_makeup_question),
    singleTypePair: isYes(raw.single_type_pair),
  };
}

/** `before` questions stand ahead of these in the queue. */
export const normalizeQuestions = (list: unknown, before = 0): ClassicExerciseQuestion[] =>
  Array.isArray(list) ? list.map((raw, at) => normalizeQuestion(raw, before + at)) : [];
