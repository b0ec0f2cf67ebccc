/*
 * Turns a failed request into a text for the learner. The checks run from the most specific cause
 * to the least: consent, login, timeout, server trouble, then the refusal's own words, and last
 * the caller's fallback.
 */
import { failureFields } from '../../../api/request/failure';
import { recordOf, wordIn } from '../../records/fields';

const BUSY = '学习服务暂时繁忙，请稍后重新加载';

export const taskRefusalTexts: ReadonlyMap<string, string> = new Map([
  ['learning_task_unavailable', BUSY],
  ['learning_task_engine_unavailable', BUSY],
  ['learning_preparation_unavailable', BUSY],
  ['classic_learning_bank_read_required', BUSY],
  ['classic_bank_read_unavailable', BUSY],
  ['classic_bank_read_budget', BUSY],
  ['workbook_not_found', '当前词本已不可用，请返回选择其他词本'],
  ['entry_not_in_workbook', '词本内容已更新，请返回重新进入'],
  ['learning_task_not_found', '上次学习任务已失效，请返回重新进入'],
  ['learning_task_expired', '上次学习任务已过期，请返回重新进入'],
  ['learning_task_cancelled', '学习任务已切换，请返回重新进入'],
  ['workbook_restart_generation_conflict', '词本已重新开始，请返回重新进入'],
]);

/**
 * A code needs an underscore or colon after its first word: "task_gone" is one, "Gone" is not and
 * would be shown.
 */
export const looksLikeCode = (text: string): boolean => /^[a-z][a-z0-9]*[_:][a-z0-9_:-]{1,64}$/i.test(text);

/** What a learner is told when a task or its words could not be had. */
export function readErrorMessage(failure: unknown, fallback: string): string {
  const error = failureFields(failure);
  // A `code` of 401 counts as an expired login too, but the check for 500 and above looks at
  // `statusCode` alone.
  const status = Number(error.statusCode ?? error.code);
  if (wordIn(error, 'message', 'msg').includes('privacy_consent_required')) {
    return '请先在首页确认隐私协议，再返回重新加载';
  }
  if (status === 401) return '登录已过期，请重新登录';
  if (/timeout/i.test(wordIn(error, 'errMsg'))) return '加载超时，请稍后点击重新加载';
  if (Number(error.statusCode) >= 500) return BUSY;
  // What the transport says of itself is for developers.
  if (error.errMsg) return fallback;

  const text = wordIn(error, 'msg', 'message') || wordIn(recordOf(error.data), 'msg', 'error');
  // Unknown codes and empty texts give the fallback.
  return taskRefusalTexts.get(text) ?? (text && !looksLikeCode(text) ? text : fallback);
}
