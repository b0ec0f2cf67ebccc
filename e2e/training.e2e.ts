/*
 * Answers words on two training pages as a hand would, by strokes on a pad and by timed taps. The
 * first test puts two words into the learner's wrong-word list through the stores of
 * `install.house`, draws one right and one wrong, and reads the marks back from those stores. The
 * second works by the card counter alone: the number in the title tells how many taps were taken
 * as marks.
 */
import type { Locator, Page } from '@playwright/test';
import { strokesOf } from '../server/handwriting/testStrokes';
import { catalogueBook } from '../server/learning/testing';
import { isTold } from './kit/browser';
import { lookAtWhatIsNew, tapSteadily, tapTwice } from './kit/finger';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';

/**
 * The hover scrolls the pad into view before its box is measured, for raw mouse moves do not
 * scroll. Stroke points count from the pad's top left corner.
 */
async function write(phone: Page, page: Locator, word: string): Promise<void> {
  const pad = page.getByRole('img', { name: '手写区域' });
  await pad.hover();
  const { x: left, y: top } = (await pad.boundingBox())!;
  for (const [start, ...way] of strokesOf(word)) {
    await phone.mouse.move(left + start![0], top + start![1]);
    await phone.mouse.down();
    for (const [x, y] of way) await phone.mouse.move(left + x, top + y, { steps: 3 });
    await phone.mouse.up();
  }
  await page.getByRole('button', { name: '确认' }).click();
}

test('kana that are drawn on the pad are read by the server', async ({ install, learner, phone }) => {
  const { dictionary, wrongWords, wordStates } = install.house;
  const ids = [dictionary.named('猫', 'ねこ')!.id, dictionary.named('学校', 'がっこう')!.id];
  // The word added last is asked first, so the reversed order makes `ids` the order of the
  // questions.
  for (const id of [...ids].reverse()) wrongWords.add(learner.id, id);
  const page = await openAt(phone, '/pages/learn/training-handwrite');
  await page.getByRole('radio', { name: '错题集 2 词' }).click();
  await page.getByRole('button', { name: '开始手写' }).click();

  // Listening starts before the tap, or a quick answer could slip by unseen.
  const spoken = phone.waitForResponse((answer) => answer.url().includes('/speech/') && answer.ok());
  await page.getByRole('button', { name: '播放发音' }).click();
  await spoken;

  // The guide and the placeholder are no ink.
  await page.getByRole('img', { name: '手写区域' }).click();
  await page.getByRole('button', { name: '确认' }).click();
  await isTold(phone, '没有识别到假名，请重写');

  await write(phone, page, 'ねこ');
  await expect(page.getByRole('listitem')).toHaveText(/✓\s*ねこ\s*猫/);
  await write(phone, page, 'すし');
  // The newest answer stands at the top.
  await expect(page.getByRole('listitem').first()).toHaveText(/✗\s*すし →がっこう/);
  await expect(page.getByText('答对 1 / 2 题')).toBeVisible();
  expect(ids.map((id) => wordStates.of(learner.id, id).mark_type)).toEqual(['known', 'unknown']);
});

test('a steady finger marks a card with every tap, and a double tap marks one', async ({ install, learner, phone }) => {
  await learner.post('/workbook/join', { workbook_id: catalogueBook(install.house, 'n5') });
  const page = await openAt(phone, '/pages/learn/flashcard?count=40');
  await page.getByText('第 1 / 40 词').waitFor();
  await lookAtWhatIsNew(phone);
  const known = page.getByRole('button', { name: '✓ 认识' });
  const isAt = (card: number) =>
    phone.waitForFunction((title) => document.body.innerText.includes(title), `第 ${card} / 40 词`);
  // Twelve taps lead from card 1 to card 13. The six double taps that follow move one card each,
  // from 14 to 19.
  await tapSteadily(known, 12, 250, (taps) => isAt(taps + 1));
  for (const [pair, gap] of [50, 80, 110, 150, 190, 219].entries()) {
    await lookAtWhatIsNew(phone);
    await tapTwice(known, gap);
    await isAt(14 + pair);
  }
  // Looks once more, so that a late second mark, which would show card 20, fails the test.
  await lookAtWhatIsNew(phone);
  await isAt(19);
});
