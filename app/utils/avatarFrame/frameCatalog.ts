/*
 * Turns the untyped answer of the server into a list of frames that can be shown, and a failure
 * into a text for the learner. Rows for sale and rows from elsewhere go through the same reader,
 * which cleans numbers and picture addresses; after that, rows without a usable picture or id are
 * dropped, and then repeated ones. The worn frame is read by itself, so it need not occur in the
 * list.
 */
import {
  type AvatarFrameSelection,
  type FrameCatalogAnswer,
  type FrameCategory,
  type FrameRow,
  frameSources,
  type FrameSource,
  type WornFrame,
} from '../../../contract/avatarFrame';
import { isSecureUrl } from '../../../platform/origin';
import { refusalText } from '../../api/request/serverErrors';
import { apiBaseUrl } from '../../config';
import { type FieldsOf, nonNegativeSafeInt, recordOf, recordsOf, textIn, trimmedText } from '../records/fields';

export interface AvatarFrame {
  id: number;
  source: FrameSource;
  /**
   * Source and id together, since ids repeat between sources: catalog:1 and achievement:1 are two
   * frames.
   */
  key: string;
  title: string;
  image_url: string;
  category_id: number;
  points: number;
  /**
   * True for whatever comes from outside the catalogue; a catalogue row needs a 1, also as a text.
   */
  owned: boolean;
  /** 1 while it is on sale. */
  status: 0 | 1;
}

interface AvatarFrameCatalog {
  balance: number;
  categories: FrameCategory[];
  frames: AvatarFrame[];
  current: WornFrame;
}

/** Where relative addresses of avatars and frames lie. */
const apiSiteBase = apiBaseUrl.replace(/\/api\/?$/, '');

export const avatarFrameKey = (frame?: AvatarFrameSelection): string =>
  frame ? `${frame.source}:${nonNegativeSafeInt(frame.id)}` : 'none:0';

/** Empty for whatever is neither a picture of the app, nor of its server, nor on a secure site. */
export function sanitizeAvatarFrameUrl(value: unknown, base = apiSiteBase): string {
  const url = trimmedText(value);
  // This has to come before the check for /static/ and the joining below. URL parsers read a
  // backslash as a slash, so "/\host" would lead to another site just as "//host" does.
  if (!url || /[\u0000-\u0020\\]/.test(url) || url.startsWith('//')) return '';
  if (url.startsWith('/static/') || /^https:\/\//i.test(url)) return url;
  // The host is compared with its port and the slash that follows. URL gives the host in small
  // letters, so the address is lowered too. The base must be absolute, or URL throws.
  if (url.toLowerCase().startsWith(`http://${new URL(base).host}/`)) {
    return isSecureUrl(url) ? url : url.replace(/^http/i, 'https');
  }
  // Every other scheme ends here, plain http on a foreign host included, so only relative paths
  // reach the last line.
  if (/^[a-z][a-z\d+.-]*:/i.test(url)) return '';
  // Exactly one slash joins the two, whether the base ends in one, the path begins with one, or
  // both.
  return `${base.replace(/\/$/, '')}/${url.replace(/^\/+/, '')}`;
}

function readFrame(row: FieldsOf<FrameRow>, source: FrameSource): AvatarFrame {
  const id = nonNegativeSafeInt(row.id);
  return {
    id,
    source,
    key: avatarFrameKey({ source, id }),
    title: textIn(row, 'title') || '头像框',
    image_url: sanitizeAvatarFrameUrl(row.image_url),
    category_id: nonNegativeSafeInt(row.category_id),
    points: nonNegativeSafeInt(row.points),
    owned: source !== 'catalog' || Number(row.owned) === 1,
    status: Number(row.status) === 1 ? 1 : 0,
  };
}

export function readWornFrame(current: unknown): WornFrame {
  const fields = recordOf<WornFrame>(current);
  // A source that isn't known counts as "none", and its picture is then left out as well.
  const source = frameSources.find((known) => known === fields.source) ?? 'none';
  const image = source === 'none' ? '' : sanitizeAvatarFrameUrl(fields.image_url);
  return { source, id: nonNegativeSafeInt(fields.id), image_url: image };
}

export function normalizeAvatarFrameCatalog(data: unknown): AvatarFrameCatalog {
  const { items, categories, legacy_items: others, balance, current } = recordOf<FrameCatalogAnswer>(data);
  // Empty lists pass; a missing one means a broken answer, not an empty catalogue. The legacy list
  // isn't part of this check.
  if (!Array.isArray(items) || !Array.isArray(categories)) throw new Error('头像框数据异常，请重试');
  const frames = [
    ...recordsOf<FrameRow>(items).map((row) => readFrame(row, 'catalog')),
    ...recordsOf<FrameRow>(others).map((row) => readFrame(row, row.source === 'legacy' ? 'legacy' : 'achievement')),
  ].filter(({ id, source, image_url: image }) => image && (id > 0 || source === 'legacy'));
  // Of frames with the same key the first stays, so the order of the server's rows decides.
  return {
    balance: nonNegativeSafeInt(balance),
    categories: recordsOf<FrameCategory>(categories)
      .map((row) => ({ id: nonNegativeSafeInt(row.id), name: textIn(row, 'name') || '未命名分类' }))
      .filter(({ id }) => id > 0),
    frames: frames.filter(({ key }, at) => frames.findIndex((frame) => frame.key === key) === at),
    current: readWornFrame(current),
  };
}

const MAX_ERROR_LENGTH = 70;

/** Sentences in Chinese are meant for the learner; codes and English are not. */
export function avatarFrameErrorText(failure: unknown, fallback: string): string {
  const text = refusalText(failure) || (failure instanceof Error ? failure.message : '');
  // One Chinese character is enough for the whole text to be shown, cut to 70 characters without
  // an ellipsis.
  return /[\u4e00-\u9fff]/.test(text) ? text.slice(0, MAX_ERROR_LENGTH) : fallback;
}
