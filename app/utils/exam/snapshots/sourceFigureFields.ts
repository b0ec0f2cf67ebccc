/*
 * Reduces the figure fields of an untyped question to one status and the records that go with it.
 * Absence is settled first, then whether status and execution fit together, then whether the
 * records belong to this item. A failure at the later steps gives 'invalid' with all records null,
 * so callers don't receive half-accepted figures.
 */
import type { FigureContract, FigureExecution, FigureOwner } from '../../../../contract/exam/snapshots';
import { type FieldsOf, isAbsent, isRecord, recordOf } from '../../records/fields';
import { firstNumber, hasField } from '../questions/itemFields';
import type { MaterialFields, QuestionFields } from '../questions/questionFields';

export interface SourceFigureFields {
  source_figure_status: 'absent' | 'invalid' | 'pending' | 'ready';
  source_figures: FieldsOf<FigureContract> | null;
  source_figure_owner: FieldsOf<FigureOwner> | null;
  /** Only when ready. */
  source_figure_execution: FieldsOf<FigureExecution> | null;
}

const withoutFigures = (status: 'absent' | 'invalid'): SourceFigureFields => ({
  source_figure_status: status,
  source_figures: null,
  source_figure_owner: null,
  source_figure_execution: null,
});

/** The first gate of a question's figures: that they name this item. What they hold is verified where they are shown. */
export function readSourceFigureFields(question: unknown, executionAllowed = false): SourceFigureFields {
  const item = recordOf<QuestionFields>(question);
  const { source_figure_status: status, source_figures: figures } = item;
  const { source_figure_owner: owner, source_figure_execution: execution } = item;

  const unmentioned = !hasField(item, 'source_figure_status') && !hasField(item, 'source_figures');
  const declaredAbsent = status === 'absent' && isAbsent(figures) && isAbsent(owner);
  // A leftover execution rules out 'absent': status 'absent' with an execution fits neither case
  // below and ends as 'invalid'.
  if ((unmentioned || declaredAbsent) && isAbsent(execution)) return withoutFigures('absent');

  // Without the caller's permission a 'ready' item becomes 'invalid'; it is not lowered to
  // 'pending'.
  const ready = status === 'ready' && executionAllowed && isRecord<FigureExecution>(execution);
  const pending = status === 'pending' && isAbsent(execution);
  if (!(ready || pending) || !isRecord<FigureContract>(figures) || !isRecord<FigureOwner>(owner))
    return withoutFigures('invalid');

  const itemId = firstNumber(item.question_item_id, item.id);
  const setId = firstNumber(recordOf<MaterialFields>(item.set_material).set_id, item.set_id);
  // Compared strictly, so a record with the text '4' does not match item 4.
  const ownFigures = [figures, owner].every((record) => record.item_id === itemId && record.set_id === setId);
  // A missing flag fails as well, because only a literal false passes.
  if (!ownFigures || figures.synthetic_fixture !== false || figures.execution_allowed !== false) {
    return withoutFigures('invalid');
  }
  return {
    source_figure_status: ready ? 'ready' : 'pending',
    source_figures: figures,
    source_figure_owner: owner,
    source_figure_execution: ready ? execution : null,
  };
}
