/*
 * Turns the many spellings of exam families and section codes into a fixed set, and derives
 * labels, icons and titles from it. Exact codes go through normalizeSectionCode and the alias map
 * in logicalSectionCode; resolveLogicalSection instead searches code, name and address for telling
 * words. The two can disagree, so the choice between them matters: 'language' is always grammar by
 * alias, but cloze by resolveLogicalSection outside jlpt. mergeGaokaoLanguageSections reshapes the
 * section list of a gaokao paper and leaves other papers unmerged.
 */
import type { PaperDetail } from '../../../../contract/exam/results';
import { normalizeSectionKind, type SectionCode, sectionKindCodes } from '../../../../contract/exam/sections';
import { type FieldsOf, listOf, recordOf, textIn, wordIn } from '../../records/fields';
import type { ExamFamily } from '../examFamilies';
import { codeOf, firstNumber } from '../questions/itemFields';

/** A whole paper against the clock, one section of a paper, or a drill of one kind of question. */
export const examModes = ['full', 'subject', 'special'] as const;
export type ExamMode = (typeof examModes)[number];

const examSourceAliases: Readonly<Record<string, readonly string[]>> = {
  gaokao: ['gaokao', 'gk', '高考', '高考日语'],
  kaoyan: ['kaoyan', 'ky', '考研', '考研日语'],
  others: ['others', 'other', '其他', '其它'],
};

/**
 * Whatever matches no alias counts as jlpt, also an empty or misspelt source; that is why jlpt
 * needs no entry in the alias table.
 */
export const normalizeExamSource = (value: unknown): ExamFamily =>
  (['gaokao', 'kaoyan', 'others'] as const).find((family) => examSourceAliases[family]!.includes(codeOf(value))) ??
  'jlpt';

/**
 * Runs of spaces and hyphens become one underscore, so 'Language-Use' ends up as 'language_use',
 * the form that the lookup tables and word patterns expect.
 */
export const normalizeSectionCode = (value: unknown): string => codeOf(value || '').replace(/[\s-]+/g, '_');

const sectionCodeAliases: ReadonlyMap<string, SectionCode> = new Map([
  ['vocabulary', 'vocab'],
  ['word', 'vocab'],
  ['language', 'grammar'],
  ['listen', 'listening'],
  ['read', 'reading'],
  ['completion', 'cloze'],
  ['essay', 'writing'],
  ['translate', 'translation'],
]);

export const sectionLabels = {
  vocab: '词汇',
  grammar: '语法',
  listening: '听力',
  reading: '阅读',
  cloze: '完形填空',
  writing: '作文',
  translation: '翻译',
} as const satisfies Record<SectionCode, string>;

const sectionIcons = {
  vocab: 'book',
  grammar: 'comment',
  listening: 'headphones',
  reading: 'file-lines',
  cloze: 'list',
  writing: 'book-open',
  translation: 'language',
} as const satisfies Record<SectionCode, string>;

const headerTitles = {
  vocab: '文字词汇',
  grammar: '语法',
  listening: '听力',
  reading: '阅读理解',
  cloze: '语言运用',
  writing: '作文',
  translation: '日译汉',
} as const satisfies Record<SectionCode, string>;

/** The order decides: "语法" in the name of a cloze section must not make it grammar. */
const sectionWords: readonly (readonly [SectionCode, RegExp])[] = [
  ['listening', /听力|聴解|listen/i],
  ['translation', /日译汉|日訳中|翻译|翻訳|translation|translate/i],
  ['writing', /写作|作文|writing|essay/i],
  ['reading', /阅读|読解|read/i],
  ['cloze', /完形|语言应用|语言运用|言語運用|cloze|completion|language_(?:application|use|usage)/i],
  ['vocab', /文字|語彙|词汇|単語|vocab|word/i],
  ['grammar', /语法|文法|grammar/i],
];

/**
 * Own keys only, so that an inherited name such as 'toString' does not pass for a section.
 */
export const isSectionKind = (code: string): code is SectionCode => Object.hasOwn(sectionLabels, code);

/** A code that is no alias stays as it is, also where it names none of the seven sections. */
export function logicalSectionCode(code: unknown): string {
  const normal = normalizeSectionCode(code);
  return sectionCodeAliases.get(normal) ?? normal;
}

/** A section of a paper, also as a page or another server names its parts. */
export type SectionFields = FieldsOf<
  PaperDetail['sections'][number],
  'sectionCode' | 'code' | 'sectionName' | 'label' | 'url' | 'path' | 'count'
>;

export const ownCodeOf = (section: unknown): string =>
  wordIn(recordOf<SectionFields>(section), 'section_code', 'sectionCode', 'code');

export const ownNameOf = (section: unknown): string =>
  wordIn(recordOf<SectionFields>(section), 'section_name', 'sectionName', 'name', 'label');

/** What a section of a paper is, by the words in its code, name and address. */
export function resolveLogicalSection(section: unknown, source: unknown = 'jlpt'): SectionCode | '' {
  const code = normalizeSectionCode(ownCodeOf(section));
  // The patterns run over all three texts at once, so a code that says nothing, such as
  // 'section_4', is still recognised by the name '听力理解'. The order of sectionWords outranks the
  // order of the texts: 'language_use' with the name '语法填空' is cloze, because that pattern is
  // tried before grammar.
  const probe = `${code} ${ownNameOf(section)} ${wordIn(recordOf<SectionFields>(section), 'url', 'path')}`;
  const named = sectionWords.find(([, words]) => words.test(probe));
  if (named) return named[0];
  // The bare code 'language' matches none of the patterns, and its meaning depends on the family.
  if (code !== 'language') return '';
  return normalizeExamSource(source) === 'jlpt' ? 'grammar' : 'cloze';
}

/** The section's own name, unless that is merely a code. */
export function sectionLabel(section: unknown, source: unknown = 'jlpt'): string {
  const name = ownNameOf(section);
  if (name && !isSectionKind(logicalSectionCode(name))) return name;
  // A name that is merely a code is resolved in place of the section, so its own code no longer
  // counts: 'vocabulary' gives '文字词汇' for jlpt and '词汇' for gaokao.
  const kind = resolveLogicalSection(name ? { section_code: name } : section, source);
  if (kind === 'vocab' && normalizeExamSource(source) === 'jlpt') return '文字词汇';
  return kind ? sectionLabels[kind] : name;
}

export const sectionIcon = (section: unknown, source: unknown = 'jlpt'): string =>
  sectionIcons[resolveLogicalSection(section, source) || 'reading'];

/** A gaokao paper offers its cloze and gap sections as one subject, and no section without questions. */
export function mergeGaokaoLanguageSections(sections: unknown, source: unknown = 'jlpt'): SectionFields[] {
  const listed: SectionFields[] = listOf(sections).map(recordOf<SectionFields>);
  if (normalizeExamSource(source) !== 'gaokao') return listed;

  // A count that is missing or not numeric becomes NaN, fails the comparison and drops the
  // section. Only null and undefined pass on to the next field, so a q_count of 0 is final.
  const kept = listed.filter((section) => Number(section.q_count ?? section.question_count ?? section.count) > 0);
  const language = kept.filter((section) => {
    const code = normalizeSectionCode(textIn(section, 'section_code'));
    return code === 'language' || sectionKindCodes.get(code) === 'cloze';
  });
  const count = language.reduce(
    (sum, section) => sum + Math.max(0, firstNumber(section.q_count, section.question_count)),
    0,
  );
  // Other fields of the first language section carry over into the card. Without any such section
  // the spread adds nothing, and the card is never placed.
  const card = {
    ...language[0],
    section_id: 0,
    section_code: 'language_use',
    section_name: '语言运用',
    q_count: count,
  };
  // The card takes the place of the first language section and the rest vanish. This compares by
  // identity, which works because both lists were filtered from the same objects.
  return kept.flatMap((section) => {
    if (section === language[0]) return [card];
    return language.includes(section) ? [] : [section];
  });
}

interface HeaderTitleParts {
  mode?: string;
  sectionCode?: string;
  sectionName?: string;
  source?: string;
}

export function examHeaderTitle({ mode, sectionCode, sectionName = '', source }: HeaderTitleParts): string {
  if (codeOf(mode) === 'special') return '专项强化';
  const kind = normalizeSectionKind(sectionCode, sectionName, source);
  // Kaoyan calls its cloze '完形填空', unlike the entry in headerTitles. Where no kind is found, the
  // trimmed section name is used, then '答题'.
  const kindTitle = kind === 'cloze' && codeOf(source) === 'kaoyan' ? '完形填空' : kind && headerTitles[kind];
  const title = kindTitle || sectionName.trim() || '答题';
  return codeOf(mode) === 'subject' ? `${title} · 科目练习` : title;
}
