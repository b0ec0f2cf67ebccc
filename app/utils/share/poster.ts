import { platform } from '../../../platform/current';
import type { Canvas } from '../../../platform/platform';
import type { DrawnImage } from './drawShareAvatar';

/** `null` without an address, and for a picture that cannot be had: the poster goes on without it, and `onFailure` hears of it. */
export async function loadPosterImage(canvas: Canvas, url: string, onFailure = () => {}): Promise<DrawnImage | null> {
  if (!url) return null;
  try {
    return await canvas.loadImage(url);
  } catch {
    onFailure();
    return null;
  }
}

export interface PosterSize {
  width: number;
  height: number;
  /** The picture is this many times as large as the drawing: 2 unless said, at most 3. */
  scale?: number;
}

/** The path of a temporary picture of what is drawn; empty when none could be made. */
export const exportPosterImage = (canvas: Canvas, { width, height, scale = 2 }: PosterSize): Promise<string> =>
  canvas.exportPng({ x: 0, y: 0, width, height, destWidth: width * scale, destHeight: height * scale }).catch(() => '');

/** Rejects with the phone's reason, also on a phone without an album. */
export async function savePosterToAlbum(path: string): Promise<void> {
  if (!platform.files.saveToAlbum) throw new Error('saveImageToPhotosAlbum:fail not supported');
  await platform.files.saveToAlbum(path);
}

export interface PosterText {
  x: number;
  /** Of the baseline. */
  y: number;
  size: number;
  color: string;
  bold?: boolean;
  align?: CanvasTextAlign;
  /** A longer text is set narrower. */
  maxWidth?: number;
}

const POSTER_FONTS = '"PingFang SC", "Microsoft YaHei", "Noto Sans SC", "Noto Sans CJK SC", sans-serif';

export const posterFont = ({ bold, size }: Pick<PosterText, 'bold' | 'size'>): string =>
  `${bold ? 600 : 400} ${size}px ${POSTER_FONTS}`;

export function drawPosterText(context: CanvasRenderingContext2D, text: string, look: PosterText): void {
  context.font = posterFont(look);
  context.fillStyle = look.color;
  context.textAlign = look.align ?? 'left';
  context.textBaseline = 'alphabetic';
  context.fillText(text, look.x, look.y, look.maxWidth);
}

/** The first `limit` units of a longer text and "…"; a character of two units is not cut in half. */
export const ellipsis = (text: string, limit: number): string =>
  text.length > limit ? `${text.slice(0, limit).replace(/[\ud800-\udbff]$/, '')}…` : text;
