/*
 * Connects a question's stored figure fields with the execution check. One function tells from the
 * presence of the records alone whether the stated status is plausible; another gathers the ids
 * and option keys that the check compares. The last hands both to the validator, which looks at
 * the contents.
 */
import { isAbsent, listOf, recordOf } from '../../records/fields';
import type { QuestionFields } from '../questions/questionFields';
import { keysOfOptions } from '../snapshots/snapshotOwner';
import type { SourceFigureFields } from '../snapshots/sourceFigureFields';
import type { SourceFigureCheck } from './sourceFigureContract';
import { validateSourceFigureExecution } from './sourceFigureExecution';

export type SourceFigureStatus = SourceFigureFields['source_figure_status'];

/** The question that pictures from a printed paper must belong to. */
export interface SourceFigureQuestionContext {
  paperId: number;
  setId: number;
  itemId: number;
  optionKeys: unknown[];
}

/** "invalid" where the status and the records beside it don't fit together. */
export function sourceFigureStatus(question: unknown): SourceFigureStatus {
  const item = recordOf<QuestionFields>(question);
  const status = item.source_figure_status ?? 'absent';
  const [contract, owner, execution] = [
    item.source_figures,
    item.source_figure_owner,
    item.source_figure_execution,
  ].map((record) => !isAbsent(record));
  if (status === 'absent' && !contract && !owner && !execution) return 'absent';
  // Contract and owner must both be there, and the execution record decides which status fits:
  // with it only "ready", without it only "pending". A contract and owner without a status count
  // as "absent" above and so end as "invalid".
  return contract && owner && status === (execution ? 'ready' : 'pending') ? (status as SourceFigureStatus) : 'invalid';
}

/**
 * Ids go through Number, so "12" and 12 give the same context; a missing id becomes NaN.
 */
export function sourceFigureQuestionContext(paperId: unknown, question: unknown): SourceFigureQuestionContext {
  const item = recordOf<QuestionFields>(question);
  return {
    paperId: Number(paperId),
    setId: Number(item.set_id),
    itemId: Number(item.question_item_id),
    optionKeys: keysOfOptions(listOf(item.options)),
  };
}

export function verifyItemSourceFigures(paperId: unknown, question: unknown): SourceFigureCheck {
  const {
    source_figures: contract,
    source_figure_owner: owner,
    source_figure_execution: execution,
  } = recordOf<QuestionFields>(question);
  return validateSourceFigureExecution(contract, owner, execution, sourceFigureQuestionContext(paperId, question));
}
