/*
 * Uploads the picture of a handwritten word, has the server judge it and brings the loosely typed
 * answer into a fixed shape. The two requests run in order, because the second names the
 * attachment that the first one returns.
 */
import type { UploadedFile } from '../../../../contract/upload';
import type { HandwriteRecognition } from '../../../../contract/vocabulary/training';
import { platform } from '../../../../platform/current';
import { apiUpload } from '../../../api/request/request';
import { workbookApi } from '../../../api/workbookApi';
import { type FieldsOf, recordOf, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

interface Recognition {
  sessionId: number;
  ok: boolean;
  /** What the server has read. */
  written: string;
}

/** Sends the picture of a word, which is of no use afterwards. */
export async function recognise(
  picturePath: string,
  word: { entry_id: number; session_id: number; workbook_id: string },
): Promise<Recognition> {
  // The picture is removed whether the upload succeeds or fails, and a failed removal is ignored
  // so that it cannot hide the outcome of the upload.
  const uploaded: FieldsOf<UploadedFile> = await apiUpload('/common/upload', picturePath).finally(() =>
    platform.files.remove(picturePath).catch(() => {}),
  );
  const attachmentId = positiveId(uploaded.id);
  if (!attachmentId) {
    platform.ui.toast({ title: '上传失败，请重写后重试' });
    throw new Error('upload_no_attachment');
  }
  const { data } = await workbookApi.handwritingKanaSubmit({ ...word, attachment_id: attachmentId });
  const answer: FieldsOf<HandwriteRecognition, 'normalized'> = recordOf(data);
  // An answer without a session id keeps the one that was sent. Only 1 and true count as right.
  return {
    sessionId: positiveId(answer.session_id) || word.session_id,
    ok: answer.correct === 1 || answer.correct === true,
    written: wordIn(answer, 'ocr_text') || wordIn(recordOf<{ ocr: string }>(answer.normalized), 'ocr'),
  };
}
