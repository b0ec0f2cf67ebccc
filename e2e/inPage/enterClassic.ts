import { workbookApi } from '../../app/api/workbookApi';
import { refreshLearningDashboard, resetLearningPrewarm } from '../../app/utils/learning/prewarm';
import { learningKeys } from '../../app/utils/learning/storageKeys';
import { startClassicWarmStart } from '../../app/utils/learning/warmup/warmStart';
import { platform } from '../../platform/current';

export interface Entry {
  workbookId: number;
  /** With warm-up, warm start and the words in the task's own answer. */
  accelerated: boolean;
  /** Added to every request. */
  latencyMs: number;
}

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

/** Does what the tap on "经典模式" does, on a phone that has not begun today's task. Answers the milliseconds until the first card is drawn. */
export async function enterClassic({ workbookId, accelerated, latencyMs }: Entry): Promise<number> {
  const { storage, http, nav } = platform;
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
  if (accelerated) startClassicWarmStart(workbookApi, storage, workbookId);
  const opened = nav.push(`/pages/learn/classic?workbook_id=${workbookId}`);
  await drawn('the first card', () => document.querySelector(`${PAGE} article`));
  const took = performance.now() - tappedAt;

  http.request = request;
  await opened;
  await nav.back(1, { animated: false });
  await drawn('the page below', () => !document.querySelector(PAGE));
  return took;
}
