import type { Dispute } from './answerQueue';

/** What is shown of each text, in characters: from a little before the place where they part. */
const SHOWN = 60;
const BEFORE = 8;

/** The dialog in which a learner chooses between two texts. None of its buttons leads past the choice. */
export function disputeQuestion({ question_no, own, other }: Dispute) {
  const [here, there] = [[...own], [...other]];
  const parting = here.findIndex((character, at) => character !== there[at]);
  const from = Math.max(0, (parting < 0 ? here.length : parting) - BEFORE);
  const shown = (text: string[]): string =>
    `（${text.length} 字）\n${from > 0 ? '…' : ''}${text.slice(from, from + SHOWN).join('')}${text.length > from + SHOWN ? '…' : ''}`;
  return {
    title: '两台设备上写得不一样',
    content: `第 ${question_no} 题只能保留一份，请选择。\n\n本机${shown(here)}\n\n另一台设备${shown(there)}`,
    confirmText: '保留本机的',
    cancelText: '用另一台的',
    maskClosable: false,
  };
}
