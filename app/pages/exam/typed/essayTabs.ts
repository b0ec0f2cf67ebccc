import type { ExamQuestion } from '../../../utils/exam/questions/examQuestion';

const essayKindTabs = [
  { key: 'xiao', label: '小作文' },
  { key: 'da', label: '大作文' },
] as const;

export type EssayKind = (typeof essayKindTabs)[number]['key'];

export interface EssayTab {
  key: EssayKind;
  label: string;
  /** 0 while there are no questions. */
  questionNo: number;
}

type Essay = Pick<ExamQuestion, 'question_no' | 'set_title' | 'section_intro' | 'item_stem'>;

/** By its name, or by the length that it asks for. */
function classifyEssayKind({ set_title, section_intro, item_stem }: Essay): EssayKind | '' {
  const text = [set_title, section_intro, item_stem].join('\n');
  if (/小作文|第一节|[应應]用文|80\s*[～~〜-]\s*120/.test(text)) return 'xiao';
  return /大作文|第二节|(280|300|400|450)\s*[～~〜-]\s*(320|500)/.test(text) ? 'da' : '';
}

/** A kind that no essay claims takes one that is left over; a third essay has no tab. */
export function essayQuestionTabs(essays: readonly Essay[]): EssayTab[] {
  if (essays.length === 0) return essayKindTabs.map((tab) => ({ ...tab, questionNo: 0 }));
  const ordered = essays.toSorted((one, other) => one.question_no - other.question_no);
  const claims = essayKindTabs.map(({ key }) => ordered.find((essay) => classifyEssayKind(essay) === key));
  const leftovers = ordered.filter((essay) => !claims.includes(essay));
  return essayKindTabs.flatMap((tab, index) => {
    const mayTakeOne = essays.length > 1 || tab.key === 'da';
    const essay = claims[index] ?? (mayTakeOne ? leftovers.shift() : undefined);
    return essay ? [{ ...tab, questionNo: essay.question_no }] : [];
  });
}
