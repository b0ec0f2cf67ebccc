import type { Locator, Page } from '@playwright/test';
import { pageOn } from '../kit/browser';
import { tap } from './tap';

export const examPage = (phone: Page, name: string): Locator => pageOn(phone, `pages/exam/${name}`);

/** From the questions tab into the only N5 paper of a kind, such as "真题训练". */
export async function beginN5Paper(phone: Page, kind: string): Promise<void> {
  await tap(pageOn(phone, 'pages/quiz/index'), 'N5', kind);
  await tap(examPage(phone, 'paper-list'), /JLPT N5/);
  const detail = examPage(phone, 'paper-detail');
  await detail
    .getByText(/共 \d 大题/)
    .first()
    .waitFor();
  await tap(detail, /开始考试/);
}

/** Past the guide with which a page of questions begins. Answers that page. */
export async function enterSection(phone: Page, name: string): Promise<Locator> {
  const page = examPage(phone, name);
  await tap(page, /进入答题/);
  return page;
}

/** By the answer card. */
export const jumpToQuestion = (page: Locator, no: number): Promise<void> =>
  tap(page, '答题卡', new RegExp(`第 ${no} 题，`));

/** Answers the page with the score. */
export async function handIn(page: Locator): Promise<Locator> {
  await page.getByRole('button', { name: '交卷', exact: true }).first().click();
  await tap(examPage(page.page(), 'modal-submit'), '确认交卷');
  const score = examPage(page.page(), 'score');
  await score.waitFor();
  return score;
}
