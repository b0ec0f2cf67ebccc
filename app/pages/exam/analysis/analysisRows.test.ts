/*
 * Checks which errors the analysis page steps through when it is opened from the error book: those
 * of a remembered list, read session by session, or those named in the address. The details of the
 * sessions come from functions in the tests, so no server takes part.
 */
import { expect, it } from 'vitest';
import type { WrongBrowseContext } from '../../../utils/exam/wrongBook/wrongResume';
import { analysisListsOf, readAnalysisQuery } from './analysisRows';

const query = (more = {}) => readAnalysisQuery({ session_id: '1', from: 'error-stats', wrong_book: 'true', ...more });

/** Drills count from 1: every session has the questions 1 and 2, whose items are its id followed by that number. */
const drill = (id: number) => ({
  all_questions: [1, 2].map((no) => ({ question_no: no, question_item_id: id * 10 + no })),
});

it('shows the errors of at most 16 sessions, and no other question in the place of one that it cannot read', async () => {
  // Sessions 20 down to 1. The query is for session 1, which is at hand already, so 20 to 6 are
  // the 15 further ones and 5 to 2 are left out.
  const sessionIds = Array.from({ length: 20 }, (_, index) => 20 - index);
  const entries = sessionIds.map((id) => ({
    sessionId: id,
    questionItemId: id * 10 + (id === 1 ? 1 : 2),
    questionNo: id === 1 ? 1 : 2,
    wrongId: id,
  }));
  const load = { running: 0, most: 0 };
  const fetchDetail = async (id: number) => {
    // The wait after this line keeps a call open long enough for the others of its batch to be
    // counted with it.
    load.most = Math.max(load.most, ++load.running);
    await Promise.resolve();
    load.running -= 1;
    if (id === 19) throw new Error('request:fail');
    return drill(id);
  };
  const { wrong } = await analysisListsOf(
    drill(1),
    query(),
    { entries, sessionIds } as WrongBrowseContext,
    fetchDetail,
  );
  // 192 is missing because session 19 fails; its question is skipped, not replaced by question 2
  // of another session.
  expect(wrong.map(({ itemId }) => itemId)).toEqual([
    202, 182, 172, 162, 152, 142, 132, 122, 112, 102, 92, 82, 72, 62, 11,
  ]);
  expect(load.most).toBe(3);
});

it.each([
  [{ wrong_item_ids: '12%2C99' }, [12]],
  [{ wrong_question_nos: '1' }, [11]],
  [{ question_no: '2' }, [12]],
])('takes the errors from the address %j when their list is not remembered', async (more, items) => {
  const { wrong } = await analysisListsOf(drill(1), query(more), null, async () => ({}));
  expect(wrong.map(({ itemId }) => itemId)).toEqual(items);
});
