/*
 * Describes the picture a learner shares of a wordbook and words the text on it. bookPoster
 * returns the size, the cover to load and a draw function that needs a pen, the learner and the
 * loaded cover. metaText and wrappedLines depend on their arguments alone, so their results can be
 * checked without a canvas.
 */
import { ellipsis } from '../../../utils/poster/pen';
import type { Poster } from '../../../utils/poster/poster';
import { grouped } from '../../../utils/text/grouped';

export const FALLBACK_TITLE = '精选日语词本';

interface SharedBook {
  title: string;
  meta: string;
  description: string;
  cover: string;
}

const INK = '#172033';
const GREY = '#667085';
const GREEN = '#15803d';
const [WIDTH, HEIGHT] = [360, 520];

/** Between the margins of the card. */
const TEXT_WIDTH = 300;

/**
 * Parts without a value drop out: a total of 0 and an unknown learner count vanish, while 0
 * learners are shown.
 */
export function metaText(level: string, total: number, learnerCount: number | null): string {
  const learners = learnerCount !== null && Number.isFinite(learnerCount) && grouped(Math.max(0, learnerCount));
  const parts = [level, total > 0 && `共 ${grouped(total)} 词`, learners && `已有 ${learners} 人学习`];
  return parts.filter(Boolean).join(' · ') || FALLBACK_TITLE;
}

/** The last line says with "…" that more follows. */
export function wrappedLines(text: string, perLine: number, lineCount: number): string[] {
  // Splits by code point, so that a simple emoji counts as one sign and is not cut in half.
  const signs = [...text];
  const room = perLine * lineCount;
  const shown = signs.length > room ? [...signs.slice(0, room - 1), '…'] : signs;
  return Array.from({ length: Math.ceil(shown.length / perLine) }, (_, line) =>
    shown.slice(line * perLine, (line + 1) * perLine).join(''),
  );
}

export const bookPoster = (book: SharedBook): Poster<'cover'> => ({
  size: { width: WIDTH, height: HEIGHT },
  pictures: { cover: book.cover },
  draw(pen, learner, { cover }) {
    const centred = (text: string, y: number, size: number, color: string, bold = false): void =>
      pen.text(text, { x: WIDTH / 2, y, size, color, bold, align: 'center', maxWidth: TEXT_WIDTH });

    pen.box('#ecfdf3', [0, 0, WIDTH, HEIGHT]);
    pen.box('#ffffff', [16, 16, 328, 488]);
    learner.drawAvatar(30, 28, 36);
    pen.text(ellipsis(learner.nickname, 14), { x: 76, y: 45, size: 15, color: INK });
    pen.text('Varnelo APP · 词本分享', { x: 76, y: 60, size: 10, color: GREY });

    // A cover that did not load, or has no width, gives way to a green box with a word in it.
    if (cover?.width) {
      pen.cover(cover, [112, 100, 136, 178]);
    } else {
      pen.box('#dcfce7', [112, 100, 136, 178]);
      centred('词本', 198, 24, GREEN);
    }

    // Eighteen characters of the full size are wider than the poster.
    const title = ellipsis(book.title, 18);
    // A title of 18 signs gets 300 / 18, about 16.7; up to 13 signs it keeps the full 23.
    centred(title, 320, Math.min(23, TEXT_WIDTH / title.length), INK, true);
    centred(ellipsis(book.meta, 30), 348, 13, GREEN);
    wrappedLines(book.description || '一起坚持背词，让每一次积累都有回响。', 24, 2).forEach((line, at) =>
      pen.text(line, { x: 40, y: 384 + at * 22, size: 13, color: GREY, maxWidth: 280 }),
    );
    pen.box('#f0fdf4', [30, 438, 300, 34]);
    centred('在Varnelo APP 开启你的日语学习', 460, 13, GREEN);
  },
});
