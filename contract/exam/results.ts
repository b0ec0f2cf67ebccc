import type { Listed } from '../envelope';
import type { ExamFamily } from './examTypes';
import type { SectionCode } from './sections';
import type { Flag, Illustration, QuestionTypes, SessionMode, ShownOption } from './session';
import type { PrintedAnalysis, PrintedLabels } from './snapshots';

/** What the lists, results and figures of exam practice are told. Accuracies are percentages to one decimal; times since 1970 are seconds. */

export interface ExamTypeRow {
  exam_type_id: number;
  name: string;
  category: ExamFamily;
  level: string;
}

export interface PaperInfo {
  paper_id: number;
  title: string;
  exam_type_id: number;
  level: string;
  year: number;
  month: number;
  source_type: 'real' | 'mock';
  difficulty: number;
  total_q: number;
  /** With the points of translations and essays. */
  total_score: number;
  duration_sec: number;
  has_listening: Flag;
}

export interface PaperRow extends PaperInfo {
  name: string;
  user_completion: 'completed' | 'incomplete' | '';
  can_access: Flag;
  is_vip_only: Flag;
}

export interface PaperDetail {
  paper_info: PaperInfo;
  sections: {
    section_id: number;
    section_code: SectionCode;
    section_name: string;
    /** Of a JLPT paper the number of its 問題, else of its questions. */
    q_count: number;
    name: string;
    type: string;
    question_count: number;
  }[];
  /** The 問題 of a JLPT paper's reading section; `page` practises that section from there. */
  reading_subsections: { name: string; desc: string; page: string }[];
  level: string;
  title: string;
  minutes: number;
  total_q: number;
  pass_score: number;
  past_scores: { date: string; exam: string; score: number; pass: boolean }[];
}

export interface PaperRecord {
  session_id: number;
  paper_id: number;
  section_code: SectionCode | '';
  index: number;
  is_latest: Flag;
  finished: Flag;
  date: string;
  answered: number;
  total_q: number;
  score: number;
  total_score: number;
  accuracy: number;
  cost_min: number;
  sections: { name: string; section_code: SectionCode; score: number; score_total: number }[];
}

export interface PaperRecords extends Listed<PaperRecord> {
  paper_id: number;
  paper_title: string;
  paper_year: number;
}

export interface ScoredQuestion extends QuestionTypes, Partial<PrintedLabels>, Partial<PrintedAnalysis> {
  answer_id: number;
  question_item_id: number;
  question_no: number;
  /** With the item, these say whose printed labels the question may wear. */
  section_id: number;
  set_id: number;
  section_code: SectionCode;
  is_listening: Flag;
  is_subjective: Flag;
  /** `null` for a translation or an essay. */
  is_right: Flag | null;
  /** It is in the error book. */
  is_collected: Flag;
  is_practice_favorited: Flag;
  practice_favorite_id: number;
  prompt: string;
  prompt_html: string;
  illustrations: Illustration[];
  options: (ShownOption & { explanation: string; is_correct: Flag; is_mine: Flag })[];
  user_answer: string;
  correct_answer: string;
  analysis: string;
  keywords: string;
  solution_approach: string;
  has_video: Flag;
}

/** Of judged questions only; `subjective_q` counts the others. */
export interface ScoreCounts {
  total_q: number;
  right_q: number;
  blank_q: number;
  subjective_q: number;
  accuracy: number;
}

export interface SectionScore extends ScoreCounts {
  section_code: SectionCode;
  section_name: string;
  is_subjective: Flag;
  score: number | null;
  score_total: number | null;
}

export interface ScoreDetail extends ScoreCounts {
  session_id: number;
  mode: SessionMode;
  category: ExamFamily;
  source: ExamFamily;
  exam_type_id: number;
  level: string;
  paper_id: number;
  paper_title: string;
  section_code: SectionCode | '';
  section_name: string;
  score: number;
  total_score: number;
  /** With the unanswered ones, as `wrong_questions`. */
  wrong_count: number;
  used_sec: number;
  finished_at: number;
  grading_note: string;
  section_scores: SectionScore[];
  wrong_questions: ScoredQuestion[];
  all_questions?: ScoredQuestion[];
}

export interface SessionState {
  session_id: number;
  status: 'ongoing' | 'finished';
  /** From 0 to 100. */
  score: number;
  total_q: number;
  right_q: number;
  answered_q: number;
}

export interface PracticeHistoryRow extends SessionState {
  mode: SessionMode;
  /** "mock", the module of a drill, else the level. */
  exam_type: string;
  exam_type_id: number;
  source: ExamFamily;
  level: string;
  paper_id: number;
  paper_title: string;
  paper_year: number;
  section_code: SectionCode | '';
  section_name: string;
  used_sec: number;
  createtime: number;
}

export interface PracticeStats {
  /** With those of papers that are not handed in yet, of which nobody may know whether they are right. */
  answer_total: number;
  right_total: number;
  /** Of what is judged; `null` while only such papers are answered. */
  avg_accuracy: number | null;
  total_cost_ms: number;
  study_days: number;
  /** Rows of the whole exam error book, and of the family that was asked for. */
  wrong_book_count: number;
  wrong_total: number;
  trend: { date: string; count: number; accuracy: number | null }[];
  compare: {
    has_prev: Flag;
    label: string;
    answer_pct: number;
    accuracy_pp: number | null;
    right_diff: number;
    cost_pct: number;
  };
  type_stats: { key: string; label: string; count: number; right: number; accuracy: number }[];
  type_stats_supported: Flag;
  type_stats_available: Flag;
  type_stats_complete: Flag;
  type_stats_classified_count: number;
  type_stats_unclassified_count: number;
}

export interface WrongQuestionRow {
  id: number;
  question_item_id: number;
  /** Of the latest error. */
  session_id: number;
  qn: number;
  mine: string;
  correct: string;
  /** Of the question's own paper, also where it was drawn into a drill. */
  paper_id: number;
  paper_title: string;
  year: string;
  /** The name of the paper or drill in which it was answered. */
  exam: string;
  exam_category: ExamFamily;
  /** The `set` by which the list is filtered: "N4", "高考". */
  exam_set: string;
  section_code: SectionCode;
  question_type: QuestionTypes['question_type'];
  type: string;
  type_label: string;
  cnt: number;
  last: string;
  last_wrong_at: number;
  /** Only on the rows of drills. */
  is_special?: 1;
  special_module_code?: SectionCode;
  special_module_label?: string;
  special_type_label?: string;
  special_section_name?: string;
}

interface WrongBookStats {
  total: number;
  total_wrong_count: number;
  /** Rows that are new within a week, under both names. */
  new_last_7_days: number;
  recent: number;
  /** Of all judged answers of the learner, whatever the filter, as "40%": the poster of the book says so. */
  accuracy: string;
  /** Rows whose latest answer was not right. */
  unmastered: number;
}

export type WrongQuestionList = Listed<WrongQuestionRow> & { stats: WrongBookStats };

export type WrongAttemptList = Listed<WrongAttemptRow> & { total_wrong_count: number };

export interface WrongAttemptRow {
  answer_id: number;
  source: 'section' | 'special';
  session_id: number;
  date: string;
  wrong_at: number;
  user_answer: string;
  correct_answer: string;
}

export interface PracticeFavoriteRow {
  id: number;
  question_item_id: number;
  date: string;
  paper_id: number;
  display_title: string;
  /** Its number in its paper, and in the session in which it was kept. */
  display_question_no: number;
  question_no: number;
  session_id: number;
  category: Exclude<ExamFamily, 'others'> | 'other';
  source: ExamFamily;
  source_type: 'real' | 'mock' | 'special';
  is_special: Flag;
  type: SectionCode;
  question_type_label: string;
  stem: string;
  can_view_detail: Flag;
  /** An ended session that holds the question. */
  detail_context: { session_id: number; question_no: number; source: ExamFamily; is_special: Flag } | null;
}

export type PracticeFavoriteList = Listed<PracticeFavoriteRow> & { paper_count: number };
