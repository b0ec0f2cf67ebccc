import { platform } from '../../../platform/current';
import type { DelayedSteps } from '../../mixins/delayedStepsMixin';

/** After so long the learner is told what the page waits for. */
const SLOW_MS = 400;

/** A tap that seems to do nothing is made again: on a slow network the page says what it is doing. */
export async function whileTelling<Result>(
  page: Pick<DelayedSteps, 'later'>,
  title: string,
  work: () => Promise<Result>,
): Promise<Result> {
  const callOff = page.later(() => platform.ui.showLoading({ title }), SLOW_MS);
  try {
    return await work();
  } finally {
    callOff();
    platform.ui.hideLoading();
  }
}
