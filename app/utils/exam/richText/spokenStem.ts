import type { ExamQuestion } from '../questions/examQuestion';
import { examHtmlToText } from './sanitizeExamHtml';

/** A stem for the ear: what is underlined is said to be. */
export function spokenStem({
  item_stem: text,
  item_stem_html: html,
}: Pick<ExamQuestion, 'item_stem' | 'item_stem_html'>): string {
  try {
    return examHtmlToText(html.replace(/<u\b[^>]*>/g, '下線「').replace(/<\/u>/g, '」')) || text.trim();
  } catch {
    // The page says that its mark-up is broken.
    return text.trim();
  }
}
