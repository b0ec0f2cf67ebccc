import type { DrawnImage } from '../../../utils/share/drawShareAvatar';
import { drawPosterText, ellipsis } from '../../../utils/share/poster';

export const POSTER_SIZE = { width: 360, height: 520 };

export const FALLBACK_TITLE = '精选日语词本';

export interface PosterContent {
  nickname: string;
  title: string;
  meta: string;
  description: string;
  cover: DrawnImage | null;
}

const INK = '#172033';
const GREY = '#667085';
const GREEN = '#15803d';
const MIDDLE = POSTER_SIZE.width / 2;

/** Between the margins of the card. */
const TEXT_WIDTH = 300;

export function metaText(level: string, total: number, learnerCount: number | null): string {
  const learners = learnerCount !== null && Number.isFinite(learnerCount) && Math.max(0, learnerCount).toLocaleString();
  const parts = [level, total > 0 && `共 ${total.toLocaleString()} 词`, learners && `已有 ${learners} 人学习`];
  return parts.filter(Boolean).join(' · ') || FALLBACK_TITLE;
}

/** The last line says with "…" that more follows. */
export function wrappedLines(text: string, perLine: number, lineCount: number): string[] {
  const signs = [...text];
  const room = perLine * lineCount;
  const shown = signs.length > room ? [...signs.slice(0, room - 1), '…'] : signs;
  return Array.from({ length: Math.ceil(shown.length / perLine) }, (_, line) =>
    shown.slice(line * perLine, (line + 1) * perLine).join(''),
  );
}

/** All but the avatar, whose place at the upper left stays free. */
export function drawBookPoster(context: CanvasRenderingContext2D, content: PosterContent): void {
  const box = (color: string, x: number, y: number, width: number, height: number): void => {
    context.fillStyle = color;
    context.fillRect(x, y, width, height);
  };
  const centred = (text: string, y: number, size: number, color: string, bold = false): void =>
    drawPosterText(context, text, { x: MIDDLE, y, size, color, bold, align: 'center', maxWidth: TEXT_WIDTH });

  box('#ecfdf3', 0, 0, POSTER_SIZE.width, POSTER_SIZE.height);
  box('#ffffff', 16, 16, 328, 488);
  drawPosterText(context, ellipsis(content.nickname, 14), { x: 76, y: 45, size: 15, color: INK });
  drawPosterText(context, 'Varnelo APP · 词本分享', { x: 76, y: 60, size: 10, color: GREY });

  if (content.cover?.width) {
    drawFilling(context, content.cover, { x: 112, y: 100, width: 136, height: 178 });
  } else {
    box('#dcfce7', 112, 100, 136, 178);
    centred('词本', 198, 24, GREEN);
  }

  // Eighteen characters of the full size are wider than the poster.
  const title = ellipsis(content.title, 18);
  centred(title, 320, Math.min(23, TEXT_WIDTH / title.length), INK, true);
  centred(ellipsis(content.meta, 30), 348, 13, GREEN);
  wrappedLines(content.description || '一起坚持背词，让每一次积累都有回响。', 24, 2).forEach((line, at) =>
    drawPosterText(context, line, { x: 40, y: 384 + at * 22, size: 13, color: GREY, maxWidth: 280 }),
  );
  box('#f0fdf4', 30, 438, 300, 34);
  centred('在Varnelo APP 开启你的日语学习', 460, 13, GREEN);
}

/** The middle of the picture, as much of it as fills the box. */
function drawFilling(
  context: CanvasRenderingContext2D,
  image: DrawnImage,
  { x, y, width, height }: Record<'x' | 'y' | 'width' | 'height', number>,
): void {
  const scale = Math.max(width / image.width, height / image.height);
  const [wide, high] = [width / scale, height / scale];
  context.drawImage(image, (image.width - wide) / 2, (image.height - high) / 2, wide, high, x, y, width, height);
}
