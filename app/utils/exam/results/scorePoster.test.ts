/*
 * Draws a poster on a fake canvas that records the texts written and measures them by fixed
 * widths, so the cut of a long paper name shows without a browser.
 */
import { expect, it } from 'vitest';
import { Pen } from '../../poster/pen';
import { scorePoster } from './scorePoster';
import { sharedScoreOf } from './scoreShare';

/** Latin signs are half as wide as Chinese ones. */
const widthOf = (text: string): number => [...text].reduce((sum, sign) => sum + (sign < '\u0100' ? 6.5 : 13), 0);

// The line has 320 - 2 * 18 = 284 to fill, and its fixed words take 136.5. The first title adds
// 130 and fits; the second reaches 279.5 with "仿…", where one more Chinese sign would make 292.5.
it.each([
  ['JLPT N3 语法专项训练', 'JLPT N3 语法专项训练'],
  ['2026年7月 JLPT N3 仿真卷（Varnelo 自编）', '2026年7月 JLPT N3 仿…'],
])('names "%s" on the picture as far as the line reaches', (title, shown) => {
  const written: string[] = [];
  const context = {
    beginPath() {},
    roundRect() {},
    fill() {},
    stroke() {},
    fillText: (text: string) => written.push(text),
    measureText: (text: string) => ({ width: widthOf(text) }),
  } as unknown as CanvasRenderingContext2D;
  const learner = { nickname: '小满', drawAvatar() {} };
  scorePoster(sharedScoreOf({ title })).draw(new Pen(context), learner, { logo: null, mascot: null });
  expect(written).toContain(`我在「Varnelo」完成了${shown}`);
});
