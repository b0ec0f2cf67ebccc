import { platform } from '../../../../platform/current';
import { languageOf } from '../../text/languageOf';
import type { ExamQuestion } from '../questions/examQuestion';
import { spokenStem } from './spokenStem';

/** Whoever sees nothing hears what has come in. */
export function announceQuestion(number: number, question: Pick<ExamQuestion, 'item_stem' | 'item_stem_html'>): void {
  const stem = spokenStem(question);
  platform.ui.announce([{ text: `第 ${number} 题` }, { text: stem, lang: languageOf(stem) }]);
}

/** The keyboard was on "下一题", far from what it asks for. */
export function goOnAtAnswers(page: HTMLElement): void {
  page.querySelector<HTMLElement>('[role=radiogroup]')?.focus({ preventScroll: true });
}
