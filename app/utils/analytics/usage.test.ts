// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { sitExam } from '../../../server/exam/testExam';
import { newExamApp, SMALL_PAPER } from '../../testing/exams';
import { appServer, TestApp } from '../../testing/openApp';

/** What the server is told from now on. */
function reportsTo({ server }: TestApp, ...names: string[]): string[] {
  // The same array is handed out and goes on growing, so this has to be called before the steps
  // whose events are wanted.
  const reported: string[] = [];
  server.house.usageEvents.onAdded(names, (_, { event_name: name }) => reported.push(name));
  return reported;
}

it('reports from the first login on, without the app having been left in between', async () => {
  const app = new TestApp(await appServer(), null);
  // Listening begins before the launch, so an event sent too early would be caught as well.
  const reported = reportsTo(app, 'app_session_start', 'page_stay');
  await app.launch();
  await app.tap('已阅读并同意');
  await app.tap('手机号快捷登录');
  await app.fill('请输入手机号', '13912345678');
  await app.tap('获取验证码');
  await app.fill('请输入验证码', app.lastCode());
  await app.tap('登录');
  await app.pass({ seconds: 2 });
  expect(app.address()).toBe('/pages/index/index');
  await app.pass({ seconds: 1 });
  await app.tap('跟读');
  await app.pass({ seconds: 15 });
  // Sorting makes the order of arrival irrelevant; a missing event or a second one of either name
  // still fails.
  expect(reported.sort()).toEqual(['app_session_start', 'page_stay']);
});

it('reports the end of a paper once, however often its score is opened', async () => {
  const { app } = await newExamApp();
  const reported = reportsTo(app, 'exam_answer_finish');
  await app.launch();
  // The modules of this start, which are not those that the file could import.
  const { analytics } = await import('./analytics');
  const { createExamAnalytics } = await import('./examAnalytics');
  // Puts the exam analytics into the hooks by hand, built on the `analytics` of this same start.
  (await import('../exam/examAnalyticsHooks')).examAnalyticsHooks.current = createExamAnalytics(analytics);
  const { id } = await sitExam(app.learner, { mode: 'full', paper_id: SMALL_PAPER });
  await app.open(`/pages/exam/modal-submit?session_id=${id}`);
  await app.tap('确认交卷');
  expect(app.address()).toContain('/pages/exam/score');
  // `onSessionSubmit` passes over an answer whose `was_ended` is 1 once the session is no longer
  // open, so showing the score again must not add a report.
  await app.open(`/pages/exam/score?session_id=${id}`);
  await app.pass({ seconds: 15 });
  // The exact length catches a lost report as well as a doubled one.
  expect(reported).toHaveLength(1);
});
