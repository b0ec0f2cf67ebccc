/*
 * Checks where avatar, initial and frame land, with a real Pen on a context that records its
 * calls, so the pen's own fitting is tested too.
 */
import { expect, it } from 'vitest';
import { drawShareAvatar } from './drawShareAvatar';
import { type DrawnImage, Pen } from './pen';

/** A canvas that writes down where pictures and texts were put. */
function recordingCanvas() {
  const drawn: [string, ...number[]][] = [];
  const context = {
    save() {},
    restore() {},
    beginPath() {},
    clip() {},
    fill() {},
    arc: (x: number, y: number, radius: number) => drawn.push(['circle', x, y, radius]),
    fillText: (text: string, x: number, y: number) => drawn.push([text, x, y]),
    drawImage(image: { name: string; broken?: boolean }, ...place: number[]) {
      if (image.broken) throw new Error('broken');
      drawn.push([image.name, ...place]);
    },
  };
  return { pen: new Pen(context as unknown as CanvasRenderingContext2D), drawn };
}
const image = (name: string, width: number, height: number, broken = false) =>
  ({ name, width, height, broken }) as unknown as DrawnImage;

it('shows the middle of the picture in a circle, and the frame around it', () => {
  const { pen, drawn } = recordingCanvas();
  drawShareAvatar(
    pen,
    { avatar: image('avatar', 300, 200), initial: '', frame: image('frame', 200, 100) },
    10,
    20,
    148,
  );
  // The inner circle is 82 wide and set in by 33: its centre is at 10 + 33 + 41 = 84. Of the 300
  // by 200 avatar the middle 200 by 200 is taken, from x = 50. The frame shrinks to 148 by 74, so
  // it starts 37 below the top, at 57.
  expect(drawn).toEqual([
    ['circle', 84, 94, 41],
    ['avatar', 50, 0, 200, 200, 43, 53, 82, 82],
    ['frame', 10, 57, 148, 74],
  ]);
});

it('shows the initial in full size where the frame is broken', () => {
  const { pen, drawn } = recordingCanvas();
  drawShareAvatar(pen, { avatar: null, initial: '林', frame: image('frame', 200, 200, true) }, 0, 0, 148);
  // The smaller circle, drawn before the frame failed, comes earlier in the list.
  expect(drawn.slice(-2)).toEqual([
    ['circle', 74, 74, 74],
    ['林', 74, 74],
  ]);
});
