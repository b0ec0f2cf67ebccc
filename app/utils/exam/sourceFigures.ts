import { isRecord } from '../records/fields';

/** The question that pictures from a printed paper must belong to. */
export interface SourceFigureQuestionContext {
  paperId: number;
  setId: number;
  itemId: number;
  optionKeys: unknown[];
}

export function sourceFigureQuestionContext(
  paperId: unknown,
  item: Readonly<Record<string, unknown>>,
): SourceFigureQuestionContext {
  const options = Array.isArray(item['options']) ? item['options'] : [];
  return {
    paperId: Number(paperId),
    setId: Number(item['set_id']),
    itemId: Number(item['question_item_id']),
    optionKeys: options.map((option: unknown) => (isRecord(option) ? option['key'] : undefined)),
  };
}

/** The exam engine's check of what the server says about a question's pictures. */
export type SourceFigureValidator<Check> = (
  contract: unknown,
  expectedOwner: unknown,
  execution: unknown,
  context: SourceFigureQuestionContext,
) => Check;

export const verifyItemSourceFigures = <Check>(
  validate: SourceFigureValidator<Check>,
  paperId: unknown,
  item: Readonly<Record<string, unknown>>,
): Check =>
  validate(
    item['source_figures'],
    item['source_figure_owner'],
    item['source_figure_execution'],
    sourceFigureQuestionContext(paperId, item),
  );
