/*
 * Refuses readings over characters that could not be drawn properly, in one pass over tags that
 * were read beforehand. A stack holds the open tags, while a single record follows the current
 * ruby until its closing tag, when the source between the two is checked. The first broken rule
 * throws its own code, so the order of the checks decides which one is reported.
 */
import { CELL_MARKUP, TABLE_TAGS } from './checkTables';
import { countTagStarts, isBlank, refuse, type Tag, withoutTags } from './htmlTags';

const RUBY_TAGS: ReadonlySet<string> = new Set(['ruby', 'rt', 'rb', 'rp']);
const MUST_NEST: ReadonlySet<string> = new Set([...CELL_MARKUP, ...TABLE_TAGS]);
const BLOCKS: ReadonlySet<string> = new Set(['p', 'br', ...TABLE_TAGS]);

const KANA = /^[\u3041-\u3093\u30a1-\u30f3\u30fc\s]+$/;

/**
 * Removes the rt and rp elements together with their contents, which leaves the base text and
 * other mark-up.
 */
export const withoutReadings = (html: string): string => html.replace(/<(r[tp])>[\s\S]*?<\/\1\s*>/gi, '');

function checkContent(content: string, hasReading: boolean): void {
  // Finds only an rt tag written without inner spaces. Any other spelling yields an empty reading
  // and is refused below.
  const reading = /<rt>([\s\S]*?)<\/rt\s*>/i.exec(content)?.[1] ?? '';
  if (!hasReading || isBlank(reading) || !KANA.test(reading)) refuse('exam_ruby_empty_or_invalid_reading');
  if (isBlank(withoutTags(withoutReadings(content)))) refuse('exam_ruby_empty_base');
}

/** Throws unless every ruby is one base with one reading in kana. A tag left open anywhere would swallow a reading, so all must nest. */
export function checkRuby(html: string, tags: readonly Tag[]): void {
  // Counted in the raw text, so that a tag which begins but cannot be read to its end shows up as
  // a difference after the loop.
  const begun = countTagStarts(html, RUBY_TAGS);
  if (begun === 0) return;

  const open: string[] = [];
  let ruby: { contentStart: number; hasReading: boolean } | null = null;

  for (const { name, closing, attributes, start, end } of tags) {
    if (RUBY_TAGS.has(name) && !isBlank(attributes)) refuse('exam_ruby_attributes_forbidden');
    if (ruby && BLOCKS.has(name)) refuse('exam_ruby_block_break');
    if (open.at(-1) === 'rt' && !(closing && name === 'rt')) refuse('exam_ruby_reading_markup');
    // A br needs no closing tag and must stay off the stack; unknown tags are not tracked either.
    if (!MUST_NEST.has(name)) continue;

    if (closing) {
      if (open.pop() !== name) refuse('exam_ruby_unbalanced');
      if (name === 'ruby' && ruby) {
        checkContent(html.slice(ruby.contentStart, start), ruby.hasReading);
        ruby = null;
      }
      continue;
    }

    if (name === 'ruby') {
      if (ruby) refuse('exam_ruby_nested');
      ruby = { contentStart: end, hasReading: false };
    } else if (RUBY_TAGS.has(name)) {
      // The innermost open tag must be the ruby itself, so a reading inside a b within the ruby is
      // refused.
      if (!ruby || open.at(-1) !== 'ruby') refuse('exam_ruby_orphan_or_nested');
      if (name === 'rt' && ruby.hasReading) refuse('exam_ruby_multiple_readings');
      ruby.hasReading ||= name === 'rt';
    }
    open.push(name);
  }

  if (tags.filter(({ name }) => RUBY_TAGS.has(name)).length !== begun) refuse('exam_ruby_malformed_tag');
  if (open.length > 0) refuse('exam_ruby_unclosed');
}
