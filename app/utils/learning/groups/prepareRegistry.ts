import type { ApiEnvelope } from '../../../../contract/envelope';
import type { PreparedGroupRecord } from '../../../../contract/vocabulary/exercise';
import type { WorkbookApi } from '../../../api/workbookApi';
import { within } from '../../async/within';
import type { RequestIdentity } from '../../login/identity';
import { recordOf } from '../../records/fields';
import { dropOldest } from '../../storage/dropOldest';
import { type ClassicGroupRequest, groupRequestKey } from './groupRequest';

const MAX_ENTRIES = 8;
/** From the start of a preparation: after that the exercise goes on without it. */
const LONGEST_WAIT_MS = 6000;
const CHECK_INTERVAL_MS = 100;

/** Has the server make the questions of a group, and keep them under the token. */
export const sendGroupPreparation = (
  api: Pick<WorkbookApi, 'classicPracticePrepare'>,
  request: ClassicGroupRequest,
  token: string,
): Promise<ApiEnvelope> =>
  api.classicPracticePrepare({ ...request, preparation_token: token }, { silent: true, timeout: 30_000 });

export function isGroupPrepared({ data }: ApiEnvelope, token: string): boolean {
  const answer = recordOf<PreparedGroupRecord>(data);
  return Number(answer.prepared) === 1 && answer.preparation_token === token;
}

/** Fields beyond those of a group request do not count, and absent numbers count as 0. */
type GroupFields = Omit<ClassicGroupRequest, 'task_id'> & { task_id?: number };

const running = new Map<string, { startedAt: number; done: Promise<void> }>();

const keyOf = (token: string, { account, token: login }: RequestIdentity, request: GroupFields): string =>
  JSON.stringify([token, account, login, groupRequestKey({ ...request, task_id: request.task_id ?? 0 })]);

/** Group preparations that are on their way, so that an exercise does not overtake its own. */
export const classicPrepareRegistry = {
  register(
    token: string,
    identity: RequestIdentity,
    request: GroupFields,
    response: Promise<unknown>,
    startedAt = Date.now(),
  ): void {
    const key = keyOf(token, identity, request);
    const settle = (): void => {
      if (running.get(key) === entry) running.delete(key);
    };
    const entry = { startedAt, done: response.then(settle, settle) };
    running.set(key, entry);
    dropOldest(running, MAX_ENTRIES);
  },

  /** `true`: go on. `false`: the caller is no longer current. */
  async wait(
    token: string,
    identity: RequestIdentity,
    request: GroupFields,
    isCurrent: () => boolean = () => true,
  ): Promise<boolean> {
    const entry = running.get(keyOf(token, identity, request));
    if (!entry) return isCurrent();
    for (;;) {
      const leftMs = entry.startedAt + LONGEST_WAIT_MS - Date.now();
      if (leftMs <= 0 || !isCurrent()) return isCurrent();
      if (await settlesWithin(entry.done, Math.min(CHECK_INTERVAL_MS, leftMs))) return isCurrent();
    }
  },
};

function settlesWithin(done: Promise<void>, milliseconds: number): Promise<boolean> {
  return within(milliseconds, 'still_running', done).then(
    () => true,
    () => false,
  );
}
