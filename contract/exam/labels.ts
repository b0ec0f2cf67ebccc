import type { SectionCode } from './sections';

interface SectionLabels {
  /** The section as a module of the drills. */
  module: string;
  /** The type of its questions in the error book: of those from a paper, and of those from a drill. */
  type: string;
  drillType: string;
}

export const labelsOfSection = {
  vocab: { module: '文字词汇', type: '文字词汇', drillType: '文字词汇题' },
  grammar: { module: '语法', type: '语法选择题', drillType: '语法选择题' },
  reading: { module: '阅读', type: '阅读理解', drillType: '阅读题' },
  listening: { module: '听力', type: '听力', drillType: '听力题' },
  cloze: { module: '完形填空', type: '完形填空', drillType: '完形填空题' },
  translation: { module: '翻译', type: '翻译', drillType: '翻译题' },
  writing: { module: '写作', type: '写作', drillType: '写作题' },
} as const satisfies Record<SectionCode, SectionLabels>;
