import { platform } from '../../platform/current';

/** A plain word to the learner, without an icon. */
export const toast = (title: string, durationMs?: number): void =>
  platform.ui.toast({ title, ...(durationMs && { durationMs }) });
