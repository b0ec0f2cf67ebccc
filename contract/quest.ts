/**
 * Carries a learner's progress through numbered stages, and quiz questions whose right answer is
 * given as an index.
 */
export interface ChallengeStatus {
  stage_total: number;
  /** The unbroken run from stage 1. */
  stage_cleared: number;
  stage_current: number;
  star_count: number;
  streak_days: number;
}

export interface QuestQuestions {
  questions: QuestQuestion[];
}

export interface QuestQuestion {
  word: string;
  kana: string;
  options: string[];
  correct_index: number;
}
