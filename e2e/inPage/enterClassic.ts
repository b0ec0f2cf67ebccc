import { workbookApi } from '../../app/api/workbookApi';
import { refreshLearningDashboard, resetLearningPrewarm } from '../../app/utils/learning/prewarm';
import { learningKeys } from '../../app/utils/learning/storageKeys';
import { platform } from '../../platform/current';

export interface Entry {
  /** With warm-up, warm start and the words in the task's own answer. */
  accelerated: boolean;
  /** Added to every request. */
  latencyMs: number;
}

/** The home reads its plan anew at every return, and a tap within this time of the last one counts as a double tap. */
const SETTLE_MS = 500;

const PAGE = '[data-route="pages/learn/classic"]';

/** Ends after the first frame that was drawn with this being so. */
async function drawn(what: string, isSo: () => unknown): Promise<void> {
  const deadline = performance.now() + 20_000;
  for (let wasSo = false; !wasSo;) {
    if (performance.now() > deadline) throw new Error(`Never drawn: ${what}. ${document.body.innerText}`);
    await new Promise(requestAnimationFrame);
    wasSo = Boolean(isSo());
  }
  await new Promise((resolve) => setTimeout(resolve));
}

/** Taps "经典模式" on the home of a phone that has not begun today's task. Answers the milliseconds until the first card is drawn. */
export async function enterClassic({ accelerated, latencyMs }: Entry): Promise<number> {
  const { storage, http, nav } = platform;
  await new Promise((resolve) => setTimeout(resolve, SETTLE_MS));
  for (const key of storage.keys()) if (/^(learning|classic_progress)_/.test(key)) storage.remove(key);
  resetLearningPrewarm();
  // Switches that disagree with the confirmed order make the page ask for it, as it must when no dashboard was read.
  if (!accelerated) storage.set(learningKeys.drillSettings, { shuffle: true, errorFirst: true });
  else if (!(await refreshLearningDashboard(workbookApi, storage))) throw new Error('Nothing was warmed up');

  const { request } = http;
  http.request = (asked) => {
    const body = accelerated ? asked.body : asked.body?.replace('"include_initial_data":1', '"include_initial_data":0');
    const task = request({ ...asked, body });
    return { ...task, result: task.result.finally(() => new Promise((resolve) => setTimeout(resolve, latencyMs))) };
  };

  const tappedAt = performance.now();
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent.includes('经典模式'))?.click();
  await drawn('the first card', () => document.querySelector(`${PAGE} article`));
  const took = performance.now() - tappedAt;

  http.request = request;
  await nav.back(1, { animated: false });
  await drawn('the page below', () => !document.querySelector(PAGE));
  return took;
}
