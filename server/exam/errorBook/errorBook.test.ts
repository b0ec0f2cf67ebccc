/*
 * Runs the exam error book through the server's own routes: learners sit exams, and the tests then
 * read the book, its statistics and its attempts. `examRoom` gives each test its own server with
 * two papers, a learner and a stranger. Time passes only where a test moves the clock. The tests
 * count on which answers are wrong: in the reading section used here, A is the right key and B or
 * C is an error.
 */
import { expect, it } from 'vitest';
import type { ScoreDetail, WrongQuestionList } from '../../../contract/exam/results';
import { testPaperText } from '../../../scripts/content/papers/testPaper';
import { testServer } from '../../testing';
import type { Entry } from '../sessions/sessionStore';
import { finishExam, jlptPaperText, sitExam, TEST_PAPER, testPapers } from '../testExam';

const READING = { mode: 'subject', paper_id: 31, section_code: 'reading' };

async function examRoom() {
  const server = await testServer();
  const learner = server.learner();
  // With 60 vocabulary questions in front, the reading section of paper 31 starts at number 61.
  testPapers(server, [jlptPaperText(31, { source: 'real', year: 2024, vocabulary: 60 }), testPaperText]);
  // Asks for the rows of papers unless the query names another tab, which then overrides
  // `section`.
  const book = async (query: object = {}) =>
    (await learner.get<WrongQuestionList>('/wrong/book/questionList', { tab: 'section', ...query })).data;
  const finish = finishExam.bind(null, server, learner);
  return { ...server, learner, stranger: server.learner(), book, finish };
}

it('holds exactly the questions answered wrongly, each with its latest error and all before it', async () => {
  const { learner, book, finish, clock } = await examRoom();
  // Two errors, at 61 and 62; the blank third answer makes no row.
  const first = await finish(READING, 'BB ');
  clock.pass({ days: 7 });
  // Question 61 is now right, which marks its row as mastered but keeps it; 62 is wrong a second
  // time.
  const second = await finish(READING, 'AC');
  // Submitting an ended session again must not count its errors twice.
  await second.post('submit');
  // This sitting is never finished, so its three wrong answers must not show up in the book.
  await (await sitExam(learner, READING)).answerInOrder([...'BBB']);

  const { list, stats } = await book();
  expect(list).toMatchObject([
    {
      session_id: second.id,
      qn: 62,
      mine: 'C',
      correct: 'A',
      cnt: 2,
      last: '2026-12-08',
      type: '阅读理解',
      year: '2024',
    },
    { session_id: first.id, qn: 61, mine: 'B', cnt: 1 },
  ]);
  expect(Object.keys(list[0]!).join()).not.toContain('special');
  // Three errors lie in two rows: 61 once and 62 twice. Both rows were made seven days ago, just
  // outside a window that counts today as its first day, so neither is recent although 62 was
  // answered wrongly today. Only 62 is unmastered.
  expect(stats).toEqual({
    total: 2,
    total_wrong_count: 3,
    new_last_7_days: 0,
    recent: 0,
    accuracy: '14.3%',
    unmastered: 1,
  });
  // No kaoyan question was ever answered, nor is one waiting for its verdict, so the accuracy is
  // 0% and not `--`.
  expect((await book({ exam_type: 'kaoyan' })).stats.accuracy).toBe('0%');
  expect(
    (await learner.get('/wrong/book/questionAttempts', { wrong_id: list[0]!.id, paper_id: '', page: 1 })).data,
  ).toMatchObject({
    total_wrong_count: 2,
    list: [
      { session_id: second.id, user_answer: 'C' },
      { session_id: first.id, user_answer: 'B', correct_answer: 'A' },
    ],
  });
});

it('keeps drills apart, filters both tabs by the same labels, and pages only when asked', async () => {
  const { book, finish } = await examRoom();
  // 61 errors here and 4 in the next exam, whose blank makes no row, add up to the 65 of the
  // section tab. The drill's error has a row of its own in the other tab and is not among them.
  await finish({ mode: 'full', paper_id: 31 }, 'B'.repeat(61));
  await finish({ mode: 'full', paper_id: TEST_PAPER }, 'A AAx文');
  await finish({ mode: 'special', level: 'N3', section_code: 'reading' }, 'B');

  expect((await book({ tab: 'special' })).list).toMatchObject([
    {
      is_special: 1,
      paper_id: 31,
      qn: 1,
      exam: 'JLPT N3 阅读专项训练',
      special_module_code: 'reading',
      special_type_label: '阅读题',
    },
  ]);
  // Each query stands beside the number of rows it must find. Empty values filter nothing, an
  // unknown set such as N9 finds nothing, and `%` is compared as plain text, not as a pattern. The
  // labels 完形填空 and 填空题 must not find each other's rows.
  const cases: [object, number][] = [
    [{ year: '', set: '', type: '', paper_id: '', section_code: '' }, 65],
    [{ set: 'N3', year: 2024 }, 61],
    [{ set: '高考' }, 4],
    [{ set: '历年真题', exam_type: 'gaokao' }, 4],
    [{ set: '模拟测试' }, 0],
    [{ set: 'N9' }, 0],
    [{ type: '完形填空', paper_id: TEST_PAPER }, 2],
    [{ type: '填空题' }, 1],
    [{ type: '阅读理解', tab: 'special', section_code: 'reading' }, 1],
    [{ type: '%' }, 0],
  ];
  // The clock has not moved, so every row found is also a recent one, and all four numbers must
  // agree.
  for (const [query, count] of cases) {
    const { list, total, stats } = await book(query);
    expect([list.length, total, stats.total, stats.recent], JSON.stringify(query)).toEqual([
      count,
      count,
      count,
      count,
    ]);
  }
  // A page holds 50 rows, so 65 make one full page and one of 15, while the total stays that of
  // the whole book.
  const pages = [await book({ page: 1 }), await book({ page: 2 })];
  expect(pages.map(({ list, total }) => [list.length, total])).toEqual([
    [50, 65],
    [15, 65],
  ]);
  // Rows with the same time of error need a fixed order, or one could appear on both pages and
  // another on none.
  expect(pages.flatMap(({ list }) => list)).toEqual((await book()).list);
});

it('takes a question back with all errors that were made in it, once', async () => {
  const { learner, book, finish } = await examRoom();
  // With the exam below, that makes three errors and one right answer to the same question.
  for (const answer of ['B', 'C', 'A']) await finish(READING, answer);
  const exam = await finish(READING, 'B');
  const { all_questions } = (await exam.get<ScoreDetail>('scoreDetail', { with_all: 1 })).data;
  const answer = { answer_id: all_questions![0]!.answer_id };
  const before = await book();
  // The first `collect` builds the row again from the stored wrong answers; the second finds it
  // there and must add nothing to its count.
  for (const name of ['uncollect', 'collect', 'collect']) await learner.post(`/wrong/book/${name}`, answer);
  // The rebuilt row equals the old one in all but its id, so the count of 3 and the latest error
  // are back as well.
  expect((await book()).list).toEqual([{ ...before.list[0], id: expect.any(Number) as number }]);
  expect(before.list[0]!.cnt).toBe(3);
});

it('lets its owner alone take rows out and put in any, and changes no score by that', async () => {
  const { learner, stranger, book, finish, house } = await examRoom();
  const exam = await finish(READING, 'BBA');
  const score = async () => (await exam.get<ScoreDetail>('scoreDetail', { with_all: 1 })).data;
  // Two wrong answers and a right one: the first and the third are used below.
  const [wrong, , right] = (await score()).all_questions!.map(({ answer_id }) => ({ answer_id }));
  const ids = (await book()).list.map(({ id }) => id);

  // The answer to this is not looked at; that both rows are still there is checked below.
  await stranger.post('/wrong/book/batchDelete', { ids });
  for (const name of ['collect', 'uncollect']) expect((await stranger.post(`/wrong/book/${name}`, wrong)).code).toBe(0);
  expect((await stranger.get('/wrong/book/questionAttempts', { wrong_id: ids[0]! })).code).toBe(0);
  expect((await book()).total).toBe(2);

  // Taking out a question that is already out succeeds too, and so does putting in one that was
  // answered rightly.
  for (const [name, body, code] of [
    ['uncollect', wrong, 1],
    ['uncollect', wrong, 1],
    ['collect', right, 1],
  ] as const) {
    expect((await learner.post(`/wrong/book/${name}`, body)).code).toBe(code);
  }
  expect((await score()).all_questions!.map(({ is_collected }) => is_collected)).toEqual([0, 1, 1]);
  // A question that was never wrong comes in with a count of 0 and shows the right answer as the
  // learner's own. Both errors date from the same session, so the rows follow the order of its
  // questions.
  expect((await book()).list).toMatchObject([{ cnt: 1 }, { cnt: 0, mine: 'A', correct: 'A' }]);

  const running = await sitExam(learner, { mode: 'full', paper_id: 31 });
  // The id comes from the store, for an answer that has no verdict yet. Collecting it must fail,
  // because its row would show the key while the exam still runs.
  const [{ answerId }] = house.exams.store.entries(house.exams.store.own(learner.id, running.id)) as [Entry];
  expect((await learner.post('/wrong/book/collect', { answer_id: answerId })).code).toBe(0);

  await learner.post('/wrong/book/batchDelete', { ids: (await book()).list.map(({ id }) => id) });
  // The score and the number of answers belong to the exam and outlast the rows.
  expect([(await book()).total, (await score()).score]).toEqual([0, 5]);
  expect((await learner.get('/practice/stats')).data).toMatchObject({ answer_total: 3 });
  await finish(READING, 'B');
  // A new error after deletion starts again at 1; only `collect` brings the earlier ones back.
  expect((await book()).list).toMatchObject([{ cnt: 1 }]);
});
