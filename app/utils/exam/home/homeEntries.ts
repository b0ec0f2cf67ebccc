import { platform } from '../../../../platform/current';
import type { Platform } from '../../../../platform/platform';
import { pageAddress } from '../../navigation/pageAddress';
import type { ExamFamily } from '../examFamilies';
import { examFamilyIntros } from '../examModules';
import { sectionPages } from '../routing/answeringPages';

/** The segments of the questions tab, in their order, each with the family's own home. */
export const examCategories = {
  jlpt: { name: 'JLPT', url: '/pages/quiz/index' },
  gaokao: { name: '高考日语', url: '/pages/exam/gaokao' },
  kaoyan: { name: '考研日语', url: '/pages/exam/kaoyan' },
  others: { name: '其它', url: '/pages/exam/others' },
} as const satisfies Record<ExamFamily, { name: string; url: string }>;

export const jlptLevels = ['N1', 'N2', 'N3', 'N4', 'N5'] as const;
export type JlptLevel = (typeof jlptLevels)[number];

/** By phone, as long as the app runs: a drill opens the questions home anew when it is left. */
const chosenLevels = new WeakMap<Platform, JlptLevel>();

export const chosenJlptLevel = (): JlptLevel => chosenLevels.get(platform) ?? 'N1';

export function chooseJlptLevel(level: JlptLevel): JlptLevel {
  chosenLevels.set(platform, level);
  return level;
}

/** "zhenti" are the papers filed as real ones. */
export type PaperKind = 'zhenti' | 'mock';

export const jlptModuleSections: ReadonlyMap<string, 'vocab' | 'grammar' | 'reading' | 'listening'> = new Map([
  ['文字词汇', 'vocab'],
  ['语法', 'grammar'],
  ['阅读', 'reading'],
  ['听力', 'listening'],
] as const);

const familyListTypes = {
  gaokao: { zhenti: '高考真题', mock: '联考测试' },
  kaoyan: { zhenti: '考研真题', mock: '模拟试卷' },
} as const;

const levelQuery = (level: JlptLevel) => ({ source: 'jlpt', level, exam_type_id: jlptLevels.indexOf(level) + 1 });

export function introOf(family: ExamFamily, level: JlptLevel): { title: string; desc: string; cta: string } {
  const intro = examFamilyIntros[family];
  return family === 'jlpt' ? { ...intro, title: `JLPT ${level} 日语能力考试` } : intro;
}

export function paperListUrl(family: ExamFamily, level: JlptLevel, kind: PaperKind): string {
  if (family === 'jlpt') return pageAddress('/pages/exam/paper-list', { ...levelQuery(level), kind });
  if (family === 'others') return examCategories.others.url;
  return pageAddress(`/pages/exam/${family}-list`, { type: familyListTypes[family][kind] });
}

/** A module without a page of its own lists the papers that have it. */
export function jlptDrillUrl(moduleName: string, level: JlptLevel): string {
  const section = jlptModuleSections.get(moduleName);
  return section
    ? pageAddress(sectionPages[section], { mode: 'special', ...levelQuery(level), section_code: section })
    : pageAddress('/pages/exam/paper-list', { type: moduleName, ...levelQuery(level) });
}
