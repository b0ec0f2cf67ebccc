// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newStudy, shownEntryId } from '../../testing/study';

it('studies the words that were kept, and remembers the choice', async () => {
  // Of 23 words the second stage holds the last three, at index 20 to 22, which gives three chips.
  const { app, bookId, entryIds } = await newStudy({ words: 23 });
  const address = `/pages/wordbook/filter?id=${bookId}&stage_no=2`;
  const chips = () => [...app.root().querySelectorAll<HTMLElement>('[role="checkbox"]')];
  await app.open(address);
  // Unticks the first chip, so the words at index 21 and 22 go into the address, joined by an
  // encoded comma.
  chips()[0]!.click();
  await app.tap('开始学习');
  expect(app.address()).toBe(
    `/pages/learn/classic?workbook_id=${bookId}&stage_no=2&entry_ids=${entryIds.slice(21).join('%2C')}`,
  );
  expect(shownEntryId(app)).toBe(entryIds[21]);

  await app.restart(address);
  expect(chips().map((chip) => chip.getAttribute('aria-checked'))).toEqual(['false', 'true', 'true']);
  // Unticks the two that were left. With no word chosen neither button may leave the page.
  for (const chip of chips().slice(1)) chip.click();
  await app.settle();
  await app.tap('开始学习');
  await app.tap('开始练习');
  expect(app.address()).toBe(address);
});

it('offers a stage that failed again, and begins the exercise though the choice could not be kept', async () => {
  const { app, bookId, entryIds } = await newStudy({ words: 1 });
  app.network.fail(/challengeSelectPreview/);
  // No stage is named and the level is not usable; the exercise then begins with stage 1.
  await app.open(`/pages/wordbook/filter?workbook_id=${bookId}&level=x`);
  await app.tap('重新加载');
  // Losing the choice does no harm to the exercise, because its address carries the words itself.
  app.network.fail(/challengeSelectSubmit/);
  await app.tap('开始练习');
  expect(app.address()).toBe(`/pages/learn/exercise?workbook_id=${bookId}&stage_no=1&entry_ids=${entryIds[0]}`);
});
