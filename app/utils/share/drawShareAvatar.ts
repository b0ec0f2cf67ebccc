/*
 * Paints a round avatar onto a poster: the centre of a picture, or an initial on a coloured disc.
 * With a frame the circle is drawn first, smaller and moved inwards, so that the frame lies over
 * it.
 */
import { avatarColors, avatarFrameInnerOffset, avatarFrameInnerScale } from '../pictures/avatarLook';

export type DrawnImage = CanvasImageSource & { width: number; height: number };

const INITIAL_SHARE = 0.45;

/** The avatar of a poster, `size` wide and high; without a picture, the initial. */
export function drawShareAvatar(
  context: CanvasRenderingContext2D,
  avatar: DrawnImage | null,
  x: number,
  y: number,
  size: number,
  initial = '',
  frame: DrawnImage | null = null,
): void {
  const inset = frame ? size * avatarFrameInnerOffset : 0;
  drawCircle(context, avatar, x + inset, y + inset, frame ? size * avatarFrameInnerScale : size, initial);
  // The fallback below passes no frame and therefore ends here, so it cannot repeat itself.
  if (!frame) return;
  try {
    const [width, height] = [frame.width || size, frame.height || size];
    // The longer side decides: a frame of 200 by 100 at size 50 is drawn 50 by 25, moved down by
    // 12.5.
    const scale = size / Math.max(width, height);
    const [left, top] = [x + (size - width * scale) / 2, y + (size - height * scale) / 2];
    context.drawImage(frame, left, top, width * scale, height * scale);
  } catch {
    // A broken frame leaves room around the avatar: draw it again in full.
    drawShareAvatar(context, avatar, x, y, size, initial);
  }
}

function drawCircle(
  context: CanvasRenderingContext2D,
  avatar: DrawnImage | null,
  x: number,
  y: number,
  diameter: number,
  initial: string,
): void {
  const radius = diameter / 2;
  // A clip can only be undone by restore; without the pair, later drawing would stay confined to
  // this circle.
  context.save();
  context.beginPath();
  context.arc(x + radius, y + radius, radius, 0, 2 * Math.PI);
  if (avatar) {
    context.clip();
    const [width, height] = [avatar.width || diameter, avatar.height || diameter];
    // From 300 by 200 the middle 200 by 200 is taken, starting at 50, 0, so nothing is stretched.
    const side = Math.min(width, height);
    context.drawImage(avatar, (width - side) / 2, (height - side) / 2, side, side, x, y, diameter, diameter);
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
