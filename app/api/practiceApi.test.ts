/*
 * Checks what `practiceApi` adds to plain endpoints: the listening contract in the query, and the
 * reports to the exam analytics hooks. Each test sets a hook, lets a fresh test phone answer, and
 * compares what the server was asked with what the hook heard.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { refuse } from '../../platform/fake/fakePlatform';
import { newPhone } from '../testing/openPage';
import { examAnalyticsHooks } from '../utils/exam/examAnalyticsHooks';
import { practiceApi } from './practiceApi';

let phone: ReturnType<typeof newPhone>;
beforeEach(() => (phone = newPhone()));
// The hooks are state of their module, so one left in place would hear the requests of the next
// test.
afterEach(() => void (examAnalyticsHooks.current = null));

it('always asks for the listening material that the app understands, and reports what the page asked', async () => {
  const onSessionQuestions = vi.fn();
  examAnalyticsHooks.current = { onSessionQuestions };
  phone.answer('/practice/sessionQuestions', (request) => {
    expect(request.query.toString()).toBe('session_id=5&listening_contract=mixed_audio_groups_v1');
    return { statusCode: 200, data: { code: 1, msg: '', data: { list: [] } } };
  });
  // The page's own `old` must lose: the server sees the fixed contract, while the hook below still
  // gets the record as the page gave it.
  const asked = { session_id: 5, listening_contract: 'old' };
  const answer = await practiceApi.sessionQuestions(asked);
  expect(onSessionQuestions).toHaveBeenCalledWith(asked, answer);
});

it('reports a new round of wrong questions as such, whatever the report does', async () => {
  const onSessionStart = vi.fn(() => {
    throw new Error('no room');
  });
  // Keeps one error message, expected because the hook throws, out of the test's output.
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  examAnalyticsHooks.current = { onSessionStart };
  phone.answer('/practice/redoWrongCreate', { session_id: 6 });
  expect((await practiceApi.redoWrongCreate({ paper_id: 1 })).data).toEqual({ session_id: 6 });
  expect(phone.asked('/practice/redoWrongCreate')[0]?.body).toBe('{"paper_id":1}');
  // The mode is in the report only; the body checked above went out without it.
  expect(onSessionStart).toHaveBeenCalledWith({ paper_id: 1, mode: 'redo_wrong' }, expect.anything());
});

it('reports nothing of a request that failed', async () => {
  const onSessionSubmit = vi.fn();
  examAnalyticsHooks.current = { onSessionSubmit };
  phone.answer('/practice/submit', refuse('session_finished'));
  await expect(practiceApi.submit({ session_id: 5 })).rejects.toMatchObject({ msg: 'session_finished' });
  expect(onSessionSubmit).not.toHaveBeenCalled();
});
