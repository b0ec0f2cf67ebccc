import type { Page } from '@playwright/test';
import { duelLetter } from '../server/community/testing';
import { pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { type Learner, openAt } from './kit/install';

async function search(learner: Learner): Promise<Page> {
  const phone = await learner.newPhone();
  const home = await openAt(phone, '/pages/pk/index');
  await home.getByRole('button', { name: '随机对手' }).click();
  return phone;
}

async function play(learner: Learner, phone: Page, { thinksMs, rightUpTo }: { thinksMs: number; rightUpTo: number }) {
  await phone.getByRole('button', { name: '开始 PK' }).click();
  const start = phone.getByRole('button', { name: '开始对战' });
  await start.waitFor();
  // It lies where the last button did: not as the second half of a double tap.
  await phone.waitForTimeout(400);
  await start.click();
  const { house } = learner.install;
  for (let question = 1; question <= 10; question += 1) {
    await phone.getByText(`第 ${question} / 10 题`).waitFor();
    await phone.waitForTimeout(thinksMs);
    const letter = duelLetter(house, house.battles.store.runningOf(learner.id)[0]!, learner.id, question <= rightUpTo);
    await phone.getByRole('button', { name: `选项 ${letter}` }).click();
  }
}

test('two learners are matched, play at their own speeds and see the same scores', async ({ install }) => {
  test.slow();
  const [quick, slow] = [install.learner(), install.learner()];
  const [quickPhone, slowPhone] = await Promise.all([search(quick), search(slow)]);
  await Promise.all([
    play(quick, quickPhone, { thinksMs: 400, rightUpTo: 3 }),
    play(slow, slowPhone, { thinksMs: 900, rightUpTo: 10 }),
  ]);
  const scores = (phone: Page, route: string) =>
    pageOn(phone, route)
      .getByText(/^\s*\d+ : \d+\s*$/)
      .innerText();
  const [won, lost] = await Promise.all([scores(slowPhone, 'pages/pk/victory'), scores(quickPhone, 'pages/pk/defeat')]);
  expect(lost.split(' : ').reverse()).toEqual(won.split(' : '));
  await expect(quickPhone.getByText('+7 词')).toBeVisible();
});
