// @vitest-environment happy-dom
import { defineComponent } from 'vue';
import { beforeEach, describe, expect, it } from 'vitest';
import type { ApiEnvelope } from '../../../contract/envelope';
import { offline } from '../../../platform/fake/fakePlatform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import { analytics } from './analytics';
import { classifyExamType, classifyQuestionType, createExamAnalytics } from './examAnalytics';

const page = defineComponent({ render: () => null });
const answer = (data: unknown): ApiEnvelope => ({ code: 1, msg: '', data });

/** Every test is another learner, so that none finds what the one before has left open. */
let id = 100;

async function open(address: string) {
  // A learner with a new id gets an empty queue and makes the shared client forget the page or
  // exam left open by the test before.
  const phone = newPhone({ id: ++id });
  // Batches fail, so events stay in the queue, where the tests read them.
  phone.answer('/analytics/batch', offline);
  return openPage(phone, page, address);
}

const queued = () => analytics.getQueue().map((event) => event.event_name);

describe('the family of an exam', () => {
  // N2 is recognised with other text behind it, but n20 is not taken for it. An exam_type of
  // unknown gives way to the category, while a usable one such as daily wins over it.
  it.each([
    [{ level: 'N2' }, 'jlpt'],
    [{ level: 'N2真题' }, 'jlpt'],
    [{ level: 'n20' }, ''],
    [{ source: '2019考研真题' }, 'kaoyan'],
    [{ exam_type: 'unknown', category: '高考' }, 'gaokao'],
    [{ exam_type: 'Other' }, 'others'],
    [{ exam_type: 'daily', category: 'jlpt' }, 'daily'],
  ])('of %j is "%s"', (data, family) => expect(classifyExamType({}, data, undefined)).toBe(family));
});

describe('the type of a question', () => {
  // The params win over the data, and what the page knew before comes last. A code without a
  // family of its own is put in lower case and cut to 32 characters: own_ and 28 times x.
  it.each([
    [{ section_code: 'USE_OF_JAPANESE' }, {}, 'cloze'],
    [{}, { question_type: 'essay' }, 'writing'],
    [{ list: [{ domain_code: 'word_choice' }] }, {}, 'vocab'],
    [{ section_code: `Own_${'x'.repeat(40)}` }, { section_code: 'grammar' }, `own_${'x'.repeat(28)}`],
    [{}, {}, 'reading'],
  ])('of %j and %j is "%s"', (data, params, type) =>
    expect(classifyQuestionType(params, data, { questionType: 'reading' })).toBe(type),
  );
});

describe('the calls of an exam page', () => {
  // Made once for the tests below, since the open session is held by the client and not by each
  // test.
  const hooks = createExamAnalytics(analytics);
  beforeEach(() => open('/pages/exam/reading-stem'));

  it('tell one session from its first question to its score', () => {
    hooks.onSessionStart({ paper_id: 9 }, answer({ session_id: 5, level: 'N2' }));
    hooks.onSessionQuestions({ session_id: 5 }, answer({ section_code: 'grammar' }));
    hooks.onAnswerSubmit({ session_id: 5 }, answer({}));
    hooks.onSessionSubmit({ session_id: 5 }, answer({ right_q: 7, wrong_q: 5, total_q: 10 }));
    const [start, finish, ...others] = analytics
      .getQueue()
      .filter((event) => event.event_name.startsWith('exam_answer'));
    // Handing in ends the session with its finish alone; no exit may follow it.
    expect(others).toEqual([]);
    expect(start).toMatchObject({
      event_name: 'exam_answer_start',
      target_id: '9',
      exam_type: 'jlpt',
      page_key: 'exam_reading',
    });
    // 7 right and 5 wrong make 12 answers, more than the 10 the server names, so the larger number
    // is told as the total.
    expect(finish).toMatchObject({ event_name: 'exam_answer_finish', props: { total_q: 12, right_q: 7 } });
  });

  it('tell the end of a paper whose time ran out before it was handed in', () => {
    hooks.onSessionStart({}, answer({ session_id: 6 }));
    // No counts come with this answer, yet the session still has to get its one finish.
    hooks.onSessionSubmit({ session_id: 6 }, answer({ was_ended: 1 }));
    expect(queued().filter((name) => name === 'exam_answer_finish')).toHaveLength(1);
  });

  it('tell nothing when the server names no session', () => {
    hooks.onSessionStart({}, answer(null));
    // The right answers alone are not enough: without a session id there is nothing they could
    // belong to.
    hooks.onSessionSubmit({}, answer({ right_q: 1 }));
    expect(queued().filter((name) => name.startsWith('exam_answer'))).toEqual([]);
  });
});

it('counts every entry into a tab, also on the way back to it', async () => {
  const { stack } = await open('/pages/quiz/index');
  await stack.push('/pages/exam/jlpt');
  await stack.back();
  // Lets the work set off by the return finish before the queue is read.
  await settle();
  // One event is for opening the tab and one for coming back to it.
  expect(queued()).toEqual(['module_enter', 'module_enter']);
});
