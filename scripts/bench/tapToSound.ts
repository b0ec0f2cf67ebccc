import type { Page } from '@playwright/test';
import type { Learner } from '../../e2e/kit/install';

const TAPS = 20;

/** From a tap on a sentence until the sound runs at its place. `begin` opens the page and lets it play; `sentenceOf` gives a selector. */
export async function tapToSoundTimes(
  learner: Learner,
  begin: (phone: Page) => Promise<void>,
  sentenceOf: (tap: number) => string,
): Promise<number[]> {
  const phone = await learner.newPhone();
  await phone.addInitScript(`
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () { globalThis.sound = this; return play.call(this); };`);
  await begin(phone);
  const times: number[] = [];
  for (let tap = 1; tap <= TAPS; tap += 1) {
    const time = await phone.evaluate<number>(`(async () => {
      const startedAt = performance.now();
      document.querySelector('${sentenceOf(tap)}').click();
      const from = sound.currentTime;
      while (sound.seeking || sound.currentTime < from + 0.01) await new Promise((next) => setTimeout(next, 2));
      return performance.now() - startedAt;
    })()`);
    times.push(time);
  }
  return times;
}
