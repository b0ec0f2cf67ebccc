import { hasHtmlTable } from './sanitizeExamHtml';

export const paragraphsOf = (text: string): string[] =>
  text
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean);

/** Sanitised HTML with a paragraph for each line, so that each can be indented. The lines of a table's cells are no paragraphs. */
export function passageForm(html: string): string {
  if (hasHtmlTable(html) || !html.includes('<br>')) return html;
  const parted = html.replaceAll('<br>', '</p><p>');
  return /<p[ >]/.test(html) ? parted : `<p>${parted}</p>`;
}
