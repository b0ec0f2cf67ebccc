/*
 * Turns failures and submit receipts into the short Chinese texts that speed study shows. A
 * failure is first reduced to a code, which the tables and lists here look up; only when that
 * finds nothing does the wording of the failure decide, and for a load its HTTP status before
 * that. A receipt is instead checked against the items that were sent, and an empty text means
 * that nothing is short.
 */
import { failureFields } from '../../../api/request/failure';
import type { SpeedItem, SpeedSubmitReceipt } from '../../../../contract/vocabulary/speed';
import { failureText } from '../../../../platform/failure';
import { type FieldsOf, recordOf, recordsOf, textIn } from '../../../utils/records/fields';
import { endedTaskCodes } from '../../../utils/learning/task/activeTask';
import { taskRefusalTexts } from '../../../utils/learning/task/errorMessage';
import { toPositiveId } from '../../../utils/learning/speedItems';

/** What the answers of the server, and the failures on the way to it, mean to speed study. */

const UNAVAILABLE = '学习服务暂不可用，请稍后重试';

const engineFailures = ['learning_task_unavailable', 'learning_task_engine_unavailable'];
const bankFailures = [
  'classic_learning_bank_read_required',
  'classic_bank_read_unavailable',
  'classic_bank_read_budget',
];
const savingFailures = [...engineFailures, 'speed_submission_schema_missing', 'favorite_schema_missing'];
const changedScopeCodes = [
  'speed_entry_filtered_as_learned',
  'entry_not_in_workbook',
  'workbook_restart_generation_conflict',
];

/**
 * Of two entries with one code the later wins in a Map, so the unavailable text replaces whatever
 * taskRefusalTexts holds for these codes.
 */
const loadTexts: ReadonlyMap<string, string> = new Map([
  ...taskRefusalTexts,
  ...[...engineFailures, ...bankFailures].map((code) => [code, UNAVAILABLE] as const),
  ['speed_disabled', '极速模式暂未开放'],
]);

const TIMED_OUT = /timeout/i;
const NO_CONNECTION = /request:fail|network|offline/i;

/**
 * The code may stand on the failure itself or in the body under data, as in { statusCode: 503,
 * data: { error: 'learning_task_unavailable' } }. The outer one goes first.
 */
function codeOf(failure: unknown): string {
  const refusal = failureFields(failure);
  return textIn(refusal, 'msg', 'error') || textIn(recordOf(refusal.data), 'msg', 'error');
}

const codeAmong = (codes: string[], failure: unknown): string => codes.find((code) => code === codeOf(failure)) ?? '';

/** The code, when it says that the task is over; else an empty text. */
export const endedSpeedTaskReason = (failure: unknown): string => codeAmong(endedTaskCodes, failure);

/** The same for a batch that its book will never take. */
export const endedSpeedTaskPermanentScopeReason = (failure: unknown): string => codeAmong(changedScopeCodes, failure);

export function speedLoadErrorMessage(failure: unknown): string {
  const code = codeOf(failure);
  const known = loadTexts.get(code);
  if (known) return known;
  const { statusCode, code: answerCode, errMsg } = failureFields(failure);
  // With neither field this is NaN, which fails the three comparisons below, so the text of the
  // failure decides.
  const status = Number(statusCode ?? answerCode);
  if (status === 401) return '登录已过期，请重新登录';
  if (status === 403) return '当前内容暂不可访问，请返回检查词本权限';
  if (status >= 500) return UNAVAILABLE;

  const text = failureText(failure) || code;
  if (text.includes('privacy_consent_required')) return '请先在首页确认隐私协议，再返回重新加载';
  // Must come before the connection test: "request:fail timeout" matches both patterns.
  if (TIMED_OUT.test(text)) return '加载超时，请检查网络后重试';
  if (NO_CONNECTION.test(text)) return '网络连接失败，请检查网络后重试';
  // A message is shown as it stands only if it comes from an Error without errMsg, has a Chinese
  // character and is at most 80 long. A plain answer object never passes, whatever its msg says.
  const isOwnSentence = failure instanceof Error && !errMsg && /[\u4e00-\u9fff]/.test(text) && text.length <= 80;
  return isOwnSentence ? text : '加载失败，请稍后重试';
}

export function speedSaveErrorMessage(failure: unknown): string {
  if (codeAmong(savingFailures, failure)) return '学习保存服务暂不可用，判断已暂存，请稍后重试';
  if (endedSpeedTaskPermanentScopeReason(failure)) return '学习范围已变化，判断已暂存，请暂存退出后重新进入';
  const text = failureText(failure);
  if (TIMED_OUT.test(text)) return '保存请求超时，判断已暂存，请重试确认';
  return NO_CONNECTION.test(text) ? '网络连接失败，判断已暂存，请联网后重试' : '保存失败，请点击重试';
}

type SavedRow = SpeedSubmitReceipt['saved'][number];

/** What the learner is told of a receipt that does not confirm the whole batch; empty when it does. */
export function receiptShortfall(data: unknown, items: readonly SpeedItem[]): string {
  const receipt = recordOf<SpeedSubmitReceipt>(data);
  const failed: FieldsOf<SavedRow, 'reason'>[] = recordsOf(receipt.failed);
  const unstarred = failed.filter(({ reason }) => reason === 'favorite_failed');
  // A word whose starring failed still counts as accounted for; only its star is missing. A
  // failure for another reason leaves the item unnamed, and so the batch incomplete.
  const named = new Set([...recordsOf<SavedRow>(receipt.saved), ...unstarred].map((row) => toPositiveId(row.entry_id)));
  const isSaved = ['', 'saved'].includes(textIn(receipt, 'formal_status'));
  if (!isSaved || !items.every((item) => named.has(item.entry_id))) return '部分学习结果未保存，请点击重试';
  return unstarred.length > 0 ? '部分单词收藏失败，可点击重试' : '';
}
