import { platform } from '../../../../platform/current';
import { safeGetStorage, safeRemoveStorage, safeSetStorage } from '../../storage/safeStorage';
import { textOf } from '../../text/textOf';

const LAST_PAGE_KEY = 'quiz_last_page';
/** The tab bar sets it when the questions tab is entered from another one. */
const RESTORE_KEY = 'quiz_restore';

const restorablePages = ['paper-list', 'gaokao-list', 'kaoyan-list', 'gaokao-special-list'].map(
  (page) => `/pages/exam/${page}`,
);

/** Lists and family homes say at every show where the learner is. */
export const rememberQuizPage = (url: string): void => void safeSetStorage(platform.storage, LAST_PAGE_KEY, url);

export function forgetQuizPage(): void {
  for (const key of [LAST_PAGE_KEY, RESTORE_KEY]) safeRemoveStorage(platform.storage, key);
}

/** The list that was left for another tab, once; empty when the home is to be shown. */
export function takeQuizPageToRestore(): string {
  const { storage } = platform;
  const url = safeGetStorage(storage, RESTORE_KEY) ? textOf(safeGetStorage(storage, LAST_PAGE_KEY)) : '';
  if (restorablePages.includes(url.split('?')[0]!)) {
    safeRemoveStorage(storage, RESTORE_KEY);
    return url;
  }
  forgetQuizPage();
  return '';
}
