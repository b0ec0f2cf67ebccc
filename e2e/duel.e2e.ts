/*
 * Lets two learners play each other on two phones and compares the scores that both are shown at
 * the end. The searches run side by side, and so do the games, because each side needs the other
 * to be there.
 */
import type { Page } from '@playwright/test';
import { pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { type Learner, openAt } from './kit/install';
import { playDuel } from './steps/duel';

async function search(learner: Learner): Promise<Page> {
  const phone = await learner.newPhone();
  const home = await openAt(phone, '/pages/pk/index');
  await home.getByRole('button', { name: '随机对手' }).click();
  return phone;
}

test('two learners are matched, play at their own speeds and see the same scores', async ({ install }) => {
  // Triples the time limit, as a whole duel is played with pauses for thinking.
  test.slow();
  const [quick, slow] = [install.learner(), install.learner()];
  const [quickPhone, slowPhone] = await Promise.all([search(quick), search(slow)]);
  await Promise.all([
    playDuel(quickPhone, install.house, quick.id, { thinksMs: 400, rightUpTo: 3 }),
    playDuel(slowPhone, install.house, slow.id, { thinksMs: 900, rightUpTo: 10 }),
  ]);
  const scores = (phone: Page, route: string) =>
    pageOn(phone, route)
      .getByText(/^\s*\d+ : \d+\s*$/)
      .innerText();
  const [won, lost] = await Promise.all([scores(slowPhone, 'pages/pk/victory'), scores(quickPhone, 'pages/pk/defeat')]);
  // Each phone shows the pair from its own side: "30 : 80" for the loser, reversed, must equal "80
  // : 30" for the winner.
  expect(lost.split(' : ').reverse()).toEqual(won.split(' : '));
  await expect(quickPhone.getByText('+7 词')).toBeVisible();
});
