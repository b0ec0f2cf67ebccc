import { wantsTapFirst } from '../../../platform/failure';
import { toast } from '../toast';

/** For the `error` of a sound that a learner waits for. One that only wants a tap has not failed. */
export function tellSoundFailed(failure?: unknown): void {
  if (!wantsTapFirst(failure)) toast('发音加载失败，请稍后重试');
}
