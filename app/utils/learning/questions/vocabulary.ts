/*
 * Holds the question types, stages and skip reasons of classic study with their texts. The two
 * `is…` functions are strict and serve to refuse unknown codes, while the lookups for display
 * always find something to show, so a code that a server adds later doesn't break a page.
 */
import type { QuestionType } from '../../../../contract/vocabulary/exercise';

interface ClassicQuestionType {
  label: string;
  /** `undefined` for Chinese, which the whole page is written in. */
  promptLanguage: 'ja' | undefined;
  optionLanguage: 'ja' | undefined;
}

const [ja, zh] = ['ja', undefined] as const;

/**
 * `satisfies` makes the compiler demand an entry for every `QuestionType`. The lookup goes through
 * a Map, since a plain object would also find inherited names such as 'toString'.
 */
const classicQuestionTypes: ReadonlyMap<string, ClassicQuestionType> = new Map(
  Object.entries({
    ja_zh: { label: '假名→中文词义', promptLanguage: ja, optionLanguage: zh },
    zh_ja: { label: '中文义项→日语假名', promptLanguage: zh, optionLanguage: ja },
    kanji_kana: { label: '汉字→假名', promptLanguage: ja, optionLanguage: ja },
    sentence_fill: { label: '例句填空', promptLanguage: ja, optionLanguage: ja },
    dictation: { label: '听音选择', promptLanguage: zh, optionLanguage: zh },
    kana_kanji: { label: '假名→汉字', promptLanguage: ja, optionLanguage: ja },
  } satisfies Record<QuestionType, ClassicQuestionType>),
);

/**
 * For display only: `isQuestionType` still says no to a code that ends up here.
 */
const unknownType: ClassicQuestionType = { label: '选择题', promptLanguage: ja, optionLanguage: ja };

const classicStageLabels: ReadonlyMap<string, string> = new Map(
  Object.entries({ initial: '初学', learn: '学习', practice: '练习', review: '复习' }),
);

const classicSkipReasonTexts: ReadonlyMap<string, string> = new Map(
  Object.entries({
    not_enough_question_types: '可用题型不足 2 种',
    not_enough_weighted_question_types: '当前学习阶段可用题型不足 2 种',
    approved_audio_missing: '缺少已审核音频',
    not_enough_distractors: '有效干扰项不足',
    missing_required_fields: '词条资料不完整',
    missing_example: '缺少可用于填空的例句',
    entry_not_found: '词条已失效',
    entry_out_of_scope: '词条不在本轮范围内',
    entry_not_in_chapter: '词条不在当前章节',
    already_learned_global: '词条已完成首次学习',
    session_unique_options_unavailable: '本轮可用的不重复选项不足，未完成的词将保留待学',
    learning_task_entry_not_pending: '词条已完成当前任务，无需重复练习',
  }),
);

/** A word that is skipped for one of these is no word of the session any more. */
export const classicScopeSkipReasons: readonly string[] = [
  'entry_not_in_chapter',
  'entry_out_of_scope',
  'already_learned_global',
];

export const isQuestionType = (code: string): boolean => classicQuestionTypes.has(code);

export const isStage = (code: string): boolean => classicStageLabels.has(code);

export const questionTypeOf = (code: string): ClassicQuestionType => classicQuestionTypes.get(code) ?? unknownType;

export const stageText = (code: string): string => classicStageLabels.get(code) ?? code;

/**
 * The text for a known code wins over `message`. An empty `message` falls through to the general
 * sentence, because `||` is used and not `??`.
 */
export const reasonText = (code: string, message = ''): string =>
  classicSkipReasonTexts.get(code) ?? (message || '本轮暂未安排题目，未完成的词将保留待学');
