/*
 * Turns a row of the favourites into the texts and the link of a card. toFavoriteCard reads the
 * row together with its detail context, and title, subtitle and link are each worked out from
 * both. Texts that hold an internal code or say nothing particular are dropped, and the next
 * source or a wording for missing data takes their place.
 */
import type { PracticeFavoriteRow } from '../../../../contract/exam/results';
import { pageAddress } from '../../../utils/navigation/pageAddress';
import { type FieldsOf, recordOf, textIn, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

export interface FavoriteCard {
  id: number;
  displayTitle: string;
  subtitle: string;
  bookLabel: string;
  date: string;
  /** Empty while no ended session holds the question. */
  analysisUrl: string;
}

/**
 * The key is "other", while rows may say "others"; favoriteCategoryLabel maps the one to the other
 * before it looks here.
 */
export const favoriteCategoryLabels: ReadonlyMap<string, string> = new Map([
  ['jlpt', 'JLPT'],
  ['gaokao', '高考日语'],
  ['kaoyan', '考研日语'],
  ['other', '其它'],
]);

type RowFields = FieldsOf<
  PracticeFavoriteRow,
  'unit' | 'exam' | 'question_type' | 'unit_name' | 'exam_title' | 'book_label' | 'book' | 'book_name'
>;
type ContextFields = FieldsOf<NonNullable<PracticeFavoriteRow['detail_context']>>;

/** The first whose words a row's hints hold decides. */
const favoriteKinds = [
  { words: /language_knowledge|语言知识/i, name: '语言知识', title: '语言知识专项练习' },
  { words: /cloze|完形/i, name: '完形填空', title: '完形专项练习' },
  { words: /translat(?:ion|e)|日译汉|翻译/i, name: '日译汉', title: '日译汉专项练习' },
  { words: /writing|composition|作文|写作/i, name: '作文', title: '作文专项练习' },
  { words: /vocab|word|lexical|kanji|ja_zh|zh_ja|词汇|語彙/i, name: '文字词汇', title: '文字词汇专项练习' },
  { words: /grammar|语法|文法/i, name: '语法', title: '语法专项练习' },
  { words: /read|阅读|读解|読解/i, name: '阅读', title: '阅读专项练习' },
  { words: /listen|dictation|听力|听解|聴解/i, name: '听力', title: '听力专项练习' },
] as const;

const genericTitles = ['', '收藏题目', '练习题', '题目', '专项练习'];

/** A text with a code in it was not written for the learner. */
const internalLabelPattern =
  /(?:^|[\s·・_/-])(?:reading|vocab|vocabulary|grammar|listening|dictation|kanji_kana|ja_zh|zh_ja|mock_ai)(?:$|[\s·・_/-])/i;

/**
 * "N1 mock_ai" becomes empty because of the code in it, and so does the bare "题目"; callers take
 * empty as a sign to try the next source.
 */
const readable = (text: string): string =>
  genericTitles.includes(text) || internalLabelPattern.test(text) ? '' : text;

function favoriteKindOf(row: RowFields): (typeof favoriteKinds)[number] | undefined {
  const names = ['type', 'unit', 'exam', 'question_type', 'unit_name', 'question_type_label'] as const;
  // The hints are joined into one text, so the order of the kinds decides and not that of the
  // fields: "cloze reading" is cloze, which stands before reading.
  return favoriteKinds.find(({ words }) => words.test(names.map((name) => textIn(row, name)).join(' ')));
}

function favoriteCategoryLabel(row: RowFields, context: ContextFields): string {
  const family = textIn(row, 'category', 'source') || textIn(context, 'source');
  return favoriteCategoryLabels.get(family === 'others' ? 'other' : family) ?? '类目待补全';
}

function favoriteCardTitle(row: RowFields, context: ContextFields): string {
  const shown = readable(wordIn(row, 'display_title'));
  // The given title wins at once only if the row also has a category and a source type. Otherwise
  // the title of a special drill goes first, and the given one is used after it.
  if (shown && row.category && row.source_type) return shown;
  const kind = favoriteKindOf(row);
  if (kind && Number(row.is_special || context.is_special) === 1) return kind.title;
  if (shown) return shown;

  const exam = readable(wordIn(row, 'exam', 'exam_title'));
  // A name such as "强化训练" tells the sort of practice, not where the question is from, so it cannot
  // serve as a title.
  if (exam && !/(?:专项|强化).*(?:练习|训练)/.test(exam)) return exam;
  const isOfPaper = ['real', 'mock', 'unknown'].includes(textIn(row, 'source_type'));
  return isOfPaper ? `${favoriteCategoryLabel(row, context)} · 来源名称待补全` : (kind?.title ?? '来源名称待补全');
}

/**
 * Only a null or undefined display number gives way to question_no; 0 is kept and shown as
 * missing. question_no itself gives way to the context also when it is 0 or empty.
 */
const shownNumberOf = (row: RowFields, context: ContextFields): number =>
  positiveId(row.display_question_no ?? (row.question_no || context.question_no));

function favoriteCardSubtitle(row: RowFields, context: ContextFields): string {
  const number = shownNumberOf(row, context);
  return [
    favoriteCategoryLabel(row, context),
    readable(wordIn(row, 'question_type_label')) || (favoriteKindOf(row)?.name ?? '题型待补全'),
    number ? `第${number}题` : '题号待补全',
  ].join(' · ');
}

export function toFavoriteCard(row: RowFields): FavoriteCard {
  const context: ContextFields = recordOf(row.detail_context);
  const [id, displayTitle] = [positiveId(row.id), favoriteCardTitle(row, context)];
  // The context goes before the row. This question_no finds the question in its session, while
  // shown_no is what the learner reads: a question that a drill had as 1 may be shown as 5.
  const [session_id, question_no] = (['session_id', 'question_no'] as const).map((name) =>
    positiveId(context[name] || row[name]),
  );
  // The link falls back to jlpt for an unknown source, while the subtitle calls the category
  // missing.
  const source = textIn(context, 'source') || textIn(row, 'source') || 'jlpt';
  const shown_no = shownNumberOf(row, context);
  const query = { session_id, question_no, shown_no, favorite_id: id, source, from: 'favorites', title: displayTitle };
  // Without leave to view the detail, a session id and a question number, all three, the link
  // stays empty.
  return {
    id,
    displayTitle,
    subtitle: favoriteCardSubtitle(row, context),
    bookLabel: readable(wordIn(row, 'book_label', 'book', 'book_name')),
    date: textIn(row, 'date'),
    analysisUrl:
      Number(row.can_view_detail) && session_id && question_no ? pageAddress('/pages/exam/analysis', query) : '',
  };
}
