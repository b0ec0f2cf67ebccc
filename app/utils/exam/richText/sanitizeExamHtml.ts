import { textOf } from '../../text/textOf';
import { checkRuby, withoutReadings } from './checkRuby';
import { CELL_MARKUP, checkTables, isCell, parseCellSpanAttributes, TABLE_TAGS } from './checkTables';
import { readHtmlAttribute, refuse, type Tag, tagsIn, withoutTags } from './htmlTags';

export const DOUBLE_UNDERLINE_TAG = '<u data-double-underline="true" style="text-decoration: underline double;">';

const DANGEROUS = 'script|style|iframe|object|embed|form|input|button|svg|math';
const DANGEROUS_ELEMENT = new RegExp(`<\\s*(${DANGEROUS})\\b[^>]*>[\\s\\S]*?<\\s*/\\s*\\1\\s*>`, 'gi');

function isDoubleUnderline(tagName: string, attributes: string): boolean {
  const isU = tagName === 'u';
  if (isU && readHtmlAttribute(attributes, 'data-double-underline').trim().toLowerCase() === 'true') return true;

  let underlined = isU;
  let doubled = false;
  for (const declaration of readHtmlAttribute(attributes, 'style').toLowerCase().split(';')) {
    const colon = declaration.indexOf(':');
    if (colon < 0) continue;
    const property = declaration.slice(0, colon).trim();
    const value = declaration
      .slice(colon + 1)
      .replace(/!important\s*$/, '')
      .trim();
    const words = value.split(/\s+/);
    if (property === 'text-decoration' || property === 'text-decoration-line') underlined = words.includes('underline');
    if (property === 'text-decoration') doubled = words.includes('double');
    if (property === 'text-decoration-style') doubled = value === 'double';
  }
  return underlined && doubled;
}

/** Of a printed paragraph's style only its indent and its line spacing mean something. */
function paragraphTag(attributes: string): string {
  const indent = /text-indent\s*:\s*([12](?:\.0+)?em|16px|32px)/i.exec(attributes)?.[1];
  const lineHeight = /line-height\s*:\s*(1\.5|1\.7|2\.5|2)\s*(?:[;"']|$)/i.exec(attributes)?.[1];
  const facts = [
    indent && `text-indent: ${indent.startsWith('1') ? 1 : 2}em;`,
    lineHeight && `line-height: ${lineHeight};`,
  ].filter(Boolean);
  return facts.length > 0 ? `<p style="${facts.join(' ')}">` : '<p>';
}

/** `spans` says of each open span whether it became a double underline. */
function rewritten({ name, closing, attributes }: Tag, spans: boolean[]): string {
  if (name === 'span') {
    if (closing) return spans.pop() ? '</u>' : '';
    spans.push(isDoubleUnderline(name, attributes));
    return spans.at(-1) ? DOUBLE_UNDERLINE_TAG : '';
  }
  if (name === 'br') return closing ? '' : '<br>';
  if (!CELL_MARKUP.has(name) && !TABLE_TAGS.has(name)) return '';
  if (closing) return `</${name}>`;
  if (name === 'p') return paragraphTag(attributes);
  if (name === 'u' && isDoubleUnderline(name, attributes)) return DOUBLE_UNDERLINE_TAG;
  return `<${name}${isCell(name) ? parseCellSpanAttributes(attributes).html : ''}>`;
}

/**
 * Reduces a fragment of a paper to the few tags that questions are set in. Throws an "exam_…" code for a table or a reading
 * that could not be drawn as it was meant: a garbled question is worse than none.
 */
export function sanitizeExamHtml(html: unknown): string {
  const source = textOf(html).trim();
  if (source.includes('\0')) refuse('exam_rich_text_null_byte');
  const tags = tagsIn(source);
  checkTables(source, tags);
  checkRuby(source, tags);

  const harmless = source.replace(/<!--[\s\S]*?-->/g, '').replace(DANGEROUS_ELEMENT, '');
  // Text is escaped run by run, so that dropping a tag never joins its neighbours into a new one.
  const textBetween = (start: number, end?: number) => harmless.slice(start, end).replaceAll('<', '&lt;');
  const spans: boolean[] = [];
  let result = '';
  let position = 0;
  for (const tag of tagsIn(harmless)) {
    result += textBetween(position, tag.start) + rewritten(tag, spans);
    position = tag.end;
  }
  return result + textBetween(position);
}

/** Without readings; cells are parted by tabs, paragraphs and rows by line breaks. Throws as `sanitizeExamHtml` does. */
export function examHtmlToText(html: unknown): string {
  const laidOut = withoutReadings(sanitizeExamHtml(html))
    .replace(/<br>|<\/p>|<\/tr>/g, '\n')
    .replace(/<\/t[dh]>/g, '\t');
  return withoutTags(laidOut)
    .replace(/&nbsp;|&#160;/gi, ' ')
    .replace(/&lt;/gi, '<')
    .replace(/&gt;/gi, '>')
    .replace(/&quot;/gi, '"')
    .replace(/&#39;|&apos;/gi, "'")
    .replace(/&amp;/gi, '&')
    .replace(/[ \t]+\n/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

export const hasHtmlTable = (html: unknown): boolean => /<\s*table\b/i.test(textOf(html));

export const hasVisibleText = (html: unknown): boolean =>
  /[^\s\u200b-\u200d]/.test(withoutTags(textOf(html)).replace(/&nbsp;|&#160;/gi, ' '));
