import { DAY_MS } from '../../../contract/businessDate';
import { isSubjective, type PaperItem } from '../../../contract/exam/paper';
import type { SectionCode } from '../../../contract/exam/sections';
import type { SessionMode } from '../../../contract/exam/session';
import type { Question } from '../bank/question';

export type Verdict = 'right' | 'wrong' | 'blank' | 'unjudged';

export const isAnswered = (answer: string): boolean => answer.trim() !== '';

const comparable = (text: string): string => text.normalize('NFKC').trim();

export function judge(item: PaperItem, answer: string): Verdict {
  if (isSubjective(item)) return 'unjudged';
  if (!isAnswered(answer)) return 'blank';
  return item.answers.some((accepted) => comparable(accepted) === comparable(answer)) ? 'right' : 'wrong';
}

/** `right`, `wrong`, `blank` and all that follows from them count judged questions only. */
export interface Tally {
  right: number;
  wrong: number;
  blank: number;
  score: number;
  fullScore: number;
  subjective: number;
  subjectiveAnswered: number;
  subjectivePoints: number;
}

export type SectionTally = Tally & { code: SectionCode; name: string };
export type SessionResult = Tally & { sections: SectionTally[]; usedSec: number };

interface Judged {
  question: Question;
  answer: string;
  costMs: number;
  verdict: Verdict;
}

export const judgedCount = ({ right, wrong, blank }: Tally): number => right + wrong + blank;

/** To one decimal. */
export const percent = (part: number, whole: number): number => (whole ? Math.round((part / whole) * 1000) / 10 : 0);

/** A drill mixes questions of unequal worth from several papers, and counts one point for each. */
function tallyOf(entries: readonly Judged[], mode: SessionMode): Tally {
  const having = (...verdicts: Verdict[]) => entries.filter(({ verdict }) => verdicts.includes(verdict));
  const points = (some: Judged[]): number =>
    some.reduce((sum, { question }) => sum + (mode === 'special' ? 1 : question.item.points), 0);
  return {
    right: having('right').length,
    wrong: having('wrong').length,
    blank: having('blank').length,
    score: points(having('right')),
    fullScore: points(having('right', 'wrong', 'blank')),
    subjective: having('unjudged').length,
    subjectiveAnswered: having('unjudged').filter(({ answer }) => isAnswered(answer)).length,
    subjectivePoints: points(having('unjudged')),
  };
}

export function resultOf(entries: readonly Judged[], mode: SessionMode, elapsedMs: number): SessionResult {
  const names = new Map(entries.map(({ question: { section } }) => [section.code, section.name]));
  const sections = [...names].map(([code, name]) => {
    const own = entries.filter(({ question }) => question.section.code === code);
    return { code, name, ...tallyOf(own, mode) };
  });
  // A subject may lie for days between two answers, and a drill until its phone has a network. The times that a reading page gives its answers overlap.
  const answeringMs = entries.reduce((sum, { costMs }) => sum + costMs, 0);
  const usedMs = mode === 'subject' || elapsedMs > DAY_MS ? Math.min(answeringMs, elapsedMs) : elapsedMs;
  return { ...tallyOf(entries, mode), sections, usedSec: Math.round(usedMs / 1000) };
}
