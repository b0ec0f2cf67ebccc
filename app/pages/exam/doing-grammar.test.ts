// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { openApp } from '../../testing/openApp';
import { inlineDescription, isInstructionOnly } from './doing/instructions';
import { answersOnServer, choose, jumpTo, paperAddress, passGuide } from './doing/testing';

// Question 35 opens a passage that 36 to 38 share. The test holds on to the scroll element itself,
// so moving on must swap only what stands in the drawer.
it('keeps a shared passage on screen while its questions change in the drawer', async () => {
  const app = await openApp(paperAddress('grammar', 'subject'));
  await passGuide(app);
  const textOf = (area: string) => app.root().querySelector(area)!.textContent;
  expect(app.text()).not.toContain('共用材料');

  await jumpTo(app, 35);
  const passage = app.root().querySelector('.scroll-content');
  expect(textOf('.resizable-option-drawer')).toContain('①');
  await choose(app, 'B');
  await app.tap(/试卷第 36 题/);
  // toBe compares the DOM node, so a passage rendered anew with the same text would fail here.
  expect(app.root().querySelector('.scroll-content')).toBe(passage);
  // The section has 17 questions and ends at 38, so it begins at 22, and question 36 is number 36
  // - 22 + 1 = 15 in it.
  expect(textOf('.resizable-option-drawer')).toMatch(/第 36 题本节 15\/17.*②/);
  expect(app.controls(/试卷第/).map(({ textContent }) => textContent?.trim())).toEqual(['35已答', '36', '37', '38']);
  expect(await answersOnServer(app)).toEqual(['35B']);

  await app.tap('返回');
  expect(app.address()).toBe('/pages/exam/paper-detail?source=jlpt&paper_id=51');
});

/**
 * Three digits are half-width and the ４ is full-width: FOUR_CHOICES has to accept either form of
 * each.
 */
const INSTRUCTION = '（　）に入れるものを、1・2・3・４から　一つ選びなさい。';

// Each refused row breaks one condition: a sentence before the instruction, a table in the markup,
// a missing choice, or a text longer than 160 characters.
it.each([
  [INSTRUCTION, '', true],
  ['', `<p>${INSTRUCTION}</p>`, true],
  [`文を読みます。${INSTRUCTION}`, '', false],
  [INSTRUCTION, '<table>', false],
  [INSTRUCTION.replace('2', ''), '', false],
  ['あ'.repeat(160) + INSTRUCTION, '', false],
])('takes the passage %j %j for an instruction: %s', (passage_text, passage_html, expected) =>
  expect(isInstructionOnly({ passage_text, passage_html })).toBe(expected),
);

// The first title has words after its number, so it is more than a label and stays. The last one
// goes because, blanks aside, the passage contains it.
it.each([
  ['問題1　えらんで', '', '問題1　えらんで'],
  ['筆記：問題 １．', '', ''],
  ['Grammar_2', '', ''],
  ['えらんで ください', 'ひとつ えらんでください', ''],
])('shows the set title %j over the passage %j as %j', (set_title, passage_text, shown) =>
  expect(inlineDescription({ set_title, passage_text }, '問')).toBe(shown),
);
