/*
 * Turns the uneven fields of an error-book row into words for the learner: the drill's module, the
 * type of question and the day of the latest error. Each answer tries the more explicit fields
 * first and falls back to codes or titles. The type of a drill is derived from its module, so a
 * change to how modules are found also changes those labels.
 */
import { textIn, wordIn } from '../../records/fields';
import { dayText } from '../../time/timeText';
import { codeOf } from '../questions/itemFields';
import {
  isSpecialPracticeRecord,
  knownQuestionTypeLabels,
  questionTypeLabels,
  specialModuleLabels,
  specialModuleQuestionLabels,
  type WrongFields,
} from './questionTypeLabels';

/**
 * The first pattern that matches wins, so order matters for a title that names two modules.
 */
const modulesByTitle: readonly (readonly [RegExp, string])[] = [
  [/文字|語彙|词汇/, '文字词汇'],
  [/文法|语法/, '语法'],
  [/読解|阅读/, '阅读'],
  [/聴解|听力/, '听力'],
  [/完形/, '完形填空'],
  [/作文|写作/, '写作'],
  [/翻訳|翻译/, '翻译'],
];

/**
 * Maps labels that records bring to the wording shown, so that 日译汉 and 日译中 become one label.
 */
const labelAliases: ReadonlyMap<string, string> = new Map([
  ['文字·词汇', '文字词汇'],
  ['语法', '语法选择题'],
  ['阅读', '阅读理解'],
  ['听力选题', '听力'],
  ['听力选择题', '听力'],
  ['完形', '完形填空'],
  ['日译汉', '日译中'],
  ['作文', '写作'],
]);

const labelOrder =
  '文字词汇 文字词汇题 语法选择题 阅读理解 阅读题 听力 听力题 完形填空 完形填空题 翻译 翻译题 写作 写作题 未分类题目'.split(
    ' ',
  );

/** The module of the drill that a row of the error book comes from; empty when nothing tells. */
export function specialModuleLabel(row: WrongFields): string {
  const title = wordIn(row, 'exam', 'paper_title', 'special_section_name');
  // A code that the map lacks falls through to the title: '聴解专项训练' gives 听力.
  return (
    wordIn(row, 'special_module_label') ||
    specialModuleLabels.get(codeOf(textIn(row, 'special_module_code', 'section_code'))) ||
    (modulesByTitle.find(([words]) => words.test(title))?.[1] ?? '')
  );
}

function labelOfText(text: string): string {
  // These values only say that one option is chosen, not what the question is about.
  if (['', 'choice', 'choice_single', 'single_choice'].includes(text.toLowerCase())) return '未分类题目';
  const known = knownQuestionTypeLabels.has(text) ? (labelAliases.get(text) ?? text) : '其他题型';
  // Codes go before labels: 'kanji_kana' is not a known label but still becomes 汉字读音.
  return questionTypeLabels.get(text) ?? known;
}

function drillTypeLabel(row: WrongFields): string {
  const module = specialModuleLabel(row);
  // Empty without a type label or module, which sends the caller on to the ordinary fields. A
  // module without an entry, such as 口语, gives 综合练习题.
  return wordIn(row, 'special_type_label') || (module && (specialModuleQuestionLabels.get(module) ?? '综合练习题'));
}

/** What kind of question a row holds, in the learner's words. Never empty. */
export function wrongQuestionTypeLabel(row: WrongFields): string {
  const ofDrill = isSpecialPracticeRecord(row) ? drillTypeLabel(row) : '';
  if (ofDrill) return ofDrill;
  const own = wordIn(row, 'type_label');
  if (knownQuestionTypeLabels.has(own)) return labelOfText(own);
  const code = codeOf(textIn(row, 'semantic_type', 'semantic_section_code', 'section_code'));
  return questionTypeLabels.get(code) ?? labelOfText(wordIn(row, 'type', 'question_type'));
}

/** Each once, in the order of a paper's sections. */
export function typeLabelsOf(rows: readonly WrongFields[]): string[] {
  // Unlisted labels share the place after the last one; a bare indexOf would give -1 and put them
  // first.
  const place = (label: string) => (labelOrder.includes(label) ? labelOrder.indexOf(label) : labelOrder.length);
  return [...new Set(rows.map(wrongQuestionTypeLabel))].sort(
    (one, other) => place(one) - place(other) || one.localeCompare(other, 'zh'),
  );
}

/** The day of a row's latest error, as "2026-03-05"; empty when it is not known. */
export function lastWrongDay(row: WrongFields): string {
  const time = wordIn(row, 'last_wrong_at');
  // Digits alone are taken as a time value; other text must begin with a date.
  const day = /^\d+$/.test(time) ? dayText(Number(time)) : (/^\d{4}-\d\d-\d\d/.exec(time)?.[0] ?? '');
  return wordIn(row, 'last').slice(0, 10) || day;
}
