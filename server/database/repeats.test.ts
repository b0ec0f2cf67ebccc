/*
 * Sends the same request twice, as a phone does that never got its answer, and checks that the
 * second one does no further harm. `install` prepares a server and one request for each kind of
 * thing that can be written, and `idOf` posts one and gives back the id, so that equal ids mean
 * that nothing new was made. The last test covers deletions and teams.
 */
import { expect, it } from 'vitest';
import { aNote, aQuestion, askQuestion, aTeam, writeNote } from '../community/testing';
import { granted } from '../learning/testing';
import { giveBelongings } from '../endpoints/belongings';
import { firstWords } from '../review/testing';
import { type Caller, testServer } from '../testing';

async function install() {
  const { house, learner, clock } = await testServer({ shipped: true });
  const [word, otherWord] = firstWords(house, 2);
  const question = await askQuestion(learner());
  const note = await writeNote(learner());
  // Each holds the path, the body and what to lay over the body to make it another request.
  const kinds = {
    note: ['/note/create', aNote(), { is_public: 0 }],
    comment: ['/note_community/commentCreate', { community_note_id: note, content: '有用' }, { content: '很有用' }],
    question: ['/qa/questionCreate', aQuestion(), { tag_id: 2 }],
    feedback: ['/feedback/submit', { type: 'other', content: '很好用' }, { content: '很好用！' }],
    answer: ['/qa/answerCreate', { question_id: question, content: 'あいにく' }, { content: 'あいにく です' }],
    wordbook: ['/workbook/create', { title: '旅行', entry_ids: [word] }, { entry_ids: [word, otherWord] }],
  } as const;
  return { learner, clock, kinds };
}

/**
 * A new wordbook is answered with `workbook_id`, the others with `id`.
 */
const idOf = async (learner: Caller, path: string, body: Record<string, unknown>): Promise<number> => {
  const { id, workbook_id: bookId } = granted(await learner.post<{ id?: number; workbook_id: number }>(path, body));
  return id ?? bookId;
};

it.each(['note', 'comment', 'question', 'answer', 'wordbook'] as const)(
  'makes no second %s of a request that is sent again, but one of any that differs or comes much later',
  async (kind) => {
    const { learner, clock, kinds } = await install();
    const [path, body, difference] = kinds[kind];
    const writer = learner();
    const first = await idOf(writer, path, body);
    // 240 seconds, still within the 300 of `REPEAT_SECONDS`.
    clock.pass({ minutes: 4 });
    expect(await idOf(writer, path, body)).toBe(first);

    const others = [await idOf(writer, path, { ...body, ...difference }), await idOf(learner(), path, body)];
    // Now exactly 300 seconds have passed since the first. `addOnce` wants a row younger than
    // that, and the repeat at four minutes wrote none that could prolong the time.
    clock.pass({ minutes: 1 });
    expect(new Set([first, ...others, await idOf(writer, path, body)]).size).toBe(4);
  },
);

it('makes a wordbook anew that was deleted a moment ago', async () => {
  const { learner, kinds } = await install();
  const [path, body] = kinds.wordbook;
  const writer = learner();
  const deleted = await idOf(writer, path, body);
  granted(await writer.post('/workbook/deleteCustom', { workbook_id: deleted }));
  expect(await idOf(writer, path, body)).not.toBe(deleted);
});

it('takes for done what a request asks for again because its answer was lost', async () => {
  const { house, learner } = await testServer({ shipped: true });
  const writer = learner();
  const own = await giveBelongings(house, writer, '我的');
  const deletions = {
    '/user/kickDevice': { id: own.device },
    '/note/delete': { id: own.note },
    '/note_community/commentDelete': { id: own.noteComment },
    '/article/commentDelete': { comment_id: own.articleComment },
    '/comment/delete': { comment_id: own.comment },
    '/pronunciation/delete': { ugc_id: own.recording },
    '/shop/addressDelete': { id: own.address },
    '/team/leave': { team_id: own.team },
    '/team/create': aTeam(),
  };
  // The entries run in the order written above, so the old team is left before another is created.
  for (const [path, body] of Object.entries(deletions)) {
    const first = await writer.post(path, body);
    expect([path, first.code]).toEqual([path, 1]);
    const again = await writer.post(path, body);
    expect([path, again.code]).toEqual([path, 1]);
    // A team must not merely be accepted again: the answer has to name the same one.
    if (path === '/team/create') expect(again.data).toEqual(first.data);
  }
});
