/*
 * Lays out the picture a learner shares of an exam result, on a fixed area of 320 by 560. Words
 * and colours come ready from the shared score; the drawing only places them, from the avatar over
 * the score and the bars down to the logo. Backgrounds are filled first, because whatever is
 * painted later covers what lies beneath.
 */
import { ellipsis, type Pen } from '../../poster/pen';
import { type Poster, POSTER_LOGO } from '../../poster/poster';
import type { SharedBar, SharedScore } from './scoreShare';

const [WIDTH, HEIGHT] = [320, 560];
const MARGIN = 18;
const GREY = '#9ca3af';
const INK = '#374151';

function drawBars(pen: Pen, bars: SharedBar[]): void {
  // Up to four bars share a row. Five bars give columns of 284 / 4 = 71 with centres at 53.5,
  // 124.5 and so on, and the fifth opens a second row at 256 + 80 = 336. With no bars the loop
  // does not run, so the division by zero has no effect.
  const columns = Math.min(4, bars.length);
  const columnWidth = (WIDTH - 2 * MARGIN) / columns;
  for (const [index, { lines, percent, color, count }] of bars.entries()) {
    const top = 256 + 80 * Math.floor(index / columns);
    const centred = { x: MARGIN + columnWidth * ((index % columns) + 0.5), align: 'center', size: 10 } as const;
    for (const [line, text] of lines.entries()) {
      // Only a name in one line is shortened; the halves of a split name are written whole.
      const shown = lines.length === 1 ? ellipsis(text, 6) : text;
      pen.text(shown, { ...centred, y: top + 13 * line, color: '#4b5563' });
    }
    pen.text(`${percent}%`, { ...centred, y: top + 36, size: 16, color, bold: true });
    pen.text(count, { ...centred, y: top + 54, color: GREY });
  }
}

export const scorePoster = (score: SharedScore): Poster<'logo' | 'mascot'> => ({
  size: { width: WIDTH, height: HEIGHT },
  pictures: { logo: POSTER_LOGO, mascot: score.mascot },
  draw(pen, learner, { logo, mascot }) {
    // The room for a text ends at the right margin: from x = 60 it is 320 - 18 - 60 = 242.
    const write = (text: string, x: number, y: number, size: number, color: string, bold = false) =>
      pen.text(text, { x, y, size, color, bold, maxWidth: WIDTH - MARGIN - x });

    pen.box('#ffffff', [0, 0, WIDTH, HEIGHT]);
    pen.box(score.light, [0, 400, WIDTH, 160]);
    learner.drawAvatar(MARGIN, 16, 34);
    write(ellipsis(learner.nickname, 12), 60, 31, 14, '#172033', true);
    write('Varnelo · 成绩分享', 60, 45, 9, '#98a2b3');
    pen.cutText(score.shareLine, { x: MARGIN, y: 72, size: 13, color: INK, maxWidth: WIDTH - 2 * MARGIN });

    pen.fit(mascot, [202, 80, 100, 82]);
    write('考试成绩', MARGIN, 92, 11, INK);
    write(score.scoreText, MARGIN, 132, 42, score.scoreColor, true);
    // The suffix follows the score, whose width varies. The size and weight measured here must
    // match those the score is written in, or the gap of 6 would be wrong.
    write(score.scoreSuffix, MARGIN + pen.widthOf(score.scoreText, { size: 42, bold: true }) + 6, 132, 13, GREY);
    write(score.verdict, MARGIN, 156, 14, score.scoreColor, true);
    write(score.passLine, MARGIN, 178, 11, GREY);
    write(score.times.map(({ text }) => text).join('    '), MARGIN, 200, 11, INK);
    write('题型分析', MARGIN, 232, 13, '#1f2937', true);
    drawBars(pen, score.bars);

    pen.fit(logo, [MARGIN, 496, 40, 40]);
    write('Varnelo', 66, 516, 13, score.primary, true);
    write('高效备考 · 轻松通关', 66, 534, 11, '#6b7280');
    pen.outlinedBox('#e5e7eb', [250, 490, 52, 52]);
    // Centred in the box of 52: (52 - 36) / 2 = 8 on each side.
    pen.fit(logo, [258, 498, 36, 36]);
    pen.text('搜索「Varnelo APP」', { x: 302, y: 554, size: 8, color: '#6b7280', align: 'right' });
  },
});
