import type { EntryOrder, TaskType } from '../../../../contract/vocabulary/learning';
import { countOf } from '../../records/numbers';
import type { FieldsOf } from '../../records/fields';
import { isClientToken } from '../clientToken';
import type { LearningIdentity } from '../learningIdentity';

/** Kept while a task is being asked for, so that a page which starts anew asks for the same one. */
interface SpeedTaskRequestReference {
  key: string;
  clientToken: string;
  /** 0 for the daily task. */
  extraCount: number;
  businessDate: string;
  restartGeneration: number;
}

export interface DailyPreparationReference extends SpeedTaskRequestReference {
  /** Both 0 until the server has answered. */
  prepareId: number;
  attemptNo: number;
  /** The failed attempt that is to be made again. */
  retryAttempt?: number;
}

/** The request that a page is making. */
export interface DailyTaskRequest {
  key: string;
  token: string;
  extraCount: number;
}

type Day = Pick<LearningIdentity, 'businessDate' | 'restartGeneration'>;

export const taskTypeOf = (extraCount: number): TaskType => (extraCount > 0 ? 'extra' : 'daily');

export const dailyTaskRequestKey = (
  workbookId: string | number,
  taskType: TaskType,
  extraCount: number,
  order: EntryOrder = 'normal',
): string => `${workbookId}:classic:${taskType}:${extraCount}${order === 'normal' ? '' : `:${order}`}`;

export const speedTaskRequestKey = (workbookId: string | number, taskType: TaskType, extraCount: number): string =>
  `${workbookId}:speed:${taskType}:${extraCount}`;

export const requestReference = (
  { key, token, extraCount }: DailyTaskRequest,
  { businessDate, restartGeneration }: Day,
): SpeedTaskRequestReference => ({ key, clientToken: token, extraCount, businessDate, restartGeneration });

export const newPreparationReference = (request: DailyTaskRequest, day: Day): DailyPreparationReference => ({
  ...requestReference(request, day),
  prepareId: 0,
  attemptNo: 0,
});

/** The token of a stored reference that is of this request, this day and this generation; else an empty text. */
export function resumableToken(stored: FieldsOf<DailyPreparationReference> | null, key: string, day: Day): string {
  const fits =
    stored?.key === key &&
    stored.businessDate === day.businessDate &&
    stored.restartGeneration === day.restartGeneration;
  return fits && isClientToken(stored.clientToken) ? stored.clientToken : '';
}

export function resumablePreparation(
  stored: FieldsOf<DailyPreparationReference> | null,
  key: string,
  extraCount: number,
  day: Day,
): DailyPreparationReference | null {
  const token = resumableToken(stored, key, day);
  const prepareId = countOf(stored?.prepareId);
  const attemptNo = countOf(stored?.attemptNo);
  if (!token || prepareId === null || attemptNo === null || (prepareId === 0) !== (attemptNo === 0)) return null;
  const retryAttempt = countOf(stored?.retryAttempt) ?? 0;
  return {
    ...requestReference({ key, token, extraCount }, day),
    prepareId,
    attemptNo,
    retryAttempt: retryAttempt <= attemptNo ? retryAttempt : 0,
  };
}
