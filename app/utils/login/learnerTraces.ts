import { platform } from '../../../platform/current';
import { forgetQuizPage } from '../exam/home/lastQuizPage';
import { learningKeys } from '../learning/storageKeys';
import { safeRemoveStorage } from '../storage/safeStorage';

/** What the keys of the cached paper lists begin with. Their rows tell which papers were finished. */
export const PAPER_LIST_PREFIX = 'paperlist_v2';

function cachedPaperLists(): string[] {
  try {
    return platform.storage.keys().filter((key) => key.startsWith(PAPER_LIST_PREFIX));
  } catch {
    return [];
  }
}

/** What tells of one learner but is kept under no account: whoever logs in next would take it for their own. */
export function forgetLearnerTraces(): void {
  const keys = [learningKeys.currentWorkbook, learningKeys.flashcardEntries, ...cachedPaperLists()];
  for (const key of keys) safeRemoveStorage(platform.storage, key);
  forgetQuizPage();
}
