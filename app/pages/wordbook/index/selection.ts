/*
 * Carries out the three ways in which the page changes the book being learned: select it, begin it
 * anew, or leave it. Each action runs through `whileLocked` on the shared `confirmingBook` flag.
 * Selecting and restarting note the learning identity before the request and go on only if it is
 * still current afterwards; both then end in `finishWorkbookSelection`, which stores the id before
 * it starts the refresh and the delayed move to the vocabulary home. Leaving a book clears the
 * local selection and goes back instead.
 */
import type { WorkbookRestart } from '../../../../contract/vocabulary/workbook';
import { platform } from '../../../../platform/current';
import { workbookApi } from '../../../api/workbookApi';
import type { DelayedSteps } from '../../../mixins/delayedStepsMixin';
import { whileLocked } from '../../../utils/async/whileLocked';
import {
  getLearningIdentity,
  isLearningIdentityCurrent,
  readSelectedWorkbookId,
} from '../../../utils/learning/learningIdentity';
import { refreshLearningDashboard, resetLearningPrewarm } from '../../../utils/learning/prewarm';
import { goToVocabularyHome } from '../../../utils/learning/roundEnd';
import { learningKeys } from '../../../utils/learning/storageKeys';
import { isOnTop } from '../../../utils/navigation/isOnTop';
import { recordOf } from '../../../utils/records/fields';
import { safeSetStorage } from '../../../utils/storage/safeStorage';
import { chooseWorkbook } from '../../../utils/wordbook/currentBook';
import { clearRestartedWorkbookLocalState, createRestartRequestToken, forgetSelectedWorkbook } from './localRecords';
import type { BookDetail } from './bookDetail';

/* Making a book the one that is learned, beginning it anew, and leaving it. */

interface SelectingPage extends Pick<DelayedSteps, 'later'> {
  /** One of the three is under way, or has succeeded and the page is about to go. */
  confirmingBook: boolean;
  /** Kept from a failed attempt for the next: the server may have restarted the book already. */
  restartRequestToken: string;
}

/** Long enough for the toast to be seen on this page. */
const LEAVE_DELAY_MS = 250;

export function selectWorkbook(this: SelectingPage, { id }: BookDetail): Promise<void> {
  return whileLocked(this, 'confirmingBook', async () => {
    const identity = getLearningIdentity(platform.storage, id);
    try {
      // A falsy answer ends the action without a toast from here and without storing anything;
      // only a rejection counts as a failure.
      if (!(await chooseWorkbook(id))) return;
    } catch (error) {
      console.error('[wordbook/index] confirmWorkbook 失败', error);
      return platform.ui.toast({ title: '确认失败，请重试' });
    }
    // If the identity changed while the request ran, the choice belongs to somebody else's
    // session, so nothing is stored and the page stays.
    if (isLearningIdentityCurrent(identity, platform.storage)) return finishWorkbookSelection(this, id, '词书已确认');
  });
}

export function restartCompletedWorkbook(this: SelectingPage, book: BookDetail): Promise<void> {
  return whileLocked(this, 'confirmingBook', async () => {
    const { storage } = platform;
    const identity = getLearningIdentity(storage, book.id);
    // `||=` makes a token only when none is left from a failed attempt, so a retry repeats the
    // same request instead of asking for a second restart.
    this.restartRequestToken ||= createRestartRequestToken(book.id);
    try {
      const request = { workbook_id: book.id, client_token: this.restartRequestToken };
      const { data } = await workbookApi.restartCompleted(request, { silent: true });
      const receipt = recordOf<WorkbookRestart>(data);
      // This comes before the local records are cleared, since those in storage may by now belong
      // to another identity. The token is kept on this way out.
      if (!isLearningIdentityCurrent(identity, storage)) return;
      clearRestartedWorkbookLocalState(storage, book.id, Number(receipt.restart_generation) || 0);
    } catch (error) {
      console.error('[wordbook/index] restartCompletedWorkbook 失败', error);
      return platform.ui.toast({ title: '重新学习失败，请重试' });
    }
    // The page shows no progress at once, without reading the book again. Dropping the token lets
    // a later restart count as a new one.
    book.learned = 0;
    this.restartRequestToken = '';
    return finishWorkbookSelection(this, book.id, '已重新开始学习');
  });
}

/**
 * The storage write comes first because the delayed step compares the stored id with `id`. The
 * dashboard refresh is not awaited, so a slow answer does not hold up leaving.
 */
function finishWorkbookSelection(page: SelectingPage, id: number, title: string): 'leaving' {
  const { storage } = platform;
  safeSetStorage(storage, learningKeys.currentWorkbook, id);
  resetLearningPrewarm();
  void refreshLearningDashboard(workbookApi, storage);
  const identity = getLearningIdentity(storage, id);
  platform.ui.toast({ title, icon: 'success' });
  page.later(async () => {
    // Much can happen in 250 ms: another login or another chosen book cancels the move, and the
    // page merely becomes usable again.
    if (isLearningIdentityCurrent(identity, storage) && readSelectedWorkbookId(storage) === id)
      await goToVocabularyHome();
    // Of use only to a page that is still there.
    page.confirmingBook = false;
  }, LEAVE_DELAY_MS);
  return 'leaving';
}

export function removeWorkbookFromLearning(this: SelectingPage, book: BookDetail): Promise<void> {
  return whileLocked(this, 'confirmingBook', async () => {
    try {
      await workbookApi.myQuit({ workbook_id: book.id });
    } catch {
      return platform.ui.toast({ title: '移出失败，请重试' });
    }
    book.isJoined = false;
    forgetSelectedWorkbook(platform.storage, book.id);
    platform.ui.toast({ title: '已移出学习', icon: 'success' });
    // The user may have left during the request, and going back would then close some other page.
    // When there is nothing to go back to, the vocabulary home opens.
    if (isOnTop(this)) await platform.nav.back().catch(goToVocabularyHome);
  });
}
