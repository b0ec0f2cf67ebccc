import { platform } from '../../../platform/current';
import { pageAddress } from '../navigation/pageAddress';
import { pageOpenFailed } from '../navigation/pageOpenFailed';
import type { LearningMode } from './storageKeys';

export const VOCABULARY_HOME = '/pages/practice/index';

/** What the result page is told of a round. */
export type LearnFinishQuery = {
  /** From `saveRoundSummary`. */
  round_result_id: string | null;
  mode: LearningMode;
  learned: number;
  total: number;
  correct: number;
  question_total?: number;
  question_correct?: number;
  /** Seconds. */
  duration: number;
  task_id?: number;
};

/** Puts the result in the place of the study page. Rejects when it cannot be opened at all. */
export function openRoundResult(query: LearnFinishQuery): Promise<void> {
  const address = pageAddress('/pages/learn/finish', { ...query, task_id: query.task_id || null });
  return platform.nav.redirect(address).catch(() => platform.nav.relaunch(address));
}

export function goToVocabularyHome(): Promise<void> {
  const { nav } = platform;
  return nav.switchTab(VOCABULARY_HOME).catch(() => nav.relaunch(VOCABULARY_HOME).catch(pageOpenFailed));
}
