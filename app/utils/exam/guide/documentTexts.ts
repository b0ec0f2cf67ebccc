/*
 * Holds the Chinese and Japanese wording for sections of the exam families, with lookups by
 * family, section and paper format. A wording is one string for all formats or one per format, and
 * a lookup without an entry gives undefined, which callers use to keep what they have.
 */
import type { GuideItem } from './guideSection';

export type GuideFamily = 'jlpt' | 'gaokao' | 'kaoyan' | '';

/** The gaokao changed its form in 2024; without a year it is unknown which one a paper has. */
export type PaperFormat = 'new' | 'old' | 'unknown';

/** One text for all formats, or one for each. */
type Wording = string | Readonly<Record<PaperFormat, string>>;
/**
 * Every family needs an entry, even the empty one, because the lookups index by family without a
 * guard. Sections may be missing.
 */
type WordingBySection = Readonly<Record<GuideFamily, Readonly<Record<string, Wording>>>>;

/**
 * The general instruction for a group, used when neither the family nor a numbered JLPT problem
 * has a narrower one.
 */
export const sectionInstructions: Readonly<Record<string, string>> = {
  vocabulary: '根据题目要求，辨别词语读音、写法、词义或用法，选择最合适的答案。',
  grammar: '阅读题干，根据题目要求完成语法选择、句子排序或文章语法填空。',
  reading: '阅读文章或应用文，根据材料内容选择最合适的答案。',
  listening: '按照题目要求听录音，理解录音内容并选择答案。',
  cloze: '阅读完整短文，结合上下文完成文中的空白。',
  translation: '阅读原文，将题目指定的日语内容翻译成通顺的中文。',
  writing: '阅读题目中的写作要求，围绕给定主题完成日语作文。',
};

const GAOKAO_READING = '本板块为阅读试题，阅读多篇短文，根据文章内容选择答案。';

/**
 * An entry here also decides whether a section is reworded at all: applyExamDocumentTitles leaves
 * a section untouched if one of its kinds has no intro.
 */
const intros: WordingBySection = {
  '': {},
  jlpt: {
    vocabulary: '本板块考察单词读音、汉字写法、近义词、单词用法。',
    grammar: '本板块考察语法选择、句子排序、文章语法填空。',
    reading: '本板块为阅读理解，阅读不同类型的文章或应用文，阅读后选出最合适答案。',
    listening: '本板块为听力试题，按照要求听录音选择答案。',
  },
  gaokao: {
    listening: {
      new: '本板块为听力试题，全部录音均播放两遍。录音结束后，你有 2 分钟时间将答案转涂到答题卡上。',
      old: '本板块为听力试题，录音结束后，你有 2 分钟时间将答案转涂到答题卡上。',
      unknown: '本板块为听力试题，请按照各节录音要求听录音并选择最佳选项。',
    },
    reading: { new: GAOKAO_READING, old: '本板块为阅读试题，阅读短文后选出最佳答案。', unknown: GAOKAO_READING },
    grammar: '本板块为日语语法词汇单项选择题，考察单词、语法辨析。',
    cloze: '本板块为语言运用，按题目要求完成完形填空或语法填空。',
    writing: {
      new: '本板块包含两道写作题：小应用文 + 大命题作文。进入页面查看两道写作的具体要求并完成作答。',
      old: '本板块为书面表达，仅一道命题大作文。按要求完成一篇日语作文，进入页面查看写作要求作答。',
      unknown: '本板块为书面表达，需要按照题目要求完成日语作文。进入页面后查看写作要求并作答。',
    },
  },
  kaoyan: {
    cloze: '本板块为完形填空，阅读一篇完整短文，完成文中小题。',
    reading: '本板块为阅读题，包含多篇不同题材文章，根据文章内容答题。',
    translation: '本板块为日译中，需要将文章划线日语句子翻译成通顺中文。进入页面查看原文划线部分，完成翻译作答。',
    writing:
      '本板块为日语写作，围绕给定主题完成日语作文。注意紧扣主题，不填写可识别个人信息，字数与文体以题目要求为准。',
  },
};

/**
 * Gaokao reading is the second part in the new format and the third in the old, so with an unknown
 * format the title carries no part number.
 */
const titles: WordingBySection = {
  '': {},
  jlpt: { vocabulary: '言語知識（文字・語彙）', grammar: '言語知識（文法）', reading: '読解', listening: '聴解' },
  gaokao: {
    listening: '第一部分 听力',
    reading: { new: '第二部分 阅读理解', old: '第三部分 阅读理解', unknown: '阅读理解' },
    grammar: '第二部分 语言运用',
    cloze: '第三部分 语言运用',
    writing: '第四部分 写作',
  },
  kaoyan: { cloze: 'Ⅰ 基礎知識（完形填空）', reading: 'Ⅱ 読解', translation: 'Ⅲ 翻訳', writing: 'Ⅳ 作文' },
};

/**
 * Also takes a missing wording and passes it on as undefined.
 */
const worded = (wording: Wording | undefined, format: PaperFormat): string | undefined =>
  typeof wording === 'string' ? wording : wording?.[format];

export const documentTitle = (family: GuideFamily, section: string, format: PaperFormat): string | undefined =>
  worded(titles[family][section], format);

export function sectionIntroTexts(
  family: GuideFamily,
  section: string,
  format: PaperFormat,
  items: readonly GuideItem[],
): string | undefined {
  const has = (interaction: string) => items.some(({ interaction_type }) => interaction_type === interaction);
  // Needs both kinds of item, since this text announces two parts. A cloze section with just one
  // kind gets the general intro, which names either.
  if (family === 'gaokao' && section === 'cloze' && has('choice_single') && has('fill_blank')) {
    return '本板块分为两节，考察完形填空与语法填空。';
  }
  return worded(intros[family][section], format);
}
