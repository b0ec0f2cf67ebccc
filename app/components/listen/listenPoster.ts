/*
 * Describes the poster of a shared listening material as data plus a draw function. Nothing is
 * painted until draw is called with a pen, the learner and the cover, which arrives under the same
 * key that pictures lists it by.
 */
import { ellipsis } from '../../utils/poster/pen';
import type { Poster } from '../../utils/poster/poster';
import { drawQr, type QrMatrix } from '../../utils/poster/qrCode';

interface SharedMaterial {
  cover: string;
  title: string;
  description: string;
  qr: QrMatrix;
  /** The link is the server's short one, which ends after 30 days. */
  linkExpires: boolean;
}

const [INK, FAINT] = ['#172033', '#98a2b3'];
const LEFT = 30;
const WIDTH = 300;

export const listenPoster = (material: SharedMaterial): Poster<'cover'> => ({
  size: { width: 360, height: 560 },
  pictures: { cover: material.cover },
  draw(pen, learner, { cover }) {
    // Gives each text the room up to x = 330, so the nickname at 76 gets 254.
    const write = (text: string, x: number, y: number, size: number, color: string): void =>
      pen.text(text, { x, y, size, color, maxWidth: LEFT + WIDTH - x });
    // The ground must be painted before everything else, or it would cover it.
    pen.box('#f0fdf4', [0, 0, 360, 560]);
    pen.box('#fff', [14, 14, 332, 532]);
    learner.drawAvatar(LEFT, 27, 36);
    write(ellipsis(learner.nickname, 14), 76, 44, 15, INK);
    write('Varnelo · 影子跟读', 76, 59, 10, FAINT);
    pen.cover(cover, [LEFT, 72, WIDTH, 188]);
    write(ellipsis(material.title, 16), LEFT, 305, 24, INK);
    write(ellipsis(material.description, 24), LEFT, 338, 14, '#667085');
    write('扫码查看内容', LEFT, 430, 16, '#15803d');
    write(material.linkExpires ? '游客可预览 · 链接30天有效' : '扫码打开分享页面', LEFT, 456, 12, FAINT);
    drawQr(pen.context, material.qr, 222, 372, 108);
  },
});
