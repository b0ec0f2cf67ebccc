/*
 * Checks the routing helpers from outside, mostly by the addresses they build. The first group
 * looks only at which page is chosen, for a section that is begun and for a question under way.
 * The second compares whole addresses, including the order of their parameters, the values left
 * out and the trip to an explanation and back. The last test covers section names and the merging
 * of gaokao sections.
 */
import { describe, expect, it } from 'vitest';
import { buildAnalysisUrl, buildExplanationReturnUrl, buildExplanationUrl } from '../explanation/explanationUrls';
import { pageForSessionQuestion } from './answeringPages';
import { examHeaderTitle, mergeGaokaoLanguageSections, sectionLabel } from './examSections';
import { buildFullExamUrl, buildFullSessionQuestionUrl, buildSectionStartUrl, sanitizeResultUrl } from './examUrls';

/**
 * An empty address stays empty, so the tables can write '' where no page is expected.
 */
const pageOf = (url: string) => url.replace('/pages/exam/', '').split('?')[0];

describe('the page of', () => {
  // 'qt' is no known source and counts as jlpt, where 'language' means grammar. The last two rows
  // are refused for different reasons: 'oral' matches no section, and 'review' is no exam mode.
  it.each([
    [{ code: 'section_4', name: '听力理解' }, 'jlpt', 'full', 'listen-intro'],
    [{ code: 'listening' }, ' GK ', 'full', 'gaokao-listen'],
    [{ code: 'listening' }, 'gaokao', 'special', 'listen-main'],
    [{ code: 'listening' }, 'jlpt', 'subject', 'listen-main'],
    [{ code: 'language' }, 'qt', 'full', 'doing-grammar'],
    [{ code: 'language' }, '考研', 'full', 'gaokao-cloze1'],
    [{ code: 'Language-Use', name: '语法填空' }, 'gaokao', 'subject', 'gaokao-cloze1'],
    [{ code: 'reading', renderer: 'reading_image' }, 'jlpt', 'full', 'reading-image'],
    [{ code: 'oral' }, 'jlpt', 'full', ''],
    [{ code: 'vocab' }, 'jlpt', 'review', ''],
  ])('section %j of %s in mode %s is %j', (section, source, mode, page) =>
    expect(pageOf(buildSectionStartUrl(section, { source, mode, paperId: 1 }))).toBe(page),
  );

  // An unknown renderer is passed over when a known one follows, but alone it blocks the
  // interaction type, hence the empty third row.
  it.each([
    [{ section_code: 'reading' }, 'reading-stem'],
    [{ section_code: 'reading', renderer_type: 'foo', renderer: 'reading_image' }, 'reading-image'],
    [{ section_code: 'reading', renderer_type: 'foo', interaction_type: 'choice_single' }, ''],
    [{ section_code: 'read', interaction_type: 'cloze_choice' }, 'reading-fill'],
    [{ section_code: 'reading', interaction_type: 'multiple', question_type: 'single' }, ''],
    [{ section_code: 'listen' }, 'gaokao-listen'],
    [{ section_code: 'language_use' }, ''],
  ])('the running gaokao question %j is %j', (question, page) =>
    expect(pageOf(pageForSessionQuestion(question, 'gaokao'))).toBe(page),
  );
});

describe('an address', () => {
  it('starts a paper at its first section that has a page, and a drill without a paper', () => {
    const sections = [{ code: 'oral' }, { code: 'Vocab' }];
    // 'oral' has no page and is skipped. The year 1899 lies just below the accepted range of 1900
    // to 2200 and is left out, while section_code keeps the spelling 'Vocab'.
    expect(buildFullExamUrl(sections, { paperId: 7, level: 'N5', year: 1899, entryUrl: '/a?b' })).toBe(
      '/pages/exam/doing-vocab?mode=full&source=jlpt&paper_id=7&level=N5&section_code=Vocab&entryUrl=%2Fa%3Fb',
    );
    // An exam type can stand in for the paper only in special mode, and buildFullExamUrl sets the
    // mode to 'full'.
    expect(buildFullExamUrl(sections, { examTypeId: 5 })).toBe('');
    expect(
      buildSectionStartUrl({ code: 'cloze' }, { mode: 'special', source: 'kaoyan', paperId: 0, examTypeId: 7 }),
    ).toBe('/pages/exam/gaokao-cloze1?mode=special&source=kaoyan&exam_type_id=7&section_code=cloze');
    // No item is passed, so the question goes to the listening page and the empty section_code is
    // dropped.
    expect(buildFullSessionQuestionUrl({ paperId: 7, sessionId: 9 }, 44)).toBe(
      '/pages/exam/listen-main?source=jlpt&paper_id=7&mode=full&session_id=9&question=44&question_no=44',
    );
  });

  // In the first row the earlier title wins, x is not on the list, '%' cannot be decoded and is
  // dropped, and the session comes from the argument. In the last the whole address is encoded, so
  // its path is only recognised after decoding, and mode is not allowed for that page.
  it.each([
    ['/pages/exam/score?title=A%20B&x=1&title=C&session_id=9&theme=%', '/pages/exam/score?title=A%20B&session_id=42'],
    ['/pages/profile/delete', '/pages/exam/score?session_id=42'],
    [
      encodeURIComponent('/pages/exam/special-result?title=%25&mode=x'),
      '/pages/exam/special-result?title=%25&session_id=42',
    ],
  ])('%s leads a hand-in to %s', (url, result) => expect(sanitizeResultUrl(url, ' 42 ')).toBe(result));

  it('carries the error book to an explanation and back to the analysis, and only from there', () => {
    const question = { mode: 'review', session_id: 9, paper_id: 0, question_item_id: 4, question_no: 2 };
    // The commas are partly encoded twice: two decodings give 5,5,abc,7, and without the repeat
    // and the word 5 and 7 remain. The expected addresses carry neither paper_key nor, outside
    // favorites, favorite_id.
    const errorBook = { wrong_book: 'true', wrong_item_ids: '5%252C5,abc,7', paper_key: '试卷', favorite_id: 3 };
    const query = { ...question, ...errorBook, analysis_from: 'error-stats', return_page: 'score' };
    const context = 'error-stats&wrong_book=true&wrong_item_ids=5%2C7';
    expect(buildExplanationUrl(query)).toBe(
      `/pages/exam/reading-detail?mode=review&session_id=9&paper_id=0&question_item_id=4&question_no=2&source=jlpt&analysis_from=${context}`,
    );
    expect(buildExplanationReturnUrl(query)).toBe(
      `/pages/exam/analysis?session_id=9&question_no=2&source=jlpt&from=${context}`,
    );
    expect(buildAnalysisUrl({ ...query, analysis_from: 'favorites' })).toMatch(/&from=favorites&favorite_id=3$/);
    // An id with a leading zero is refused, and without a session there is no address.
    expect(buildExplanationUrl({ ...query, session_id: '09' })).toBe('');
  });

  // Here 'language_use' leads to the cloze page, although pageForSessionQuestion alone returns an
  // empty string for it.
  it.each([
    [{ source: 'gaokao', section_code: 'LISTENING' }, 'gaokao-listen'],
    [{ source: 'gaokao', section_code: 'listening', mode: 'subject' }, 'listen-main'],
    [{ section_code: 'language_use' }, 'gaokao-cloze1'],
    [{ return_page: 'reading-fill' }, 'reading-fill'],
    [{}, 'reading-stem'],
  ])('leads back from the explanation %j to %s', (query, page) =>
    expect(pageOf(buildExplanationReturnUrl(query))).toBe(page),
  );
});

it('names sections and offers the language sections of a gaokao paper as one', () => {
  expect(['jlpt', 'gaokao'].map((source) => sectionLabel({ name: 'vocabulary' }, source))).toEqual([
    '文字词汇',
    '词汇',
  ]);
  // A real name wins over the code, even though the code is a known section.
  expect(sectionLabel({ code: 'vocab', name: '言語知識' })).toBe('言語知識');
  expect(examHeaderTitle({ mode: 'subject', sectionCode: 'language', source: 'kaoyan' })).toBe('完形填空 · 科目练习');

  const counts = { listening: 10, cloze: 10, reading: 0, language_use: 5 };
  const sections = Object.entries(counts).map(([section_code, q_count]) => ({ section_code, q_count }));
  // The card stands where cloze stood and sums 10 and 5, while reading is gone because it has no
  // questions.
  expect(mergeGaokaoLanguageSections(sections, 'gaokao')).toEqual([
    sections[0],
    { section_id: 0, section_code: 'language_use', section_name: '语言运用', q_count: 15 },
  ]);
  // Without a source the paper counts as jlpt, so even the section with 0 questions stays.
  expect(mergeGaokaoLanguageSections(sections)).toEqual(sections);
});
