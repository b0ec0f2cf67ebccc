import type { KeyValueStore } from '../../../platform/platform';
import { type AccountIdentity, getAccountIdentity } from '../login/identity';
import { positiveId } from '../records/positiveId';
import { safeGetStorage } from '../storage/safeStorage';
import { studyDay } from '../time/studyDay';
import { learningKeys, readRecord, type WorkbookRestartMarker } from './storageKeys';

/** What a step says whose page, learner or wordbook is no longer the one it began with. */
export const PAGE_CHANGED = '学习页面已变化，请重新进入';
export const DAY_OR_BOOK_CHANGED = '日期或词本已变化，请返回重新进入';

/** One learner, one wordbook, one learning day: taken before a step of the learning engine and compared after it. */
export interface LearningIdentity extends AccountIdentity {
  workbookId: number;
  businessDate: string;
  /** How often the learner has started this wordbook anew. */
  restartGeneration: number;
}

/** As far as this device knows: the wordbook pages leave a marker when they restart a book. */
export const readRestartGeneration = (storage: KeyValueStore, account: string, workbookId: string | number): number =>
  positiveId(
    readRecord<WorkbookRestartMarker>(storage, learningKeys.restartMarker(account, workbookId))?.restart_generation,
  );

/** The wordbook that is being learned on this device; 0 when none was chosen. */
export const readSelectedWorkbookId = (storage: KeyValueStore): number =>
  positiveId(safeGetStorage(storage, learningKeys.currentWorkbook));

export function getLearningIdentity(storage: KeyValueStore, workbookId: unknown = 0): LearningIdentity {
  const account = getAccountIdentity(storage);
  const workbook = Number(workbookId) || 0;
  return {
    ...account,
    workbookId: workbook,
    businessDate: studyDay(),
    restartGeneration: readRestartGeneration(storage, account.account, workbook),
  };
}

/** For caches in memory. It holds the login token: never store or log it. */
export const learningIdentityKey = (identity: LearningIdentity): string =>
  JSON.stringify([
    identity.account,
    identity.auth,
    identity.loginEpoch,
    identity.workbookId,
    identity.businessDate,
    identity.restartGeneration,
  ]);

export const isLearningIdentityCurrent = (
  identity: LearningIdentity,
  storage: KeyValueStore,
  current = getLearningIdentity(storage, identity.workbookId),
): boolean => current.businessDate === studyDay() && learningIdentityKey(current) === learningIdentityKey(identity);
