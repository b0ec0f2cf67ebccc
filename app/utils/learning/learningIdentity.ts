import { getBusinessDate } from '../../../contract/businessDate';
import type { KeyValueStore } from '../../../platform/platform';
import { type AccountIdentity, getAccountIdentity } from '../login/identity';
import { isRecord } from '../records/fields';

/** One learner, one wordbook, one learning day: taken before a step of the learning engine and compared after it. */
export interface LearningIdentity extends AccountIdentity {
  workbookId: number;
  businessDate: string;
  /** How often the learner has started this wordbook anew. */
  restartGeneration: number;
}

export function getLearningIdentity(storage: KeyValueStore, workbookId: unknown = 0): LearningIdentity {
  const account = getAccountIdentity(storage);
  const workbook = Number(workbookId) || 0;
  const marker = storage.get(`workbook_restart_v2_u${account.account}_${workbook}`);
  const generation = isRecord(marker) ? Number(marker['restart_generation']) : 0;
  return {
    ...account,
    workbookId: workbook,
    businessDate: getBusinessDate(),
    restartGeneration: generation > 0 ? generation : 0,
  };
}
