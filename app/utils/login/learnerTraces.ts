import { platform } from '../../../platform/current';
import { forgetQuizPage } from '../exam/home/lastQuizPage';
import { learningKeys } from '../learning/storageKeys';
import { safeRemoveStorage, safeStorageKeys } from '../storage/safeStorage';

/** What the keys of the cached paper lists begin with. Their rows tell which papers were finished. */
export const PAPER_LIST_PREFIX = 'paperlist_v2';

const cachedPaperLists = (): string[] =>
  safeStorageKeys(platform.storage).filter((key) => key.startsWith(PAPER_LIST_PREFIX));

/** What tells of one learner but is kept under no account: whoever logs in next would take it for their own. */
export function forgetLearnerTraces(): void {
  const keys = [learningKeys.currentWorkbook, learningKeys.flashcardEntries, ...cachedPaperLists()];
  for (const key of keys) safeRemoveStorage(platform.storage, key);
  forgetQuizPage();
}
