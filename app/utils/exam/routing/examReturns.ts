import { platform } from '../../../../platform/current';
import type { PageRef } from '../../../../platform/platform';
import { pageOpenFailed } from '../../navigation/pageOpenFailed';
import { textOf } from '../../text/textOf';
import { forgetQuizPage } from '../home/lastQuizPage';
import { type ExamUrlQuery, paperDetailUrl } from './examUrls';

const examListPages = [
  'pages/quiz/history',
  'pages/quiz/stats',
  'pages/exam/paper-records',
  'pages/exam/jlpt',
  'pages/exam/gaokao-detail',
  'pages/exam/paper-list',
  'pages/exam/gaokao-list',
  'pages/exam/kaoyan-list',
  'pages/exam/gaokao-special-list',
  'pages/exam/kaoyan-special-list',
];

const isExamList = ({ route }: PageRef): boolean => examListPages.includes(route);

const QUESTIONS_TAB = '/pages/quiz/index';
const BACK_TAP_GUARD_MS = 1200;

/** By route: until when a tap on that page's back button is taken for the tail of the taps that led to it. */
const backTapGuards = new Map<string, number>();

type Failure = (error: unknown) => void;

/** The nearest page below the top one that fits, and how many steps back it lies. */
function pageBelow(fits: (page: PageRef) => boolean): { route: string; steps: number } | null {
  const below = platform.nav.pages().slice(0, -1).reverse();
  const index = below.findIndex(fits);
  return index < 0 ? null : { route: below[index]!.route, steps: index + 1 };
}

/** Rejects when neither could be done. */
export const redirectOrRelaunch = (url: string): Promise<void> =>
  platform.nav.redirect(url).catch(() => platform.nav.relaunch(url));

/** The page of this address, and of its paper if it names one. */
function pageBelowAt(url: string): { steps: number } | null {
  const [path, query] = url.split('?');
  const paperId = new URLSearchParams(query).get('paper_id');
  return pageBelow((one) => `/${one.route}` === path && (!paperId || textOf(one.query['paper_id']) === paperId));
}

/**
 * Back to the page of this address, with the list below it. Who came from another list, such as the history, goes back to that; where neither
 * is below, the page is opened anew.
 */
export async function returnToPage(url: string, { fail = pageOpenFailed }: { fail?: Failure } = {}): Promise<void> {
  const openAnew = () => platform.nav.relaunch(url);
  const page = pageBelowAt(url) ?? pageBelow(isExamList);
  await (page ? platform.nav.back(page.steps).catch(openAnew) : openAnew()).catch(fail);
}

/** To a paper by its name: back to its page, else that page takes the place of the top one. */
export async function openPaperDetail(
  paper: Pick<ExamUrlQuery, 'source' | 'paperId'>,
  { fail }: { fail: Failure },
): Promise<void> {
  const url = paperDetailUrl(paper);
  const page = pageBelowAt(url);
  await (page ? platform.nav.back(page.steps) : platform.nav.redirect(url))
    .catch(() => platform.nav.relaunch(url))
    .catch(fail);
}

export const returnToPaperDetail = (
  paper: Pick<ExamUrlQuery, 'source' | 'paperId'>,
  { fail }: { fail?: Failure } = {},
): Promise<void> => returnToPage(paperDetailUrl(paper), { fail });

export async function openQuestionsTab(fail: Failure = pageOpenFailed): Promise<void> {
  const { nav } = platform;
  // Else the tab would at once reopen the list that is being left.
  forgetQuizPage();
  await nav
    .switchTab(QUESTIONS_TAB)
    .catch(() => nav.relaunch(QUESTIONS_TAB))
    .catch(fail);
}

/** Back to the nearest list of papers or results, else to the questions tab. */
export async function returnToExamList({
  fail,
  protectReturnTap = false,
}: { fail?: Failure; protectReturnTap?: boolean } = {}): Promise<void> {
  const list = pageBelow(isExamList);
  if (!list) return openQuestionsTab(fail);

  if (protectReturnTap) backTapGuards.set(list.route, Date.now() + BACK_TAP_GUARD_MS);
  try {
    await platform.nav.back(list.steps);
  } catch (error) {
    backTapGuards.delete(list.route);
    if (fail) fail(error);
    else await openQuestionsTab();
  }
}

/** Whether the page of this route is to ignore a back tap now. */
export function consumeBackTapGuard(route: string): boolean {
  const guarded = (backTapGuards.get(route) ?? 0) > Date.now();
  if (guarded) backTapGuards.set(route, Date.now() + BACK_TAP_GUARD_MS);
  else backTapGuards.delete(route);
  return guarded;
}
