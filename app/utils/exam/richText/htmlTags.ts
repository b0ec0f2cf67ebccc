export interface Tag {
  /** In lower case. */
  name: string;
  closing: boolean;
  attributes: string;
  start: number;
  end: number;
}

/** Quoted attribute values may hold ">". A "<" that starts nothing of this form is text. */
const TAG = /<\s*(\/?)\s*([a-z0-9]+)\b((?:[^"'>]|"[^"]*"|'[^']*')*)>/gi;

export const tagsIn = (html: string): Tag[] =>
  [...html.matchAll(TAG)].map((match) => ({
    name: match[2]!.toLowerCase(),
    closing: match[1] === '/',
    attributes: match[3]!,
    start: match.index,
    end: match.index + match[0].length,
  }));

/** How often a tag of these names begins, whether or not it can be read to its end. */
export const countTagStarts = (html: string, names: ReadonlySet<string>): number =>
  html.match(new RegExp(`<\\s*/?\\s*(?:${[...names].join('|')})\\b`, 'gi'))?.length ?? 0;

export const withoutTags = (html: string): string => html.replace(/<[^>]*>/g, '');

export const escapeHtml = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');

export const isBlank = (text: string): boolean => text.trim() === '';

export function refuse(code: string): never {
  throw new Error(code);
}

const ATTRIBUTE = /([^\s=/<>]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'=<>`]+)))?/g;

const attributeReferences: ReadonlyMap<string, string> = new Map(
  Object.entries({ amp: '&', quot: '"', apos: "'", lt: '<', gt: '>', colon: ':', semi: ';', Tab: '\t', NewLine: '\n' }),
);

const decodeAttribute = (value: string): string =>
  value.replace(
    /&(?:#[xX]([0-9a-fA-F]+)|#(\d+)|([a-zA-Z]+));/g,
    (reference, hexadecimal?: string, decimal?: string, name?: string) => {
      if (name) return attributeReferences.get(name) ?? reference;
      const code = hexadecimal ? parseInt(hexadecimal, 16) : Number(decimal);
      return code >= 1 && code <= 0x10ffff ? String.fromCodePoint(code) : '\ufffd';
    },
  );

/** The value of the first attribute of this name; empty when there is none. */
export function readHtmlAttribute(attributes: string, name: string): string {
  const found = [...attributes.matchAll(ATTRIBUTE)].find((match) => match[1]!.toLowerCase() === name);
  return decodeAttribute(found?.[2] ?? found?.[3] ?? found?.[4] ?? '');
}
