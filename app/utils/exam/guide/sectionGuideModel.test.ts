/*
 * Pins down how questions become the guide shown before them, and when a guide page of the paper
 * takes its place. The questions are built from bare set titles, so a case adds just the fields it
 * is about. Model texts are compared with fixed strings, but keys only with one another, so the
 * hash may change without breaking a case.
 */
import { describe, expect, it } from 'vitest';
import { normalizeSectionGuides, type SectionGuide } from './guidePages';
import { formatQuestionRange, type GuideItem } from './guideSection';
import { buildSectionGuideModel, type SectionGuideOptions } from './sectionGuideModel';

/** One question for each set title, numbered from 1. */
const questions = (section_code: string, titles: string[], rest: Partial<GuideItem> = {}): GuideItem[] =>
  titles.map((set_title, index) => ({
    question_no: index + 1,
    question_item_id: index + 101,
    section_code,
    set_title,
    ...rest,
  }));

/**
 * Stands on question 1 of a full exam unless `options`, spread last, say otherwise. The `!` hides
 * `null` from the types alone: a case can still expect no guide.
 */
const guide = (items: GuideItem[], options: Partial<SectionGuideOptions> = {}) =>
  buildSectionGuideModel({ items, currentNo: 1, sessionId: 1, examMode: 'full', ...options })!;

/**
 * Looks at the first section alone, enough for items that share one section and have no pages.
 */
const groupsOf = (model: ReturnType<typeof guide>) =>
  model.sections[0]!.groups.map(({ title, range }) => [title, range]);

describe('a generated guide', () => {
  it('words the problems of a JLPT section by level and number', () => {
    const model = guide(questions('grammar', ['問題7 1', '問題7 2', '問題８　文を作る']), { examTypeId: 2 });
    expect(model).toMatchObject({ title: '言語知識（文法）', themeKey: 'jlpt', range: '第 1–3 题', count: 3 });
    expect(groupsOf(model)).toEqual([
      ['問題7\n选择填入括号合适的语法', '第 1–2 题'],
      ['問題8\n还原句子语序，选出★位置合适内容', '第 3 题'],
    ]);
    // Without a type id the category settles the family, and the coded title still yields problem
    // 2.
    expect(groupsOf(guide(questions('word', ['vocab_2']), { examCategory: 'JLPT' }))[0]![0]).toMatch(
      /^問題2\n根据题目要求/,
    );
  });

  // The shared `section_id` makes one section of items whose names differ.
  it('names every section from which the errors of a redo were drawn', () => {
    const items = questions('', ['a', 'b', 'c'], { section_id: 7, section_name: '完形填空' });
    items[2]!.section_name = '阅读理解';
    expect(guide(items, { examMode: 'special' }).title).toBe('完形填空、阅读理解');
  });

  // Nine titles without a problem number are parted by position: five and four for 2024, seven and
  // two for 2023.
  it.each([
    [2024, '第 1–5 题', '第 6–9 题'],
    [2023, '第 1–7 题', '第 8–9 题'],
  ])('parts the listening of the %i gaokao into %s and %s', (paperYear, first, second) => {
    const model = guide(questions('listening', [...'abcdefghi']), { examTypeId: 6, paperYear });
    expect(groupsOf(model)).toEqual([
      [expect.stringMatching(/^第一节/), first],
      [expect.stringMatching(/^第二节/), second],
    ]);
  });

  it('does not promise two essays where there is one, and keeps what the essay must be like', () => {
    const { sections } = guide(questions('writing', ['300字で書きなさい']), { examTypeId: 6, paperYear: 2025 });
    expect(sections[0]!.intros[0]).toMatch(/^本板块为书面表达，需要/);
    expect(sections[0]!.groups[0]!.title).toMatch(/^300字で書きなさい\n/);
  });

  // The working title "题型组件 #12" is blanked, yet its group remains.
  it('keeps the paper’s own words outside the three families', () => {
    const model = guide(
      questions('vocab', ['第一题', '题型组件 #12'], { section_name: '词汇', section_intro: '请选择' }),
    );
    expect(model).toMatchObject({ title: '词汇', themeKey: '', sections: [{ intros: ['请选择'] }] });
    expect(groupsOf(model).map(([title]) => title)).toEqual(['第一题', '']);
  });

  it('covers the current section, or all when asked, and is the same guide within it', () => {
    const items = questions('listening', ['a', 'b', 'c']).map((item, index) => ({
      ...item,
      section_id: index < 2 ? 1 : 2,
    }));
    // Questions 1 and 2 lie in section 1 and share a key. Question 3 changes the scope and session
    // 2 the session, which makes three keys.
    const keyAt = (currentNo: number, sessionId = 1) => guide(items, { currentNo, sessionId }).key;
    expect(keyAt(2)).toBe(keyAt(1));
    expect(new Set([keyAt(1), keyAt(3), keyAt(1, 2)]).size).toBe(3);
    expect(guide(items, { combineSections: true, sectionName: '听力' })).toMatchObject({ title: '听力', count: 3 });
    expect(guide(items, { currentNo: 4 })).toBeNull();
    expect(formatQuestionRange([3, 1, 2, 2, 9])).toBe('第 1–3、9 题');
  });
});

describe('a guide page of the paper', () => {
  // Item ids start at 101, so this page stands before question 3.
  const page: SectionGuide = {
    id: 'g_12345678',
    template: 'custom',
    before_item_id: 103,
    title: '注意',
    body: '1 < 2',
  };

  it('stands before its question and those that follow', () => {
    const items = questions('vocab', ['a', 'b', 'c', 'd'], { section_guides: [page] });
    expect(guide(items, { examTypeId: 5 })).toMatchObject({ title: '言語知識（文字・語彙）', range: '第 1–2 题' });
    expect(guide(items, { currentNo: 4 })).toMatchObject({
      title: '注意',
      range: '第 3–4 题',
      sections: [{ intros: ['1 < 2'], groups: [] }],
    });
  });

  it.each([{ id: 'g_short' }, { id: page.id }, { body: '<b>' }, { title: '\u0007' }, { before_item_id: '03' }])(
    'is dropped with all others when one has %j',
    (change) => {
      // The unchanged pair passes, which proves that the one change is what empties the list.
      expect(normalizeSectionGuides([page, { ...page, id: 'g_abcdefgh' }])).toHaveLength(2);
      expect(normalizeSectionGuides([page, { ...page, id: 'g_abcdefgh', ...change }])).toEqual([]);
    },
  );
});
