/*
 * Builds the record of a round of reviews that is still to be sent, and checks such a record
 * before it is used. newReviewRecord starts it with one item for each judgement, cursor 0 and no
 * acks; sendReviewRecord submits the items from the cursor on and adds an ack for each that is
 * confirmed. isSoundReviewRecord holds the parts together: the cursor equals the number of acks,
 * and the ack at a place belongs to the item at that place.
 */
import type { ReviewResult } from '../../../../contract/vocabulary/review';
import { hasRepeats } from '../../learning/entryIds';
import { recordOf, trimmedText } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import type { TrainingWord } from '../trainingWord';
import { newTrainingToken } from './batch';

/** What the queue has said of a word that is due. */
export type TrainingReviewTask = {
  entry_id: number;
  task_key: string;
  business_date: string;
  task_kind: string;
  engine: string;
};

export interface ReviewWord extends TrainingWord {
  reviewTask: TrainingReviewTask;
}

/** Sent as it stands. */
type TrainingReviewItem = TrainingReviewTask & { workbook_id: 0; result: ReviewResult; client_token: string };

type TrainingReviewAck = Pick<TrainingReviewItem, (typeof repeatedInAck)[number]> & {
  next_task_key: string;
  requeue_same_day: number;
  outcome: string;
};

export type TrainingReviewPendingRecord = {
  review_version: 1;
  account_key: string;
  /** Names the record, and is not sent. */
  client_token: string;
  items: TrainingReviewItem[];
  /** So many items are confirmed, each by its ack. */
  cursor: number;
  acks: TrainingReviewAck[];
  /** The server's tasks are no longer these. */
  stale?: true;
};

/**
 * The ack type takes its fields from this list and confirms compares the same ones, so a name
 * added here changes both.
 */
const repeatedInAck = ['entry_id', 'task_key', 'business_date', 'result'] as const;

export function isTrainingReviewTask(task: unknown): task is TrainingReviewTask {
  const {
    entry_id: entryId,
    task_key: key,
    business_date: day,
    task_kind: kind,
    engine,
  } = recordOf<TrainingReviewTask>(task);
  // The day is checked for its shape only, so a month 13 would pass. 'legacy_recovery' is accepted
  // only where task_kind is that same string, while 'v1' goes with any kind that isn't blank.
  return (
    positiveId(entryId) > 0 &&
    trimmedText(key) !== '' &&
    /^\d{4}-\d{2}-\d{2}$/.test(trimmedText(day)) &&
    trimmedText(kind) !== '' &&
    (engine === 'v1' || (engine === 'legacy_recovery' && kind === engine))
  );
}

export const isReviewWord = (word: TrainingWord): word is ReviewWord => 'reviewTask' in word;

export const newReviewRecord = (
  key: string,
  judgements: readonly { task: TrainingReviewTask; isKnown: boolean }[],
): TrainingReviewPendingRecord => ({
  review_version: 1,
  account_key: key,
  client_token: newTrainingToken('training_review'),
  items: judgements.map(({ task, isKnown }) => ({
    ...task,
    workbook_id: 0,
    result: isKnown ? 'known' : 'unknown',
    client_token: newTrainingToken('training_review'),
  })),
  cursor: 0,
  acks: [],
});

function isItem(item: unknown): boolean {
  const { workbook_id: book, result, client_token: token } = recordOf<TrainingReviewItem>(item);
  return isTrainingReviewTask(item) && book === 0 && (result === 'known' || result === 'unknown') && Boolean(token);
}

function confirms(ack: unknown, item: TrainingReviewItem | undefined): boolean {
  const told = recordOf<TrainingReviewAck>(ack);
  // Where there is no item at the place of the ack, the missing item makes every comparison fail.
  const isOfItem = repeatedInAck.every((name) => item && told[name] === item[name]);
  return isOfItem && (Number(told.requeue_same_day) !== 1 || Boolean(told.next_task_key));
}

/** Of a record that comes from the storage only the marks of its shape are known. */
export const isSoundReviewRecord = ({ items, acks, cursor }: TrainingReviewPendingRecord): boolean =>
  items.every(isItem) &&
  !hasRepeats(items.map((item) => item.client_token)) &&
  !hasRepeats(items.map((item) => Number(item.entry_id))) &&
  Array.isArray(acks) &&
  acks.length === cursor &&
  acks.every((ack, at) => confirms(ack, items[at]));
