// @vitest-environment happy-dom
import { expect, it, onTestFinished, vi } from 'vitest';
import { keyOf, sitExam } from '../../../server/exam/testExam';
import { newApp } from '../../testing/openApp';
import { analytics } from '../../utils/analytics/analytics';
import { createExamAnalytics } from '../../utils/analytics/examAnalytics';
import { examAnalyticsHooks } from '../../utils/exam/examAnalyticsHooks';
import { choose, paperAddress, passGuide, step } from './doing/testing';

it('reports a session that is taken up again with its mode, and its hand-in with the counts of the server', async () => {
  const [startExamSession, finishExamSession] = [vi.fn(), vi.fn()];
  // The two reporters become spies while the rest of the analytics stays real. The hook is shared
  // by the module, so it is set back to null when the test ends.
  examAnalyticsHooks.current = createExamAnalytics({ ...analytics, startExamSession, finishExamSession });
  onTestFinished(() => void (examAnalyticsHooks.current = null));
  const app = await newApp();
  // The session is begun outside the page, so opening the address takes up an existing one.
  await sitExam(app.learner, { mode: 'subject', paper_id: 51, section_code: 'vocab' });
  await app.open(paperAddress('vocab', 'subject'));
  await passGuide(app);
  await choose(app, keyOf(app.server, 51, 'koukou'));
  await step(app, '交卷');
  await app.tap('确认交卷');

  // The report names the paper as text, though the address and the server use the number 51.
  const session = { examType: 'jlpt', mode: 'subject', paperId: '51' };
  expect(startExamSession.mock.calls[0]).toMatchObject([session]);
  // The section has 21 questions, of which one was answered, and rightly.
  expect(finishExamSession.mock.calls[0]).toMatchObject([{ ...session, totalQ: 21, rightQ: 1 }]);
});
