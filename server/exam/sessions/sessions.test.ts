/*
 * Tests practice sessions from start to result, mostly through the same routes that the app calls,
 * with a look into the store or the database where a reply doesn't show enough. Each test opens
 * its own room with a server, two learners and a clock that moves only when told, so deadlines and
 * waiting times are exact. The usual path is to sit an exam, answer, let time pass or offer a
 * changed paper, and then compare what the pages read or what was scored. Replies carry code 1 for
 * success and 0 with a message for a refusal.
 */
import { describe, expect, it } from 'vitest';
import type { AnswerReceipt, OpenExplanation } from '../../../contract/exam/session';
import { testPaperText, withOptionsReversed } from '../../../scripts/content/papers/testPaper';
import { openHouse } from '../../house';
import { sha256 } from '../../sha256';
import { type Caller, testServer } from '../../testing';
import { jlptPaperText, sitExam, TEST_PAPER, testPapers } from '../testExam';
import { storedResult } from './sessionStore';

/**
 * The two requests that most tests start from: the whole test paper, and only its gaps. The second
 * names its section language_use, which the server reads as cloze, so every use of it also passes
 * through the renaming of sections.
 */
const FULL = { mode: 'full', paper_id: String(TEST_PAPER), section_code: '' };
const CLOZE = { ...FULL, mode: 'subject', section_code: 'language_use' };

/**
 * Opens a fresh server, so sessions of one test can't be seen by another. The result comes
 * straight from the learner's session in the store, because the hand-in reply leaves out blanks,
 * points and the time used.
 */
async function examRoom(texts?: string[]) {
  const server = await testServer();
  const learner = server.learner();
  const resultOf = (id: number) => storedResult(server.house.exams.store.own(learner.id, id));
  return { ...server, ...testPapers(server, texts), learner, stranger: server.learner(), resultOf };
}

describe('starting and finding a session', () => {
  it('times a whole paper, takes family and year from it, and stands at the named section', async () => {
    const { learner, clock } = await examRoom();
    const exam = await sitExam(learner, {
      ...FULL,
      section_code: 'essay',
      source: 'jlpt',
      level: 'N1',
      exam_type_id: '',
    });
    // The request claims jlpt and N1, but the paper is a gaokao one and decides. The section
    // "essay" is found as writing, whose first question is number 7 of 8.
    const head = { source: 'gaokao', level: '', paper_year: 2025, total_q: 8, duration_sec: 1800 };
    expect(exam.record).toMatchObject({ ...head, section_code: 'writing', current_question_no: 7 });

    clock.pass({ minutes: 10 });
    await exam.post('jumpQuestion', { target_question_no: 3 });
    await exam.answerInOrder(['B']);
    // Answering question 1 doesn't move the position, which stays at 3 after the jump. Of the 1800
    // seconds ten minutes are gone, which leaves 1200. Both ways back, starting again and asking
    // for the ongoing session, must lead to the same id.
    const resumed = {
      session_id: exam.id,
      section_code: 'cloze',
      current_question_no: 3,
      answered_q: 1,
      time_left_sec: 1200,
    };
    expect((await sitExam(learner, FULL)).record).toMatchObject(resumed);
    expect((await learner.get('/practice/sessionOngoing', { ...FULL, session_id: '' })).data).toMatchObject(resumed);
  });

  it("keeps the paper's numbers in a subject, by whichever name it is asked for", async () => {
    const { learner } = await examRoom();
    expect(await learner.get('/practice/sessionOngoing', CLOZE)).toMatchObject({ code: 1, data: {} });
    const exam = await sitExam(learner, CLOZE);
    expect(exam.record).toMatchObject({
      section_code: 'cloze',
      current_question_no: 3,
      duration_sec: 0,
      expires_at: null,
    });
    // The numbers stay those of the whole paper, so the list begins at 3 and not at 1. A jump to 6
    // is refused below because that question lies outside this section, although the paper has it.
    expect((await exam.questions({ section_code: 'language' })).list.map((row) => row.question_no)).toEqual([3, 4, 5]);
    expect((await sitExam(learner, { ...CLOZE, section_code: 'cloze' })).id).toBe(exam.id);
    expect((await sitExam(learner, { ...CLOZE, section_code: 'writing' })).id).not.toBe(exam.id);
    expect((await exam.post('jumpQuestion', { target_question_no: 6 })).msg).toBe('target_question_not_found');
  });

  it.each([
    [{ ...FULL, section_code: 'vocab' }, 'section_not_found'],
    [{ ...CLOZE, section_code: '' }, 'section_not_found'],
    [{ ...FULL, paper_id: '1 OR 1' }, '试卷不存在或已下架'],
    [{ ...FULL, mode: 'review' }, '不支持的练习模式'],
    [{ mode: 'special', source: 'jlpt', section_code: 'vocab' }, '请先选择考试类型'],
    [{ mode: 'special', level: 'N2', section_code: 'vocab' }, 'section_not_found'],
    [{ mode: 'special', source: 'kaoyan', section_code: 'writing' }, 'special_kaoyan_writing_unavailable'],
  ])('refuses to start %o', async (request, msg) => {
    const { learner } = await examRoom();
    expect(await learner.post('/practice/sessionStart', request)).toMatchObject({ code: 0, msg });
  });

  it('resumes a session by its id only for the page that it belongs to', async () => {
    const { learner } = await examRoom();
    const [subject, full] = [await sitExam(learner, CLOZE), await sitExam(learner, FULL)];
    // Gives only the message of the reply. An empty one means that the page got its session.
    const refusal = async (exam: typeof full, query: object) => (await exam.get('sessionOngoing', query)).msg;
    expect(await refusal(subject, { paper_id: '', mode: '', section_code: '' })).toBe('');
    expect(await refusal(subject, { paper_id: 7 })).toBe('session_paper_mismatch');
    expect(await refusal(subject, { mode: 'full' })).toBe('session_mode_mismatch');
    expect(await refusal(subject, { section_code: 'reading' })).toBe('session_section_mismatch');
    // A section is no mismatch for a whole paper, which contains them all. For a subject the same
    // query is refused, one line above.
    expect(await refusal(full, { section_code: 'reading' })).toBe('');
    expect(await refusal(full, { session_id: 'x' })).toBe('session_not_found');
  });
});

describe('answers and the end', () => {
  it('judges choices and gaps by the newest answer, keeps texts unjudged, and hands in once', async () => {
    const { learner, clock, itemId, resultOf } = await examRoom();
    const exam = await sitExam(learner, FULL);
    const essay = '<b>町</b>\n😀'.repeat(200);
    // The answers go to questions 1 to 7 in order. The fifth has spaces around it, one of them
    // full-width, and must still count as right. The essay carries markup, line breaks and an
    // emoji, and must come back unchanged.
    await exam.answerInOrder(['A', 'A', 'B', 'Z', '　行った ', '译文', essay]);
    // Two answers are replaced before the end: question 1 from wrong to right, and question 3 from
    // right to blank. The tally below holds only if the newest answer is judged.
    await exam.answer(itemId('meeting-time'), 'B');
    await exam.answer(itemId('rain-but'), '');
    expect((await exam.answer(itemId('town'), '字'.repeat(10_001))).code).toBe(0);
    expect((await exam.answer(1, 'A')).msg).toBe('question_not_in_session');
    expect((await exam.post('markToggle', { question_item_id: itemId('went'), is_marked: 1 })).data).toEqual({
      is_marked: 1,
    });

    clock.pass({ minutes: 2 });
    await exam.post('submit');
    clock.pass({ hours: 1 });
    expect((await exam.post('submit')).code).toBe(1);
    // Right are 1, 2 and 5, wrong is 4 with its Z, and blank is 3, which makes five judged
    // questions. The translation and the two essays count as subjective. The time is 120 seconds
    // although the second hand-in came an hour later, so that one changed nothing.
    const tally = { right: 3, wrong: 1, blank: 1, score: 4.5, fullScore: 7.5, subjective: 3, usedSec: 120 };
    expect(resultOf(exam.id)).toMatchObject(tally);
    expect((await exam.answer(itemId('rain-but'), 'B')).msg).toBe('session_not_ongoing');
    const { list, correct_answers } = await exam.questions();
    expect([list[4]!.is_marked, list[6]!.user_answer]).toEqual([1, essay]);
    // Questions 7 and 8 are missing because essays have no correct answer in this list. The
    // translation is there with its model, though it isn't judged.
    expect(correct_answers).toEqual({ 1: 'B', 2: 'A', 3: 'B', 4: 'C', 5: '行った / いった', 6: '重要的是每天坚持。' });
  });

  it('keeps of a choice no more than its letter needs, whatever a program sends', async () => {
    const { learner, itemId } = await examRoom();
    const exam = await sitExam(learner, FULL);
    // The overlong answer is accepted and cut to ten characters, not refused. A text is treated
    // differently: one of 10,001 characters is turned down in the test above.
    expect((await exam.answer(itemId('rain-but'), '字'.repeat(10_000))).code).toBe(1);
    expect((await exam.questions()).list[2]!.user_answer).toBe('字'.repeat(10));
  });

  it('lets the oldest papers go, and starts the next one, when a learner has 200 MB of them', async () => {
    const { learner, house, itemId } = await examRoom();
    const ids: number[] = [];
    for (let count = 0; count < 3; count++) {
      const exam = await sitExam(learner, FULL);
      await exam.answerInOrder(['', '', '', '', '', '', '字'.repeat(10_000)]);
      await exam.post('submit');
      ids.push(exam.id);
    }
    const kept = () => house.db.prepare('SELECT id FROM exam_session ORDER BY id').pluck().all();
    const sizes = house.db.prepare<[], number>('SELECT bytes FROM exam_session').pluck().all();
    // Each character of the long essay takes three bytes in UTF-8, so 10,000 of them alone make
    // 30,000. The sums below rely on this lower bound.
    expect(Math.min(...sizes)).toBeGreaterThan(30_000);

    // The second paper now lies 40,000 bytes under the limit of 200 * 1048576. With the first and
    // the third, each above 30,000, the sum is over it, and without the first it fits again. So
    // exactly one paper has to go, and it is the oldest.
    house.db.prepare('UPDATE exam_session SET bytes = 200 * 1048576 - 40000 WHERE id = ?').run(ids[1]);
    const next = await sitExam(learner, FULL);
    expect(kept()).toEqual([...ids.slice(1), next.id]);

    // So they do for a text that comes after the end, be it of the oldest one.
    const late = { session_id: ids[1], question_item_id: itemId('habit'), user_answer: '字'.repeat(10_000) };
    // Now the third paper alone fills the limit while the late text goes to the older second one.
    // The paper being written to must stay, so the newer one is dropped, and the running session
    // stays as well.
    house.db.prepare('UPDATE exam_session SET bytes = 200 * 1048576 WHERE id = ?').run(ids[2]);
    expect((await learner.post('/practice/answerSubmitV2', late)).code).toBe(1);
    expect(kept()).toEqual([ids[1], next.id]);
  });

  it('takes answers for five seconds after the deadline, and has then ended at the deadline', async () => {
    const { learner, clock, itemId, resultOf } = await examRoom();
    const exam = await sitExam(learner, FULL);
    // Exactly at the end of the grace, 1805 seconds after the start, an answer still counts. One
    // second later answers and jumps are refused, while the hand-in still succeeds.
    clock.pass({ minutes: 30, seconds: 5 });
    expect((await exam.answer(itemId('meeting-time'), 'B')).code).toBe(1);
    clock.pass({ seconds: 1 });
    expect((await exam.answer(itemId('rain-but'), 'B')).msg).toBe('session_expired');
    expect((await exam.post('jumpQuestion', { target_question_no: 2 })).msg).toBe('session_expired');
    expect((await exam.get('sessionContentRevision')).data).toMatchObject({ status: 'finished' });
    expect((await learner.get('/practice/sessionOngoing', FULL)).data).toEqual({});
    expect((await exam.post('submit')).code).toBe(1);
    // The time used is 1800 and not 1805 or 1806, because the session ends at its deadline
    // whatever came in during the grace. One right answer out of five judged questions leaves four
    // blank.
    expect(resultOf(exam.id)).toMatchObject({ right: 1, blank: 4, usedSec: 1800 });
  });

  it('has the same revision after a restart, and scores a paper that was left alone', async () => {
    const { learner, clock, house, resultOf } = await examRoom();
    const exam = await sitExam(learner, FULL);
    await exam.answerInOrder(['B']);
    // A second house on the same database stands for the restart. It has to work out the same
    // revision from what is stored, or each restart would make the phones load their questions
    // again.
    const { exams } = openHouse(house.settings, clock, house.db);
    const { content_revision } = await exam.questions();
    expect(exams.views.revision(exams.store.own(learner.id, exam.id))).toMatchObject({ content_revision });
    clock.pass({ days: 3 });
    // Nobody handed this paper in or asked for it during the three days. Settling the learner's
    // sessions is what ends and scores it, and the time stops at the deadline.
    exams.sessions.settle(learner.id);
    expect(resultOf(exam.id)).toMatchObject({ right: 1, usedSec: 1800 });
  });
});

describe('what is kept from a learner', () => {
  it('gives nothing of a running exam away, and all of it after the hand-in', async () => {
    const { learner, itemId } = await examRoom();
    const exam = await sitExam(learner, FULL);
    // The answers are chosen so that none of them is a text looked for below. A correct one would
    // come back as the learner's own answer and look like a leak.
    await exam.answerInOrder(['A', 'A', 'A', 'A', 'x', 'x']);
    // Gathers the whole list and, for six questions, both replies that can explain them. Refusals
    // are included, so a text that slipped into an error would be found too.
    const told = async () => {
      const answers = [await exam.get('sessionQuestions')];
      for (const name of ['meeting-time', 'meeting-place', 'rain-but', 'went', 'habit', 'note']) {
        const query = { question_item_id: itemId(name) };
        answers.push(await exam.get('questionExplanation', query), await exam.get('subjectClozeAnswer', query));
      }
      return JSON.stringify(answers);
    };
    const secrets = ['場所は二階', '三階です', '转折', '行った', '每天坚持', '電車が止まった', '写明迟到', '然而比赛'];
    const running = await told();
    expect(running).toContain('submit_required');
    expect(secrets.filter((secret) => running.includes(secret))).toEqual([]);
    await exam.post('submit');
    const ended = await told();
    // The same texts must all appear once the exam has ended. Without this, a misspelt one would
    // pass the first check for ever, as it could never be found.
    expect(secrets.filter((secret) => !ended.includes(secret))).toEqual([]);
    expect(ended).toContain('writing_not_supported');
  });

  it('explains a question of a subject once it is answered', async () => {
    const { learner, itemId } = await examRoom();
    const exam = await sitExam(learner, CLOZE);
    const query = { question_item_id: itemId('rain-until') };
    expect((await exam.get('questionExplanation', query)).data).toMatchObject({ lock_reason: 'answer_required' });
    expect((await exam.get('subjectClozeAnswer', query)).code).toBe(0);
    await exam.answer(query.question_item_id, 'A');
    expect((await exam.get('subjectClozeAnswer', query)).data).toMatchObject({
      correct_answer: 'C',
      user_answer: 'A',
      question_no: 4,
    });
    const { data } = await exam.get<OpenExplanation>('questionExplanation', query);
    expect(data).toMatchObject({
      locked: false,
      paper_id: TEST_PAPER,
      question_no: 4,
      answer: { correct_answer: 'C' },
    });
    // Answering opens the key of that one question only through the two calls above. The list of a
    // running subject still holds no correct answers.
    expect((await exam.questions()).correct_answers).toEqual({});
    expect((await exam.get('questionExplanation', { question_item_id: itemId('habit') })).msg).toBe(
      'question_not_in_session',
    );
  });

  it("lets nobody read or change another learner's session or favourites", async () => {
    const { learner, stranger, itemId } = await examRoom();
    const exam = await sitExam(learner, CLOZE);
    const question_item_id = itemId('rain-but');
    await exam.answer(question_item_id, 'B');
    const { favorite_id } = (await exam.post('favoriteAdd', { question_item_id })).data as { favorite_id: number };
    // One body with the fields for every route below, and with ids that really exist. What stops
    // the stranger can therefore only be the owner of the session, and the reply is the same as
    // for a session that doesn't exist.
    const call = { session_id: exam.id, question_item_id, user_answer: 'C', is_marked: 1, target_question_no: 4 };
    for (const name of [
      'sessionOngoing',
      'sessionQuestions',
      'sessionContentRevision',
      'questionExplanation',
      'subjectClozeAnswer',
    ]) {
      expect(await stranger.get(`/practice/${name}`, call)).toMatchObject({ msg: 'session_not_found', data: null });
    }
    for (const name of ['answerSubmitV2', 'jumpQuestion', 'markToggle', 'favoriteAdd', 'submit']) {
      expect((await stranger.post(`/practice/${name}`, call)).msg).toBe('session_not_found');
    }
    // The reply to this isn't looked at. That the favourite survived shows in the next line, where
    // adding it again returns the old id and not a new one.
    await stranger.post('/practice/favoriteRemove', { id: favorite_id, ids: [favorite_id], question_item_id });
    expect((await exam.post('favoriteAdd', { question_item_id })).data).toEqual({ is_favorited: 1, favorite_id });
    expect((await exam.questions()).list[0]).toMatchObject({ user_answer: 'B', is_marked: 0, favorite_id });

    await exam.post('favoriteRemove', { question_item_id });
    // Removing what is already gone counts as success, so a repeated request does no harm.
    expect((await exam.post('favoriteRemove', { id: favorite_id })).data).toEqual({ is_favorited: 0 });
    expect((await exam.questions()).list[0]).toMatchObject({ is_favorited: 0 });
  });
});

describe('a paper that changes', () => {
  // Cuts the first question out of the paper, up to the next blank line. The s flag lets the dot
  // cross line ends, and the lazy match stops at the first blank line, so the following questions
  // stay but move up by one number.
  const withoutFirst = testPaperText.replace(/\? meeting-time.*?\n\n/s, '');

  it('keeps answers and position with their questions, and takes an answer to a removed one without scoring it', async () => {
    const { learner, offer, itemId, resultOf } = await examRoom();
    const exam = await sitExam(learner, FULL);
    const [removed, kept] = [itemId('meeting-time'), itemId('rain-but')];
    await exam.answer(kept, 'B');
    await exam.post('jumpQuestion', { target_question_no: 3 });
    const before = await exam.questions();

    offer([withoutFirst]);
    const { data } = await exam.get<{ content_revision: string }>('sessionContentRevision');
    // The learner stood at question 3. With the first question gone that same question is number
    // 2, and the position follows the question, not the number.
    expect(data).toMatchObject({ status: 'ongoing', current_question_no: 2 });
    expect(data.content_revision).not.toBe(before.content_revision);
    expect((await exam.questions()).list[1]).toMatchObject({
      question_item_id: kept,
      question_no: 2,
      user_answer: 'B',
    });
    const jump = async (question_item_id: number) =>
      (await exam.post('jumpQuestion', { question_item_id, target_question_no: 3 })).data;
    // The page still sends its old number 3 both times. For a question that is still there the id
    // wins and gives 2. The removed one can't be found by its id, so the number decides.
    expect([await jump(kept), await jump(removed)]).toEqual([{ current_question_no: 2 }, { current_question_no: 3 }]);
    expect((await exam.answer(removed, 'B')).code).toBe(1);
    await exam.post('submit');
    // Four judged questions are left, one right and three blank. The answer to the removed
    // question would have been right, but it adds nothing; otherwise two would be counted.
    expect(resultOf(exam.id)).toMatchObject({ right: 1, blank: 3 });
  });

  it('reloads only those whose own questions changed, and leaves ended sessions as they were', async () => {
    const { learner, offer, itemId } = await examRoom();
    const [subject, ended] = [await sitExam(learner, CLOZE), await sitExam(learner, FULL)];
    await ended.post('submit');
    const [{ content_revision }, asEnded] = [await subject.questions(), await ended.questions()];
    const question_item_id = itemId('meeting-time');

    // The remark and the changed option lie outside the gaps, so the revision of the subject must
    // stay the same. A revision taken from the whole text of the paper would fail here.
    offer([`// A remark.\n${testPaperText.replace('+ 四時', '+ 五時')}`]);
    expect((await subject.get('sessionContentRevision')).data).toMatchObject({ content_revision });
    // Removes the cloze section up to the heading of the translation. The paper is still offered,
    // hence section_empty; with no paper at all, below, the refusal is another one. The hand-in
    // works even then.
    offer([testPaperText.replace(/# cloze.*(?=# translation)/s, '')]);
    expect((await subject.get('sessionQuestions')).msg).toBe('section_empty');
    offer([]);
    expect((await subject.get('sessionQuestions')).msg).toBe('paper_content_unavailable');
    expect((await subject.post('submit')).code).toBe(1);
    // The ended session is compared whole with the reply from before the changes. It must show the
    // questions as they were at its end, even when its paper is no longer offered.
    expect(await ended.questions()).toEqual(asEnded);
    expect((await ended.get('questionExplanation', { question_item_id })).data).toMatchObject({ locked: false });
  });
});

describe('the letter of an option', () => {
  /** A learner who has the questions in sight, and chose しかし for the first gap. */
  async function atTheGaps() {
    const room = await examRoom();
    const exam = await sitExam(room.learner, CLOZE);
    // Turns the stored letter back into the text of its option, so the tests compare meanings and
    // not letters. An answer that matches no option, such as a filled gap or an empty one, is
    // given as it stands. Reading a named section also counts as showing its options, which
    // matters in the second test.
    const read = async () => {
      const { list } = await exam.questions({ section_code: 'cloze' });
      return list.map(({ option_list_id, options, user_answer }) => ({
        option_list_id,
        chosen: options.find(({ key }) => key === user_answer)?.text ?? user_answer,
      }));
    };
    const [first, second] = await read();
    const [but, until] = [room.itemId('rain-but'), room.itemId('rain-until')];
    await exam.answer(but, 'B', { option_list_id: first!.option_list_id });
    return { ...room, exam, read, but, until, shown: second!.option_list_id };
  }

  it('keeps its meaning when the options change places, also in an answer that comes from a page with the old order', async () => {
    const { exam, offer, read, until, shown, resultOf } = await atTheGaps();
    offer([testPaperText], withOptionsReversed);
    // The letter C comes with the id of the list from before the reversal, where it meant まで. The
    // answer is stored by that meaning and shown under whatever letter the option has now.
    await exam.answer(until, 'C', { option_list_id: shown });
    expect((await read()).map(({ chosen }) => chosen)).toEqual(['しかし', 'まで', '']);
    await exam.post('submit');
    expect(resultOf(exam.id)).toMatchObject({ right: 2, wrong: 0 });
    expect((await read())[0]).toMatchObject({ chosen: 'しかし' });
  });

  it('is read by what was last shown, when the page of an older version sends nothing else', async () => {
    const { exam, offer, read, until } = await atTheGaps();
    offer([testPaperText], withOptionsReversed);
    // That page notices the correction, and asks for the whole paper before it sends what waits.
    await exam.questions();
    // Listing the whole paper doesn't count as showing options, so this C is still read in the old
    // order and gives まで. The read that follows asks for the cloze section and thereby notes the
    // new order. That is why the same letter means より the second time.
    await exam.answer(until, 'C');
    expect((await read())[1]).toMatchObject({ chosen: 'まで' });
    await exam.answer(until, 'C');
    expect((await read())[1]).toMatchObject({ chosen: 'より' });
  });

  // In the first case two option lines are replaced by two, and the choice follows the new
  // wording. In the second they give way to a single one, and the choice becomes empty; it must
  // not pass to けれども, which the learner never chose.
  it.each([
    ['mended', '- だから | 表示因果。\n+ しかしながら', 'しかしながら'],
    ['withdrawn', '+ けれども', ''],
  ])('follows an option that was %s', async (_, options, chosen) => {
    const { offer, read } = await atTheGaps();
    offer([testPaperText.replace(/- だから.*\n\+ しかし/, options)]);
    expect((await read())[0]).toMatchObject({ chosen });
  });
});

it('keeps the last answer of a phone, however long it took, and of two phones the later one', async () => {
  const { learner, clock, house, itemId, caller } = await examRoom();
  const exam = await sitExam(learner, CLOZE);
  const tablet = caller(house.sessions.begin(learner.id, { type: 'mobile', device: 'Tablet', ip: '' }));
  const question_item_id = itemId('rain-but');
  // Each step holds what happens, the phone, the letter, how many milliseconds it claims to have
  // waited, and the letter that must be stored afterwards. A letter that loses is still received
  // with code 1, but reported as outdated.
  const steps: [string, Caller, string, number, string][] = [
    ['the first answer, 3 s on its way', learner, 'A', 0, 'A'],
    ['the correction, which has waited for it', learner, 'B', 2900, 'B'],
    ['a letter that the tablet took before', tablet, 'C', 60_000, 'B'],
    ['one that it takes now', tablet, 'D', 0, 'D'],
    ['one that claims to be older than the session', learner, 'A', 1e12, 'D'],
  ];
  clock.pass({ minutes: 10 });
  for (const [what, phone, user_answer, waited_ms, kept] of steps) {
    const sent = { session_id: exam.id, question_item_id, user_answer, waited_ms };
    const answer = await phone.post('/practice/answerSubmitV2', sent);
    expect(answer, what).toMatchObject({ code: 1, data: { is_outdated: Number(kept !== user_answer) } });
    expect((await exam.questions()).list[0]!.user_answer, what).toBe(kept);
    clock.pass({ ms: 100 });
  }
});

it('takes a text in place of one that its page has seen, and of a late one keeps both', async () => {
  const { learner, clock, house, itemId, caller, resultOf } = await examRoom();
  const exam = await sitExam(learner, FULL);
  const tablet = caller(house.sessions.begin(learner.id, { type: 'mobile', device: 'Tablet', ip: '' }));
  const town = itemId('town');
  // Sends a text and returns the receipt together with what is stored afterwards, read anew
  // through the question list. The rest of the body says what the page knew: the text it started
  // from, how long it waited, or nothing.
  const write = async (phone: Caller, user_answer: string, rest: object, item = town) => {
    const sent = { session_id: exam.id, question_item_id: item, user_answer, ...rest };
    const { data } = await phone.post<AnswerReceipt>('/practice/answerSubmitV2', sent);
    const { list } = await exam.questions();
    return [data, list.find((row) => row.question_item_id === item)!.user_answer];
  };
  // A page names the text that it goes on from by its hash. The server can then compare it with
  // the stored one without getting the whole text again.
  const after = (text: string) => ({ continues: sha256(text) });
  // The last member, where given, is the stored text that the phone hadn't seen and gets back, so
  // that the learner can choose. The stored text then stays. The emptied field is the exception:
  // it is only reported as outdated, because dropping it loses no words.
  const steps: [string, Caller, string, object, string, string?][] = [
    ['the first text', learner, '春', after(''), '春'],
    ['the next one, of a phone that has not heard of the first', learner, '春夏', after(''), '春夏'],
    ['one that another phone continues', tablet, '春夏秋', after('春夏'), '春夏秋'],
    [
      'one that the first phone continues without having seen that',
      learner,
      '春夏冬',
      after('春夏'),
      '春夏秋',
      '春夏秋',
    ],
    ['one of which nobody knows what it continues', learner, '冬', { continues: '' }, '春夏秋', '春夏秋'],
    ['an emptied field', learner, '', after('春夏'), '春夏秋'],
    ['one that was chosen', learner, '春夏冬', after('春夏秋'), '春夏冬'],
    ['one of a page that was loaded before', tablet, '雪', {}, '雪'],
  ];
  for (const [what, phone, text, rest, kept, unseen] of steps) {
    const receipt = unseen ? { is_outdated: 0, unseen_text: unseen } : { is_outdated: Number(kept !== text) };
    expect(await write(phone, text, rest), what).toEqual([receipt, kept]);
  }

  const habit = itemId('habit');
  await write(tablet, '译', after(''), habit);

  clock.pass({ hours: 5 });
  // Five hours after the start, a wait of 4.6 hours puts the writing at 24 minutes, before the
  // deadline at 30. Such a text is still taken, although the session has long ended.
  const late = { waited_ms: 4.6 * 3_600_000, ...after('春夏冬') };
  // The text doesn't go on from the stored 雪, and after the end nobody is asked to choose, so both
  // are kept with a blank line between. It is sent twice because a phone without a reply tries
  // again; the second time must not add it once more.
  for (let times = 0; times < 2; times++) expect((await write(learner, '雨', late))[1]).toBe('雪\n\n雨');
  // Both phones have gone on from the same text, without a network.
  for (const [phone, text, kept] of [
    [learner, '译文', '译文'],
    [tablet, '译成', '译文\n\n译成'],
    [learner, '译文。', '译文\n\n译成\n\n译文。'],
  ] as const)
    expect((await write(phone, text, { ...late, ...after('译') }, habit))[1]).toBe(kept);
  expect(resultOf(exam.id)).toMatchObject({ subjectiveAnswered: 2, usedSec: 1800 });
  // A choice is refused after the end even with a wait that reaches back before the deadline. A
  // text that waited only 4 hours was written one hour after the start, past the deadline, and is
  // refused too.
  for (const [name, waited_ms] of [
    ['rain-but', late.waited_ms],
    ['town', 4 * 3_600_000],
  ] as const)
    expect((await exam.answer(itemId(name), 'B', { waited_ms })).msg).toBe('session_expired');
});

describe('drills', () => {
  const jlpt = [31, 32, 33].map((id) => jlptPaperText(id));

  it('draws ten questions of every kind of problem, new ones first and then those drawn longest ago', async () => {
    const { learner } = await examRoom(jlpt);
    const drawn: number[][] = [];
    for (let count = 0; count < 4; count++) {
      const drill = await sitExam(learner, { mode: 'special', paper_id: '', level: 'N3', section_code: 'vocabulary' });
      const { list, correct_answers } = await drill.questions();
      expect(drill.record).toMatchObject({ paper_id: 0, paper_title: 'JLPT N3 文字词汇专项训练', duration_sec: 0 });
      expect(list.map((row) => row.question_no)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10]);
      expect(new Set(list.map((row) => row.section_id))).toEqual(new Set([drill.record.entry_section_id]));
      expect(Object.keys(correct_answers)).toHaveLength(10);
      if (count === 0) expect(list.filter((row) => row.set_title.startsWith('問題2'))).toHaveLength(5);
      drawn.push(list.map((row) => row.question_item_id));
    }
    // The three papers hold 36 such questions in all. Three drills use up 30 without a repeat, so
    // the fourth gets the last 6 and fills up with 4 from the first drill, the one drawn longest
    // ago.
    expect(new Set(drawn.slice(0, 3).flat()).size).toBe(30);
    expect(drawn[3]!.filter((id) => drawn[0]!.includes(id))).toHaveLength(4);
    expect(new Set(drawn.flat()).size).toBe(36);
  });

  it('takes the questions of a passage together, and the whole section of a named paper', async () => {
    const { learner } = await examRoom(jlpt);
    const reading = { mode: 'special', exam_type_id: 3, section_code: 'reading' };
    const drill = await sitExam(learner, reading);
    const { list } = await drill.questions();
    const names = list.map((row) => row.item_stem.slice(-2)).join('');
    // The end of each stem names its place: r1 and r2 share a passage, r3 stands alone. Five such
    // units are drawn, so the number of questions varies, but r1 never comes without r2.
    expect(names).toMatch(/^(r1r2|r3){5}$/);
    await drill.answerInOrder(['A']);
    const explained = await drill.get('questionExplanation', { question_item_id: list[0]!.question_item_id });
    expect(explained.data).toMatchObject({ paper_id: 0, question_no: 1, locked: false });

    // With a named paper nothing is drawn: all three of its reading questions come, and the paper
    // decides the family. The last check shows that a drill isn't offered for resuming, even right
    // after it began.
    const named = await sitExam(learner, { ...reading, paper_id: 32, exam_type_id: 7 });
    expect(named.record).toMatchObject({ paper_id: 32, source: 'jlpt', current_question_no: 1, total_q: 3 });
    expect((await learner.get('/practice/sessionOngoing', { ...reading, paper_id: 32 })).data).toEqual({});
  });

  it('gives gaokao one cloze passage at a time, and a pair of essays with their models', async () => {
    const { learner, offer } = await examRoom();
    const drill = async (section_code: string) =>
      (await sitExam(learner, { mode: 'special', source: 'gaokao', section_code })).questions();
    // One passage has two gaps and the other has one. Two drills in a row must give both, in
    // either order, hence the sorting.
    expect([(await drill('cloze')).total_q, (await drill('cloze')).total_q].sort()).toEqual([1, 2]);
    const essays = await drill('writing');
    expect(essays.list).toMatchObject([
      {
        set_title: '小作文',
        reference_example_origin: 'source_analysis',
        source_scoring_guidance: '写明迟到的原因和时间，并道歉。',
      },
      { set_title: '大作文', is_subjective: 1 },
    ]);
    // The drill still runs and the models of the essays already stand in their rows. They must not
    // appear among the correct answers as well, since the app shows those fields only without one
    // beside them.
    expect(essays.correct_answers).toEqual({});

    offer([testPaperText.replace(/## 大作文.*/s, '')]);
    const refused = await learner.post('/practice/sessionStart', {
      mode: 'special',
      exam_type_id: 6,
      section_code: 'writing',
    });
    expect(refused.msg).toBe('special_essay_pair_unavailable');
  });

  it('ends a drill with answers when the next one begins', async () => {
    const { learner, clock, resultOf } = await examRoom(jlpt);
    const request = { mode: 'special', level: 'N3', section_code: 'vocab' };
    const [left, empty] = [await sitExam(learner, request), await sitExam(learner, request)];
    await left.answerInOrder(['A', 'B']);
    clock.pass({ minutes: 5 });
    await sitExam(learner, { ...request, section_code: 'reading' });
    // Beginning a drill of another section ends this one and scores it: two answers of ten, one of
    // them wrong, which also puts one question in the book of errors. The drill without answers
    // isn't ended and can still be opened.
    expect(resultOf(left.id)).toMatchObject({ right: 1, wrong: 1, blank: 8 });
    expect(await learner.get('/wrong/book/questionList', { tab: 'special' })).toMatchObject({ data: { total: 1 } });
    expect((await empty.get('sessionOngoing')).code).toBe(1);
  });

  it.each([
    ['drawn', { level: 'N3', section_code: 'vocab' }],
    ['on one paper', { paper_id: '31', section_code: 'vocab' }],
  ])('%s: keeps five that were begun and not answered, whoever begins them without end', async (_, request) => {
    const { learner, house } = await examRoom(jlpt);
    const begin = () => sitExam(learner, { mode: 'special', ...request });
    // The first of two is held, and four more make six. That one is still there, because five
    // unanswered drills may stay beside the newest. The seventh pushes it out, and six are left
    // running.
    const [first] = [await begin(), await begin()];
    for (let count = 0; count < 4; count++) await begin();
    expect((await first.get('sessionOngoing')).code).toBe(1);
    await begin();
    expect((await first.get('sessionOngoing')).msg).toBe('session_not_found');
    expect(house.exams.store.running(learner.id)).toHaveLength(6);
  });

  it('ends a drill that has lain for a day, unless all its answers may still wait for a network', async () => {
    const { learner, clock, resultOf } = await examRoom(jlpt);
    const request = { mode: 'special', level: 'N3', section_code: 'vocab' };
    const [answered, waiting] = [await sitExam(learner, request), await sitExam(learner, request)];
    clock.pass({ hours: 23 });
    await answered.answerInOrder(['A', 'B']);
    // This is 46 hours after the start but 23 after the last answer, so the drill still runs. One
    // more hour completes the day, which shows that the day counts from the last answer.
    clock.pass({ hours: 23 });
    expect((await answered.get('sessionOngoing')).code).toBe(1);
    clock.pass({ hours: 1 });
    expect((await answered.get('sessionOngoing')).msg).toBe('session_not_ongoing');
    expect(resultOf(answered.id)).toMatchObject({ score: 1, fullScore: 10, wrong: 1 });

    // This drill has no answer on the server after more than three days, yet it is still open. Its
    // answers may be waiting on a phone without a network, and ending it would lose them.
    clock.pass({ days: 2 });
    await waiting.answerInOrder(['A', 'B']);
    await waiting.post('submit');
    // The time that the answers took, and not the days.
    expect(resultOf(waiting.id)).toMatchObject({ score: 1, fullScore: 10, wrong: 1, usedSec: 6 });
  });
});
