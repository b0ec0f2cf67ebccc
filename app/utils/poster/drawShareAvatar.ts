/*
 * Draws a round avatar, either a picture or an initial, with an optional frame fitted into the
 * square around it. With a frame the circle is drawn smaller first, and the frame goes on top.
 */
import { avatarColors, avatarFrameInnerOffset, avatarFrameInnerScale } from '../pictures/avatarLook';
import type { DrawnImage, Pen } from './pen';

/**
 * Of the circle's diameter: at 148 the initial is set in 67px, rounded from 66.6.
 */
const INITIAL_SHARE = 0.45;

interface ShareAvatar {
  avatar: DrawnImage | null;
  /** Stands in for a missing picture. */
  initial: string;
  frame: DrawnImage | null;
}

/** The avatar of a poster, `size` wide and high. */
export function drawShareAvatar(pen: Pen, look: ShareAvatar, x: number, y: number, size: number): void {
  if (!look.frame) return drawCircle(pen, look, x, y, size);
  const inset = size * avatarFrameInnerOffset;
  drawCircle(pen, look, x + inset, y + inset, size * avatarFrameInnerScale);
  try {
    pen.fit(look.frame, [x, y, size, size]);
  } catch {
    // A broken frame leaves room around the avatar: draw it again in full.
    drawCircle(pen, look, x, y, size);
  }
}

function drawCircle(pen: Pen, { avatar, initial }: ShareAvatar, x: number, y: number, diameter: number): void {
  const { context } = pen;
  const radius = diameter / 2;
  context.save();
  context.beginPath();
  context.arc(x + radius, y + radius, radius, 0, 2 * Math.PI);
  if (avatar) {
    // Holds until the restore below; without that, a frame drawn next would be cut to the smaller
    // circle.
    context.clip();
    pen.cover(avatar, [x, y, diameter, diameter]);
  } else {
    context.fillStyle = avatarColors.ground;
    context.fill();
    context.fillStyle = avatarColors.text;
    context.font = `${Math.round(diameter * INITIAL_SHARE)}px sans-serif`;
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    context.fillText(initial, x + radius, y + radius);
  }
  context.restore();
}
