/*
 * Builds the sample QR pictures from the image paths that the app itself uses. Each path goes
 * through code(), which encodes the sample text with a subject, draws the matrix as one path and
 * puts the caption below.
 */
import { encode } from 'uqr';
import { officialWechatQrImage, studyGroupQrImages } from '../../../app/utils/contact/qrImages';
import type { Picture } from '../picture';

// Real codes that stand where an operator's own belong. Whoever scans one reads that it is a sample, and where to turn.

const SAMPLE_TEXT = '示例二维码：本安装没有微信群或微信客服。请在 Varnelo 的“联系客服”页留言，或使用应用内的在线客服。';

const SIDE = 600;
const CAPTION_HEIGHT = 90;

/** 示例, in strokes: pictures are drawn without fonts. */
const caption =
  `<path transform="translate(${SIDE / 2 - 52} ${SIDE - 8})" fill="none" stroke="#6b7280" stroke-width="4" stroke-linecap="round" stroke-linejoin="round" ` +
  'd="M8 5H38M2 18H44M23 18V44H17M13 27L4 39M33 27L42 39' +
  'M68 2Q65 14 59 22M65 14V46M72 6H87M78 6Q76 19 71 26M77 16H85Q83 35 72 45M75 26L81 31M92 9V34M101 2V45H95"/>';

function code(path: string, subject: string): Picture {
  const { data } = encode(`${SAMPLE_TEXT}（${subject}）`, { border: 4 });
  // Each dark module becomes a unit square, so the one at column 4, row 4 gives M4 4h1v1h-1z;
  // scaling by SIDE over the matrix length then fills the width, quiet border included.
  const modules = data.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : []))).join('');
  const height = SIDE + CAPTION_HEIGHT;
  return {
    path: path.slice(1),
    shapes:
      `<rect width="${SIDE}" height="${height}" fill="#fff"/>` +
      `<path transform="scale(${SIDE / data.length})" d="${modules}" fill="#111827" shape-rendering="crispEdges"/>${caption}`,
    view: [0, 0, SIDE, height],
    width: SIDE,
    height,
  };
}

/**
 * The satisfies clause makes a study group without a subject a type error.
 */
const subjects = {
  jlpt: '日语能力考试',
  gaokao: '高考日语',
  kaoyan: '考研日语',
  'study-abroad': '日语留学',
  interest: '兴趣日语',
  contact: '客服沟通',
} as const satisfies Record<keyof typeof studyGroupQrImages, string>;

export const contactCodes: Picture[] = [
  ...Object.entries(studyGroupQrImages).map(([group, path]) => code(path, subjects[group as keyof typeof subjects])),
  code(officialWechatQrImage, '官方客服'),
];
