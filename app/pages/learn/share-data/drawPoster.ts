import { gridHeights, highest, spotsOf } from '../../../components/charts/trendCharts';
import type { DrawnImage } from '../../../utils/share/drawShareAvatar';
import { drawPosterText, ellipsis, posterFont, type PosterText } from '../../../utils/share/poster';
import { type Figure, UNKNOWN } from '../../../utils/statistics/figures';
import {
  FOOTER_TEXT,
  FOOTER_TITLE,
  type PosterFigures,
  type RankingFigures,
  type ShareSubject,
  type Trend,
} from './subject';

export const POSTER_WIDTH = 320;

export interface Poster {
  subject: Pick<ShareSubject, 'bannerLines' | 'bannerSub' | 'activity'>;
  figures: PosterFigures;
  nickname: string;
  drawAvatar(x: number, y: number, size: number): void;
  logo: DrawnImage | null;
  mascot: DrawnImage | null;
  book: DrawnImage | null;
}

type Context = CanvasRenderingContext2D;

const [LEFT, RIGHT, MIDDLE] = [28, 292, 160];
const INNER = RIGHT - LEFT;
const [ACCENT, STRONG, MUTED, FAINT, RULE, BOX] = ['#16a34a', '#111827', '#6b7280', '#9ca3af', '#e5e7eb', '#f8fafc'];

/** As many as fit beside the avatar. */
const NICKNAME_LENGTH = 13;

function box(
  context: Context,
  color: string,
  [x, y, width, height]: [number, number, number, number],
  radius: number,
): void {
  context.beginPath();
  context.roundRect(x, y, width, height, radius);
  context.fillStyle = color;
  context.fill();
}

function line(context: Context, color: string, width: number, points: { x: number; y: number }[]): void {
  context.beginPath();
  for (const { x, y } of points) context.lineTo(x, y);
  Object.assign(context, { strokeStyle: color, lineWidth: width, lineJoin: 'round' });
  context.stroke();
}

const rule = (context: Context, color: string, y: number, inset = 0): void =>
  line(
    context,
    color,
    1,
    [LEFT + inset, RIGHT - inset].map((x) => ({ x, y })),
  );

const centred = (context: Context, text: string, look: Omit<PosterText, 'x'> & { x?: number }): void =>
  drawPosterText(context, text, { x: MIDDLE, align: 'center', maxWidth: INNER, ...look });

/** From the left edge, broken wherever a line is full. Answers the baseline of the last line. */
function paragraph(
  context: Context,
  texts: readonly string[],
  look: Omit<PosterText, 'x'> & { maxWidth: number },
  step: number,
): number {
  context.font = posterFont(look);
  const lines: string[] = [];
  for (const text of texts) {
    let current = '';
    for (const character of text) {
      if (current && context.measureText(current + character).width > look.maxWidth) {
        lines.push(current);
        current = '';
      }
      current += character;
    }
    lines.push(current);
  }
  lines.forEach((text, at) => drawPosterText(context, text, { ...look, x: LEFT, y: look.y + step * at }));
  return look.y + step * (lines.length - 1);
}

/** Banner and learner. As all blocks, it answers how far down it has come. */
function drawHead(context: Context, { subject, mascot, book, nickname, drawAvatar }: Poster): number {
  let y = paragraph(context, subject.bannerLines, { y: 34, size: 15, color: ACCENT, bold: true, maxWidth: 186 }, 21);
  if (mascot) drawFitted(context, mascot, [220, 14, 76, 61]);
  y =
    30 +
    paragraph(context, [subject.bannerSub], { y: Math.max(y + 18, 91), size: 11, color: FAINT, maxWidth: INNER }, 14);

  drawAvatar(26, y - 17, 32);
  const name = ellipsis(nickname, NICKNAME_LENGTH);
  drawPosterText(context, name, { x: 64, y: y - 1, size: 13, color: STRONG, bold: true, maxWidth: 180 });
  drawPosterText(context, subject.activity, { x: 64, y: y + 13, size: 10, color: FAINT });
  if (book) {
    box(context, '#ecfdf5', [259, y - 17, 38, 38], 9);
    drawFitted(context, book, [265, y - 11, 26, 26]);
  }
  return y + 46;
}

/** In the middle of its place, and not stretched. */
function drawFitted(
  context: Context,
  image: DrawnImage,
  [x, y, width, height]: [number, number, number, number],
): void {
  const scale = Math.min(width / image.width, height / image.height);
  const [wide, high] = [image.width * scale, image.height * scale];
  context.drawImage(image, x + (width - wide) / 2, y + (height - high) / 2, wide, high);
}

const valueText = ({ value = null, unit = '' }: Figure): string =>
  value === null ? UNKNOWN : `${value} ${unit}`.trim();

function drawRanking(context: Context, ranking: RankingFigures, y: number): number {
  const top = y - 16;
  box(context, BOX, [LEFT, top, INNER, 128], 14);
  const place = ranking.isRanked ? `No. ${ranking.rankLabel}` : ranking.rankLabel;
  centred(context, place, { y: top + 35, size: 24, color: ACCENT, bold: true });
  centred(context, ranking.periodLabel, { y: top + 54, size: 11, color: '#374151' });
  rule(context, RULE, top + 67, 18);
  centred(context, ranking.score, { y: top + 93, size: 17, color: STRONG, bold: true });
  centred(context, ranking.board, { y: top + 112, size: 10, color: MUTED });
  centred(context, ranking.invitation, { y: top + 156, size: 11, color: ACCENT });
  if (!ranking.beatText) return top + 162;

  const beatY = top + 162 + 44;
  box(context, '#fff7ed', [MIDDLE - 96, beatY - 14, 192, 24], 12);
  centred(context, ranking.beatText, { y: beatY + 2, size: 12, color: '#ea580c' });
  return beatY;
}

function drawSummary(context: Context, cells: Figure[], y: number): number {
  const top = y - 16;
  box(context, BOX, [LEFT, top, INNER, 104], 14);
  cells.forEach((cell, at) => {
    const place = { x: at % 2 ? 226 : 94, y: top + 52 * Math.floor(at / 2) + 23, maxWidth: 124 };
    centred(context, valueText(cell), { ...place, size: 17, color: '#15803d', bold: true });
    centred(context, cell.label, { ...place, y: place.y + 17, size: 10, color: FAINT });
  });
  return top + 104;
}

function drawColumns(context: Context, cells: Figure[], note: string, y: number): number {
  const width = 296 / cells.length;
  cells.forEach((cell, at) => {
    const place = { x: 12 + width * (at + 0.5), maxWidth: width - 10 };
    centred(context, valueText(cell), { ...place, y, size: 19, color: ACCENT, bold: true });
    centred(context, cell.label, { ...place, y: y + 18, size: 10, color: FAINT });
  });
  return note ? paragraph(context, [note], { y: y + 36, size: 10, color: MUTED, maxWidth: INNER }, 14) : y;
}

function drawTrend(context: Context, { title, aside, points }: Trend, y: number): number {
  drawPosterText(context, title, { x: LEFT, y: y + 42, size: 13, color: STRONG, bold: true });
  drawPosterText(context, aside, { x: RIGHT, y: y + 42, size: 10, color: FAINT, align: 'right' });
  const plot = { width: POSTER_WIDTH, left: LEFT, right: RIGHT, top: y + 62, bottom: y + 132 };
  for (const height of gridHeights(plot, 4)) rule(context, '#f1f5f9', height);
  const spots = spotsOf(points, plot, highest(points));
  line(context, ACCENT, 2.2, spots);
  for (const spot of spots) {
    box(context, '#fff', [spot.x - 3, spot.y - 3, 6, 6], 3);
    context.lineWidth = 2;
    context.stroke();
    centred(context, String(spot.value), { x: spot.x, y: spot.y - 6, size: 9, color: ACCENT, bold: true });
    centred(context, spot.label, { x: spot.x, y: plot.bottom + 14, size: 8, color: FAINT });
  }
  return plot.bottom;
}

/** Answers where the footer begins. */
function drawFigures(context: Context, figures: PosterFigures, top: number): number {
  if (figures.kind === 'ranking') return drawRanking(context, figures, top) + 32;
  const y =
    figures.kind === 'learn'
      ? drawColumns(context, figures.cells, figures.note, top)
      : drawSummary(context, figures.cells, top);
  return (figures.trend ? drawTrend(context, figures.trend, y) : y) + 34;
}

/** Draws over all that the canvas holds, on a card for this height. Answers the height that the content needs. */
export function drawPoster(context: Context, poster: Poster, height: number): number {
  context.imageSmoothingQuality = 'high';
  box(context, '#f0fdf4', [0, 0, POSTER_WIDTH, height], 0);
  box(context, '#fff', [12, 12, 296, height - 24], 16);
  const footer = drawFigures(context, poster.figures, drawHead(context, poster));

  Object.assign(context, { strokeStyle: RULE, lineWidth: 1 });
  context.strokeRect(LEFT, footer, 56, 56);
  if (poster.logo) drawFitted(context, poster.logo, [38, footer + 10, 36, 36]);
  drawPosterText(context, FOOTER_TITLE, { x: 96, y: footer + 22, size: 12, color: ACCENT, bold: true, maxWidth: 200 });
  drawPosterText(context, FOOTER_TEXT, { x: 96, y: footer + 40, size: 9, color: FAINT });
  return Math.ceil(footer + 84);
}
