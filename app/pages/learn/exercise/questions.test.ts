/*
 * Pins down which questions and queues from the server are accepted, and with which message the
 * others are refused. `question` builds one valid raw question, and the cases lay their changes
 * over it. In the queue cases `read` wraps four such questions in a response and hands it to
 * `readQueue` with `expected`, so that the changed fields decide the outcome. The last two tests
 * take normalized questions and skipped rows on to the counting of words and to the summary text.
 */
import { describe, expect, it } from 'vitest';
import type { Fields } from '../../../utils/records/fields';
import { normalizeQuestion, resolveOptionKey } from '../../../utils/learning/questions/question';
import { readQueue } from './validateQueue';
import { normalizeSkipped, normalizeWordResults, passedWordCount, skippedSummary } from './wordRecords';

const question = (changes: Fields = {}): Fields => ({
  id: 1,
  entry_id: 11,
  question_type: 'ja_zh',
  stage: 'initial',
  generator_version: 3,
  prompt: 'やま',
  options: ['山', '河', '海', '天'],
  ...changes,
});

describe('a question', () => {
  it.each<[Fields, string]>([
    [{ options: ['山', '河', '海'] }, '第 2 题不是有效的四选一题目'],
    [{ options: ['T 恤', 't　恤', '海', '天'] }, '第 2 题包含重复选项'],
    [{ question_type: 'constructor' }, '第 2 题类型暂不支持'],
    [{ stage: '' }, '第 2 题学习阶段无效'],
    [{ prompt: ' ' }, '第 2 题缺少题干'],
    [{ question_type: 'dictation', audio_url: '/a.mp3' }, '第 2 题缺少已审核的绝对音频地址'],
    [{ audio_url: 'javascript:play()' }, '第 2 题音频地址无效'],
    [{ correct_answer: 0 }, '第 2 题在作答前返回了答案'],
    [{ answered: 1, user_answer: 'A' }, '第 2 题的已答状态不完整'],
  ])('is refused with %j', (changes, text) => {
    // The second argument is an index from zero, so 1 gives the `第 2 题` in the texts.
    expect(() => normalizeQuestion(question(changes), 1)).toThrow(text);
  });

  it('is read under its other names, and as a mere place while it is not made', () => {
    // The null in `user_answer` does not hide `userAnswer`. The letter `b` becomes key B, and `山`,
    // the text of the first option, becomes A.
    const answered = question({ user_answer: null, userAnswer: 'b', answer_key: '山', is_right: 0 });
    expect(normalizeQuestion(answered, 0)).toMatchObject({ answered: true, selectedKey: 'B', correctAnswerKey: 'A' });
    // A question still to be made needs no prompt or options. Index 4 gives number 5.
    expect(normalizeQuestion({ id: 9, entry_id: 11, generation_pending: 1 }, 4)).toMatchObject({
      questionNo: 5,
      isMakeup: true,
      attemptNo: 3,
      pendingGeneration: true,
      generationState: 'waiting',
    });
  });

  it('has options that are named by key, text, position or letter', () => {
    const options = ['山', '河', '海', '天'].map((text, at) => ({ key: `k${at + 1}`, text }));
    // In order: a key, a text, a position from zero, and a letter in lower case. `E` lies beyond
    // the fourth option and gives an empty key, as do empty text and null.
    const keys = ['k3', '河', 0, 'd', 'E', '', null].map((value) => resolveOptionKey(value, options));
    expect(keys).toEqual(['k3', 'k2', 'k1', 'k4', '', '', '']);
  });
});

describe('a queue', () => {
  const expected = { workbook_id: '7', entry_ids: [11, 12], source: 'classic', chapter_id: '', client_token: 'mine' };
  // Both words are asked in `ja_zh` first and then in `kanji_kana`. The empty object keeps word 11
  // and the type that `question` sets.
  const [first, second] = [{}, { entry_id: 12 }];
  const [third, fourth] = [{ question_type: 'kanji_kana' }, { entry_id: 12, question_type: 'kanji_kana' }];
  const asking = (...rows: Fields[]) => ({ questions: rows.map((row, at) => question({ id: at + 1, ...row })) });
  // The changes come last, so a case with its own `asking(...)` replaces all four questions.
  // Workbook, source, chapter and token are absent here, which is accepted; a differing value is
  // refused.
  const read = (changes: Fields) =>
    readQueue({ entry_ids: [11, 12], ...asking(first, second, third, fourth), ...changes }, expected);
  // Word 12 has two regular questions, so its makeup is attempt 3, and 2 is refused.
  const makeup = { is_makeup_question: 1, attempt_no: 3, entry_id: 12 };
  // Word 11 again, the other way round. With `first` at index 0, four questions between them are
  // too few and five are enough.
  const reverse = { question_type: 'zh_ja' };

  it.each<[string, Fields]>([
    ['练习会话范围与所选单词不一致', { entry_ids: [12, 11] }],
    ['练习会话范围与所选单词不一致', { skipped: [{ entry_id: 12, reason: 'already_learned_global' }] }],
    ['练习出题范围与所选单词不一致', { generated_entry_ids: [] }],
    ['练习会话不属于当前词本', { workbook_id: 8 }],
    ['练习会话来源与当前范围不一致', { source: 'classic_interleave' }],
    ['练习会话章节与当前范围不一致', { chapter_id: 2 }],
    ['练习会话标识不一致', { client_token: 'other' }],
    ['服务端跳过了本轮范围外的词条', { skipped: [13] }],
    ['服务端返回了重复的跳过词条', { skipped: [12, '12'] }],
    ['服务端返回了本轮范围外的题型诊断', { unavailable: [{ entry_id: 13 }] }],
    ['服务端返回了未知题型诊断', { unavailable: [{ entry_id: 12, question_type: 'essay' }] }],
    ['服务端没有返回练习题', { questions: [] }],
    ['题目缺少词条或题目编号', asking({ id: 0 })],
    ['服务端返回了本轮范围外的题目', asking({ entry_id: 13 })],
    ['已跳过词条不应再返回题目', { skipped: [12] }],
    ['题目编号重复，请重新生成', asking(first, { id: 1 })],
    ['题目顺序编号异常，请重新生成', asking({ question_no: 2 })],
    ['本轮题目暂不支持文本作答，请重新加载', asking({ input_mode: 'text' })],
    ['补题尝试序号无效，请重新加载', asking(first, second, third, fourth, { ...makeup, attempt_no: 2 })],
    ['题目队列不完整，请重新生成', asking(first, second, third, makeup)],
    ['每个单词必须包含两道不同题型', asking(first, second, { single_type_pair: 1 }, fourth)],
    ['题目顺序与所选单词不一致', asking(second, first, third, fourth)],
    ['词义题间隔不足，请重新生成', asking(first, second, fourth, makeup, makeup, reverse)],
  ])('is refused with %s', (text, changes) => {
    expect(() => read(changes)).toThrow(text);
  });

  // Word 12 may be absent from `entry_ids` because its skipped row carries
  // `affects_session_scope`.
  it.each<[string, Fields]>([
    ['a marked pair of one type', asking({ single_type_pair: 1 }, second, { single_type_pair: 1 }, fourth)],
    [
      'five questions between a meaning and its reverse',
      asking(first, second, fourth, makeup, makeup, makeup, reverse),
    ],
    [
      'a word that has left the session',
      { entry_ids: [11], ...asking(first, third), skipped: [{ id: 12, affects_session_scope: 1 }] },
    ],
    ['no question when every word is skipped', { questions: [], skipped: [11, 12] }],
  ])('may have %s', (_, changes) => {
    expect(() => read(changes)).not.toThrow();
  });

  it('counts passed words by the server, and by the answers where that is silent', () => {
    const right = { user_answer: 'A', correct_answer: 'A', is_correct: 1 };
    // Word 11 is right in both questions, word 12 in one of two, so the answers alone give 1.
    const { questions } = read(asking(right, { ...second, ...right }, { ...third, ...right }, fourth));
    expect(passedWordCount({}, questions)).toBe(1);
    // Once there are results from the server, right answers no longer count: word 11 has a record
    // without a passed status, and `x` adds nothing.
    expect(passedWordCount(normalizeWordResults({ 11: {}, x: { status: 'passed' } }), questions)).toBe(0);
  });

  it('gives the first two reasons for skipped words, its own text before that of the server', () => {
    const skipped = [
      { id: 1, reason: 'entry_not_found', message: 'gone' },
      { id: 2, code: 'new', message: '稍后再试' },
      3,
    ];
    // `entry_not_found` has a text of its own, which displaces `gone`. The code `new` has none, so
    // the message of the server is used.
    expect(skippedSummary(normalizeSkipped(skipped))).toBe('词条已失效；稍后再试');
  });
});
