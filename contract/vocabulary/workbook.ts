import type { StudySetting } from '../study';

type Flag = 0 | 1;

export interface WorkbookChapter {
  /** Its number in the book, from 1. */
  id: number;
  name: string;
  word_count: number;
  total: number;
  learned: number;
}

export interface WorkbookCollection {
  available: Flag;
  can_collect: Flag;
  is_collected: Flag;
}

export interface CollectionAnswer {
  collection: WorkbookCollection;
}

/** A wordbook as one learner sees it in a list. */
export interface WorkbookRow {
  id: number;
  workbook_id: number;
  title: string;
  description: string;
  cover_image: string;
  /** `user` for a book that a learner made. */
  source: 'system' | 'user';
  category_primary: string;
  category_secondary: string;
  /** Such as "N5"; empty outside the levels. */
  level_min: string;
  level_max: string;
  is_owner: Flag;
  is_public: Flag;
  allow_collect: Flag;
  /** These three say the same. */
  item_total: number;
  total_entries: number;
  total: number;
  learn_user_count: number;
  /** Unix seconds; moves only when the book does. */
  updatetime: number;
  user_state: { is_joined: Flag; total: number; progress: number; restart_generation: number };
  /** Null in the catalogue. */
  creator: { nickname: string; avatar: string; avatar_frame_url: string } | null;
  collection: WorkbookCollection;
}

/** A book on its own also has its chapters, of which there may be more than a hundred. */
export interface Workbook extends WorkbookRow {
  chapters: WorkbookChapter[];
}

export interface WorkbookList {
  list: WorkbookRow[];
  total: number;
}

/** How well a learner knows a word, whichever book it stands in. */
export interface WordState {
  /** 0 to 5. */
  familiarity: number;
  mark_type: string;
}

export interface WorkbookEntryRow {
  /** Both are the id of the dictionary's entry. */
  id: number;
  entry_id: number;
  headword: string;
  kana: string;
  romaji: string;
  pitch: string;
  pos: string;
  jlpt_level: number;
  primary_gloss: string;
  display_gloss: string;
  example: string;
  example_cn: string;
  user_entry_state: WordState;
}

export interface WorkbookEntries {
  list: WorkbookEntryRow[];
  /** Words of the book, or of the chapter, stage or selection asked for. */
  total: number;
  /** Of these, what the filter leaves. */
  filtered_total: number;
  restart_generation: number;
}

/** A book that was begun anew. */
export interface WorkbookRestart {
  restart_generation: number;
  /** Unix seconds. */
  restarted_at: number;
}

/** What came of a change to a book of one's own. */
export interface NewWorkbook {
  workbook_id: number;
}

export interface VisibilityAnswer {
  workbook_id: number;
  is_public: Flag;
  allow_collect: Flag;
}

export interface WorkbookDeletion {
  workbook_id: number;
  deleted: 1;
}

export interface EntryRemoval {
  /** Words that are left. */
  total: number;
  /** The word was gone already. */
  idempotent: Flag;
}

export interface TodayPlan {
  /** The daily goal as it is set. */
  new_learn_goal: number;
  /** The goal as far as the book and today's selection allow. */
  new_total: number;
  /** Both count the words learned today in this book. */
  new_done: number;
  new_learn: number;
  /** Reviews are counted over all books. */
  need_review: number;
  review_done: number;
  review_total: number;
  /** Words of the highest familiarity, in whichever book. */
  mastered: number;
}

/** Of the book that is asked for, else of the current one. */
export interface TodayPlanAnswer {
  workbook: Workbook | null;
  today: TodayPlan;
}

export interface LearningDashboard {
  /** The learner has a current book, which need not be the one asked for. */
  has_selected: Flag;
  workbook: Workbook | null;
  today_plan: TodayPlan;
  today_selection: { excluded_entry_ids: number[] };
  study_setting: StudySetting;
  guide: Record<'practice_book' | 'practice_goal' | 'practice_mode', Flag>;
}

export const ownBookLimits = {
  titleLength: 20,
  descriptionLength: 100,
  /** Of one request. */
  sourceBooks: 10,
  singleWords: 1000,
  missingWords: 100,
} as const;

export const workbookCategories = ['jlpt', 'gaokao', 'kaoyan', 'gaopin', 'scene'] as const;
export type WorkbookCategory = (typeof workbookCategories)[number];

/** Every row of a file stands in one of the three lists; `row` is its line. */
export interface CsvImportPreview {
  matched: { row: number; entry_id: number; word: string; kana: string }[];
  missing: { row: number; word: string }[];
  failed: { row: number; word: string; reason: string }[];
}

export interface MissingWordCounts {
  pending_count: number;
  added_count: number;
  failed_count: number;
}

export interface StagePreview {
  stage_no: number;
  entries: (WorkbookEntryRow & { selected: Flag })[];
}

interface WrongWordRow extends WorkbookEntryRow {
  /** Of the row in the error book, not of the entry. */
  id: number;
  /** The book of the last error; empty when there was none, or it is gone. */
  book_name: string;
  wrong_count: number;
  updatetime: number;
}

export interface WrongWordList {
  list: WrongWordRow[];
  total: number;
  /** Of all active rows, whichever are listed. */
  stats: { total: number; today_new: number; total_wrong: number };
}
