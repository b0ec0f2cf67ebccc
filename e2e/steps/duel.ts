import type { Page } from '@playwright/test';
import { duelLetter } from '../../server/community/testing';
import type { House } from '../../server/house';
import { tap } from './tap';

/** From the duels' home, on which an opponent is chosen, to the last answer. */
export async function playDuel(phone: Page, house: House, learnerId: number, { thinksMs = 0, rightUpTo = 10 } = {}) {
  await tap(phone, '开始 PK', '开始对战');
  for (let question = 1; question <= 10; question += 1) {
    await phone.getByText(`第 ${question} / 10 题`).waitFor();
    await phone.waitForTimeout(thinksMs);
    const letter = duelLetter(house, house.battles.store.runningOf(learnerId)[0]!, learnerId, question <= rightUpTo);
    await tap(phone, new RegExp(`^选项 ${letter}`));
  }
}
