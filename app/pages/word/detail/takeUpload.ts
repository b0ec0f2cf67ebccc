/*
 * Brings a recorded take to the server in two steps: transferTake sends the file and publishTake
 * attaches it to an entry. readTransfer stands between them and yields either the attachment that
 * publishing needs or a text for the learner. When publishing fails, readPublishFailure gives the
 * text and decides whether a retry may reuse the attachment or must begin with the file.
 */
import { failureFields } from '../../../api/request/failure';
import type { ApiEnvelope } from '../../../../contract/envelope';
import type { RecordingAudit } from '../../../../contract/pronunciation';
import type { UploadedFile } from '../../../../contract/upload';
import { platform } from '../../../../platform/current';
import type { Task } from '../../../../platform/platform';
import { pronunciationApi } from '../../../api/pronunciationApi';
import { apiBaseUrl } from '../../../config';
import { parsed, recordOf, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

/** A take that lies on the server and is not published yet. */
export interface TakeAttachment {
  id: number;
  audioPath: string;
}

export type TransferAnswer = Awaited<Task<{ statusCode: number; data: string }>['result']>;

export const transferTake = (filePath: string, token: string): Task<TransferAnswer> =>
  platform.http.upload({ url: `${apiBaseUrl}/common/upload`, filePath, name: 'file', headers: { token } });

/** What the server kept, or why it kept nothing. */
export function readTransfer({ data: text }: TransferAnswer): TakeAttachment | { failure: string } {
  // The upload answers with plain text, so the envelope has to be parsed here before its code can
  // be read.
  const answer = recordOf<ApiEnvelope>(parsed(text));
  const file = recordOf<UploadedFile>(answer.data);
  const attachment = { id: positiveId(file.id), audioPath: wordIn(file, 'url', 'fullurl') };
  // A code of 1 is not enough: without both id and path the take could not be published.
  if (answer.code === 1 && attachment.id && attachment.audioPath) return attachment;
  // The server's message is used only when the code reports failure. With code 1 and id 0 the
  // message would speak of success, so the general text stands in.
  return { failure: (answer.code !== 1 && wordIn(answer, 'msg')) || '上传失败' };
}

/** Gives what the learner is told. */
export async function publishTake(entryId: number, { id, audioPath }: TakeAttachment): Promise<string> {
  const take = { entry_id: entryId, audio_path: audioPath, attachment_id: id };
  const { data } = await pronunciationApi.create(take, { silent: true });
  // A status without a text of its own still means the take was accepted, so the neutral 录音已上传 is
  // given.
  return auditTexts.get(recordOf<RecordingAudit>(data).audit_status) ?? '录音已上传';
}

const auditTexts: ReadonlyMap<unknown, string> = new Map([
  ['approved', '录音已上传并展现'],
  ['rejected', '录音已上传，后台已取消展现'],
  ['pending', '录音已上传，暂未展现'],
]);

const publishErrors: ReadonlyMap<string, string> = new Map([
  ['please_login', '请先登录后再上传录音'],
  ['entry_id_required', '无法定位词条，无法提交录音'],
  ['entry_not_found', '当前词条暂不可用'],
  ['attachment_id_required', '录音附件缺失，请重试上传'],
  ['attachment_not_owned', '录音附件校验失败，请重试上传'],
  ['audio_path_required', '录音文件地址无效，请重新录音'],
  ['audio_format_invalid', '录音格式不支持，请重新录音'],
  ['audio_too_long', '录音太长了，请重新录音'],
  ['audio_too_short', '录音太短了，请重新录音'],
  ['ugc_save_failed', '录音保存失败，请重试'],
]);

/**
 * These three codes reject the id or path that came from the upload. Repeating them would fail the
 * same way, so only these ask for a new transfer.
 */
const lostAttachment = /^(attachment_id_required|attachment_not_owned|audio_path_required)$/;

/** `transferAgain`: the server doesn't have the file, so that publishing it once more cannot help. */
export function readPublishFailure(failure: unknown): { text: string; transferAgain: boolean } {
  // An unknown code, or none, gets the general text and keeps the attachment: "no idea" gives
  // 提交失败，请重试 and false.
  const code = wordIn(failureFields(failure), 'msg', 'message');
  return { text: publishErrors.get(code) ?? '提交失败，请重试', transferAgain: lostAttachment.test(code) };
}
