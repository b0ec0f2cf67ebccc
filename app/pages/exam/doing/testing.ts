/*
 * Helpers for tests that drive the exam pages. They act through the rendered page, by tap or by
 * finger, and read the outcome from the page, its state or the server. The reads from the server
 * use the session id in the state of the open page, so a session must have started there unless
 * the caller passes an id.
 */
import type { SessionQuestions } from '../../../../contract/exam/session';
import type { TestApp } from '../../../testing/openApp';

/** The shipped N5 paper: vocabulary 1–21, grammar 22–38, of which 35–38 share a passage. */
export const paperAddress = (page: 'vocab' | 'grammar', mode = 'full', paperId = 51): string =>
  `/pages/exam/doing-${page}?mode=${mode}&source=jlpt&paper_id=${paperId}&section_code=${page}`;

export const passGuide = (app: TestApp): Promise<void> => app.tap('进入答题，也可向右滑动页面');

export const choose = (app: TestApp, letter: string): Promise<void> => app.tap(new RegExp(`^${letter}`));

export const chosenLetter = (app: TestApp): string | undefined =>
  app.root().querySelector('[role="radio"][aria-checked="true"]')?.textContent?.trim()[0];

/** Taps a button that ignores a second tap for a moment, and lets that moment pass. */
export async function step(app: TestApp, name: string): Promise<void> {
  await app.tap(name);
  await app.pass({ seconds: 1 });
}

export async function jumpTo(app: TestApp, number: number): Promise<void> {
  await app.tap('答题卡');
  // The spaces around the number keep 2 from matching 12 or 21, and the comma keeps out a label
  // that ends at 题.
  await app.tap(new RegExp(`第 ${number} 题，`));
}

export const sessionOf = (app: TestApp): string => app.state<{ sessionId: string }>().sessionId;

export const questionsOnServer = async (app: TestApp, session_id = sessionOf(app)) =>
  (await app.learner.get<SessionQuestions>('/practice/sessionQuestions', { session_id })).data.list;

/** "1B" for the answer B to question 1. */
export const answersOnServer = async (app: TestApp): Promise<string[]> =>
  (await questionsOnServer(app))
    .filter(({ user_answer }) => user_answer)
    .map((row) => row.question_no + row.user_answer);

/** One finger along these points. */
export async function swipe(app: TestApp, area: string, ...way: [x: number, y: number][]): Promise<void> {
  const element = app.root().querySelector(area)!;
  const touch = (type: string, [clientX, clientY]: [number, number]) =>
    element.dispatchEvent(
      new PointerEvent(type, { clientX, clientY, buttons: 1, pointerType: 'touch', bubbles: true }),
    );
  // The last point is used again for the release, so at least one point is needed; a single one
  // makes a press and a release without movement.
  way.forEach((point, at) => touch(at === 0 ? 'pointerdown' : 'pointermove', point));
  touch('pointerup', way.at(-1)!);
  await app.settle();
}
