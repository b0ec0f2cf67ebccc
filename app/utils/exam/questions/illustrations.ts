import type { Illustration } from '../../../../contract/exam/session';
import { apiBaseUrl, illustrationOriginAllowList } from '../../../config';
import { isRecord } from '../../records/fields';
import { isWholeFrom } from '../../records/numbers';

const UPLOAD_PATH = /^\/uploads\/exam\/illustrations\/\d{8}\/[0-9a-f]{32}\.(?:png|jpe?g|webp)$/;
const ADDRESS = /^(https?:\/\/[A-Za-z0-9.-]+(?::\d{1,5})?)(\/[^?#]*)?$/;

/** The object storage keeps the uploads in this folder. */
export const STORAGE_FOLDER = '/zezi';

const MAX_PICTURES = 6;
const MAX_SIDE_PX = 12_000;
const MAX_PIXELS = 40_000_000;

/** Empty for an address with a query, a fragment or anything unusual in its host. */
export const originOf = (address: string): string => ADDRESS.exec(address)?.[1] ?? '';

/** The address to load a picture of a paper from; empty for any but our own uploads. */
export function illustrationUrl(url: unknown, base = apiBaseUrl, allowList = illustrationOriginAllowList): string {
  const apiOrigin = originOf(base);
  if (typeof url !== 'string' || !apiOrigin) return '';
  if (UPLOAD_PATH.test(url)) return apiOrigin + url;

  const [, origin = '', path = ''] = ADDRESS.exec(url) ?? [];
  if (origin === apiOrigin) return UPLOAD_PATH.test(path) ? url : '';
  const isStored = path.startsWith(STORAGE_FOLDER) && UPLOAD_PATH.test(path.slice(STORAGE_FOLDER.length));
  return isStored && allowList.includes(origin) ? url : '';
}

export const isPictureSize = (width: number, height: number): boolean =>
  Math.max(width, height) <= MAX_SIDE_PX && width * height <= MAX_PIXELS;

/** `null` when anything is wrong with the list: a question must not be answered with some of its pictures missing. */
export function validateIllustrations(
  list: unknown,
  base = apiBaseUrl,
  allowList = illustrationOriginAllowList,
): Illustration[] | null {
  if (list === undefined) return [];
  if (!Array.isArray(list) || list.length > MAX_PICTURES) return null;

  const pictures: Illustration[] = [];
  for (const entry of list) {
    if (!isRecord<Illustration>(entry)) return null;
    const { attachmentId, width, height, filename } = entry;
    const url = illustrationUrl(entry.url, base, allowList);
    if (!url || !isWholeFrom(attachmentId, 1)) return null;
    if (!isWholeFrom(width, 1) || !isWholeFrom(height, 1) || !isPictureSize(width, height)) return null;
    if (typeof filename !== 'string' || filename.length > 255 || /[\0-\x1f\x7f]/.test(filename)) return null;
    if (pictures.some((other) => other.attachmentId === attachmentId || other.url === url)) return null;
    pictures.push({ attachmentId, url, width, height, filename });
  }
  return pictures;
}
