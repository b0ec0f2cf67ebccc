import { textOf } from '../../text/textOf';

const MAX_LISTED_IDS = 200;

/** The id as it was written; empty for anything but plain digits without a leading zero. */
export function positiveIdParam(value: unknown): string {
  const text = textOf(value);
  return /^[1-9]\d*$/.test(text) && Number.isSafeInteger(Number(text)) ? text : '';
}

/** A drill that was drawn from several papers has the paper id 0. */
export const nonNegativeIdParam = (value: unknown): string => (textOf(value) === '0' ? '0' : positiveIdParam(value));

export const normalizeSessionId = (value: unknown): string => positiveIdParam(textOf(value).trim());

/** For values that were passed on from address to address, and may have been encoded by each. */
export function decodeParamTwice(value: unknown): string {
  let text = textOf(value);
  try {
    for (let pass = 0; pass < 2 && /%[0-9a-f]{2}/i.test(text); pass += 1) text = decodeURIComponent(text);
  } catch {
    // What could be decoded so far holds.
  }
  return text;
}

export function idListParam(value: unknown): string {
  const entries: unknown[] = Array.isArray(value) ? value : decodeParamTwice(value).split(',');
  const ids = entries.map((entry) => positiveIdParam(textOf(entry).trim())).filter(Boolean);
  return [...new Set(ids)].slice(0, MAX_LISTED_IDS).join(',');
}

export function contextKeyParam(value: unknown): string {
  const key = decodeParamTwice(value).trim();
  return /^[\w:.-]{1,120}$/.test(key) ? key : '';
}

export const oneOf = <Name extends string>(names: readonly Name[], value: unknown): Name | '' =>
  names.find((name) => name === value) ?? '';

/** In the order of the record, without the empty values; 0 is a value. */
export const joinQueryParams = (params: Readonly<Record<string, unknown>>): string =>
  Object.entries(params)
    .filter(([, value]) => textOf(value) !== '')
    .map(([name, value]) => `${name}=${encodeURIComponent(textOf(value))}`)
    .join('&');

/** Adds to the query that the address may have already. */
export function withQuery(url: string, params: Readonly<Record<string, unknown>>): string {
  const query = joinQueryParams(params);
  return query ? `${url}${url.includes('?') ? '&' : '?'}${query}` : url;
}

/** The family of an exam as an older address names it. */
export function examSourceParam(value: unknown): string {
  const source = textOf(value).trim();
  return /^[\w-]{1,32}$/.test(source) ? source : 'jlpt';
}
