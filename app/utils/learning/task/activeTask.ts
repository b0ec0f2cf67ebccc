import { failureFields } from '../../../api/request/failure';
import type { ApiEnvelope } from '../../../../contract/envelope';
import type { KeyValueStore } from '../../../../platform/platform';
import type { WorkbookApi } from '../../../api/workbookApi';
import { recordOf, wordIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import {
  getLearningIdentity,
  isLearningIdentityCurrent,
  type LearningIdentity,
  learningIdentityKey,
  PAGE_CHANGED,
} from '../learningIdentity';
import { learningKeys, readRecord, removeRecord } from '../storageKeys';

/** Names the task that a study page goes on with when it is opened again. */
export interface ActiveTaskReference {
  task_id: number;
}

/** 0 when the key names none. */
export const readActiveTaskId = (storage: KeyValueStore, key: string): number =>
  positiveId(readRecord<ActiveTaskReference>(storage, key)?.task_id);

export const activeClassicTaskKey = ({ account, workbookId }: LearningIdentity): string =>
  learningKeys.activeTask(account, 'classic', workbookId);

export const readActiveClassicTaskId = (storage: KeyValueStore, identity: LearningIdentity): number =>
  readActiveTaskId(storage, activeClassicTaskKey(identity));

/** A reference that another page has written since stays. Answers whether it still named the task. */
export function removeActiveTask(storage: KeyValueStore, key: string, taskId: number): boolean {
  const namesIt = taskId > 0 && readActiveTaskId(storage, key) === taskId;
  if (namesIt) removeRecord(storage, key);
  return namesIt;
}

export const endedTaskCodes = ['learning_task_not_found', 'learning_task_expired', 'learning_task_cancelled'];

/** The server refuses to tell of the task because it is over, not because something went wrong. */
export function isEndedTaskFailure(failure: unknown): boolean {
  const refusal = failureFields(failure);
  const code = wordIn(refusal, 'msg') || wordIn(recordOf(refusal.data), 'msg', 'error');
  return endedTaskCodes.includes(code);
}

type TaskStateApi = Pick<WorkbookApi, 'learningTaskState'>;

/** A read of its own, for who must not get an answer that was already on its way. */
export const fetchFreshTaskState = (api: TaskStateApi, taskId: number): Promise<ApiEnvelope> =>
  api.learningTaskState({ task_id: taskId, include_initial_data: 1 }, { silent: true });

const reads = new Map<string, Promise<ApiEnvelope>>();

/** The warm-up, the warm start and the page ask at nearly the same time, and share one request. */
export function fetchLearningTaskState(
  api: TaskStateApi,
  storage: KeyValueStore,
  taskId: number,
  workbookId: string | number,
): Promise<ApiEnvelope> {
  const identity = getLearningIdentity(storage, workbookId);
  const key = `${learningIdentityKey(identity)}|${taskId}`;
  const assertCurrent = (): void => {
    if (!isLearningIdentityCurrent(identity, storage)) throw new Error(PAGE_CHANGED);
  };
  const read = async (): Promise<ApiEnvelope> => {
    assertCurrent();
    const answer = await fetchFreshTaskState(api, taskId);
    assertCurrent();
    return answer;
  };
  const shared = reads.get(key) ?? read().finally(() => reads.delete(key));
  reads.set(key, shared);
  return shared;
}
