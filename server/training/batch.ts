/*
 * Turns the unknown body of a training submission into a checked TrainingBatch, or throws a coded
 * refusal at the first fault it meets. The outer shape is checked first, then the kind, the number
 * of items, each single item and last the repeated words. A caller therefore gets a whole batch or
 * none.
 */
import { Type } from 'typebox';
import { Check } from 'typebox/value';
import { trainingBatchLimits, type TrainingKind, type TrainingResultItem } from '../../contract/vocabulary/training';
import { codedRefusal } from '../http/refusal';
import { Id } from '../http/ids';
import { ClientToken } from '../learning/schemas';

export interface TrainingBatch {
  clientToken: string;
  kind: TrainingKind;
  /** Only a note: the words need not stand in this book, and it need not exist. */
  bookId: number;
  items: TrainingResultItem[];
}

/**
 * Book, kind and single items stay unknown here, so that a bad kind or item reaches the later
 * check that has its own code.
 */
const Submission = Type.Object({
  client_token: ClientToken,
  workbook_id: Type.Optional(Type.Unknown()),
  training_kind: Type.Optional(Type.Unknown()),
  items: Type.Optional(Type.Array(Type.Unknown())),
});

const Item = Type.Object({
  entry_id: Id,
  familiarity: Type.Integer({ minimum: 0, maximum: 5 }),
  mark_type: Type.Enum(['known', 'unknown'] as const),
});

/**
 * Own keys only: a name that objects inherit, such as constructor, is no kind.
 */
const isKind = (kind: unknown): kind is TrainingKind =>
  typeof kind === 'string' && Object.hasOwn(trainingBatchLimits, kind);

/** Every fault has its code: by it a phone knows that a record which blocks all further rounds may be discarded. */
export function readTrainingBatch(body: unknown): TrainingBatch {
  if (!Check(Submission, body)) throw codedRefusal('training_submission_invalid');
  const { training_kind: kind, items: sent = [] } = body;
  if (!isKind(kind)) throw codedRefusal('training_kind_invalid');
  if (sent.length === 0) throw codedRefusal('items_required');
  if (sent.length > trainingBatchLimits[kind]) throw codedRefusal('items_too_many');

  const items = sent.map((item) => {
    if (!Check(Item, item)) throw codedRefusal('training_item_invalid');
    return { entry_id: item.entry_id, familiarity: item.familiarity, mark_type: item.mark_type };
  });
  if (new Set(items.map((item) => item.entry_id)).size < items.length) throw codedRefusal('training_entry_duplicate');
  // Empty text and null become 0, '7' becomes 7, and a missing book gives NaN, which ends as 0
  // below.
  const bookId = Number(body.workbook_id);
  return { clientToken: body.client_token, kind, bookId: Number.isSafeInteger(bookId) ? bookId : 0, items };
}
