/*
 * Exercises the result routes through a test server, from sitting an exam to what the learner
 * reads back: paper lists, scores, history, statistics and starred questions. Each test builds its
 * own room with `examRoom`, so sessions and clock are not shared between tests. Time moves by
 * `clock.pass`, and sessions that have run out are ended by the next request, not by the clock
 * itself. The later tests also look into the database, because the daily figures and the study
 * diary must agree with each other.
 */
import { describe, expect, it } from 'vitest';
import type { Listed } from '../../../contract/envelope';
import type {
  PaperRecords,
  PaperRow,
  PracticeFavoriteList,
  PracticeHistoryRow,
  PracticeStats,
  ScoreDetail,
} from '../../../contract/exam/results';
import type { LearningTodaySummary } from '../../../contract/statistics';
import { testPaperText } from '../../../scripts/content/papers/testPaper';
import { businessDay } from '../../clock';
import { testServer } from '../../testing';
import { finishExam, jlptPaperText, sitExam, TEST_PAPER, testPapers } from '../testExam';

const [REAL, MOCK] = [31, 32];
/**
 * The three modes differ in scope and in scoring: a full paper and a subject are counted in
 * points, a drill in questions.
 */
const full = (paper_id: number) => ({ mode: 'full', paper_id });
const reading = (paper_id: number) => ({ mode: 'subject', paper_id, section_code: 'reading' });
const DRILL = { mode: 'special', paper_id: REAL, section_code: 'reading' };

/**
 * The spread hands on the server's clock and house together with the helpers of the papers.
 * `stranger` is a second learner, for checking that nobody sees another's sessions or stars.
 */
async function examRoom() {
  const server = await testServer();
  const learner = server.learner();
  const papers = testPapers(server, [
    jlptPaperText(REAL, { source: 'real', year: 2025 }),
    jlptPaperText(MOCK),
    testPaperText,
  ]);
  const read = async <Data>(name: string, query = {}) => (await learner.get<Data>(`/practice/${name}`, query)).data;
  // Server and learner are bound first, so a test passes just the request and the answers.
  const finish = finishExam.bind(null, server, learner);
  return { ...server, ...papers, learner, stranger: server.learner(), read, finish };
}

describe('papers', () => {
  it('lists those that fit the filters, with how far the learner has come', async () => {
    const { learner, read, finish, clock } = await examRoom();
    await finish(full(REAL), 'A');
    await finish(full(MOCK), 'A');
    // This leaves the mock paper with a finished and a running full session; the running one
    // decides its status below.
    await sitExam(learner, full(MOCK));
    // A running subject does not touch the status of its paper: the test paper turns up under
    // neither `completed` nor `incomplete`.
    await sitExam(learner, { ...reading(TEST_PAPER), section_code: 'cloze' });
    const listed = async (query: object) =>
      (await read<Listed<PaperRow>>('paperList', query)).list.map((row) => row.paper_id);
    // A `%` has to be searched for literally, since as a wildcard it would match every title. A
    // year that is no number finds nothing instead of dropping the filter.
    const cases: [object, number[]][] = [
      [{ keyword: '', year: '', status_filter: 'all' }, [MOCK, TEST_PAPER, REAL]],
      [{ exam_type_id: 3, source_type: 'real' }, [REAL]],
      [{ source_type: 'mock_ai' }, []],
      [{ source_type: '阅读' }, [MOCK, REAL]],
      [{ keyword: 'jlpt', year: 2025, month: 7, difficulty: 3 }, [REAL]],
      [{ keyword: '%' }, []],
      [{ year: 'x' }, []],
      [{ status_filter: 'completed' }, [REAL]],
      [{ status_filter: 'incomplete' }, [MOCK]],
    ];
    for (const [query, ids] of cases) expect(await listed(query), JSON.stringify(query)).toEqual(ids);
    // Three papers in pages of two leave one for the second page, while `total` still counts all
    // three.
    expect(await read('paperList', { page: 2, page_size: 2 })).toMatchObject({
      total: 3,
      list: [{ source_type: 'real' }],
    });

    // An hour is longer than the 600 seconds the paper allows, so the running mock session is over
    // by the next request and its paper moves to `completed`.
    clock.pass({ hours: 1 });
    expect(await listed({ status_filter: 'completed' })).toEqual([MOCK, REAL]);
  });

  it('describes a paper with its problems, its pass mark and the past scores', async () => {
    const { read, finish } = await examRoom();
    // Twelve right answers cover the vocabulary section and leave reading blank. At 2 points each
    // they make 24 of 39, just above the 60 % line of 23.4.
    await finish(full(REAL), 'A'.repeat(12));
    expect(await read('paperDetail', { paper_id: REAL })).toMatchObject({
      paper_info: { exam_type_id: 3, total_q: 15, total_score: 39, duration_sec: 600, has_listening: 0 },
      sections: [{ section_code: 'vocab', q_count: 2, question_count: 12 }, { q_count: 1 }],
      past_scores: [{ date: '2026-12-01', score: 24, pass: true }],
    });
    // The total of 51 includes the 43.5 points that are not judged automatically; the pass mark is
    // 60 % of the remaining 7.5, which is 4.5.
    const gaokao = {
      paper_info: { total_score: 51 },
      pass_score: 4.5,
      sections: [2, 3, 1, 2].map((q_count) => ({ q_count })),
    };
    expect(await read('paperDetail', { paper_id: TEST_PAPER })).toMatchObject(gaokao);
  });

  it('numbers the attempts from the oldest, and tells no score of a running one', async () => {
    const { learner, read, finish } = await examRoom();
    await finish(full(TEST_PAPER), ['B', 'B', '', '', '', '译文']);
    // A finished subject is no attempt at the whole paper: the records below hold two rows, not
    // three.
    await finish({ ...reading(TEST_PAPER), section_code: 'cloze' }, 'B');
    const running = await sitExam(learner, { ...full(TEST_PAPER), section_code: 'cloze' });
    await running.answerInOrder(['B']);
    // Descending order turns the rows round but not their numbers, so the oldest attempt keeps
    // index 1.
    const { list } = await read<PaperRecords>('paperRecords', { paper_id: TEST_PAPER, order: 'desc' });
    // The running attempt shows how much is answered, but zero for score and accuracy and no
    // sections, as these would give away whether the answer was right. In the finished one, 1
    // right of 5 judged questions gives 20 %.
    expect(list).toMatchObject([
      {
        index: 2,
        is_latest: 1,
        finished: 0,
        section_code: 'cloze',
        answered: 1,
        total_q: 8,
        score: 0,
        accuracy: 0,
        sections: [],
      },
      {
        index: 1,
        is_latest: 0,
        finished: 1,
        date: '2026-12-01 04:01',
        answered: 3,
        score: 1.5,
        total_score: 7.5,
        accuracy: 20,
      },
    ]);
    // The two sections without judged questions are left out of a record.
    expect(list[1]!.sections.map(({ section_code }) => section_code)).toEqual(['listening', 'cloze']);
    expect((await running.get('sessionState')).data).toMatchObject({ score: 0, right_q: 0, answered_q: 1 });
    expect((await running.get('scoreDetail')).msg).toBe('session_not_finished');
  });
});

describe('the score', () => {
  it('keeps right, wrong, blank and unjudged apart', async () => {
    const { finish, stranger } = await examRoom();
    // Of the five judged questions three are right, one is wrong and one is blank; the sixth
    // answer is a translation, which gets no verdict.
    const exam = await finish(full(TEST_PAPER), ['B', 'B', '', 'C', 'いった', '译文']);
    const { data } = await exam.get<ScoreDetail>('scoreDetail', { with_all: 1 });
    // `wrong_count` adds the blank to the wrong answer, hence 2. Three right at 1.5 points make
    // 4.5 of 7.5, and 3 of 5 make 60 %. The blank is listed among the wrong questions but is not
    // collected in the error book.
    expect(data).toMatchObject({
      category: 'gaokao',
      total_q: 5,
      right_q: 3,
      wrong_count: 2,
      subjective_q: 3,
      accuracy: 60,
      score: 4.5,
      total_score: 7.5,
      grading_note: '翻译（3.5 分）、写作（40 分）未计入成绩，请对照参考答案自评；得分与合格线按客观题 7.5 分计算。',
      section_scores: [
        { blank_q: 0, score: 1.5 },
        { blank_q: 1, right_q: 2 },
        { is_subjective: 1, total_q: 0, score: null },
        { subjective_q: 2 },
      ],
      wrong_questions: [
        {
          question_no: 2,
          is_collected: 1,
          options: [{ is_correct: 1, is_mine: 0 }, { is_correct: 0, is_mine: 1 }, {}],
        },
        { question_no: 3, is_collected: 0, user_answer: '' },
      ],
    });
    // Five judged and three subjective questions make eight, each with an answer id of its own,
    // even where nothing was answered.
    expect(new Set(data.all_questions!.map(({ answer_id }) => answer_id)).size).toBe(8);
    expect(data.all_questions![5]).toMatchObject({ is_right: null, correct_answer: '重要的是每天坚持。' });
    expect((await exam.get('scoreDetail')).data).not.toHaveProperty('all_questions');
    // To another learner a foreign session looks like one that does not exist.
    for (const name of ['scoreDetail', 'sessionState']) {
      expect((await stranger.get(`/practice/${name}`, { session_id: exam.id })).msg).toBe('session_not_found');
    }
  });

  it("counts a subject by its section's points and a drill by its questions", async () => {
    const { finish } = await examRoom();
    // The same three answers, two of them right, are scored on two scales: 10 of 15 points in the
    // subject, 2 of 3 questions in the drill.
    const [subject, drill] = [await finish(reading(REAL), 'AAB'), await finish(DRILL, 'AAB')];
    const ownScale = expect.stringContaining('并非 JLPT 官方');
    expect((await subject.get('scoreDetail')).data).toMatchObject({
      score: 10,
      total_score: 15,
      section_name: '読解',
      grading_note: ownScale,
    });
    expect((await drill.get('scoreDetail')).data).toMatchObject({
      score: 2,
      total_score: 3,
      paper_title: 'JLPT N3 阅读专项训练',
    });
    // The session state gives a drill's score as a percentage, and 2 of 3 is cut to 66, not
    // rounded to 67.
    expect((await drill.get('sessionState')).data).toMatchObject({ score: 66, right_q: 2 });
  });
});

it('lists ended sessions and running subjects in the history, and ends none by looking', async () => {
  const { learner, read, finish, clock } = await examRoom();
  const real = await finish(full(REAL), 'AB');
  const drill = await finish(DRILL, 'A');
  // The long pause moves the sessions that follow into January 2027, on which the last filter case
  // depends.
  clock.pass({ days: 30, hours: 20 });
  const mock = await finish(full(MOCK), 'A');
  clock.pass({ minutes: 1 });
  const subject = await sitExam(learner, reading(MOCK));
  // Of these three just the subject may appear in the history; the running full paper and the
  // running drill must stay out.
  const running = [await sitExam(learner, full(REAL)), await sitExam(learner, DRILL), subject];
  const history = (query: object) => read<Listed<PracticeHistoryRow>>('history', query);

  expect((await history({})).list).toMatchObject([
    { session_id: subject.id, status: 'ongoing', mode: 'subject', section_code: 'reading', section_name: '読解' },
    { session_id: mock.id, exam_type: 'mock' },
    { session_id: drill.id, exam_type: '阅读', score: 33 },
    { session_id: real.id, exam_type: 'N3', answered_q: 2, right_q: 1, total_q: 15, used_sec: 60 },
  ]);
  // A subject belongs to the kind of its paper, so the running one is found under `mock`. The
  // total must follow the filter too, not just the rows.
  const cases: [object, { id: number }[]][] = [
    [{ mode: 'real' }, [real]],
    [{ mode: 'special' }, [drill]],
    [{ mode: 'mock', order: 'asc' }, [mock, subject]],
    [{ mode: 'other' }, []],
    // Half past midnight in China, and still the old year elsewhere.
    [{ year: 2027, month: 1 }, [subject, mock]],
  ];
  for (const [query, sessions] of cases) {
    const { list, total } = await history(query);
    expect([list.map((row) => row.session_id), total], JSON.stringify(query)).toEqual([
      sessions.map(({ id }) => id),
      sessions.length,
    ]);
  }
  // Reading the history must not hand in what is still running, so all three sessions can still be
  // opened.
  for (const exam of running) expect((await exam.get('sessionOngoing')).code).toBe(1);
});

it('adds up the times that the history gives its sessions', async () => {
  const { read, finish } = await examRoom();
  // A full paper is timed by its sitting, here one minute whatever the number of answers; the
  // subject with two answers adds 6 seconds.
  await finish(full(REAL), 'AAAAAAAAAAAAA');
  await finish(reading(MOCK), 'AB');
  expect((await read<PracticeStats>('stats')).total_cost_ms).toBe(60_000 + 6000);
});

it('adds answers up once, for figures and diary alike', async () => {
  const { learner, read, finish, clock, house } = await examRoom();
  // This paper is never handed in by the learner. Its time runs out during the eight days, and the
  // next request ends it with 1 right of 4.
  await (await sitExam(learner, full(REAL))).answerInOrder([...'ABBB']);
  clock.pass({ days: 8 });
  // Handing in a second time must not add the answers again.
  await (await finish(reading(MOCK), 'AB')).post('submit');
  // Blanks and the translation are not counted, so this paper adds a single answer.
  await finish(full(TEST_PAPER), ['B', '', '', '', '', '译文']);

  const week = await read<PracticeStats>('stats', { range: 'week', category: 'jlpt' });
  // Eight days ago lies in the week before, so 2 answers stand against 4, or -50 %, and an
  // accuracy of 50 against 25. One right on either side leaves `right_diff` at 0. A time change of
  // -99 % agrees with 6 seconds against the whole 600 of the paper that ran out.
  expect(week).toMatchObject({
    answer_total: 2,
    right_total: 1,
    avg_accuracy: 50,
    total_cost_ms: 6000,
    study_days: 1,
    wrong_total: 4,
    compare: { has_prev: 1, answer_pct: -50, accuracy_pp: 25, right_diff: 0, cost_pct: -99 },
    type_stats: [{ label: 'JLPT - 阅读', count: 2, right: 1 }],
  });
  expect([week.trend.length, week.trend.at(-1)]).toEqual([7, { date: '12-09', count: 2, accuracy: 50 }]);
  // The empty range means all. These ranges all reach back over both days, so 4, 2 and 1 answers
  // make 7 and no earlier period is left to compare with.
  for (const range of ['', 'month', 'halfyear', 'year']) {
    const stats = await read<PracticeStats>('stats', { range, category: 'all' });
    expect(stats).toMatchObject({
      answer_total: 7,
      study_days: 2,
      type_stats_classified_count: 7,
      compare: { has_prev: 0 },
    });
    // Grouping days into points or answers into sections must neither lose nor repeat one. For all
    // time the trend has 9 points here, for half a year 30 of six days each.
    for (const rows of [stats.trend, stats.type_stats]) expect(rows.reduce((sum, { count }) => sum + count, 0)).toBe(7);
  }
  // `wrong_total` follows the category, while `wrong_book_count` stays at the 4 of the whole error
  // book.
  expect(await read('stats', { category: 'gaokao' })).toMatchObject({
    answer_total: 1,
    wrong_total: 0,
    wrong_book_count: 4,
  });
  const diary = house.db
    .prepare(`SELECT day, SUM(amount) FROM study_event WHERE kind = 'answers' GROUP BY day`)
    .raw()
    .all();
  // The answers are booked on the days on which they were given: the four of the abandoned paper
  // stay on the first day although it ended on the ninth.
  expect(diary).toEqual([
    ['2026-12-01', 4],
    ['2026-12-09', 3],
  ]);
});

describe('an answer counts at once', () => {
  // Returns the room with a running exam, its first two questions and two readers, one for today's
  // summary and one for yesterday and today.
  async function diaryOf(request: object) {
    const room = await examRoom();
    const exam = await sitExam(room.learner, { ...request });
    const [first, second] = (await exam.questions()).list.map((row) => row.question_item_id) as [number, number];
    const today = async () => (await room.learner.get<LearningTodaySummary>('/learning/dashboard')).data.today;
    // Compares the trend with the diary on each call, so a test that asks for the counts also
    // checks that both stores agree.
    const days = async () => {
      const { trend } = await room.read<PracticeStats>('stats', { range: 'week' });
      const counts = trend.slice(-2).map(({ count }) => count);
      const diary = [-1, 0].map((day) =>
        room.house.studyEvents.sum(room.learner.id, 'answers', businessDay(room.clock, day)),
      );
      expect(diary).toEqual(counts);
      return counts;
    };
    return { ...room, exam, first, second, today, days };
  }

  it('on the day on which its question was first answered, however often it is changed, sent again or handed in', async () => {
    const { exam, first, second, today, days, clock } = await diaryOf(reading(REAL));
    // Five submissions for one question, one of them empty, still make one answer, judged by the
    // last text.
    for (const text of ['A', 'B', 'B', '', 'A']) await exam.answer(first, text);
    expect(await today()).toMatchObject({ answered: 1, right: 1, waiting: 0, accuracy: 100 });

    clock.pass({ days: 1 });
    // Changing yesterday's answer leaves today's figures alone: today counts just the second
    // question, which is right.
    await exam.answer(first, 'B');
    await exam.answer(second, 'A');
    expect(await today()).toMatchObject({ answered: 1, right: 1, accuracy: 100 });
    // The first round reads the counts before the hand-in, the second after it; both must be the
    // same.
    for (let time = 0; time < 2; time += 1) {
      expect(await days()).toEqual([1, 1]);
      await exam.post('submit');
    }
    expect(await today()).toMatchObject({ answered: 1, right: 1 });
  });

  it('but is neither right nor wrong before its paper is handed in', async () => {
    const { exam, read, today, days } = await diaryOf(full(REAL));
    await exam.answerInOrder(['A', 'B']);
    // In a full paper the verdict is held back: both answers are waiting, and the accuracy is null
    // rather than 0.
    expect(await today()).toMatchObject({ answered: 2, right: 0, waiting: 2, accuracy: null });
    expect(await days()).toEqual([0, 2]);
    expect(await read('stats')).toMatchObject({ answer_total: 2, right_total: 0, avg_accuracy: null, type_stats: [] });
    // The hand-in moves the two answers from waiting to judged without counting them anew, so 1 of
    // 2 gives 50 % and the days stay as they were.
    await exam.post('submit');
    expect(await today()).toMatchObject({ answered: 2, right: 1, waiting: 0, accuracy: 50 });
    expect(await days()).toEqual([0, 2]);
  });

  it('for yesterday where it had waited for the network over midnight, but for no day before its session', async () => {
    const { exam, first, second, days, clock, learner } = await diaryOf(reading(REAL));
    const send = (session_id: number, question_item_id: number, business_date: string) =>
      learner.post('/practice/answerSubmitV2', { session_id, question_item_id, user_answer: 'A', business_date });
    clock.pass({ days: 1 });
    // The session already existed yesterday, so that date is accepted and the answer goes to
    // yesterday.
    await send(exam.id, first, businessDay(clock, -1));
    // Two days ago lies before the session began, so this answer counts for today.
    await send(exam.id, second, businessDay(clock, -2));
    const other = await sitExam(learner, reading(MOCK));
    // This session began today, so yesterday is refused as its date. That makes one answer
    // yesterday and two today.
    await send(other.id, (await other.questions()).list[0]!.question_item_id, businessDay(clock, -1));
    expect(await days()).toEqual([1, 2]);
  });

  it('in one row a day, so that years of them cost no more than their days', async () => {
    const { clock, house, learner } = await diaryOf(reading(REAL));
    for (const paper of [REAL, MOCK]) {
      // Three answers on each of two days give two rows of 3, not six rows of 1.
      await (await sitExam(learner, reading(paper))).answerInOrder(['A', 'B', 'A']);
      clock.pass({ days: 1 });
    }
    const rows = house.db.prepare("SELECT amount FROM study_event WHERE kind = 'answers'").pluck().all();
    expect(rows).toEqual([3, 3]);
  });

  it('when its paper was begun on an earlier version of this server, at the hand-in', async () => {
    const { exam, today, house, learner } = await diaryOf(full(REAL));
    await exam.answerInOrder(['A', 'B']);
    // Emptying both tables and `counted_day` leaves two answers that no figure knows of; the
    // hand-in has to add them, once each, to figures and diary.
    house.db.exec('DELETE FROM exam_day; DELETE FROM study_event; UPDATE exam_answer SET counted_day = NULL');
    await exam.post('submit');
    expect(await today()).toMatchObject({ answered: 2, right: 1, waiting: 0 });
    expect(house.studyEvents.sum(learner.id, 'answers')).toBe(2);
  });
});

it('finds a starred question, and opens it only in a session that has ended', async () => {
  const { learner, stranger, read, itemId } = await examRoom();
  const [exam, drill] = [await sitExam(learner, full(MOCK)), await sitExam(learner, DRILL)];
  // The title sent along is ignored; the list shows the one of the paper.
  await exam.post('favoriteAdd', { question_item_id: itemId('v3', MOCK), exam_title: 'made up' });
  await drill.post('favoriteAdd', { question_item_id: itemId('r2') });
  await drill.post('submit');
  const favorites = (query: object) => read<PracticeFavoriteList>('favoriteList', query);

  const all = await favorites({ keyword: '' });
  expect(all).toMatchObject({ total: 2, paper_count: 2 });
  // Newest first. In the drill the question is number 2, but its number on the paper is 14, after
  // 12 vocabulary questions. The mock session is still running, so its question has no detail to
  // open.
  expect(all.list).toMatchObject([
    {
      source_type: 'special',
      display_question_no: 14,
      can_view_detail: 1,
      detail_context: { session_id: drill.id, question_no: 2 },
    },
    {
      display_title: expect.stringContaining('第32卷'),
      question_type_label: '文字词汇',
      can_view_detail: 0,
      detail_context: null,
    },
  ]);
  // The underscore, like the percent sign, must match only itself. A question starred in a drill
  // counts as `special` even though its paper is a real one, so `real` finds nothing.
  const cases: [object, number][] = [
    [{ keyword: '問い32のv3' }, 1],
    [{ keyword: '_' }, 0],
    [{ category: 'jlpt', source_type: 'mock' }, 1],
    [{ source_type: 'real' }, 0],
    [{ category: 'other' }, 0],
  ];
  for (const [query, count] of cases)
    expect(await favorites(query), JSON.stringify(query)).toMatchObject({ total: count, paper_count: count });
  expect((await stranger.get('/practice/favoriteList')).data).toMatchObject({ total: 0 });

  await learner.post('/practice/favoriteRemove', { ids: all.list.map(({ id }) => id) });
  await drill.post('favoriteAdd', { question_item_id: itemId('r2') });
  // Starring a question again after removal makes a new entry with a higher id instead of reviving
  // the old one.
  expect((await favorites({})).list.map(({ id }) => id > all.list[0]!.id)).toEqual([true]);
});
