import { clamp } from '../../../contract/arithmetic';

const htmlEntityTable: ReadonlyMap<string, string> = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', '\u00a0'],
]);

const MAX_PASSES = 8;
const LAST_CODE_POINT = 0x10ffff;

const isCharacter = (code: number): boolean => code <= LAST_CODE_POINT && !(code >= 0xd800 && code <= 0xdfff);

/** One pass: what a replacement brings forth is not read again. References that mean nothing stay as written. */
export function decodeHtmlEntities(text: unknown): string {
  return String(text ?? '').replace(
    /&(?:#x([0-9a-f]{1,6})|#(\d{1,7})|([a-z]+));/gi,
    (reference, hexadecimal?: string, decimal?: string, name?: string) => {
      if (name) return htmlEntityTable.get(name.toLowerCase()) ?? reference;
      const code = hexadecimal ? parseInt(hexadecimal, 16) : Number(decimal);
      return isCharacter(code) ? String.fromCodePoint(code) : reference;
    },
  );
}

/** For texts that were encoded more than once on their way. */
export function decodeNestedHtmlEntities(text: unknown, passes = MAX_PASSES): string {
  let decoded = String(text ?? '');
  for (let left = clamp(Number(passes) || 1, 1, MAX_PASSES); left > 0; left -= 1) {
    const next = decodeHtmlEntities(decoded);
    if (next === decoded) break;
    decoded = next;
  }
  return decoded;
}
