export type DrawnImage = CanvasImageSource & { width: number; height: number };

type Area = readonly [x: number, y: number, width: number, height: number];

interface Font {
  size: number;
  bold?: boolean;
}

export interface TextLook extends Font {
  x: number;
  /** Of the baseline. */
  y: number;
  color: string;
  align?: CanvasTextAlign;
  /** A longer text is set narrower. */
  maxWidth?: number;
}

const FONTS = '"PingFang SC", "Microsoft YaHei", "Noto Sans SC", "Noto Sans CJK SC", sans-serif';

const fontOf = ({ bold, size }: Font): string => `${bold ? 600 : 400} ${size}px ${FONTS}`;

/** The first `limit` units of a longer text and "…"; a character of two units is not cut in half. */
export const ellipsis = (text: string, limit: number): string =>
  text.length > limit ? `${text.slice(0, limit).replace(/[\ud800-\udbff]$/, '')}…` : text;

/** Draws the boxes, lines, texts and pictures of a poster. A picture that could not be loaded leaves its place empty. */
export class Pen {
  constructor(readonly context: CanvasRenderingContext2D) {
    context.imageSmoothingQuality = 'high';
  }

  box(color: string, area: Area, radius = 0): void {
    this.context.beginPath();
    this.context.roundRect(...area, radius);
    this.context.fillStyle = color;
    this.context.fill();
  }

  outlinedBox(color: string, area: Area, { radius = 0, lineWidth = 1 } = {}): void {
    this.box('#fff', area, radius);
    this.#stroke(color, lineWidth);
  }

  line(color: string, points: readonly { x: number; y: number }[], lineWidth = 1): void {
    this.context.beginPath();
    for (const { x, y } of points) this.context.lineTo(x, y);
    this.#stroke(color, lineWidth);
  }

  #stroke(strokeStyle: string, lineWidth: number): void {
    Object.assign(this.context, { strokeStyle, lineWidth, lineJoin: 'round' }).stroke();
  }

  text(text: string, look: TextLook): void {
    const { x, y, color, align = 'left', maxWidth } = look;
    Object.assign(this.context, { font: fontOf(look), fillStyle: color, textAlign: align, textBaseline: 'alphabetic' });
    this.context.fillText(text, x, y, maxWidth);
  }

  widthOf(text: string, font: Font): number {
    this.context.font = fontOf(font);
    return this.context.measureText(text).width;
  }

  /** As much as the width holds. Counting characters would leave half of it empty where a text has many narrow ones. */
  cutText(text: string, look: TextLook & { maxWidth: number }): void {
    let kept = text.length;
    while (kept > 0 && this.widthOf(ellipsis(text, kept), look) > look.maxWidth) kept -= 1;
    this.text(ellipsis(text, kept), look);
  }

  /** Each text begins a line, and is broken wherever a line is full. Answers the baseline of the last line. */
  wrappedText(texts: readonly string[], look: TextLook & { maxWidth: number }, lineHeight: number): number {
    const lines: string[] = [];
    for (const text of texts) {
      let line = '';
      for (const character of text) {
        if (line && this.widthOf(line + character, look) > look.maxWidth) {
          lines.push(line);
          line = '';
        }
        line += character;
      }
      lines.push(line);
    }
    lines.forEach((line, at) => this.text(line, { ...look, y: look.y + lineHeight * at }));
    return look.y + lineHeight * (lines.length - 1);
  }

  /** The whole picture, in the middle of the area. */
  fit(image: DrawnImage | null, [x, y, width, height]: Area): void {
    if (!image) return;
    const [ownWidth, ownHeight] = [image.width || width, image.height || height];
    const scale = Math.min(width / ownWidth, height / ownHeight);
    const [wide, high] = [ownWidth * scale, ownHeight * scale];
    this.context.drawImage(image, x + (width - wide) / 2, y + (height - high) / 2, wide, high);
  }

  /** The middle of the picture, as much of it as fills the area. */
  cover(image: DrawnImage | null, [x, y, width, height]: Area): void {
    if (!image) return;
    const [ownWidth, ownHeight] = [image.width || width, image.height || height];
    const scale = Math.min(ownWidth / width, ownHeight / height);
    const [wide, high] = [width * scale, height * scale];
    this.context.drawImage(image, (ownWidth - wide) / 2, (ownHeight - high) / 2, wide, high, x, y, width, height);
  }
}
