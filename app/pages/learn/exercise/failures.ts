/*
 * Turns a failure of unknown shape into a sentence for the learner and into answers that the
 * exercise can branch on. Everything starts from `layersOf`, which spreads the failure into three
 * records, so the other functions need not know how it was wrapped. `errorCode` and `errorMessage`
 * settle on one word by a fixed order of layers, while the checks for one particular refusal
 * search all three. Nothing is stored or changed.
 */
import type { CurrentGeneration, ExpectedQuestion } from '../../../../contract/vocabulary/exercise';
import { type Fields, type FieldsOf, numberIn, recordOf, textIn, wordIn } from '../../../utils/records/fields';
import { looksLikeCode } from '../../../utils/learning/task/errorMessage';

const BUSY = '学习服务暂时繁忙，请稍后重试';

/**
 * A `Map` finds only the codes listed here; on a plain object, a server word such as `constructor`
 * would hit an inherited property.
 */
const refusalTexts: ReadonlyMap<string, string> = new Map(
  Object.entries({
    classic_live_content_unavailable: '词库内容已更新，请返回刷词页重新进入；已完成学习记录保留',
    daily_goal_completed: '今日学习目标已完成或剩余额度已变化，请返回刷词页刷新后再继续',
    learning_task_daily_goal_completed: '今日学习目标已完成，请返回刷词页查看进度',
    learning_task_cancelled: '当前学习任务已更新，请返回刷词页重新进入',
    learning_task_completed: '本次学习任务已完成，请返回刷词页查看进度',
    learning_task_expired: '当前学习任务已过期，请返回刷词页重新进入',
    learning_task_entry_not_pending: '本组单词学习状态已更新，请返回刷词页重新进入',
    classic_no_available_questions: '当前范围暂无可用练习题，请返回刷词页重新进入',
    learning_task_unavailable: BUSY,
    learning_task_engine_unavailable: BUSY,
    classic_learning_bank_read_required: BUSY,
    classic_bank_read_unavailable: BUSY,
    classic_bank_read_budget: BUSY,
    classic_practice_create_failed: '练习生成暂时繁忙，请稍后重试',
    workbook_not_found: '当前词本已不可用，请返回选择其他词本',
    entry_not_in_workbook: '词本内容已更新，请返回刷词页重新进入',
    learning_task_not_found: '当前学习任务已失效，请返回刷词页重新进入',
    workbook_restart_generation_conflict: '词本已重新开始，请返回刷词页重新进入',
  }),
);

/**
 * Codes worded as `BUSY` are not in this list, so a passing overload does not count as the end of
 * a task.
 */
const terminalTaskCodes = [
  'daily_goal_completed',
  'learning_task_daily_goal_completed',
  'learning_task_cancelled',
  'learning_task_completed',
  'learning_task_expired',
  'learning_task_entry_not_pending',
];

/** The failure, its `data`, and the `data` of that: the server's word lies in one of them, by the way it came. */
function layersOf(failure: unknown): [Fields, Fields, Fields] {
  // A layer may be something other than a record, such as the text `Service Unavailable` as
  // `data`; the status beside it is still read.
  const outer = recordOf(failure);
  const data = recordOf(outer['data']);
  return [outer, data, recordOf(data['data'])];
}

function errorCode(failure: unknown): string {
  const [outer, data, inner] = layersOf(failure);
  // The outermost word wins, and within a layer `error` is asked first. `message` is read only on
  // the outside, where an `Error` carries it.
  return wordIn(outer, 'error', 'msg', 'message') || wordIn(data, 'error', 'msg') || wordIn(inner, 'error', 'msg');
}

export function errorMessage(failure: unknown, fallback = '请检查网络后重试'): string {
  const [outer, data, inner] = layersOf(failure);
  const message = wordIn(outer, 'msg', 'message') || wordIn(data, 'msg') || wordIn(inner, 'msg');
  const code = errorCode(failure);
  const status = numberIn(outer, 'statusCode', 'code');
  const transport = textIn(outer, 'errMsg');
  // `message` never comes from an `error` field, so both are looked up: with a sentence in `msg`
  // and the code in `error`, only the second lookup finds the text.
  const known = refusalTexts.get(message) ?? refusalTexts.get(code);
  // Ahead of the status checks, so that a known code keeps its exact advice even when it comes
  // with a 409 or 503.
  if (known) return known;
  if ((message || code).includes('privacy_consent_required')) return '请先在首页确认隐私协议，再返回重新加载';
  if (status === 401) return '登录已过期，请重新登录';
  if (status === 403) return '当前内容暂不可访问，请返回检查词本权限';
  if (status >= 500) return BUSY;
  // Has to come before the next test: `request:fail timeout` matches both and would otherwise be
  // reported as a lost connection.
  if (/timeout/i.test(transport)) return '加载超时，请检查网络后重试';
  if (/request:fail|network|offline/i.test(transport)) return '网络连接失败，请检查网络后重试';
  // A bare code such as `some_new_code` is of no use to the learner and gives way to the fallback;
  // a readable sentence is shown as it is.
  return message && !looksLikeCode(message) ? message : fallback;
}

export const isTerminalLearningTaskError = (failure: unknown): boolean =>
  terminalTaskCodes.includes(errorCode(failure));

export const isWorkbookGenerationConflict = (failure: unknown): boolean =>
  layersOf(failure).some((layer) =>
    ['error', 'msg', 'message'].some((name) => layer[name] === 'workbook_restart_generation_conflict'),
  );

/** The generation that the server is at, where a conflict names it. */
export function generationIn(failure: unknown): number | null {
  const named = layersOf(failure).map((layer: FieldsOf<CurrentGeneration>) => textIn(layer, 'restart_generation'));
  // The outermost text made of digits alone counts. `0` is a valid generation, so callers must
  // compare the result with null and not test whether it is truthy.
  const digits = named.find((text) => /^\d+$/.test(text));
  return digits === undefined ? null : Number(digits);
}

export function isMissingSession(failure: unknown): boolean {
  const [outer, data] = layersOf(failure);
  // The empty fallback keeps the default advice out of the searched text.
  const said = [errorMessage(failure, ''), errorCode(failure), textIn(outer, 'code'), textIn(data, 'code')];
  // `not found` is matched with a space, so `workbook_not_found` does not count as a missing
  // session.
  return /session_not_found|session_expired|会话不存在|会话已失效|not found/i.test(said.join(' '));
}

/**
 * Looks at `error` alone and hands back the layer that holds it, so that details standing beside
 * the code can be read from it.
 */
const refusalOf = (failure: unknown, code: string): Fields | undefined =>
  layersOf(failure).find(({ error }) => error === code);

export const isClassicContentChangedError = (failure: unknown): boolean =>
  refusalOf(failure, 'classic_content_changed') !== undefined;

/** The question that the server waits for, when the failure is that another was answered ahead of it. */
export function classicExpectedQuestion(failure: unknown): { id: number; no: number } | null {
  const refusal: FieldsOf<ExpectedQuestion> | undefined = refusalOf(failure, 'classic_question_out_of_order');
  // Both numbers are taken from the layer with the code; the same names in another layer are not
  // seen.
  return refusal
    ? { id: numberIn(refusal, 'expected_question_id'), no: numberIn(refusal, 'expected_question_no') }
    : null;
}
