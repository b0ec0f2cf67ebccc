import type { ExamFamily } from './examTypes';
import type { GuidePage, PaperSentence, ScriptLine } from './paper';
import type { SectionCode } from './sections';
import type { PrintedFigures, PrintedLabels } from './snapshots';

/** What the answering pages are told of a session. */

export type Flag = 0 | 1;

/** A whole paper under its clock, one section of a paper, or a drill. */
export type SessionMode = 'full' | 'subject' | 'special';

/** No answer is longer, in characters. Fields stop here: a refused answer would hold up all that are queued behind it. */
export const MAX_ANSWER_LENGTH = 10_000;

export interface ExamSessionRecord {
  session_id: number;
  status: 'ongoing' | 'finished';
  mode: SessionMode;
  /** 0 for a drill that was drawn. */
  paper_id: number;
  paper_title: string;
  exam_title: string;
  paper_year: number;
  exam_type_id: number;
  source: ExamFamily;
  level: string;
  /** Of the current question. */
  section_code: SectionCode | '';
  entry_section_id: number;
  current_question_no: number;
  total_q: number;
  answered_q: number;
  /** Milliseconds since 1970; an untimed session has no `expires_at` and `duration_sec` 0. */
  started_at: number;
  server_now: number;
  expires_at: number | null;
  duration_sec: number;
  time_left_sec: number | null;
}

export interface Illustration {
  attachmentId: number;
  url: string;
  width: number;
  height: number;
  filename: string;
}

export interface ShownOption {
  key: string;
  text: string;
  html: string;
}

export interface QuestionTypes {
  question_type: 'choice_single' | 'fill_blank' | 'translation' | 'writing';
  interaction_type: 'choice_single' | 'fill_blank' | 'free_text';
}

/** The questions that are heard in one recording, under their numbers in this session. */
interface ListeningGroup {
  id: string;
  status: 'ready';
  question_nos: number[];
  item_ids: number[];
}

interface AudioFile {
  audio_url: string;
  audio_attachment_id: number;
  audio_binding_level: 'item' | 'set';
}

export interface QuestionAudio extends AudioFile {
  audio_duration_sec: number;
  audio_identity: string;
  audio_review_status: 'approved';
  audio_timeline_status: 'approved';
  audio_timeline_version: number;
  listening_unit: ListeningGroup & AudioFile & { start_ms: number; end_ms: number };
  /** Where several questions share the recording. */
  listening_group?: ListeningGroup;
  /** Not while a whole paper runs. */
  audio_segments?: (PaperSentence &
    Pick<ScriptLine, 'line_type'> & { seq: number; speaker: string; start_ms: number; end_ms: number })[];
}

export interface SessionQuestion
  extends QuestionTypes, Partial<QuestionAudio>, Partial<PrintedLabels>, Partial<PrintedFigures> {
  question_no: number;
  question_item_id: number;
  section_id: number;
  section_code: SectionCode;
  section_name: string;
  section_intro: string;
  section_guides: GuidePage[];
  set_id: number;
  set_title: string;
  set_material: { set_id: number; title: string; passage_text: string; passage_html: string };
  renderer_type: string;
  item_stem: string;
  item_stem_html: string;
  illustrations: Illustration[];
  options: ShownOption[];
  /** While the session runs: names these options in this order, so that a letter keeps its meaning. 0 without options. */
  option_list_id: number;
  is_subjective: Flag;
  question_score: number;
  user_answer: string;
  is_marked: Flag;
  is_favorited: Flag;
  favorite_id: number;
  /** Of an essay, outside a running exam. */
  reference_example?: string;
  reference_example_origin?: 'source_analysis';
  source_scoring_guidance?: string;
}

/** Which session an answer is about. The app's usage figures have nothing else to go by for a session that was taken up again. */
export interface SessionIdentity {
  session_id: number;
  mode: SessionMode;
  source: ExamSessionRecord['source'];
  paper_id: number;
}

/** The counts are those of the judged questions. */
export interface HandedIn extends SessionIdentity {
  status: ExamSessionRecord['status'];
  /** 1 when it was over before this call: the score pages hand in again. */
  was_ended: 0 | 1;
  total_q: number;
  right_q: number;
  wrong_q: number;
}

export interface SessionQuestions extends SessionIdentity {
  content_revision: string;
  total_q: number;
  list: SessionQuestion[];
  /** By question number; empty while they would give an answer away. */
  correct_answers: Record<number, string>;
  analyses: Record<number, string>;
}

/** One listening question of an ended session, for close study. */
export interface ReviewListeningMaterial {
  status: 'finished';
  session_id: number;
  paper_id: number;
  source: ExamFamily;
  question: SessionQuestion;
}

export interface ExplanationIdentity extends QuestionTypes {
  session_id: number;
  question_item_id: number;
  paper_id: number;
  question_no: number;
  source: ExamFamily;
  section_code: SectionCode;
}

export interface OpenExplanation extends ExplanationIdentity {
  locked: false;
  passage: { text: string; html: string; sentences: PaperSentence[] };
  stem: { text: string; html: string; zh_text: string };
  answer: Partial<PrintedLabels> & {
    options: (ShownOption & { explanation: string })[];
    correct_answer: string;
    analysis: string;
    keywords: string;
    solution_approach: string;
    source_analysis_status?: 'valid';
    analysis_html?: string;
  };
}

export interface LockedExplanation extends ExplanationIdentity {
  locked: true;
  lock_reason: 'submit_required' | 'answer_required';
}

/** The key of one answered question, for who practises its section. */
export interface SubjectAnswer {
  question_no: number;
  question_item_id: number;
  /** In which the two answers below are letters. */
  option_list_id: number;
  user_answer: string;
  correct_answer: string;
  analysis: string;
}

/** By which an open page notices that its paper was corrected, or answered or ended elsewhere. */
export interface SessionHead {
  status: ExamSessionRecord['status'];
  content_revision: string;
  current_question_no: number;
  /** Another number whenever another phone of the learner has answered; 0 while none has. */
  answered_elsewhere: number;
}

export interface AnswerReceipt {
  /** 1 when it was not taken: another phone of the learner has answered later. */
  is_outdated: Flag;
  /** Of another phone, which a text would have replaced unseen. It was not taken either: the learner chooses. */
  unseen_text?: string;
}

export interface MarkState {
  is_marked: Flag;
}

export interface FavoriteState {
  is_favorited: Flag;
  /** Only of a question that is a favourite now. */
  favorite_id?: number;
}
