import { textIn, wordIn } from '../../utils/records/fields';
import { failureFields } from './failure';

/** What the server's codes mean to the learner. */
const serverErrorTexts = {
  session_expired: '考试时间已到，本题未计入',
  session_not_ongoing: '本次练习已结束',
  session_not_found: '本次练习已失效',
  session_paper_mismatch: '该记录不属于当前试卷',
  session_mode_mismatch: '该记录与当前练习模式不一致',
  media_not_found: '该内容不存在或已下架',
  vip_required: '该内容为会员专享',
  workbook_not_found: '当前词本暂不可用，请重新选择词本',
  title_required: '请输入词本名称',
  entry_ids_required: '请至少选择 1 个有效词条',
  entry_ids_too_many: '手动添加单次最多 1000 词',
  entry_not_found: '包含无效或已下架词条，请重新选择',
  source_workbook_not_found: '所选词本不存在或暂不可导入',
  source_workbook_too_many: '一次最多导入 10 个词本',
  source_workbook_empty: '所选词本暂无可导入词条',
  workbook_entries_limit_exceeded: '词本词条总数超过上限（最多 10000 词）',
  custom_workbook_schema_missing: '词本服务升级中，请稍后重试',
  workbook_delete_failed: '删除词本失败，请稍后重试',
  forbidden: '没有操作权限',
  create_failed: '创建词本失败，请稍后重试',
  workbook_entry_add_failed: '添加词汇失败，请稍后重试',
  legacy_answer_submit_disabled: '旧版练习入口已停用，请从试卷列表重新开始',
  section_not_found: '当前试卷不包含该练习板块',
  jump_question_failed: '当前位置暂未保存，将在网络恢复后重试',
  reminder_schema_missing: '提醒服务正在维护，请稍后重试',
  reminder_save_failed: '提醒设置保存失败，请重试',
  invalid_apple_identity: 'Apple 授权校验失败，请重新登录',
  apple_challenge_expired: 'Apple 授权已过期，请重试',
  apple_rate_limited: '操作频繁，请稍后重试',
  apple_service_unavailable: 'Apple 登录暂不可用，请稍后重试',
  need_mobile_account: '请先手机号登录注册，再到账号安全绑定微信',
  apple_account_locked: '账号暂不可用，请联系客服',
  apple_operation_failed: 'Apple 登录失败，请稍后重试',
  audio_format_invalid: '录音格式不支持，请重新录音',
  audio_too_long: '录音太长了，请重新录音',
  audio_too_short: '录音太短了，请重新录音',
  attachment_id_required: '录音附件缺失，请重试上传',
  attachment_not_owned: '录音附件校验失败，请重试上传',
  audio_path_required: '录音文件地址无效，请重新录音',
  ugc_save_failed: '录音保存失败，请重试',
  items_required: '本次练习记录为空，无需同步',
  items_too_many: '单次同步词数超过上限，请重新同步',
  training_submission_invalid: '练习记录格式异常，无法同步',
  training_kind_invalid: '练习模式异常，无法同步',
  training_item_invalid: '包含无效词条记录，无法同步',
  training_entry_duplicate: '本次练习包含重复词条，无法同步',
  training_entry_not_found: '部分词条已下架或不存在，无法同步',
  training_client_token_conflict: '同步回执冲突，请清除旧记录后重试',
  training_receipt_invalid: '同步回执异常，请清除旧记录后重试',
  training_save_incomplete: '部分词条未能保存，请核对后重试',
  training_save_failed: '学习记录保存失败，请稍后重试',
  speed_submission_schema_missing: '学习同步服务升级中，请稍后重试',
  learning_review_task_stale: '复习任务已更新，请重新获取待复习',
  review_not_due: '该单词当前无需复习，请重新获取待复习',
  learning_review_entry_unavailable: '部分复习词条已下架，请重新获取待复习',
  review_before_first_learning_completed: '复习状态已变更，请重新获取待复习',
} as const satisfies Record<string, string>;

const texts: ReadonlyMap<string, string> = new Map(Object.entries(serverErrorTexts));

/** A code becomes its sentence; any other text is shown as it came. */
export function serverErrorMessage(msg: unknown): string {
  const text = String(msg ?? '').trim();
  return texts.get(text) ?? (text || '请求失败');
}

/** What the server said when it refused, with any HTTP status; empty when it was not the server that refused. */
export function refusalText(failure: unknown): string {
  const refusal = failureFields(failure);
  return textIn(refusal, 'msg') || textIn(failureFields(refusal.data), 'msg');
}

/** The sentence of a refusal that came as an envelope, else the page's own text. */
export const serverSaid = (failure: unknown, fallback: string): string =>
  wordIn(failureFields(failure), 'msg') || fallback;

/** The code of a refusal, whether it came as an envelope or in an HTTP response; of an error, its message. */
export function readAnswerErrorCode(failure: unknown): string {
  const own = failureFields(failure);
  return textIn(failureFields(own.data), 'error', 'msg', 'message') || textIn(own, 'error', 'msg', 'message');
}
