/*
 * Holds the fixed cards and introductions of the families and turns the name of a module into the
 * address of its drill. The gaokao and kaoyan builders each look the name up in a map of their
 * own, and one shared formatter writes the address from the entry found. The Chinese names are
 * therefore keys as well as words to show: a card renamed in one table alone no longer finds its
 * drill, and the builder answers with an empty text.
 */
import type { ExamFamily } from './examFamilies';

/** A module card of the questions home; its colours are the family's. */
export interface ExamModuleCard {
  name: string;
  sub: string;
  icon: string;
  /** A picture that replaces the icon. */
  iconAsset?: string;
}

/**
 * `others` has an empty list, not a missing one, so a lookup by family gives an array for all
 * four.
 */
export const examModuleCards: Readonly<Record<ExamFamily, readonly ExamModuleCard[]>> = {
  jlpt: [
    { name: '文字词汇', sub: '词汇辨析 读音汉字', icon: 'book' },
    { name: '语法', sub: '语法知识 句型练习', icon: 'comment' },
    { name: '阅读', sub: '文章理解 阅读训练', icon: 'file-lines' },
    { name: '听力', sub: '听力理解 听力练习', icon: 'headphones' },
  ],
  gaokao: [
    { name: '听力', sub: '听力理解 听力练习', icon: 'headphones' },
    { name: '语言知识', sub: '词汇语法 综合运用', icon: 'book' },
    { name: '阅读理解', sub: '文章理解 信息提取', icon: 'file-lines' },
    {
      name: '写作',
      sub: '写作训练 高分范文',
      icon: 'comment',
      iconAsset: '/static/frontend7-icons/exam-gaokao-essay.png',
    },
  ],
  kaoyan: [
    { name: '完形', sub: '完形填空 语境推断', icon: 'book', iconAsset: '/static/frontend7-icons/exam-cloze.png' },
    { name: '阅读', sub: '文章理解 信息提取', icon: 'file-lines' },
    {
      name: '日译汉',
      sub: '翻译训练 表达准确',
      icon: 'comment',
      iconAsset: '/static/frontend7-icons/exam-translation.png',
    },
    { name: '作文', sub: '写作训练 高分范文', icon: 'book-open', iconAsset: '/static/frontend7-icons/exam-essay.png' },
  ],
  others: [],
};

/** The introduction of a family on the questions home. The title of JLPT depends on the chosen level. */
export const examFamilyIntros: Readonly<Record<ExamFamily, { title: string; desc: string; cta: string }>> = {
  jlpt: {
    title: '',
    desc: '日本国际交流基金会主办的日语能力认证考试，为N1–N5五个级别。',
    cta: '了解JLPT考试',
  },
  gaokao: {
    title: '高考日语',
    desc: '全国统一高考外语科目之一，难度约 N3–N2，适合选日语的高考考生。',
    cta: '了解高考日语',
  },
  kaoyan: {
    title: '考研日语（203）',
    desc: '硕士研究生入学考试外语科目，可替代英语，难度约 N2–N1。',
    cta: '了解考研日语',
  },
  others: { title: '自定义学习类型', desc: '自由组合你的日语学习内容，按需配置练习类型。', cta: '了解更多' },
};

interface SpecialModule {
  section: string;
  page: string;
}

/** The drills of one kind of question, by the name of their module. */
const gaokaoSpecialModules: ReadonlyMap<string, SpecialModule> = new Map([
  ['听力', { section: 'listening', page: '/pages/exam/listen-main' }],
  ['语言知识', { section: 'cloze', page: '/pages/exam/gaokao-cloze1' }],
  ['阅读理解', { section: 'reading', page: '/pages/exam/reading-stem' }],
  ['写作', { section: 'writing', page: '/pages/exam/gaokao-essay' }],
]);

/**
 * Cloze, reading and writing open the same pages as in the gaokao map; only `source` and
 * `exam_type_id` in the address tell the families apart.
 */
const kaoyanSpecialModules: ReadonlyMap<string, SpecialModule> = new Map([
  ['完形', { section: 'cloze', page: '/pages/exam/gaokao-cloze1' }],
  ['阅读', { section: 'reading', page: '/pages/exam/reading-stem' }],
  ['日译汉', { section: 'translation', page: '/pages/exam/kaoyan-translate' }],
  ['作文', { section: 'writing', page: '/pages/exam/gaokao-essay' }],
]);

/**
 * Leads from a card title to a key of `gaokaoSpecialModules`; "完形专项训练" becomes "语言知识", whose
 * section is `cloze`.
 */
const gaokaoCardTitles: ReadonlyMap<string, string> = new Map([
  ['听力专项训练', '听力'],
  ['完形专项训练', '语言知识'],
  ['阅读专项训练', '阅读理解'],
  ['写作例文参考', '写作'],
]);

export const GAOKAO_TYPE_ID = 6;
export const KAOYAN_TYPE_ID = 7;

/**
 * Nothing is encoded here, so the values must stay plain words and numbers. Gaokao listening gives
 * `/pages/exam/listen-main?mode=special&source=gaokao&exam_type_id=6&section_code=listening`.
 */
const specialUrl = ({ page, section }: SpecialModule, source: ExamFamily, typeId: number): string =>
  `${page}?mode=special&source=${source}&exam_type_id=${typeId}&section_code=${section}`;

/** By the name of a module or the title of its card; empty when there is no such drill. */
export function buildGaokaoSpecialUrl(moduleName: string): string {
  const name = moduleName.trim();
  // A known title is translated first; any other text is tried as the module name itself.
  const drill = gaokaoSpecialModules.get(gaokaoCardTitles.get(name) ?? name);
  return drill ? specialUrl(drill, 'gaokao', GAOKAO_TYPE_ID) : '';
}

export function buildKaoyanSpecialUrl(moduleName: string, examTypeId: number | string = KAOYAN_TYPE_ID): string {
  const drill = kaoyanSpecialModules.get(moduleName.trim());
  // The type id may come as text: "7" becomes 7, while "abc" becomes NaN, which is not above 0 and
  // so gives an empty address.
  return drill && Number(examTypeId) > 0 ? specialUrl(drill, 'kaoyan', Number(examTypeId)) : '';
}
