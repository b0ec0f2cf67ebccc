/*
 * Checks that a long paper name is cut by its measured width, not by its number of characters. A
 * stub context records what is written and measures with made-up sign widths.
 */
import { expect, it } from 'vitest';
import { drawScorePoster } from './drawScorePoster';
import { sharedScoreOf } from './scoreShare';

/** Latin signs are half as wide as Chinese ones. */
const widthOf = (text: string): number => [...text].reduce((sum, sign) => sum + (sign < '\u0100' ? 6.5 : 13), 0);

// The line holds 284. In the second row everything up to "仿" takes 266.5 and the ellipsis 13,
// together 279.5; one more Chinese sign would make 292.5.
it.each([
  ['JLPT N3 语法专项训练', 'JLPT N3 语法专项训练'],
  ['2026年7月 JLPT N3 仿真卷（Varnelo 自编）', '2026年7月 JLPT N3 仿…'],
])('names "%s" on the picture as far as the line reaches', (title, shown) => {
  const written: string[] = [];
  const context = {
    fillRect() {},
    fillText: (text: string) => written.push(text),
    measureText: (text: string) => ({ width: widthOf(text) }),
  } as unknown as CanvasRenderingContext2D;
  drawScorePoster(context, sharedScoreOf({ title }), { nickname: '小满', logo: null, mascot: null, drawAvatar() {} });
  expect(written).toContain(`我在「Varnelo」完成了${shown}`);
});
