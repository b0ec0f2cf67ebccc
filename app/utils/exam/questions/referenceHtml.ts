/**
 * Reads the restricted markup of a model essay as plain text, so that it can be compared with the
 * text sent beside it. `plainTextOfReference` walks through tags and text runs with a stack of
 * open tags; `mayOpen` rules on each opening tag and `decodedRun` on each text. Anything
 * unexpected ends the walk with `null`.
 */
const namedCharacters: Readonly<Record<string, string>> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: '\u00a0',
};

const REFERENCE = /&(?:(amp|lt|gt|quot|apos|nbsp)|#(\d+)|#x([0-9a-fA-F]+));/g;

/**
 * Left out are zero, surrogates, numbers beyond Unicode, and 128 to 159, which browsers replace:
 * they show `&#128;` as the euro sign.
 */
const isWritable = (code: number): boolean =>
  code > 0 && !(code >= 128 && code <= 159) && !(code >= 0xd800 && code <= 0xdfff) && code <= 0x10ffff;

/** `null` for a run that browsers might read in more than one way. */
function decodedRun(run: string): string | null {
  let sound = !/[<>&]/.test(run.replace(REFERENCE, ''));
  const text = run.replace(REFERENCE, (_, name?: string, decimal?: string, hexadecimal?: string) => {
    if (name) return namedCharacters[name]!;
    const code = decimal ? Number(decimal) : parseInt(hexadecimal!, 16);
    // Once false, `sound` stays false. `String.fromCodePoint` throws above 0x10ffff, so it runs
    // only after this check.
    sound &&= isWritable(code);
    return sound ? String.fromCodePoint(code) : '';
  });
  return sound ? text : null;
}

interface OpenRuby {
  base: string;
  /** `null` until it begins. */
  reading: string | null;
}

/**
 * Paragraphs do not nest, and neither they nor line breaks may stand in a ruby. Its parts must lie
 * directly in it: `rb` only before the reading, and a single `rt` only after some base text.
 */
function mayOpen(name: string, open: readonly string[], ruby: OpenRuby | null): boolean {
  if (name === 'p') return !ruby && !open.includes('p');
  if (name === 'ruby' || name === 'br') return !ruby;
  if (!ruby || open.at(-1) !== 'ruby') return false;
  return name === 'rp' || (ruby.reading === null && (name === 'rb' || ruby.base !== ''));
}

/** The text of a model essay that is set in paragraphs, line breaks and readings only; `null` for any other HTML. */
export function plainTextOfReference(html: string): string | null {
  if (html.includes('\0')) return null;
  const open: string[] = [];
  let ruby: OpenRuby | null = null;
  let plain = '';

  // The last alternative catches a `<` that never closes, so no character is skipped unnoticed.
  for (const [piece] of html.matchAll(/<[^>]*>|[^<]+|</g)) {
    // A tag with attributes or an unlisted name does not match; it is then taken for text, and
    // `decodedRun` refuses its angle brackets.
    const [, closing, tagName, lineBreak] = /^<(?:(\/?)(p|ruby|rb|rt|rp)\s*|(br)\s*\/?\s*)>$/.exec(piece) ?? [];
    const name = tagName ?? lineBreak;
    if (!name) {
      const text = decodedRun(piece);
      if (text === null) return null;
      if (open.at(-1) === 'rp') continue;
      // The reading is collected only to prove, at the closing tag, that it is not empty; it never
      // enters the plain text.
      if (ruby && open.at(-1) === 'rt') ruby.reading += text;
      else if (ruby && ruby.reading !== null) return null;
      else {
        if (ruby) ruby.base += text;
        plain += text;
      }
    } else if (closing) {
      if (open.pop() !== name || (name === 'ruby' && !ruby?.reading)) return null;
      if (name === 'ruby') ruby = null;
      if (name === 'p') plain += '\n';
    } else if (!mayOpen(name, open, ruby)) return null;
    else if (name === 'br') plain += '\n';
    else {
      open.push(name);
      if (name === 'ruby') ruby = { base: '', reading: null };
      if (name === 'rt' && ruby) ruby.reading = '';
    }
  }
  return open.length === 0 ? plain : null;
}
