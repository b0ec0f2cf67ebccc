/*
 * Feeds raw server items to the readers of questions, answers and recordings and compares what the
 * pages would get. `read` wraps one item into a list and takes the first result; `heard` builds a
 * question with a usable recording that a test then spoils in one respect. Most cases differ from
 * a valid one in a single detail, so a failure points at one rule.
 */
import { describe, expect, it } from 'vitest';
import { normalizeSessionQuestions } from './examQuestion';
import { listeningUnitPrompt, normalizeListeningUnit, sharedUnitQuestionNumbers } from './listeningUnit';
import { buildQuestionMaps } from './questionMaps';
import { formatAnswerForDisplay } from './questionOptions';

/**
 * The number 1 is only a default that `item` may override. `rest` lies beside the list, where the
 * answer keys belong.
 */
const read = (item: object, rest: object = {}) =>
  normalizeSessionQuestions({ list: [{ question_no: 1, ...item }], ...rest }).list[0]!;

describe('a question from the server', () => {
  it('is read under one set of names, whichever it came with', () => {
    // The bare string gets its key from its place. The second option has a blank `option_key`, so
    // `key` is read instead; its place would have given B, hence the C proves that the key was
    // kept.
    const options = ['x', { option_key: '', key: 'C', label: 'y', option_html: '<u>y</u>' }];
    expect(
      read({ local_question_no: 3, id: '7', prompt: '問', options, set_material: { title: '問題1' } }),
    ).toMatchObject({
      question_no: 3,
      question_item_id: 7,
      stem: '問',
      set_title: '問題1',
      illustrations: [],
      options: [
        { key: 'A', text: 'x', html: '' },
        { key: 'C', text: 'y', html: '<u>y</u>' },
      ],
    });
    // An `item_stem` that is present but null still wins over `stem`: the result is empty, not the
    // text of the set.
    expect(read({ item_stem: null, stem: 'of the set' }).stem).toBe('');
    expect(normalizeSessionQuestions(null)).toMatchObject({ list: [], total: 0 });
  });

  it('has sound only when it is a listening question', () => {
    // Question and set both carry sound, so the test sees that a reading question loses both.
    const sounding = { audio_url: '/a.mp3', set_material: { audio_url: '/set.mp3' } };
    expect(read({ ...sounding, section_code: 'reading' })).toMatchObject({
      audio_url: '',
      set_material: { audio_url: '' },
      has_shared_material: false,
    });
    // No section code here: the Japanese section name alone marks the question as listening.
    expect(read({ ...sounding, section_name: '聴解' })).toMatchObject({ ...sounding, has_shared_material: true });
    // Sound bound to the single item is not shared, even though the set has a recording too.
    expect(read({ ...sounding, section_code: 'listen', audio_binding_level: 'item' }).has_shared_material).toBe(false);
  });

  // Each later row spoils one thing in the first: the status, a start 1 ms before the previous end
  // at 900, an end 1 ms beyond the 2 seconds of audio, or the line type. One bad segment empties
  // the whole list, the good first segment included.
  it.each([
    ['approved', { start_ms: 900, end_ms: 2000 }, 2],
    ['pending', { start_ms: 900, end_ms: 2000 }, 0],
    ['approved', { start_ms: 899, end_ms: 2000 }, 0],
    ['approved', { start_ms: 900, end_ms: 2001 }, 0],
    ['approved', { start_ms: 900, end_ms: 2000, line_type: 'song' }, 0],
  ])('with a timeline that is %s and ends in %j has %i sentences', (status, last, count) => {
    // The review status comes in capitals with blanks around it and must still count. The first
    // segment has no start and uses other field names than the second.
    const question = read({
      section_code: 'listening',
      audio_duration_sec: 2,
      audio_review_status: ' APPROVED ',
      audio_timeline_status: status,
      audio_segments: [
        { endMs: 900, text: 'はい' },
        { jp_text: 'いいえ', ...last },
      ],
    });
    expect(question.audio_segments).toHaveLength(count);
  });

  // Against the first row, the others have a different character, a tag that is not allowed, an
  // empty reading and a bare ampersand. Only the first decodes to exactly the essay text.
  it.each([
    ['<p><ruby>春<rp>(</rp><rt>はる</rt></ruby>&amp;<br/>夏</p>', '春&\n夏\n'],
    ['<p>春&amp;<br>秋</p>', ''],
    ['<p><b>春</b>&amp;<br>夏</p>', ''],
    ['<p><ruby>春<rt></rt></ruby>&amp;<br>夏</p>', ''],
    ['<p>春&<br>夏</p>', ''],
  ])('shows the model essay set as %s only when that reads as its text', (html, shown) => {
    const essay = read({
      section_code: 'writing',
      question_type: 'essay',
      interaction_type: 'free_text',
      correct_answer: null,
      reference_example_origin: 'source_analysis',
      reference_example: '春&\n夏\n',
      reference_example_html: html,
      source_scoring_guidance: '',
    });
    expect([essay.reference_example, essay.has_reference_example]).toEqual([shown, shown ? 1 : 0]);
  });

  // The blank in front stays, while the zero-width space and the blank at the end go.
  it('takes its key as the model where it has none of its own', () =>
    expect(read({}, { correct_answers: { 1: ' 例文\u200b ' } }).reference_example).toBe(' 例文'));

  it('has the phrases underlined that any question of its set asks about, and its key as a position', () => {
    const set_material = { set_id: 4, passage_text: '猫と犬。' };
    // The second question has no options, so its key cannot become a position and stays text.
    const maps = buildQuestionMaps({
      list: [
        { question_no: 1, stem: '文中の「猫」', set_material, options: ['a', 'b'] },
        { question_no: 2, stem: '文中の「犬」', set_material },
      ],
      correct_answers: { 1: 'B', 2: 'いぬ' },
    });
    expect(maps.itemMap[1]!.passage_html).toBe('<p><u>猫</u>と<u>犬</u>。</p>');
    expect(maps.correctAnswers).toEqual({ 1: 1, 2: 'いぬ' });
  });

  // In order: a digit under a choice type becomes a letter, a key without a letter goes by its
  // place, a written text loses only its trailing blanks, and an item with neither type nor
  // options is plainly trimmed.
  it.each([
    ['3', { question_type: 'choice_single' }, 'C'],
    ['y', { options: [{ key: 'x' }, { key: 'y' }] }, 'B'],
    [' 3 ', { question_type: 'translation' }, ' 3'],
    [' 3 ', {}, '3'],
  ])('shows the answer %j of %j as %j', (answer, item, shown) =>
    expect(formatAnswerForDisplay(answer, item)).toBe(shown),
  );
});

describe('the recording of a listening question', () => {
  // The start is the string "0" on purpose: numeric strings and a start at zero must both be
  // accepted.
  const unit = { id: 'u', status: 'ready', audio_url: '/a.mp3', start_ms: '0', end_ms: 45000 };
  // Item ids are the number plus 10, so a mix-up of the two lists would show.
  const heard = (number: number, change: object = {}) => ({
    question_no: number,
    question_item_id: number + 10,
    listening_unit: { ...unit, question_nos: [3, 4, 5], item_ids: [13, 14, 15], ...change },
  });

  // `false` would convert to 0 and 45000 equals the end: both must be refused as a start.
  it.each([{ status: 'pending' }, { start_ms: false }, { start_ms: 45000 }, { question_nos: [4] }, { item_ids: [] }])(
    'is not used with %j',
    (change) => expect(normalizeListeningUnit(heard(3, change))).toBeNull(),
  );

  it('is announced for the questions that share it', () => {
    // Question 5 is named by the units of 3 and 4 but ends at 50000, not 45000, so the
    // announcement stops at 4. Question 2 has no unit and is announced alone.
    const items = { 2: {}, 3: heard(3), 4: heard(4), 5: heard(5, { end_ms: 50000 }) };
    const promptAt = (number: number) =>
      listeningUnitPrompt(sharedUnitQuestionNumbers(items, [2, 3, 4, 5], number), number);
    expect(promptAt(3)).toBe('听下面一段录音，回答第 3 至第 4 题。');
    expect(promptAt(2)).toBe('听下面一段录音，回答第 2 题。');
  });
});
