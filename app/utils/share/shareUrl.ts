import { apiBaseUrl, shareBaseLink } from '../../config';
import { utf8Bytes } from '../text/utf8';

/** The host of the app's own web site. */
const webHost = new URL(shareBaseLink).host;
/** Where the server may say that its short links lie. */
const ownHosts = [webHost, new URL(apiBaseUrl).host];
const webPath = /^\/(?:index\.html|listen-share\.html|h5(?:\/.*)?)?$/;

const MAX_BYTES = 4096;
const MAX_PATH_LAYERS = 3;
const MAX_QUERY_LAYERS = 4;

const publicHost = /^(?=.{1,253}$)(?:[a-z\d](?:[a-z\d-]{0,61}[a-z\d])?\.)+[a-z]{2,63}$/;
const privateHost = /(?:^|\.)(?:localhost|local|internal|invalid|test|lan|home|localdomain|arpa|onion)$/;

/** Dot segments, and whatever could begin another part of the address once it is decoded. */
const unsafePath = /(?:^|\/)\.{1,2}(?:\/|$)|\/\/|[\\\u0000-\u0020\u007f]|%(?:2f|3f|23|40|5c)/i;

const unsafeQuery = /[\\\u0000-\u001f\u007f]|\/\/[^\s/?#]*@/;
/** Whatever stands before "=" or ":", also inside of JSON. */
const queryKeys = /(?<![^"'=:?&#;,{}[\]])[^"'=:?&#;,{}[\]]+(?=["']?\s*[=:])/g;
const sensitiveQueryKeyPattern =
  /token|authorization|password|passwd|secret|cookie|session|sessid|credential|adminkey|apikey|accesskey|authkey|jwt|authcode|logincode|ticket|^(?:code|auth|sid|bearer)$/i;

const listenShareCode = /^code=[\da-f]{16}$/i;

/** `null` for a stray "%". */
function decoded(text: string): string | null {
  try {
    return decodeURIComponent(text);
  } catch {
    return null;
  }
}

/** Whether nothing in a query or fragment could be somebody's login, however often it was encoded. */
function isSafeShareQuery(text: string): boolean {
  let layer = text;
  for (let left = MAX_QUERY_LAYERS; left > 0; left -= 1) {
    if (unsafeQuery.test(layer)) return false;
    const keys = layer.match(queryKeys) ?? [];
    if (keys.some((key) => sensitiveQueryKeyPattern.test(key.replace(/[^a-z\d]/gi, '')))) return false;
    const next = decoded(layer);
    if (next === null || next === layer) return next !== null;
    layer = next;
  }
  return false;
}

function isSafePath(path: string): boolean {
  let layer = path;
  for (let left = MAX_PATH_LAYERS; left > 0; left -= 1) {
    if (unsafePath.test(layer)) return false;
    const next = decoded(layer);
    if (next === null || next === layer) return next !== null;
    layer = next;
  }
  return !layer.includes('%') && !unsafePath.test(layer);
}

/** Gives the link when it may be shared: https, on a public host, and nothing in it that belongs to one person; else an empty text. */
export function validateShareUrl(value: unknown): string {
  const url = typeof value === 'string' ? value.trim() : '';
  const bytes = utf8Bytes(url);
  if (!bytes || bytes.length > MAX_BYTES || /[\s\\\u0000-\u001f\u007f]/.test(url)) return '';
  const parts = /^https:\/\/([^/?#]+)([^?#]*)(?:\?([^#]*))?(?:#(.*))?$/i.exec(url);
  if (!parts) return '';

  const [, authority = '', path = '', query = '', fragment = ''] = parts;
  const host = authority.toLowerCase();
  if (!publicHost.test(host) || privateHost.test(host) || !isSafePath(path)) return '';
  if (host === webHost && !webPath.test(path || '/')) return '';

  // The short link of something to listen to: its code opens just that.
  const isListenShare = path === '/listen-share.html' && ownHosts.includes(host);
  const checkedQuery = isListenShare
    ? query
        .split(/[&;]/)
        .filter((item) => !listenShareCode.test(item))
        .join('&')
    : query;
  return isSafeShareQuery(checkedQuery) && isSafeShareQuery(fragment) ? url : '';
}
