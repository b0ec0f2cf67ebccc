import { textOf } from '../../text/textOf';
import { examHtmlToText, sanitizeExamHtml } from './sanitizeExamHtml';

const MARK = '[.．、:：]';

function questionLabelPatterns(number: string): { whole: RegExp; prefix: RegExp } {
  const label = `^[(（]?(?:(?:第|問題|问题)\\s*)?${number.replace(/[^\w]/g, '\\$&')}\\s*[题題問]?[)）]?`;
  return { whole: new RegExp(`${label}\\s*${MARK}?$`), prefix: new RegExp(`${label}(?:\\s*${MARK}\\s*|\\s+)`) };
}

/** Pages print the number themselves: a stem that begins with it loses it. */
export function stripQuestionNumberPrefix(text: unknown, number: number | string): string {
  const stem = textOf(text).trim();
  const written = textOf(number).trim();
  if (!written) return stem;
  const { whole, prefix } = questionLabelPatterns(written);
  return whole.test(stem) ? '' : stem.replace(prefix, '').trim();
}

/** `null` when the text of the HTML does not begin with `prefix` letter by letter. */
function withoutLeadingText(html: string, prefix: string): string | null {
  let rest = prefix;
  let result = '';
  for (const [piece] of html.matchAll(/<[^>]*>|[^<]/gu)) {
    if (piece.startsWith('<')) {
      if (rest.startsWith('\n') && /^<(?:br|\/p)>$/.test(piece)) rest = rest.slice(1);
      result += piece;
    } else if (!rest) result += piece;
    else if (rest.startsWith(piece)) rest = rest.slice(piece.length);
    else if (rest !== prefix || piece.trim()) return null;
  }
  return rest ? null : result;
}

/** Sanitises, and throws as `sanitizeExamHtml` does. */
export function stripQuestionNumberPrefixHtml(html: unknown, number: number | string): string {
  const safe = sanitizeExamHtml(html);
  const plain = examHtmlToText(safe);
  const stripped = stripQuestionNumberPrefix(plain, number);
  if (!stripped) return '';
  const prefix = plain.slice(0, plain.indexOf(stripped));
  if (!prefix) return safe;
  return withoutLeadingText(safe, prefix)?.replace(/<(strong|b|u|em|i)>\s*<\/\1>/g, '') ?? safe;
}

/** For `ExamRichText`. HTML that the sanitiser refuses is passed on as it is, so that the learner is told. */
export function stemWithoutNumber(question: { stem: string; stem_html: string; question_no: number }): {
  text: string;
  html: string;
} {
  const text = stripQuestionNumberPrefix(question.stem, question.question_no);
  try {
    return { text, html: stripQuestionNumberPrefixHtml(question.stem_html, question.question_no) };
  } catch {
    return { text, html: question.stem_html };
  }
}
