import type { WorkbookEntryRow } from './workbook';

/** The most words of one batch. Longer rounds go in chunks; only cards and handwriting are sent whole. */
export const trainingBatchLimits = { spell: 200, dictation: 200, handwrite: 500, flashcard: 500 } as const;

export type TrainingKind = keyof typeof trainingBatchLimits;

/** What a round has shown of one word. */
export interface TrainingResultItem {
  entry_id: number;
  familiarity: number;
  mark_type: 'known' | 'unknown';
}

export interface TrainingCapabilities {
  /** Batches have receipts: one that comes again counts nothing twice. */
  atomic_receipt_version: 1;
}

export interface BatchReceipt {
  saved_count: number;
  failed_count: number;
}

export interface HandwriteRecognition {
  session_id: number;
  correct: 0 | 1;
  /** The word's own reading when it was right, else what was read. */
  ocr_text: string;
}

export const wordRangeKeys = ['today', 'review', 'newwords', 'wrong', 'all'] as const;
export type WordRangeKey = (typeof wordRangeKeys)[number];

export interface WalkmanEntry extends Omit<WorkbookEntryRow, 'jlpt_level' | 'user_entry_state'> {
  /** Such as "N5"; empty outside the levels. */
  level: string;
}

export interface WalkmanPlaylist {
  entries: WalkmanEntry[];
}
