import { platform } from '../../../platform/current';
import type { Canvas } from '../../../platform/platform';
import { appName } from '../../config';
import { toast } from '../toast';
import type { DrawnImage, Pen } from './pen';
import { showPictures } from '../pictures/showPictures';

export const POSTER_LOGO = '/static/app-icon-1024.png';

/** In whose name a poster is made. */
export interface PosterLearner {
  nickname: string;
  drawAvatar(x: number, y: number, size: number): void;
}

export type PosterPictures<Name extends string> = Record<Name, DrawnImage | null>;

export interface PosterSize {
  width: number;
  height: number;
}

export interface Poster<Name extends string> {
  size: PosterSize;
  /** The addresses of its pictures. */
  pictures: Record<Name, string>;
  draw(pen: Pen, learner: PosterLearner, pictures: PosterPictures<Name>): void;
}

/** `null` without an address, and for a picture that cannot be had: the poster goes on without it. */
export async function loadPosterPictures<Name extends string>(
  canvas: Canvas,
  addresses: Record<Name, string>,
): Promise<PosterPictures<Name>> {
  const loads = Object.entries<string>(addresses).map(async ([name, url]) => [
    name,
    url ? await canvas.loadImage(url).catch(() => null) : null,
  ]);
  return Object.fromEntries(await Promise.all(loads)) as PosterPictures<Name>;
}

/** Another app, or a learner who saves it by hand, may still need it: it is removed when the next one is there. */
let newestPoster = '';

/** The path of a temporary picture, `scale` times as large as the drawing (at most 3). */
export async function exportPosterImage(canvas: Canvas, { width, height }: PosterSize, scale = 2): Promise<string> {
  const area = { x: 0, y: 0, width, height, destWidth: width * scale, destHeight: height * scale };
  const path = await canvas.exportPng(area);
  if (newestPoster) platform.files.remove(newestPoster).catch(() => {});
  newestPoster = path;
  return path;
}

/** Says how it went. `failureText` gets the phone's reason. */
export async function savePosterToAlbum(
  path: string,
  name: string,
  failureText: (failure: unknown) => string,
): Promise<void> {
  try {
    if (!platform.files.saveToAlbum) throw new Error('saveImageToPhotosAlbum:fail not supported');
    const place = await platform.files.saveToAlbum(path, `${appName} ${name}.png`);
    if (place !== 'chosen')
      platform.ui.toast({ title: place === 'album' ? '已保存到相册' : '已下载', icon: 'success' });
  } catch (failure) {
    toast(failureText(failure));
  }
}

/** Where the phone can neither save nor share a picture, the learner still can, by holding it. */
export function offerByHand(path: string, hint: string): void {
  showPictures([path]);
  toast(hint);
}
