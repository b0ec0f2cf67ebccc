import { labelsOfSection } from '../../../../contract/exam/labels';
import type { WrongQuestionRow } from '../../../../contract/exam/results';
import type { SectionCode } from '../../../../contract/exam/sections';
import { type FieldsOf, textIn, wordIn } from '../../records/fields';
import { codeOf } from '../questions/itemFields';

/** A question of the error book. Some servers say in two more fields what it is about. */
export type WrongFields = FieldsOf<WrongQuestionRow, 'semantic_type' | 'semantic_section_code'>;

/** The codes by which records name a section, or a type of question that is labelled like it. */
const sectionsByCode: readonly (readonly [string, SectionCode])[] = [
  ['vocab', 'vocab'],
  ['vocabulary', 'vocab'],
  ['word', 'vocab'],
  ['grammar', 'grammar'],
  ['reading', 'reading'],
  ['reading_stem', 'reading'],
  ['reading_image', 'reading'],
  ['reading_fill', 'reading'],
  ['listening', 'listening'],
  ['listening_choice', 'listening'],
  ['cloze', 'cloze'],
  ['writing', 'writing'],
  ['essay', 'writing'],
  ['translation', 'translation'],
];

/** By question type, semantic type or section code. */
export const questionTypeLabels: ReadonlyMap<string, string> = new Map<string, string>([
  ...sectionsByCode.map(([code, section]) => [code, labelsOfSection[section].type] as const),
  ['kana', labelsOfSection.vocab.type],
  ['dictation', labelsOfSection.listening.type],
  ['kanji_kana', '汉字读音'],
  ['kana_kanji', '假名选汉字'],
  ['ja_zh', '日译中'],
  ['zh_ja', '中译日'],
  ['sentence_fill', '语境填空'],
  ['fill_blank', '填空题'],
  ['spelling', '拼写'],
  ['handwriting', '手写'],
  ['handwriting_kana', '假名书写'],
  ['unknown', '未分类题目'],
]);

/** The labels that a record may bring itself. */
export const knownQuestionTypeLabels: ReadonlySet<string> = new Set([
  ...questionTypeLabels.values(),
  ...['文字·词汇', '语法', '阅读', '听力选题', '听力选择题', '完形', '日译汉', '作文'],
]);

/** By the code of a drill's module or of a section. */
export const specialModuleLabels: ReadonlyMap<string, string> = new Map(
  sectionsByCode.map(([code, section]) => [code, labelsOfSection[section].module]),
);

/** By the label of a drill's module: the type of its questions. */
export const specialModuleQuestionLabels: ReadonlyMap<string, string> = new Map(
  Object.values(labelsOfSection).map(({ module, drillType }) => [module, drillType]),
);

export function isSpecialPracticeRecord(record: WrongFields): boolean {
  const namesModule = wordIn(record, 'special_module_code', 'special_module_label') !== '';
  return Number(record.is_special) === 1 || namesModule || textIn(record, 'exam').includes('专项训练');
}

const familyLabels: ReadonlyMap<string, string> = new Map([
  ['jlpt', 'JLPT'],
  ['gaokao', '高考日语'],
  ['kaoyan', '考研日语'],
]);

/** The exam that a record comes from. */
export function practiceSourceLabel(record: WrongFields): string {
  const title = wordIn(record, 'paper_title');
  const namesAnExam = /[\u4e00-\u9fff]/.test(title) && !/^(?:真题$|专项训练(?:[\s·-]|$))/.test(title);
  return familyLabels.get(codeOf(record.exam_category)) ?? (namesAnExam ? title : '来源待确认');
}
