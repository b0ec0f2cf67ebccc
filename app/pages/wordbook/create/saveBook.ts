/*
 * Checks the content of a word book, sends it to the server and finds the words for what went
 * wrong. Creating a book and adding to one both answer the book's id, which is needed afterwards
 * to hand in the words that the dictionary lacks. The first step throws when it is refused, and
 * `saveErrorMessage` makes a sentence of that; the second counts its losses instead.
 */
import { failureFields } from '../../../api/request/failure';
import {
  type MissingWordCounts,
  type NewWorkbook,
  ownBookLimits,
  type WorkbookCategory,
} from '../../../../contract/vocabulary/workbook';
import { workbookApi } from '../../../api/workbookApi';
import { countOf } from '../../../utils/records/numbers';
import { recordOf, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { refusalText } from '../../../utils/wordbook/refusals';

/** A book or a word that has been chosen as content. */
export interface Chosen {
  /** 0 for a word that the dictionary lacks. */
  id: number;
  name: string;
}

/**
 * `book` and `word` are sent by their ids, `missing` by its names, since its ids are 0.
 */
export interface BookContent {
  book: Chosen[];
  word: Chosen[];
  /** Words of files that the dictionary lacks. */
  missing: Chosen[];
}

export interface BookForm {
  title: string;
  description: string;
  category: WorkbookCategory;
  /** On this phone. */
  coverPath: string;
  isPublic: boolean;
  allowCollect: boolean;
}

/**
 * Keyed by the code that a failure carries. A code used in this module, such as `create_failed`,
 * needs its entry here to be put into words.
 */
export const saveErrorTexts = {
  title_required: '请输入词本名称',
  invalid_params: '词本参数无效，请重试',
  entry_ids_required: '请至少选择 1 个有效词条',
  entry_ids_too_many: '手动添加单次最多 1000 词，大词本请直接按词本导入',
  entry_not_found: '包含无效或已下架词条，请重新选择',
  source_workbook_not_found: '所选词本不存在或暂不可导入',
  source_workbook_too_many: '一次最多导入 10 个词本',
  source_workbook_empty: '所选词本暂无可导入词条',
  workbook_entries_limit_exceeded: '词本词条总数超过上限（最多 10000 词）',
  forbidden: '仅词本创建者可修改该词本',
  custom_workbook_schema_missing: '词本服务升级中，请稍后重试',
  create_failed: '创建失败，请稍后重试',
  workbook_entry_add_failed: '添加失败，请稍后重试',
};

/**
 * The transport comes first, and in it the timeout: `request:fail timeout` matches both patterns
 * and would otherwise be reported as a network failure. `verb` matters just for the last resort.
 */
export function saveErrorMessage(failure: unknown, verb: '创建' | '添加'): string {
  const transport = wordIn(failureFields(failure), 'errMsg');
  if (/timeout/i.test(transport)) return '请求超时，请检查网络后重试';
  if (/fail/i.test(transport)) return '网络异常，请检查网络后重试';
  return refusalText(failure, saveErrorTexts) || `${verb}失败，请重试`;
}

/** Why this content cannot be saved; empty when it can. */
export function contentProblem({ book, word, missing }: BookContent): string {
  // Missing words alone are enough to save.
  if (book.length + word.length + missing.length === 0) return '请添加词汇';
  // The limits themselves are still allowed. Missing words have none here, as they are sent in
  // parts.
  if (book.length > ownBookLimits.sourceBooks) return saveErrorTexts.source_workbook_too_many;
  return word.length > ownBookLimits.singleWords ? saveErrorTexts.entry_ids_too_many : '';
}

/**
 * `entry_ids` is sent even when empty, the source books just when there are some: spreading
 * `false` adds nothing.
 */
const wordSources = ({ book, word }: BookContent) => ({
  entry_ids: word.map(({ id }) => id),
  ...(book.length > 0 && { source_workbook_ids: book.map(({ id }) => id) }),
});

/** Answers the id of the new book. */
export async function createWorkbook(form: BookForm, coverUrl: string, content: BookContent): Promise<number> {
  const body = {
    title: form.title.trim(),
    description: form.description.trim(),
    category_primary: form.category,
    is_public: Number(form.isPublic),
    allow_collect: Number(form.allowCollect),
    level_min: 0,
    level_max: 0,
    ...(coverUrl && { cover_image: coverUrl }),
    ...wordSources(content),
  };
  const { data } = await workbookApi.create(body, { silent: true });
  const id = positiveId(recordOf<NewWorkbook>(data).workbook_id);
  // An answer without a usable id counts as a failure. The message is a key of `saveErrorTexts`,
  // so the learner reads 创建失败，请稍后重试.
  if (!id) throw new Error('create_failed');
  return id;
}

/**
 * With nothing but missing words there is nothing to add yet, and no request is sent. The id comes
 * back all the same, as from `createWorkbook`.
 */
export async function appendToWorkbook(id: number, content: BookContent): Promise<number> {
  if (content.book.length + content.word.length > 0)
    await workbookApi.addEntries({ workbook_id: id, ...wordSources(content) }, { silent: true });
  return id;
}

/** Never fails: the book is saved by now, and words that could not be sent are counted. */
export async function submitMissingWords(
  id: number,
  { missing }: BookContent,
): Promise<{ submitted: number; failed: number }> {
  const words = missing.map(({ name }) => name);
  const counts = { submitted: 0, failed: 0 };
  // One part after the other: with a limit of 100, 250 words start at 0, 100 and 200 and make
  // parts of 100, 100 and 50.
  for (let start = 0; start < words.length; start += ownBookLimits.missingWords) {
    const chunk = words.slice(start, start + ownBookLimits.missingWords);
    try {
      const answer = await workbookApi.submitMissingWords({ workbook_id: id, words: chunk });
      const data = recordOf<MissingWordCounts>(answer.data);
      // Words that wait and words that were added at once both count as handed in. A count that is
      // missing adds 0.
      counts.submitted += (countOf(data.pending_count) ?? 0) + (countOf(data.added_count) ?? 0);
      counts.failed += countOf(data.failed_count) ?? 0;
    } catch {
      // A part that could not be sent is lost as a whole, and the loop goes on. If the first of
      // 100, 100 and 50 fails, 100 are failed and the other 150 can still get through.
      counts.failed += chunk.length;
    }
  }
  return counts;
}
