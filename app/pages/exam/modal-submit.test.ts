// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { sitExam } from '../../../server/exam/testExam';
import { newApp, openApp } from '../../testing/openApp';

it('cannot be left while it hands in, and hands in again after an answer that was lost', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const app = await newApp();
  const { id } = await sitExam(app.learner, { mode: 'full', paper_id: 51 });
  await app.open(
    `/pages/exam/modal-submit?session_id=${id}&nextUrl=${encodeURIComponent('/pages/profile/settings?title=A')}`,
  );
  // The first hand-in fails, so the same session has to be handed in a second time.
  app.network.fail('/practice/submit', 'answer-lost');
  // Keeps the request pending, so that both ways out are tried while the hand-in is still under
  // way.
  const release = app.network.hold('/practice/submit');
  await app.tap('确认交卷');
  await app.pressBack();
  await app.tap('继续答题');
  // The dialog is still there, so neither the back key nor the button closed it.
  expect(app.text()).toContain('交卷中…');

  release();
  await app.settle();
  expect(app.phone.toasts.at(-1)).toBe('交卷失败，请检查网络后重试');
  await app.tap('确认交卷');
  // The settings page named in nextUrl is not opened: its title survives, but the address leads to
  // the score of this session.
  expect(app.address()).toBe(`/pages/exam/score?title=A&session_id=${id}`);
});

it('sends nothing without a session, and closes', async () => {
  // An id with leading zeros is not taken as a session, so the page behaves as if none had been
  // given.
  const app = await openApp('/pages/exam/modal-submit?session_id=007');
  await app.tap('确认交卷');
  expect(app.phone.toasts).toEqual(['练习会话不存在，无法交卷']);
  await app.pressBack();
  expect(app.address()).toBe('/pages/index/index');
});
