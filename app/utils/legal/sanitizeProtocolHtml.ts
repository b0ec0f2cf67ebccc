/**
 * Reduces HTML to a fixed list of tags whose attributes are written anew, not copied. Comments go
 * first, then whole elements with their content, then each remaining tag is rebuilt or dropped. If
 * the tags were dropped first, the content of a script would be left behind as text.
 */
const MAX_LENGTH = 500_000;

/**
 * The lookahead stops "scripted" from matching as "script", and the back reference asks for a
 * closing tag of the same name.
 */
const removedElements =
  /<\s*(script|style|iframe|object|embed|svg|math|form|template)(?![\w:-])[^>]*>[\s\S]*?<\/\1\s*>/gi;
const tag = /<\s*(\/?)\s*([a-z][\w:-]*)([^>]*)>/gi;
const keptTags = new Set(
  'p br h1 h2 h3 h4 strong b em i u ul ol li table thead tbody tr th td a blockquote span div'.split(' '),
);

/** Published tables look like the built-in ones. */
const cellStyle = ' style="border:1px solid #d1d5db;padding:6px;word-break:break-all;vertical-align:top;"';
const fixedStyles: Readonly<Record<string, string>> = {
  table: ' style="width:100%;table-layout:fixed;border-collapse:collapse;font-size:12px;"',
  th: cellStyle,
  td: cellStyle,
};

/** Leaves text, headings, lists, tables and https links of a published document, without attributes of its own. */
export function sanitizeProtocolHtml(html: string): string {
  if (html.length > MAX_LENGTH) throw new Error('protocol_too_large');
  return html
    .replace(/<!--[\s\S]*?-->/g, '')
    .replace(removedElements, '')
    .replace(tag, (_tag, slash: string, writtenName: string, attributes: string) => {
      // Both lookups use lower-case names, so "P" has to become "p" first.
      const name = writtenName.toLowerCase();
      if (!keptTags.has(name)) return '';
      if (slash) return `</${name}>`;
      return `<${name}${name === 'a' ? secureLink(attributes) : (fixedStyles[name] ?? '')}>`;
    });
}

function secureLink(attributes: string): string {
  // The closing quote must match the opening one. Any other form of address leaves the link as a
  // bare a tag around its text.
  const address = /[\s/]href\s*=\s*(["'])(https:\/\/[^\s<>"'\\]+)\1/i.exec(attributes)?.[2];
  // Only an ampersand that does not yet begin one of these four entities is escaped:
  // "?a=1&b=2&amp;c" becomes "?a=1&amp;b=2&amp;c", without doubling the last.
  return address ? ` href="${address.replace(/&(?!(?:amp|quot|lt|gt);)/g, '&amp;')}"` : '';
}
