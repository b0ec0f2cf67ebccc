type Flag = 0 | 1;

export const questionTypes = ['ja_zh', 'zh_ja', 'kanji_kana', 'sentence_fill', 'dictation', 'kana_kanji'] as const;
export type QuestionType = (typeof questionTypes)[number];

export const optionLetters = ['A', 'B', 'C', 'D'] as const;

export const MAX_EXERCISE_WORDS = 50;

/** The form in which options are compared: neither the case of letters nor the kind of blanks tells two apart. */
export const normalizeOptionText = (text: unknown): string =>
  String(text ?? '')
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase();

/** Which words an exercise is on, and in whose name. */
export interface ExerciseScope {
  workbook_id: number;
  entry_ids: number[];
  source: string;
  chapter_id: number;
  /** 0 outside a task. */
  task_id: number;
  restart_generation: number;
}

export interface QuestionRecord {
  /** Questions are numbered from 1 within their exercise; the number is their id too. */
  id: number;
  question_no: number;
  /** The same in a preview and in the session that follows it; changes with the question's content. */
  question_key: string;
  entry_id: number;
  question_type: QuestionType;
  stage: 'initial' | 'practice';
  generator_version: 3;
  question_content_revision: string;
  prompt: string;
  context_zh: string;
  options: { key: string; text: string }[];
  audio_url: string;
  input_mode: 'choice';
  is_makeup_question: Flag;
  attempt_no: number;
  single_type_pair: Flag;
  answered: Flag;
  /** These three only once it is answered. */
  user_answer?: string;
  correct_answer?: string;
  is_correct?: Flag;
}

export interface WordResultRecord {
  entry_id: number;
  status: 'pending' | 'passed';
  question_count: number;
  answered: number;
  right: number;
  /** The word counts as learned. */
  applied: Flag;
}

/** The questions with their answers, so that the phone can judge without waiting for the network. */
export interface BundleRecord {
  bundle_version: 1;
  bundle_digest: string;
  /** Unix seconds. */
  expires_at: number;
  scope: ExerciseScope & { owner_id: number; business_date: string };
  questions: QuestionRecord[];
  feedback: { question_key: string; correct_option: string }[];
}

export type SessionStatus = 'ongoing' | 'finished' | 'cancelled';

export interface SessionRecord extends ExerciseScope {
  session_id: number;
  status: SessionStatus;
  client_token: string;
  /** Milliseconds. */
  started_at: number;
  content_revision: string;
  progress: { current_index: number };
  generated_entry_ids: number[];
  /** Always empty: a skipped word could never pass. */
  skipped: [];
  unavailable: { entry_id: number; question_type: QuestionType; reason: 'approved_audio_missing' }[];
  word_results: Record<string, WordResultRecord>;
  questions: QuestionRecord[];
  /** Only in sessions that were made with a preparation token. */
  client_bundle?: BundleRecord;
}

/** Told with the refusal of an answer that came ahead of its turn. */
export interface ExpectedQuestion {
  expected_question_id: number;
  expected_question_no: number;
}

/** Told with the refusal of a request that is of an earlier round of its book. */
export interface CurrentGeneration {
  restart_generation: number;
}

/** The questions of a group are made, and kept under the token. */
export interface PreparedGroupRecord {
  prepared: 1;
  preparation_token: string;
}

export interface GroupPreview {
  preview_available: Flag;
  bundle?: BundleRecord;
}

export interface CardReceipt {
  enabled: 1;
}

export interface AnswerReceipt {
  answer: { session_id: number; question_id: number; entry_id: number; correct_answer: string; is_right: Flag };
  word_result: WordResultRecord;
  appended_questions: QuestionRecord[];
  client_bundle?: BundleRecord;
}
