/*
 * Paints a shared exam result onto a canvas of fixed size, from the learner's name at the top to
 * the logo at the bottom. `drawScorePoster` lays down the backgrounds first, since later painting
 * covers earlier, and then places texts and images at fixed positions. `cutToLine` shortens the
 * share line beforehand, and `drawBars` arranges the question types in a grid.
 */
import type { DrawnImage } from '../../share/drawShareAvatar';
import { drawPosterText, ellipsis, posterFont } from '../../share/poster';
import type { SharedBar, SharedScore } from './scoreShare';

export const SCORE_POSTER_SIZE = { width: 320, height: 560 } as const;

const { width: WIDTH, height: HEIGHT } = SCORE_POSTER_SIZE;
const MARGIN = 18;
const GREY = '#9ca3af';
const INK = '#374151';

export interface ScorePosterParts {
  nickname: string;
  logo: DrawnImage | null;
  mascot: DrawnImage | null;
  drawAvatar(x: number, y: number, size: number): void;
}

/** As much as one line holds. Counting characters would leave half of it empty: paper names are full of narrow ones. */
function cutToLine(context: CanvasRenderingContext2D, text: string, size: number): string {
  // `measureText` uses the font that is set on the context, so this must come before the loop.
  context.font = posterFont({ size });
  let kept = text.length;
  while (kept > 0 && context.measureText(ellipsis(text, kept)).width > WIDTH - 2 * MARGIN) kept -= 1;
  return ellipsis(text, kept);
}

function drawBars(context: CanvasRenderingContext2D, bars: SharedBar[]): void {
  // Six bars make four columns of 71 and a second row: the bar at index 5 is centred at 18 + 71 *
  // 1.5 = 124.5, with its top at 336. Without bars the width is infinite, but the loop never runs.
  const columns = Math.min(4, bars.length);
  const columnWidth = (WIDTH - 2 * MARGIN) / columns;
  for (const [index, { lines, percent, color, count }] of bars.entries()) {
    // A second row ends with its count at 390, just above the tinted panel that starts at 400.
    const top = 256 + 80 * Math.floor(index / columns);
    const centred = { x: MARGIN + columnWidth * ((index % columns) + 0.5), align: 'center', size: 10 } as const;
    for (const [line, text] of lines.entries()) {
      const shown = lines.length === 1 ? ellipsis(text, 6) : text;
      drawPosterText(context, shown, { ...centred, y: top + 13 * line, color: '#4b5563' });
    }
    drawPosterText(context, `${percent}%`, { ...centred, y: top + 36, size: 16, color, bold: true });
    drawPosterText(context, count, { ...centred, y: top + 54, color: GREY });
  }
}

export function drawScorePoster(context: CanvasRenderingContext2D, score: SharedScore, parts: ScorePosterParts): void {
  const fill = (color: string, ...box: [number, number, number, number]) => {
    context.fillStyle = color;
    context.fillRect(...box);
  };
  // `maxWidth` reaches from `x` to the right margin, so it suits only texts that start at `x`.
  const write = (text: string, x: number, y: number, size: number, color: string, bold = false) =>
    drawPosterText(context, text, { x, y, size, color, bold, maxWidth: WIDTH - MARGIN - x });
  const paint = (image: DrawnImage | null, ...box: [number, number, number, number]) =>
    image && context.drawImage(image, ...box);

  fill('#ffffff', 0, 0, WIDTH, HEIGHT);
  fill(score.light, 0, 400, WIDTH, 160);
  parts.drawAvatar(MARGIN, 16, 34);
  write(ellipsis(parts.nickname, 12), 60, 31, 14, '#172033', true);
  write('Varnelo · 成绩分享', 60, 45, 9, '#98a2b3');
  write(cutToLine(context, score.shareLine, 13), MARGIN, 72, 13, INK);

  paint(parts.mascot, 202, 80, 100, 82);
  write('考试成绩', MARGIN, 92, 11, INK);
  write(score.scoreText, MARGIN, 132, 42, score.scoreColor, true);
  // The score is measured in the font that the context holds at this moment. Keep this right after
  // the line that writes the score, or the gap may no longer fit.
  write(score.scoreSuffix, MARGIN + context.measureText(score.scoreText).width + 6, 132, 13, GREY);
  write(score.verdict, MARGIN, 156, 14, score.scoreColor, true);
  write(score.passLine, MARGIN, 178, 11, GREY);
  write(score.times.map(({ text }) => text).join('    '), MARGIN, 200, 11, INK);
  write('题型分析', MARGIN, 232, 13, '#1f2937', true);
  drawBars(context, score.bars);

  paint(parts.logo, MARGIN, 496, 40, 40);
  write('Varnelo', 66, 516, 13, score.primary, true);
  write('高效备考 · 轻松通关', 66, 534, 11, '#6b7280');
  // A white square of 50 on a grey one of 52 leaves a border of 1; the logo of 36 sits 7 inside it
  // on each side.
  fill('#e5e7eb', 250, 490, 52, 52);
  fill('#ffffff', 251, 491, 50, 50);
  paint(parts.logo, 258, 498, 36, 36);
  // `write` will not do here: the text ends at 302, where its `maxWidth` would be 0.
  drawPosterText(context, '搜索「Varnelo APP」', { x: 302, y: 554, size: 8, color: '#6b7280', align: 'right' });
}
