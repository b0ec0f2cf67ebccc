/*
 * Sends the learning log one start event per call of start, and lets a flag decide whether a
 * closing event may still follow.
 */
import type { TrainingKind } from '../../../contract/vocabulary/training';
import { trackLearning } from '../learning/roundTracking';

/** Tells of each round its start, and then either its finish or its exit. */
export class RoundTracking {
  private isRunning = false;
  private workbookId = '';

  constructor(private readonly mode: TrainingKind) {}

  start(workbookId: string, props: Record<string, unknown> = {}): void {
    this.isRunning = true;
    this.workbookId = workbookId;
    trackLearning(this.mode, 'start', props, workbookId);
  }

  end(moment: 'finish' | 'exit', wordCount: number, knownCount: number): void {
    // Leaving a page after the round has finished may call this again; only the first call after a
    // start is sent.
    if (!this.isRunning) return;
    this.isRunning = false;
    trackLearning(this.mode, moment, { word_count: wordCount, known_count: knownCount }, this.workbookId);
  }
}
