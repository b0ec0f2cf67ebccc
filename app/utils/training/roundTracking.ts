import type { TrainingKind } from '../../../contract/training';
import { analytics } from '../analytics/analytics';

/** Tells of each round its start, and then either its finish or its exit. */
export class RoundTracking {
  private isRunning = false;
  private workbookId = '';

  constructor(private readonly mode: TrainingKind) {}

  start(workbookId: string, props: Record<string, unknown> = {}): void {
    this.isRunning = true;
    this.workbookId = workbookId;
    this.track('vocab_learn_start', props);
  }

  end(eventName: 'vocab_learn_finish' | 'vocab_learn_exit', wordCount: number, knownCount: number): void {
    if (!this.isRunning) return;
    this.isRunning = false;
    this.track(eventName, { word_count: wordCount, known_count: knownCount });
  }

  private track(eventName: string, props: Record<string, unknown>): void {
    const { mode, workbookId } = this;
    analytics.track(eventName, 'vocab', {
      pageKey: `vocab_${mode}`,
      pageRole: 'learn',
      mode,
      targetType: workbookId && 'workbook',
      targetId: workbookId,
      props: { workbook_id: workbookId, mode, ...props },
    });
  }
}
