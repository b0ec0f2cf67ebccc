/*
 * Runs listening questions through a test server: what a learner is told of a recording during and
 * after a session, how questions share one, and what a drill draws. The tests that need a server
 * build their own with `withPapers`, so no session or draw carries over from one to the next. The
 * table of track lengths calls `fillListeningDrill` directly, without papers.
 */
import { expect, it } from 'vitest';
import type { ReviewListeningMaterial, SessionQuestion } from '../../../contract/exam/session';
import { testPaperText } from '../../../scripts/content/papers/testPaper';
import { testServer } from '../../testing';
import { jlptPaperText, listeningPaperText, sitExam, TEST_PAPER, testPapers } from '../testExam';
import { fillListeningDrill } from './fillListeningDrill';

async function withPapers(texts = [listeningPaperText(901), listeningPaperText(902)]) {
  const server = await testServer();
  return { server, learner: server.learner(), ...testPapers(server, texts) };
}

const drill = { mode: 'special', level: 'N2', section_code: 'listening' };

/**
 * Questions on one recording have the same `audio_identity`, and the map keeps one duration for
 * each, so a pair counts once. An empty list would throw, since `reduce` has no starting value.
 */
const secondsOf = (list: SessionQuestion[]): number =>
  [...new Map(list.map((row) => [row.audio_identity, row.audio_duration_sec!])).values()].reduce((a, b) => a + b);

it('gives nothing of what is said while a whole paper runs, and all of it afterwards', async () => {
  const { learner, itemId } = await withPapers();
  const exam = await sitExam(learner, { mode: 'full', paper_id: 901 });
  const asked = { question_item_id: itemId('spoken') };
  await exam.answer(itemId('spoken'), 'A');
  const told = [
    await exam.questions(),
    await exam.questions({ section_code: 'listening' }),
    await exam.get('questionExplanation', asked),
  ];
  // Searches the whole answers as text, so a leak fails the test in whatever field it turns up.
  expect(JSON.stringify(told)).not.toMatch(/せりふ|台词|はい|解析|audio_segments/);
  // A refusal comes back as code 0 with its reason in `msg`.
  expect(await exam.get('reviewListeningMaterial', asked)).toMatchObject({ code: 0, msg: 'session_not_finished' });

  await exam.post('submit');
  const { data } = await exam.get<ReviewListeningMaterial>('reviewListeningMaterial', asked);
  expect(data).toMatchObject({ status: 'finished', session_id: exam.id, paper_id: 901, source: 'jlpt' });
  expect(data.question).toMatchObject({ question_no: 9, options: [{ text: 'はい。' }, {}, {}] });
  expect(data.question.audio_segments!.at(-1)).toMatchObject({
    speaker: 'male',
    line_type: 'choice',
    jp_text: '3、さあ。',
  });
});

it('tells which questions share a recording', async () => {
  const { learner, itemId } = await withPapers();
  const { list } = await (await sitExam(learner, { mode: 'full', paper_id: 901 })).questions();
  const group = { status: 'ready', question_nos: [10, 11], item_ids: [itemId('pair1'), itemId('pair2')] };
  // Questions 10 and 11 are heard in one recording. `list[10]` is question 11, the second of the
  // pair, and names both members.
  expect(new Set(list.map((row) => row.audio_identity)).size).toBe(10);
  expect(list[10]).toMatchObject({ audio_binding_level: 'set', listening_group: group, listening_unit: group });
  expect(list[0]).toMatchObject({ audio_binding_level: 'item', listening_unit: { question_nos: [1], start_ms: 0 } });
  expect(list[0]).not.toHaveProperty('listening_group');
});

it('reviews listening questions of the caller’s own sessions, also of one that ran out', async () => {
  const { server, learner, itemId } = await withPapers([listeningPaperText(901), jlptPaperText(903)]);
  const heard = await sitExam(learner, { mode: 'full', paper_id: 901 });
  const read = await sitExam(learner, { mode: 'full', paper_id: 903 });
  // Lets both sessions run past their deadline, so they end without a hand-in.
  server.clock.pass({ minutes: 31 });
  const review = async (caller: typeof learner, session_id: number, question_item_id: number) =>
    caller.get<ReviewListeningMaterial>('/practice/reviewListeningMaterial', { session_id, question_item_id });

  const own = await review(learner, heard.id, itemId('pair2'));
  expect(own.data.question.listening_unit!.question_nos).toEqual([10, 11]);
  // In the order of the messages below: a session of another learner, a question of another paper,
  // and a session that has no listening to review.
  const refused = [
    await review(server.learner(), heard.id, itemId('pair2')),
    await review(learner, heard.id, itemId('v1', 903)),
    await review(learner, read.id, itemId('v1', 903)),
  ];
  expect(refused.map(({ msg }) => msg)).toEqual([
    'session_not_found',
    'question_not_in_session',
    'session_review_not_listening',
  ]);
});

it('draws eight to ten minutes of whole units under new numbers, and others the next time', async () => {
  const { learner } = await withPapers();
  const drawn = new Set<number>();
  // Two rounds must not repeat a question, because what was never drawn comes before what was. By
  // the third too few new ones are left to fill a drill, so it may take old ones again.
  for (let round = 0; round < 3; round++) {
    const exam = await sitExam(learner, drill);
    const { list, paper_id } = await exam.questions();
    expect([paper_id, exam.record.paper_id]).toEqual([0, 0]);
    expect(secondsOf(list)).toSatisfy((seconds: number) => seconds >= 480 && seconds <= 600);
    for (const [index, row] of list.entries()) {
      const members = list.filter(({ set_id }) => set_id === row.set_id).map(({ question_no }) => question_no);
      expect(row).toMatchObject({ question_no: index + 1, section_id: exam.record.entry_section_id });
      // A unit is drawn whole: where the title has a 5 as its third character it has two
      // questions, elsewhere one. Its numbers must be the new ones of this drill, not those of the
      // paper.
      expect([row.listening_unit!.question_nos, members.length]).toEqual([members, row.set_title[2] === '5' ? 2 : 1]);
      // Where a question has three options, the page gets their numbers alone and not what is
      // said.
      if (row.options.length === 3) expect(row.options.map(({ text }) => text)).toEqual(['1', '2', '3']);
      if (round < 2) expect(drawn).not.toContain(row.question_item_id);
    }
    for (const row of list) drawn.add(row.question_item_id);
  }
  // After three rounds every question of both papers has had its turn.
  expect(drawn.size).toBe(22);
});

it('draws from a named paper, and not its whole section', async () => {
  const { learner, server } = await withPapers([listeningPaperText(901, { units: 14 }), listeningPaperText(902)]);
  const { list, paper_id } = await (await sitExam(learner, { ...drill, level: '', paper_id: 901 })).questions();
  const papers = list.map((row) => server.house.exams.bank.question(row.question_item_id)!.paper.id);
  // The session's own `paper_id` is 0 even when the drill draws from one named paper, so the
  // papers are looked up through the bank.
  expect([paper_id, new Set(papers), secondsOf(list) <= 600]).toEqual([0, new Set([901]), true]);
});

// Units that are there but too short to fill a drill give the first message; a level without
// listening units gives the second.
it.each([
  ['N2', 'special_listening_duration_unavailable'],
  ['N3', 'section_not_found'],
])('refuses a drill of %s with %s, and makes no session', async (level, msg) => {
  const { learner, server } = await withPapers([listeningPaperText(901, { units: 5 }), jlptPaperText(903)]);
  expect(await learner.post('/practice/sessionStart', { ...drill, level })).toMatchObject({ code: 0, msg });
  expect(server.house.exams.store.running(learner.id)).toEqual([]);
});

// In the first row 200 + 200 + 250 is 650, over the 600 allowed, so 250 is skipped and 100 makes
// 500. In the third, 400 goes with neither 300, while the two together reach exactly 600. In the
// last, 500 is long enough but is one track alone, and 700 is too long.
it.each([
  { seconds: [200, 200, 250, 100, 90], taken: [200, 200, 100] },
  { seconds: [300, 310, 290], taken: [300, 290] },
  { seconds: [400, 300, 300], taken: [300, 300] },
  { seconds: [500, 200], taken: null },
])('makes a drill of $taken out of $seconds', ({ seconds, taken }) =>
  expect(fillListeningDrill(seconds, (track) => track * 1000)).toEqual(taken),
);

it('times a dialogue that is heard twice by its first hearing, and what follows after its second', async () => {
  const starts = async (text: string) => {
    const { learner } = await withPapers([text]);
    const exam = await sitExam(learner, { mode: 'subject', paper_id: TEST_PAPER, section_code: 'listening' });
    return (await exam.questions()).list[0]!.audio_segments!.map(({ start_ms }) => start_ms);
  };
  const once = await starts(testPaperText);
  // With a string as its pattern `replace` changes the first match alone, so one set is heard
  // twice and the others once.
  const twice = await starts(testPaperText.replace('points: 1.5', 'points: 1.5\ntwice: yes'));
  expect(twice.slice(0, 2)).toEqual(once.slice(0, 2));
  expect(twice).toHaveLength(once.length);
  expect(twice[2]! - once[2]!).toBeGreaterThan(2 * 5000);
});
