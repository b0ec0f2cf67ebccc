/*
 * Rewrites the titles, intros and group instructions of a guide section to suit the exam family,
 * level and year of its paper. The paper's fields are first reduced to a family, level and format,
 * and each item to a section kind. Every kind must yield an intro, or the section is returned
 * unchanged. Then each group gets an instruction chosen from its own items, and the section title
 * is replaced only if all items are of one kind.
 */
import { sectionKindCodes } from '../../../../contract/exam/sections';
import { codeOf } from '../questions/itemFields';
import {
  documentTitle,
  type GuideFamily,
  type PaperFormat,
  sectionInstructions,
  sectionIntroTexts,
} from './documentTexts';
import { type GuideGroup, type GuideItem, type GuideSection, numbersOf, spanOf } from './guideSection';
import { jlptProblemTypes, problemTypeInstructions } from './jlptProblemTypes';
import { problemNumberOf } from './problemTitles';

export interface GuidePaper {
  examMode?: string;
  examTypeId?: number | string;
  examCategory?: string;
  paperYear?: number | string;
  level?: string;
}

interface Document {
  family: GuideFamily;
  level: string;
  format: PaperFormat;
  wholePaper: boolean;
}

const FIRST_NEW_FORMAT_YEAR = 2024;
const WRITING_REQUIREMENT = /字|文体|敬体|常体|です|である|書きなさい|書いて/;

/**
 * lastOfFirst is the highest question number of the first listening part; higher numbers belong to
 * the second.
 */
const gaokaoListeningParts = {
  new: {
    lastOfFirst: 5,
    first: '第一节：听录音，从 A、B、C 中选出最佳选项。',
    second: '第二节：听录音，从 A、B、C 中选出最佳选项。',
  },
  old: {
    lastOfFirst: 7,
    first: '第一节：每段录音只读一遍，听完从 A、B、C 中选出最佳选项。',
    second: '第二节：每段录音读两遍，听完从 A、B、C 中选出最佳选项。',
  },
} as const;

const familyInstructions: Readonly<Record<string, string>> = {
  'gaokao grammar': '阅读题干，从给定选项中选出最合适的一项。',
  'kaoyan cloze': '阅读文章，从 A/B/C/D 选出最合适选项填入空白。',
  'kaoyan reading': '常规阅读选择题：根据文章内容答题。',
};

/**
 * The type id wins over the category: 1 to 5 are JLPT and also give the level, so 3 means N3,
 * while 6 is gaokao and 7 kaoyan. Any other id, or none, falls back to the category and the level
 * field. A level outside N1 to N5 becomes empty, and an implausible year becomes 0, which later
 * means an unknown format.
 */
export function resolveGuideFamily(paper: GuidePaper): { family: GuideFamily; level: string; year: number } {
  const typeId = Number(paper.examTypeId);
  const byType = (['jlpt', 'jlpt', 'jlpt', 'jlpt', 'jlpt', 'gaokao', 'kaoyan'] as const)[typeId - 1];
  const family = byType ?? (['jlpt', 'gaokao', 'kaoyan'] as const).find((name) => name === codeOf(paper.examCategory));
  const level = byType === 'jlpt' ? `N${typeId}` : codeOf(paper.level).toUpperCase();
  const year = Number(paper.paperYear);
  return {
    family: family ?? '',
    level: family === 'jlpt' && /^N[1-5]$/.test(level) ? level : '',
    year: Number.isInteger(year) && year >= 1900 && year <= 2200 ? year : 0,
  };
}

/**
 * An empty domain code falls through to the section code as a missing one does.
 */
export const domainCodeOf = (item: GuideItem): string => codeOf(item.domain_code || item.section_code);

/** The guide's tables say "vocabulary" where the rest of the engine says "vocab". */
function logicalSectionOf(item: GuideItem): string {
  const code = domainCodeOf(item);
  const kind = sectionKindCodes.get(code) ?? code;
  return kind === 'vocab' ? 'vocabulary' : kind;
}

function gaokaoInstruction({ format, wholePaper }: Document, section: string, items: readonly GuideItem[]) {
  const allAre = (interaction: string) => items.every(({ interaction_type }) => interaction_type === interaction);
  if (section === 'cloze' && allAre('fill_blank')) return '语法填空：阅读短文，在空白处填入恰当的日语内容。';
  if (section === 'cloze' && allAre('choice_single')) return '完形填空：阅读短文，选择合适选项补全文章。';
  // The part limits are question numbers of a whole paper, so they apply only in the full and
  // timed modes.
  if (section !== 'listening' || format === 'unknown' || !wholePaper) return undefined;

  const { lastOfFirst, first, second } = gaokaoListeningParts[format];
  // In the new format questions 1 to 5 get the first text and 6 to 10 the second. A group with 4
  // to 6 straddles the limit and gets neither, so groupTitle falls back to a general instruction.
  if (numbersOf(items).every((number) => number <= lastOfFirst)) return first;
  return numbersOf(items).every((number) => number > lastOfFirst) ? second : undefined;
}

function groupTitle(paper: Document, title: string, items: readonly GuideItem[]): string {
  const [section, otherSection] = new Set(items.map(logicalSectionOf));
  // A group with no items or with items of several kinds keeps its title, as no single instruction
  // would fit it.
  if (section === undefined || otherSection !== undefined) return title;

  const problem = paper.family === 'jlpt' ? problemNumberOf(title, section) : 0;
  const problemType = jlptProblemTypes[paper.level]?.[section]?.[problem];
  // Goes from the narrowest instruction to the widest: gaokao by item type or listening part, then
  // family and section, then JLPT problem type, then the section alone.
  const instruction =
    (paper.family === 'gaokao' ? gaokaoInstruction(paper, section, items) : undefined) ??
    familyInstructions[`${paper.family} ${section}`] ??
    (problemType ? problemTypeInstructions[problemType] : sectionInstructions[section]);
  const problemHeading = problem > 0 ? `問題${problem}` : '';
  // A writing title that states requirements such as length or style is kept whole, since
  // replacing it would lose them.
  const heading = section === 'writing' && WRITING_REQUIREMENT.test(title) ? title : problemHeading;
  return [heading, instruction].filter(Boolean).join('\n');
}

function introOf({ family, format }: Document, section: string, items: readonly GuideItem[]): string | undefined {
  // The intros of the writing section count its essays: one that would count wrongly gives way to the neutral one.
  const miscounts = section === 'writing' && spanOf(numbersOf(items)).count !== (format === 'new' ? 2 : 1);
  // A new-format paper with one essay is thus worded as "unknown". Wordings with a single string
  // for all formats are unaffected.
  return sectionIntroTexts(family, section, miscounts ? 'unknown' : format, items);
}

/**
 * Gaokao listening groups often share one instruction after rewording, so 1–3 and 4–5 under the
 * same title become 1–5. Only neighbours are merged, which keeps the order.
 */
function mergeEqualNeighbours(groups: readonly GuideGroup[]): GuideGroup[] {
  const merged: GuideGroup[] = [];
  for (const group of groups) {
    const last = merged.at(-1);
    if (last?.title === group.title) Object.assign(last, spanOf([...last.numbers, ...group.numbers]));
    else merged.push({ ...group });
  }
  return merged;
}

/** Words a section as the printed papers of its family do; a section that they do not have stays as it is. */
export function applyExamDocumentTitles(
  section: GuideSection,
  items: readonly GuideItem[],
  options: GuidePaper,
): GuideSection {
  const { family, level, year } = resolveGuideFamily(options);
  const knownFormat = year >= FIRST_NEW_FORMAT_YEAR ? 'new' : 'old';
  const wholePaper = options.examMode === 'full' || options.examMode === 'timed';
  const paper: Document = { family, level, format: year ? knownFormat : 'unknown', wholePaper };

  const kinds = [...new Set(items.map(logicalSectionOf))];
  const itemsOf = (kind: string) => items.filter((item) => logicalSectionOf(item) === kind);
  // A kind without an intro adds nothing here, so a shorter list than kinds shows that one is
  // missing.
  const intros = kinds.flatMap((kind) => introOf(paper, kind, itemsOf(kind)) ?? []);
  if (kinds.length === 0 || intros.length < kinds.length) return section;

  const groups = section.groups.map((group) => {
    const members = items.filter(({ question_no }) => group.numbers.includes(question_no));
    return { ...group, title: groupTitle(paper, group.title, members) };
  });
  // With several kinds this is empty, finds no document title, and so leaves the section's own
  // title in place.
  const onlyKind = kinds.length === 1 ? kinds[0]! : '';
  return {
    ...section,
    title: documentTitle(family, onlyKind, paper.format) ?? section.title,
    intros,
    groups: family === 'gaokao' && onlyKind === 'listening' ? mergeEqualNeighbours(groups) : groups,
  };
}
