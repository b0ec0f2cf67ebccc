/*
 * Lists the study purposes with the QR code that belongs to each, and words the failure when
 * saving such a code does not succeed.
 */
import { failureText } from '../../../../platform/failure';
import { studyGroupQrImages } from '../../../utils/contact/qrImages';
import type { SaveStage } from '../../../utils/contact/saveQr';

export const purposes = [
  { code: 'jlpt', label: '日语能力考试', qrUrl: studyGroupQrImages.jlpt },
  { code: 'gaokao', label: '高考日语', qrUrl: studyGroupQrImages.gaokao },
  { code: 'kaoyan', label: '考研日语', qrUrl: studyGroupQrImages.kaoyan },
  { code: 'abroad', label: '日语留学', qrUrl: studyGroupQrImages['study-abroad'] },
  { code: 'interest', label: '兴趣日语', qrUrl: studyGroupQrImages.interest },
  { code: 'service', label: '添加客服沟通', qrUrl: studyGroupQrImages.contact },
] as const;

export type Purpose = (typeof purposes)[number];

/**
 * Matches refusals in English and Chinese, in either case of letters.
 */
const REFUSED = /auth den(y|ied)|(permission|access) denied|授权拒绝|拒绝授权|没有权限|无权限/i;

/**
 * The stage decides before the text does: a timeout is named only when the failure came neither
 * from the download's response nor from the album.
 */
export function saveFailureText(stage: SaveStage, failure: unknown): string {
  const text = failureText(failure);
  if (stage === 'download-response') return '二维码下载失败，请稍后重试';
  if (stage === 'album') return REFUSED.test(text) ? '保存失败，请允许相册权限后重试' : '保存到相册失败，请重试';
  return /timeout|timed out|超时/i.test(text) ? '二维码下载超时，请重试' : '二维码下载失败，请检查网络后重试';
}
