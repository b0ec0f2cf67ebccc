/*
 * Tests the question board through its HTTP calls on a test server, and turns to the house
 * directly only to choose best answers and read balances. Covered are views and rewards, the order
 * of lists and favourites, and the texts of refusals.
 */
import { describe, expect, it } from 'vitest';
import type { QaQuestion, QaQuestionDetail } from '../../contract/community';
import { answerTo, aQuestion, askQuestion, uploadedPicture } from '../community/testing';
import { testServer } from '../testing';

describe('questions', () => {
  it('count each reader once, and reward one best answer however often the mark moves', async () => {
    const { house, learner } = await testServer();
    const [asker, first, second] = [learner(), learner(), learner()];
    const picture = await uploadedPicture(house, asker.id);
    // The picture is sent as a full address with its host, but expected back below as the bare
    // path.
    const id = await askQuestion(asker, { images: JSON.stringify([`http://localhost${picture}`]) });
    const answers = [await answerTo(first, id), await answerTo(second, id)];
    // The mark goes to the first answer and then moves to the second. So the second ends as the
    // best, while the 10 points stay with the author of the first.
    for (const answer of answers) house.helpBoard.chooseBest(answer);

    // Three readings by two people: the asker's second one must leave the count at 2.
    await first.get('/qa/questionDetail', { id });
    await asker.get('/qa/questionDetail', { id });
    const { data } = await asker.get<QaQuestionDetail>('/qa/questionDetail', { id });
    expect(data).toMatchObject({ view_count: 2, answer_count: 2, best_answer_id: answers[1], images: [picture] });
    expect(data.answers.map((answer) => answer.is_best_answer)).toEqual([0, 1]);
    expect([first, second].map((one) => house.points.balance(one.id))).toEqual([10, 0]);
  });

  it('are listed newest first, and favourites by when they were kept', async () => {
    const reader = (await testServer()).learner();
    const [one, two, three] = [
      await askQuestion(reader),
      await askQuestion(reader, { tag_id: 2, content: '助词' }),
      await askQuestion(reader, { tag_id: 2 }),
    ];
    // The second call for `three` takes it back. What remains is `two`, then `one`, which are
    // listed in reverse.
    for (const id of [two, three, one, three]) await reader.post('/qa/questionToggleFavorite', { id });
    const ids = async (path: string, query = {}) =>
      (await reader.get<{ list: QaQuestion[] }>(path, query)).data.list.map(({ id }) => id);
    expect(await ids('/qa/questionList')).toEqual([three, two, one]);
    // `two` has the tag as well, but its content was replaced and lacks the keyword.
    expect(await ids('/qa/questionList', { tag_id: 2, keyword: '生憎' })).toEqual([three]);
    expect(await ids('/qa/questionFavorites')).toEqual([one, two]);
  });

  // The first title has five characters with its spaces and one without, so it is refused only if
  // it is trimmed before it is counted.
  it.each([
    ['/qa/questionCreate', aQuestion({ title: '  短  ' }), '标题至少5个字'],
    ['/qa/questionCreate', aQuestion({ content: '长'.repeat(10_000) }), '问题内容最多 500 字'],
    ['/qa/questionCreate', aQuestion({ tag_id: 9 }), '请选择分类'],
    ['/qa/questionCreate', aQuestion({ images: '{' }), '图片无效，请重新选择'],
    ['/qa/questionCreate', aQuestion({ images: '["https://example.org/a.png"]' }), '图片无效，请重新选择'],
    ['/qa/answerCreate', { question_id: 7, content: '答' }, '问题不存在或已删除'],
    ['/qa/answerToggleLike', { id: 7 }, '回答不存在或已删除'],
  ])('refuse with a reason: %s %#', async (path, body, text) => {
    // Each case gets a fresh server, where no question or answer 7 exists.
    expect((await (await testServer()).learner().post(path, body)).msg).toBe(text);
  });
});
