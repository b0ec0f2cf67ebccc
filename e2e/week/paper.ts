/*
 * Sits one exam paper on the phone and checks the score against the road's own count. For each
 * section it answers the first five questions, taking right and wrong options from the bank that
 * the house holds, and adds them to today's tally. The expected score lines gather along the way
 * and are compared once the paper is handed in, after the clock has been moved on.
 */
import { expect, type Locator } from '@playwright/test';
import { beginN5Paper, enterSection, examPage, handIn, jumpToQuestion } from '../steps/paper';
import { tap } from '../steps/tap';
import { shows, type Week } from './week';

const PAPER_ID = 52;
const ANSWERS_A_SECTION = 5;

export const PAPER_MINUTES = 30;

/**
 * In the order they are sat: each section is reached by a jump from the page of the one before it.
 */
const sections = [
  { code: 'vocab', page: 'doing-vocab', mistakes: 0 },
  { code: 'grammar', page: 'doing-grammar', mistakes: 2 },
  { code: 'reading', page: 'reading-stem', mistakes: 1 },
  { code: 'listening', page: 'listen-main', mistakes: 2 },
];

/** The footer ignores a tap that follows its last one within a moment. */
const turnTo = (page: Locator, no: number): Promise<void> =>
  expect(async () => {
    // Tapped only while the question before still shows, so a retry after a late turn does not
    // skip one. This needs consecutive numbers within a section.
    if (await page.getByText(`第 ${no - 1} 题`).isVisible()) await tap(page, '下一题');
    await expect(page.getByText(`第 ${no} 题`)).toBeVisible({ timeout: 100 });
  }).toPass();

/** The first questions of every section, up to the listening; then the score. */
export async function sitPaper(week: Week): Promise<void> {
  const { phone, house, tally } = week;
  const { questions } = house.exams.bank.require(PAPER_ID);
  const scores: string[] = [];
  await week.goToTab('刷题');
  await beginN5Paper(phone, '真题训练');

  for (const [index, { code, page: name, mistakes }] of sections.entries()) {
    const own = questions.filter(({ section }) => section.code === code);
    const before = sections[index - 1];
    if (before) await jumpToQuestion(examPage(phone, before.page), own[0]!.no);
    const page = await enterSection(phone, name);
    if (code === 'listening') await shows(page, '音频播放中');
    for (const [at, { no, item }] of own.slice(0, ANSWERS_A_SECTION).entries()) {
      if (at > 0) await turnTo(page, no);
      await shows(page, `第 ${no} 题`);
      // The mistakes come first: with 2 of them, answers 0 and 1 are wrong, and 2 to 4 right.
      const wantsRight = at >= mistakes;
      // The place in the bank's list is used as the place among the radios, so both must have the
      // same order.
      const option = item.options.findIndex(({ key }) => item.answers.includes(key) === wantsRight);
      await page.getByRole('radio').nth(option).click();
    }
    const right = ANSWERS_A_SECTION - mistakes;
    tally.today.answered += ANSWERS_A_SECTION;
    tally.today.right += right;
    // Unanswered counts against the whole section: grammar with 20 questions would give 3 right, 2
    // wrong, 15 unanswered.
    scores.push(`答对 ${right} / ${own.length} 题 答错 ${mistakes} 题 未答 ${own.length - ANSWERS_A_SECTION} 题`);
  }

  await week.passSeconds(PAPER_MINUTES * 60);
  const score = await handIn(examPage(phone, 'listen-main'));
  await shows(score, ...scores);
  await tap(score, '关闭');
  await shows(examPage(phone, 'paper-list'), '★☆☆☆☆ 已完成');
  // Left by another tab, the list would be opened again with the questions tab.
  await week.goToTab('刷题');
}
