/*
 * Turns the error code of a refused practice session into a message for the learner. A string is
 * trimmed and looked up as the code itself, anything else goes through `errorCodeOf`, and a code
 * without an entry gets the fallback.
 */
import { errorCodeOf } from '../examErrors';

/**
 * Shared by two codes, so that both give the same message.
 */
const NO_MIX = '当前题库暂时缺少完整的独立题与共用音频题组';

/**
 * In a `Map` only the listed codes are found. A plain object would also answer to inherited names
 * such as "constructor", and the fallback would be skipped.
 */
const sessionErrorMessages: ReadonlyMap<string, string> = new Map(
  Object.entries({
    special_draw_busy: '专项练习正在生成，请稍后重试',
    special_draw_history_unavailable: '暂时无法获取练习记录，请稍后重试',
    special_draw_history_invalid: '暂时无法确认已抽题目，请稍后重试',
    special_new_questions_unavailable: '当前题库暂时无法组成新的专项，请稍后重试',
    special_item_identity_invalid: '当前专项题目数据暂不可用，请稍后重试或联系老师',
    client_upgrade_required: '请更新到最新版本后继续本次听力练习',
    special_listening_audio_not_ready: '当前听力素材尚未就绪，请稍后再试或联系老师',
    section_not_found: '当前题型暂无可用试卷，请稍后再试或联系老师',
    special_listening_duration_unavailable: '当前题库暂时凑不出 8–10 分钟的听力专项',
    special_listening_mixed_group_unavailable: NO_MIX,
    special_listening_mix_unavailable: NO_MIX,
    special_listening_track_count_unavailable: '当前听力专项至少需要 2 道独立音频题',
    special_listening_track_metadata_unavailable: '当前听力专项缺少逐题音频或准确时长',
    special_listening_duplicate_track: '当前听力专项仍在使用重复的整卷录音，暂不能开始',
    special_listening_total_duration_invalid: '当前听力专项总时长不在 8–10 分钟范围',
    special_essay_pair_unavailable: '当前高考写作题库缺少一篇小作文和一篇大作文',
    special_kaoyan_writing_unavailable: '当前考研写作题库缺少一篇完整作文',
    special_role_schema_missing: '写作题库角色字段尚未部署',
  }),
);

/** Why a drill cannot start, from a refusal of the server, an error or a bare code. */
export const sessionErrorMessage = (error: unknown, fallback = '练习会话建立失败，请稍后重试'): string =>
  sessionErrorMessages.get(typeof error === 'string' ? error.trim() : errorCodeOf(error)) ?? fallback;
