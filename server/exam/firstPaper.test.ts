/*
 * Sits exams on the shipped content over HTTP, from the start of a session to its results, and
 * checks what the pages would receive. Each test starts a server of its own, so answers and error
 * books do not mix between them. The two tests that fetch media also refresh Content before they
 * sit the exam.
 */
import { expect, it } from 'vitest';
import type { ScoreDetail, WrongQuestionList } from '../../contract/exam/results';
import { Content } from '../content';
import { sha256 } from '../sha256';
import { testServer } from '../testing';
import { imageSize } from '../uploads/fileType';
import { keyOf, sitExam } from './testExam';

const N5_MOCK = 51;

it('serves the pictures and figures of a shipped paper at their stated size and digest', async () => {
  const { house, app, learner } = await testServer({ shipped: true });
  new Content(house).refresh();
  const exam = await sitExam(learner(), { mode: 'subject', paper_id: N5_MOCK, section_code: 'reading' });
  // Taken from the JSON text, so the test does not depend on where in the questions a figure is
  // nested.
  const figureUri = /"public_asset_uri":"(.+?)"/.exec(JSON.stringify(await exam.questions()))![1]!;
  // The address has to contain the digest of the very bytes served under it.
  expect(figureUri).toContain(sha256((await app.inject(figureUri)).rawPayload));

  await exam.post('submit');
  const pictures = (await exam.get<ScoreDetail>('scoreDetail')).data.wrong_questions.flatMap(
    (row) => row.illustrations,
  );
  // Nothing was answered, and blank questions are listed among the wrong ones too. The fixed count
  // also keeps the loop below from passing on an empty list.
  expect(pictures).toHaveLength(2);
  for (const { url, width, height } of pictures) {
    const { headers, rawPayload } = await app.inject(url);
    expect([headers['content-type'], imageSize(rawPayload, 'png')]).toEqual(['image/png', { width, height }]);
  }
});

it('serves a recording without a token and in pieces, at the address that its question gives', async () => {
  const { house, app, learner } = await testServer({ shipped: true });
  new Content(house).refresh();
  const exam = await sitExam(learner(), { mode: 'subject', paper_id: N5_MOCK, section_code: 'listening' });
  const { audio_url: url = '' } = (await exam.questions()).list[0]!;
  // The file is named by the first 32 characters of the digest of its content.
  expect(url).toMatch(new RegExp(`^http://.+/${sha256((await app.inject(url)).rawPayload).slice(0, 32)}\\.mp3$`));
  const { statusCode, headers, rawPayload } = await app.inject({ url, headers: { range: 'bytes=100-199' } });
  // Both ends of a byte range are included, so 100-199 is 100 bytes, and 206 is the status for
  // partial content.
  expect([statusCode, headers['content-type'], rawPayload.length]).toEqual([206, 'audio/mpeg', 100]);
});

it('numbers the listening options of a paper, also in the error book, and draws neither snapshots nor figures into a drill', async () => {
  const server = await testServer({ shipped: true });
  const learner = server.learner();
  const subject = await sitExam(learner, { mode: 'subject', paper_id: N5_MOCK, section_code: 'listening' });
  expect((await subject.questions()).list[0]).toMatchObject({ original_option_label_status: 'valid' });
  const key = keyOf(server, N5_MOCK, 'shopping-list');
  // Picks a letter that is surely wrong, then the numbers expected for it and for the key. With
  // key B the answer is D, shown as 4, and the key is shown as 2, as its index in ABC is 1. With
  // key D the answer is A, and the numbers are 1 and 4.
  const [wrong, ...numbers] = key === 'D' ? ['A', '1', '4'] : ['D', '4', String('ABC'.indexOf(key) + 1)];
  // Only the first question gets an answer. The single row expected below therefore also checks
  // that the blank ones stay out of the error book.
  await subject.answerInOrder([wrong]);
  await subject.post('submit');
  expect((await learner.get<WrongQuestionList>('/wrong/book/questionList')).data.list).toMatchObject([
    { mine: numbers[0], correct: numbers[1] },
  ]);

  for (const section_code of ['reading', 'reading', 'reading', 'listening']) {
    const drill = await sitExam(learner, { mode: 'special', level: 'N5', section_code });
    await drill.post('submit');
    const told = JSON.stringify([await drill.questions(), await drill.get('scoreDetail')]);
    expect(told).not.toMatch(/source_figure|original_option|source_analysis/);
  }
});

it.each([1, 2, 3, 4, 5])('mixes the 問題 in drills of N%i, and repeats no word in three of them', async (level) => {
  const learner = (await testServer({ shipped: true })).learner();
  const drawn: number[] = [];
  for (let count = 0; count < 3; count += 1) {
    const drill = await sitExam(learner, { mode: 'special', exam_type_id: level, section_code: 'vocab' });
    const { list } = await drill.questions();
    // The set drops repeated numbers, so its size is the number of different 問題 in the drill. If
    // nothing matches, the set is made from null and stays empty, which fails too.
    expect(new Set(JSON.stringify(list).match(/(?<="set_title":")問題\d+/g)).size).toBeGreaterThan(1);
    drawn.push(...list.map(({ question_item_id }) => question_item_id));
    await drill.answerInOrder(list.map(() => 'A'));
    await drill.post('submit');
  }
  // The ids of all three drills are in one list, so a repeat within a drill shows up as well as
  // one between two drills.
  expect(new Set(drawn).size).toBe(drawn.length);
});

it.each([
  ['full', 3, '表示方位的字'],
  ['special', 1, '「高校」读'],
])('tells the analysis beside the keywords where it has no underlines (%s)', async (mode, no, analysis) => {
  const learner = (await testServer({ shipped: true })).learner();
  const exam = await sitExam(learner, { mode, paper_id: N5_MOCK, section_code: 'vocab' });
  await exam.post('submit');
  const { wrong_questions } = (await exam.get<ScoreDetail>('scoreDetail')).data;
  // The table counts from 1, the list from 0.
  expect(wrong_questions[no - 1]?.solution_approach).toContain(analysis);
  if (mode === 'full') expect(wrong_questions[0]?.solution_approach).not.toContain('「高校」读');
});
