/*
 * Paints the poster for a shared listening material onto a canvas context that the caller
 * provides. The background and the white card come first, since later strokes cover earlier ones;
 * avatar, texts, cover and QR code follow on top. Positions are fixed for a canvas of POSTER_SIZE.
 */
import type { DrawnImage } from '../../utils/share/drawShareAvatar';
import { drawPosterText, ellipsis } from '../../utils/share/poster';
import { drawQr, type QrMatrix } from '../../utils/share/qrCode';

export const POSTER_SIZE = { width: 360, height: 560 };

export interface ListenPoster {
  nickname: string;
  drawAvatar(x: number, y: number, size: number): void;
  cover: DrawnImage | null;
  title: string;
  description: string;
  qr: QrMatrix;
  /** The link is the server's short one, which ends after 30 days. */
  linkExpires: boolean;
}

const [INK, FAINT] = ['#172033', '#98a2b3'];
const LEFT = 30;
const WIDTH = 300;

export function drawListenPoster(context: CanvasRenderingContext2D, poster: ListenPoster): void {
  // The room for a text shrinks with its start: from x = 30 it is 300, from x = 76 it is 254.
  const write = (text: string, x: number, y: number, size: number, color: string): void =>
    drawPosterText(context, text, { x, y, size, color, maxWidth: LEFT + WIDTH - x });
  context.fillStyle = '#f0fdf4';
  context.fillRect(0, 0, POSTER_SIZE.width, POSTER_SIZE.height);
  context.fillStyle = '#fff';
  // Leaves a green border of 14 on each side: 360 - 2 × 14 = 332.
  context.fillRect(14, 14, 332, 532);
  poster.drawAvatar(LEFT, 27, 36);
  write(ellipsis(poster.nickname, 14), 76, 44, 15, INK);
  write('Varnelo · 影子跟读', 76, 59, 10, FAINT);
  // Without a cover its place stays white and nothing below moves up.
  if (poster.cover) context.drawImage(poster.cover, LEFT, 72, WIDTH, 188);
  write(ellipsis(poster.title, 16), LEFT, 305, 24, INK);
  write(ellipsis(poster.description, 24), LEFT, 338, 14, '#667085');
  write('扫码查看内容', LEFT, 430, 16, '#15803d');
  write(poster.linkExpires ? '游客可预览 · 链接30天有效' : '扫码打开分享页面', LEFT, 456, 12, FAINT);
  drawQr(context, poster.qr, 222, 372, 108);
}
