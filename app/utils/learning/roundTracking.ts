/*
 * Sends one analytics event per call, named after the moment, with the mode given both on the
 * event and inside its props.
 */
import type { TrainingKind } from '../../../contract/vocabulary/training';
import { analytics } from '../analytics/analytics';
import type { LearningMode } from './storageKeys';

export type LearningMoment = 'start' | 'finish' | 'exit';

/** How a round of study or review went. A review belongs to no wordbook. */
export function trackLearning(
  mode: LearningMode | TrainingKind | 'review',
  moment: LearningMoment,
  props: Record<string, unknown>,
  workbookId?: string,
): void {
  // Without a wordbook, target and `workbook_id` are left out altogether. `props` is spread last,
  // so a caller's own `mode` there wins.
  const isOfBook = workbookId !== undefined;
  analytics.track(`vocab_learn_${moment}`, 'vocab', {
    pageKey: `vocab_${mode}`,
    pageRole: 'learn',
    mode,
    ...(isOfBook && { targetType: workbookId && 'workbook', targetId: workbookId }),
    props: { ...(isOfBook && { workbook_id: workbookId }), mode, ...props },
  });
}
