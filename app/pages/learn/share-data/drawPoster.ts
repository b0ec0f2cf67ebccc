/*
 * Draws a share poster from the top down and answers the height it takes. Each block is given the
 * y at which it starts and returns the y from which the next is measured, so a longer banner or
 * note pushes everything below it further down. The kind of figures picks a ranking, columns or a
 * summary, the last two with a trend beneath them if there is one. The height passed in sizes only
 * the background and the card, not the answer, so a caller can draw once to measure and again to
 * fit.
 */
import { gridHeights, highest, spotsOf } from '../../../components/charts/trendCharts';
import { ellipsis, type Pen, type TextLook } from '../../../utils/poster/pen';
import type { PosterLearner, PosterPictures } from '../../../utils/poster/poster';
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

interface ResultPoster {
  subject: Pick<ShareSubject, 'bannerLines' | 'bannerSub' | 'activity'>;
  figures: PosterFigures;
  learner: PosterLearner;
  pictures: PosterPictures<'logo' | 'mascot' | 'book'>;
}

/**
 * The margins are symmetrical: 28 and 292 have their middle at 160, half of POSTER_WIDTH. They are
 * written out, so a change of the width has to be repeated here.
 */
const [LEFT, RIGHT, MIDDLE] = [28, 292, 160];
const INNER = RIGHT - LEFT;
const [ACCENT, STRONG, MUTED, FAINT, RULE, BOX] = ['#16a34a', '#111827', '#6b7280', '#9ca3af', '#e5e7eb', '#f8fafc'];

/** As many as fit beside the avatar. */
const NICKNAME_LENGTH = 13;

/**
 * The inset shortens both ends: 18 gives a line from 46 to 274.
 */
const rule = (pen: Pen, color: string, y: number, inset = 0): void =>
  pen.line(color, [
    { x: LEFT + inset, y },
    { x: RIGHT - inset, y },
  ]);

/**
 * `look` is spread last, so a caller's own x or maxWidth replaces the middle and the full inner
 * width.
 */
const centred = (pen: Pen, text: string, look: Omit<TextLook, 'x'> & { x?: number }): void =>
  pen.text(text, { x: MIDDLE, align: 'center', maxWidth: INNER, ...look });

/** Banner and learner. As all blocks, it answers how far down it has come. */
function drawHead(pen: Pen, { subject, learner, pictures: { mascot, book } }: ResultPoster): number {
  // A width of 186 ends the banner at 214, just short of the mascot, which begins at 220.
  let y = pen.wrappedText(
    subject.bannerLines,
    { x: LEFT, y: 44, size: 15, color: ACCENT, bold: true, maxWidth: 186 },
    21,
  );
  pen.fit(mascot, [220, 22, 76, 61]);
  // The mascot reaches down to 22 + 61 = 83, so the next text starts at 101 or lower even if the
  // banner is a single line.
  y = Math.max(y + 18, 101);
  y = pen.wrappedText([subject.bannerSub], { x: LEFT, y, size: 11, color: FAINT, maxWidth: INNER }, 14) + 30;

  learner.drawAvatar(26, y - 17, 32);
  const name = ellipsis(learner.nickname, NICKNAME_LENGTH);
  // 180 from x = 64 ends the name at 244, clear of the book's tile at 254.
  pen.text(name, { x: 64, y: y - 1, size: 13, color: STRONG, bold: true, maxWidth: 180 });
  pen.text(subject.activity, { x: 64, y: y + 13, size: 10, color: FAINT });
  if (book) {
    pen.box('#ecfdf5', [254, y - 17, 38, 38], 9);
    pen.fit(book, [260, y - 11, 26, 26]);
  }
  return y + 46;
}

/**
 * The defaults turn a missing value into null, so both show UNKNOWN while a 0 is shown as a
 * number. Without a unit, trim drops the trailing space.
 */
const valueText = ({ value = null, unit = '' }: Figure): string =>
  value === null ? UNKNOWN : `${value} ${unit}`.trim();

function drawRanking(pen: Pen, ranking: RankingFigures, y: number): number {
  const top = y - 16;
  pen.box(BOX, [LEFT, top, INNER, 128], 14);
  const place = ranking.isRanked ? `No. ${ranking.rankLabel}` : ranking.rankLabel;
  centred(pen, place, { y: top + 35, size: 24, color: ACCENT, bold: true });
  centred(pen, ranking.periodLabel, { y: top + 54, size: 11, color: '#374151' });
  rule(pen, RULE, top + 67, 18);
  centred(pen, ranking.score, { y: top + 93, size: 17, color: STRONG, bold: true });
  centred(pen, ranking.board, { y: top + 112, size: 10, color: MUTED });
  // Stands below the box, which ends at `top + 128`.
  centred(pen, ranking.invitation, { y: top + 156, size: 11, color: ACCENT });
  if (!ranking.beatText) return top + 162;

  // The badge reaches 10 below `beatY`, but `beatY` is what is answered; the 32 added in
  // drawFigures keeps the footer clear of it.
  const beatY = top + 162 + 44;
  pen.box('#fff7ed', [MIDDLE - 96, beatY - 14, 192, 24], 12);
  centred(pen, ranking.beatText, { y: beatY + 2, size: 12, color: '#ea580c' });
  return beatY;
}

function drawSummary(pen: Pen, cells: Figure[], y: number): number {
  const top = y - 16;
  pen.box(BOX, [LEFT, top, INNER, 116], 14);
  cells.forEach((cell, at) => {
    // Even cells go left and odd ones right, with rows 50 apart: the fourth cell is at x 226, y
    // top + 81. The box holds two rows, as a fifth cell would land at top + 131, below its 116.
    const place = { x: at % 2 ? 226 : 94, y: top + 50 * Math.floor(at / 2) + 31, maxWidth: 124 };
    centred(pen, valueText(cell), { ...place, size: 17, color: '#15803d', bold: true });
    centred(pen, cell.label, { ...place, y: place.y + 17, size: 10, color: FAINT });
  });
  return top + 116;
}

function drawColumns(pen: Pen, cells: Figure[], note: string, y: number): number {
  // The columns divide the card's 296 from x = 12, not the narrower inner width: three cells have
  // their centres near 61, 160 and 259.
  const width = 296 / cells.length;
  cells.forEach((cell, at) => {
    const place = { x: 12 + width * (at + 0.5), maxWidth: width - 10 };
    centred(pen, valueText(cell), { ...place, y, size: 19, color: ACCENT, bold: true });
    centred(pen, cell.label, { ...place, y: y + 18, size: 10, color: FAINT });
  });
  // Without a note the answer is the line of the values, though the labels are 18 lower. What
  // follows starts at least 34 further down, so it does not touch them.
  return note ? pen.wrappedText([note], { x: LEFT, y: y + 36, size: 10, color: MUTED, maxWidth: INNER }, 14) : y;
}

function drawTrend(pen: Pen, { title, aside, points }: Trend, y: number): number {
  pen.text(title, { x: LEFT, y: y + 42, size: 13, color: STRONG, bold: true });
  pen.text(aside, { x: RIGHT, y: y + 42, size: 10, color: FAINT, align: 'right' });
  const plot = { width: POSTER_WIDTH, left: LEFT, right: RIGHT, top: y + 62, bottom: y + 132 };
  // The grid comes before the line and the dots, which would otherwise be crossed by it.
  for (const height of gridHeights(plot, 4)) rule(pen, '#f1f5f9', height);
  const spots = spotsOf(points, plot, highest(points));
  pen.line(ACCENT, spots, 2.2);
  for (const spot of spots) {
    pen.outlinedBox(ACCENT, [spot.x - 3, spot.y - 3, 6, 6], { radius: 3, lineWidth: 2 });
    centred(pen, String(spot.value), { x: spot.x, y: spot.y - 6, size: 9, color: ACCENT, bold: true });
    centred(pen, spot.label, { x: spot.x, y: plot.bottom + 14, size: 8, color: FAINT });
  }
  return plot.bottom;
}

/** Answers where the footer begins. */
function drawFigures(pen: Pen, figures: PosterFigures, top: number): number {
  // A ranking returns here, before any trend is looked for.
  if (figures.kind === 'ranking') return drawRanking(pen, figures, top) + 32;
  const y =
    figures.kind === 'learn'
      ? drawColumns(pen, figures.cells, figures.note, top)
      : drawSummary(pen, figures.cells, top);
  return (figures.trend ? drawTrend(pen, figures.trend, y) : y) + 34;
}

/** Draws over all that the canvas holds, on a card for this height. Answers the height that the content needs. */
export function drawPoster(pen: Pen, poster: ResultPoster, height: number): number {
  pen.box('#f0fdf4', [0, 0, POSTER_WIDTH, height]);
  pen.box('#fff', [12, 12, 296, height - 24], 16);
  // The inner call runs first: the head is drawn, and where it ends is where the figures begin.
  const footer = drawFigures(pen, poster.figures, drawHead(pen, poster));

  pen.outlinedBox(RULE, [LEFT, footer, 56, 56]);
  pen.fit(poster.pictures.logo, [38, footer + 10, 36, 36]);
  pen.text(FOOTER_TITLE, { x: 96, y: footer + 22, size: 12, color: ACCENT, bold: true, maxWidth: 200 });
  pen.text(FOOTER_TEXT, { x: 96, y: footer + 40, size: 9, color: FAINT });
  // The logo's frame ends at `footer + 56`, so 84 leaves 28 below it: 16 inside the card and 12 of
  // background. Rounding up gives a whole height that cuts nothing off.
  return Math.ceil(footer + 84);
}
