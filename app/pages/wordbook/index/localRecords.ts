import type { KeyValueStore } from '../../../../platform/platform';
import type { ClassicExerciseContext, ClassicInterleaveResult } from '../../../utils/learning/groups/handOver';
import { readSelectedWorkbookId } from '../../../utils/learning/learningIdentity';
import { resetLearningPrewarm } from '../../../utils/learning/prewarm';
import {
  learningKeys,
  readRecord,
  removeRecord,
  speedRecordPrefixes,
  type WorkbookRestartMarker,
} from '../../../utils/learning/storageKeys';
import { getAccountIdentity } from '../../../utils/login/identity';
import { positiveId } from '../../../utils/records/positiveId';

/* What a restart or a delete of a wordbook leaves on the device. Neither step fails: the server has done its part already. */

type Warn = (text: string, ...details: unknown[]) => void;

const warn: Warn = (text, ...details) => console.warn(`[wordbook/index] ${text}`, ...details);

const getStorageAccountId = (storage: KeyValueStore): string =>
  String(positiveId(getAccountIdentity(storage).account) || '');

/** Every attempt at one restart sends the same token. */
export const createRestartRequestToken = (workbookId: number): string =>
  `restart_${workbookId}_${Date.now()}_${Math.random().toString(36).slice(2, 12)}`;

/** The marker comes first: from then on, pages of the old round that are still open write nothing more. */
export function clearRestartedWorkbookLocalState(
  storage: KeyValueStore,
  workbookId: number,
  restartGeneration: number,
): void {
  const account = getStorageAccountId(storage);
  const marker: WorkbookRestartMarker = {
    restart_generation: Math.max(0, restartGeneration),
    // By the phone's own clock, as the records that are held against it: were it behind the server's, they would be void until it catches up.
    restarted_at: Date.now(),
  };
  try {
    if (account) storage.set(learningKeys.restartMarker(account, workbookId), marker);
    storage.remove(learningKeys.legacyRestart(workbookId));
  } catch (error) {
    warn('词书重置标记写入失败', error);
  }
  removeRoundRecords(storage, account, workbookId, warn);
}

export function clearDeletedWorkbookLocalState(storage: KeyValueStore, workbookId: number): void {
  const account = getStorageAccountId(storage);
  resetLearningPrewarm();
  forgetSelectedWorkbook(storage, workbookId);
  for (const key of [
    learningKeys.legacyRestart(workbookId),
    learningKeys.restartMarker(account, workbookId),
    learningKeys.activeTask(account, 'classic', workbookId),
    learningKeys.activeTask(account, 'speed', workbookId),
  ]) {
    removeRecord(storage, key);
  }
  removeRoundRecords(storage, account, workbookId, () => {});
}

/** Only if it is this book that is being learned on the device. */
export function forgetSelectedWorkbook(storage: KeyValueStore, workbookId: number): void {
  if (readSelectedWorkbookId(storage) === workbookId) removeRecord(storage, learningKeys.currentWorkbook);
}

function removeRoundRecords(storage: KeyValueStore, account: string, book: number, report: Warn): void {
  const progressPrefixes = [learningKeys.legacyProgressPrefix(book), learningKeys.progressPrefix(account, book)];
  const isOfBook = (key: string): boolean =>
    progressPrefixes.some((prefix) => prefix && key.startsWith(prefix)) ||
    (speedRecordPrefixes.some((prefix) => key.startsWith(prefix)) &&
      (key.endsWith(`_${book}`) || key.includes(`_${book}_g`)));
  const [contextKey, resultKey] = [learningKeys.exerciseContext(account), learningKeys.exerciseResult(account)];
  const handOvers = [
    [contextKey, readRecord<ClassicExerciseContext>(storage, contextKey)?.workbook_id],
    [resultKey, readRecord<ClassicInterleaveResult>(storage, resultKey)?.workbookId],
  ] as const;

  const keys = handOvers.flatMap(([key, id]) => (positiveId(id) === book ? key : []));
  try {
    keys.push(...storage.keys().filter(isOfBook));
  } catch (error) {
    report('本地词书进度缓存枚举失败', error);
  }
  for (const key of keys) {
    try {
      storage.remove(key);
    } catch (error) {
      report('词书本地缓存移除失败', key, error);
    }
  }
}
