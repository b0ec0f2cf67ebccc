/*
 * Saves which of today's words the learner leaves out of a book. A change is filed under a name
 * built from the workbook id, and a page that loads its list reads later changes under that same
 * name. Once the server has taken a selection, the learning tasks stored for that account and book
 * are removed.
 */
import { platform } from '../../../../platform/current';
import { workbookApi } from '../../../api/workbookApi';
import { change, sinceChanged } from '../../../utils/async/lastChange';
import { sameLogin } from '../../../utils/async/latest';
import { learningKeys, removeRecord } from '../../../utils/learning/storageKeys';
import { captureRequestIdentity } from '../../../utils/login/identity';

/** The words of today that the learner leaves out. */
interface Selection {
  excludedEntryIds: number[];
}

const thingOf = (workbookId: number): string => `words of ${workbookId} left out today`;

export const sinceSelected = (workbookId: number, selection: Selection): Selection =>
  sinceChanged(thingOf(workbookId), selection);

/** A save that fails is tried once more. */
export async function select(workbookId: number, page: Selection, excludedEntryIds: number[]): Promise<void> {
  const { storage, ui } = platform;
  // Taken before any waiting, so that the records removed later belong to the account that made
  // the choice.
  const { account } = captureRequestIdentity(storage);
  const isSameLogin = sameLogin();
  const request = { workbook_id: workbookId, excluded_entry_ids: excludedEntryIds };
  const send = async (): Promise<void> => {
    await workbookApi.saveTodaySelection(request).catch((failure: unknown) => {
      // After another login a second attempt would go out for the wrong account, so the failure is
      // passed on instead.
      if (!isSameLogin()) throw failure;
      return workbookApi.saveTodaySelection(request);
    });
    // Tasks that were prepared before may hold the words that are out now.
    removeRecord(storage, learningKeys.activeTask(account, 'classic', workbookId));
    removeRecord(storage, learningKeys.activeTask(account, 'speed', workbookId));
    removeRecord(storage, learningKeys.preparation(account, workbookId));
  };
  // A failure ends here as a toast, so the promise of select resolves even when nothing was saved.
  await change({ thing: thingOf(workbookId), row: page, to: { excludedEntryIds }, send }).catch(() =>
    ui.toast({ title: '当日任务保存失败，请重试' }),
  );
}
